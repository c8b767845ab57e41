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
    /// The same for a short ray that stays where <see cref="CollectNearFixed"/> and <see cref="CollectNearMoving"/> have looked, as long as no collider moves. A vehicle's wheels feel
    /// for the ground dozens of times in a step, and there are rarely more than two or three things below them.
    /// </summary>
    internal int Raycast(List<Collider> near, Vector3 from, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits)
    {
        var found = new HitList(hits, from, dir, distance, query);
        var filter = new QueryFilter(query, QueriesHitTriggers);
        Vector3 to = from + dir * distance;
        Bounds way = new Bounds(Vector3.Min(from, to), Vector3.Max(from, to)).Grown(WorldGrace);
        foreach (Collider collider in near)
        {
            if (collider.Pose.Bounds.Touches(way) && filter.Takes(collider))
                CastAt(collider, from, dir, ref found);
        }

        return found.Finish();
    }

    /// <summary>Adds every fixed collider whose box touches another one. They stay the same as long as <see cref="GroundVersion"/> does.</summary>
    internal void CollectNearFixed(in Bounds box, in QueryParameters query, List<Collider> into) =>
        CollectNear(_fixed, Beam.Around(box.Grown(WorldGrace)), new QueryFilter(query, QueriesHitTriggers), into);

    /// <summary>Adds every moving collider whose box touches another one.</summary>
    internal void CollectNearMoving(in Bounds box, in QueryParameters query, List<Collider> into)
    {
        Beam around = Beam.Around(box.Grown(WorldGrace));
        var filter = new QueryFilter(query, QueriesHitTriggers);
        var parts = new TreeWalk(_moving.Boxes, around, stackalloc int[TreeWalk.Room(_moving.Boxes)]);
        while (parts.Next(0, out int part))
        {
            if (filter.Takes(_moving[part]))
                CollectNear(_moving[part].Colliders, _moving[part].Look(around), filter, into);
        }
    }

    private static void CollectNear(ColliderTree<Collider> tree, in Beam around, in QueryFilter filter, List<Collider> into)
    {
        var walk = new TreeWalk(tree.Boxes, around, stackalloc int[TreeWalk.Room(tree.Boxes)]);
        while (walk.Next(0, out int item))
        {
            if (filter.Takes(tree[item]))
                into.Add(tree[item]);
        }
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

    internal void CompleteBatches()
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
        CastAt(_fixed, beam, beam, filter, ref hits);
        var parts = new TreeWalk(_moving.Boxes, beam, stackalloc int[TreeWalk.Room(_moving.Boxes)]);
        while (parts.Next(hits.Distance, out int part))
        {
            if (filter.Takes(_moving[part]))
                CastAt(_moving[part].Colliders, _moving[part].Look(beam), beam, filter, ref hits);
        }
    }

    /// <param name="own">The beam in the space of the tree.</param>
    private static void CastAt(ColliderTree<Collider> tree, in Beam own, in Beam beam, in QueryFilter filter, ref HitList hits)
    {
        var walk = new TreeWalk(tree.Boxes, own, stackalloc int[TreeWalk.Room(tree.Boxes)]);
        while (walk.Next(hits.Distance, out int item))
        {
            if (filter.Takes(tree[item]))
                CastAt(tree[item], beam.From, beam.Direction, ref hits);
        }
    }

    private static void CastAt(Collider collider, Vector3 from, Vector3 dir, ref HitList hits)
    {
        ref readonly ColliderPose pose = ref collider.Pose;
        hits.Collider = collider;
        pose.Shape.Cast(pose.PlaceToLocal(from), Vector3.TransformNormal(dir, pose.ToLocal), pose.Grace, ref hits);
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
