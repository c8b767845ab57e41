namespace Vantrel.Engine;

public sealed partial class QueryScene
{
    private readonly List<JobHandle> _openBatches = [];

    /// <summary>Fills the nearest hits, sorted, and tells their number.</summary>
    public int Raycast(Vector3 from, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits)
    {
        Settle();
        var found = new HitList(hits, from, dir, MathF.Min(distance, LongestWay), query);
        Cast(from, dir, query, ref found);
        return found.Finish();
    }

    /// <summary>Whether a ray meets anything; quicker than asking what.</summary>
    public bool IsBlocked(Vector3 from, Vector3 dir, float distance, in QueryParameters query)
    {
        Settle();
        RayHit hit = default;
        var found = new HitList(new Span<RayHit>(ref hit), from, dir, MathF.Min(distance, LongestWay), query, stopsAtFirst: true);
        Cast(from, dir, query, ref found);
        return found.Count > 0;
    }

    /// <summary>
    /// Casts many rays on the worker threads. Each ray writes its own part of <paramref name="hits"/>, which is valid once the job is
    /// completed. Changing a collider meanwhile waits for the job.
    /// </summary>
    public JobHandle ScheduleRays(ReadOnlyMemory<RayCommand> rays, Memory<RayHit> hits, int hitsPerRay, int raysPerJob)
    {
        if (hits.Length < (long)rays.Length * hitsPerRay)
            throw new ArgumentException($"{rays.Length} rays with {hitsPerRay} hits each do not fit into {hits.Length}.", nameof(hits));

        Settle();
        JobHandle batch = Jobs.Schedule(new RayBatch(this, rays, hits, hitsPerRay), rays.Length, Math.Max(1, raysPerJob));
        _openBatches.Add(batch);
        return batch;
    }

    private void CompleteBatches()
    {
        if (_openBatches.Count == 0)
            return;

        foreach (JobHandle batch in _openBatches)
            Jobs.Complete(batch);
        _openBatches.Clear();
    }

    private void Cast(Vector3 from, Vector3 dir, in QueryParameters query, ref HitList hits)
    {
        if (hits.Distance < 0)
            return;

        var filter = new QueryFilter(query, QueriesHitTriggers);
        var beam = new Beam(from, dir, new Vector3(WorldGrace));
        CastAt(_fixed, beam, filter, ref hits);
        CastAt(_moving, beam, filter, ref hits);
    }

    private static void CastAt(ColliderTree tree, in Beam beam, in QueryFilter filter, ref HitList hits)
    {
        var walk = new TreeWalk(tree.Boxes, beam, stackalloc int[TreeWalk.Room(tree.Boxes)]);
        while (walk.Next(hits.Distance, out int item))
        {
            Collider collider = tree[item];
            if (!filter.Takes(collider))
                continue;

            hits.Collider = collider;
            collider.Pose.Shape.Cast(collider.Pose.PlaceToLocal(beam.From), Vector3.TransformNormal(beam.Direction, collider.Pose.ToLocal), collider.Pose.Grace, ref hits);
        }
    }

    private readonly struct RayBatch(QueryScene scene, ReadOnlyMemory<RayCommand> rays, Memory<RayHit> hits, int hitsPerRay) : IRangeJob
    {
        public void Execute(int start, int end)
        {
            ReadOnlySpan<RayCommand> commands = rays.Span;
            for (int i = start; i < end; i++)
            {
                ref readonly RayCommand ray = ref commands[i];
                Span<RayHit> own = hits.Span.Slice(i * hitsPerRay, hitsPerRay);
                var found = new HitList(own, ray.Origin, ray.Direction, MathF.Min(ray.Distance, LongestWay), ray.Query);
                scene.Cast(ray.Origin, ray.Direction, ray.Query, ref found);
                int count = found.Finish();
                if (count < hitsPerRay)
                    own[count] = default;
            }
        }
    }
}
