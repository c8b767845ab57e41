namespace Vantrel.Engine;

public sealed partial class QueryScene
{
    private readonly List<JobHandle> _openBatches = [];

    /// <summary>Casts a ray. Fills the nearest hits, sorted by distance, and returns their number.</summary>
    public int Raycast(Vector3 from, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits)
    {
        FlushChanges();
        var found = new HitList(hits, from, dir, MathF.Min(distance, MaxDistance), query);
        Cast(from, dir, query, ref found);
        return found.Finish();
    }

    /// <summary>Whether a ray hits anything; faster than finding out what.</summary>
    public bool IsBlocked(Vector3 from, Vector3 dir, float distance, in QueryParameters query)
    {
        FlushChanges();
        RayHit hit = default;
        var found = new HitList(new Span<RayHit>(ref hit), from, dir, MathF.Min(distance, MaxDistance), query, anyHit: true);
        Cast(from, dir, query, ref found);
        return found.Count > 0;
    }

    /// <summary>
    /// Casts a short ray, only against colliders from <see cref="CollectNearbyStatic"/> and <see cref="CollectNearbyMoving"/>. The ray must stay
    /// in the box for which they were collected, and no collider may have moved since. This suits the wheels of a vehicle: rarely more
    /// than two or three colliders lie below them.
    /// </summary>
    internal int Raycast(List<Collider> near, Vector3 from, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits)
    {
        var found = new HitList(hits, from, dir, distance, query);
        var filter = new QueryFilter(query, QueriesHitTriggers);
        Vector3 to = from + dir * distance;
        Bounds rayBounds = new Bounds(Vector3.Min(from, to), Vector3.Max(from, to)).Grown(BoundsTolerance);
        foreach (Collider collider in near)
        {
            if (collider.Pose.Bounds.Overlaps(rayBounds) && filter.Accepts(collider))
                CastAt(collider, from, dir, ref found);
        }

        return found.Finish();
    }

    /// <summary>Adds fixed colliders whose bounds touch a box. The result stays the same as long as <see cref="GroundVersion"/> does.</summary>
    internal void CollectNearbyStatic(in Bounds box, in QueryParameters query, List<Collider> into) =>
        CollectNear(_fixed, SweptBox.Around(box.Grown(BoundsTolerance)), new QueryFilter(query, QueriesHitTriggers), into);

    /// <summary>Adds the moving colliders in and near a box.</summary>
    internal void CollectNearbyMoving(in Bounds box, in QueryParameters query, List<Collider> into)
    {
        SweptBox around = SweptBox.Around(box.Grown(BoundsTolerance));
        var filter = new QueryFilter(query, QueriesHitTriggers);
        var parts = new BvhTraversal(_moving.Boxes, around, stackalloc int[BvhTraversal.StackSize(_moving.Boxes)]);
        while (parts.Next(0, out int part))
        {
            if (filter.Accepts(_moving[part]))
                CollectNear(_moving[part].Colliders, _moving[part].ToLocal(around), filter, into);
        }
    }

    private static void CollectNear(ColliderTree<Collider> tree, in SweptBox around, in QueryFilter filter, List<Collider> into)
    {
        var walk = new BvhTraversal(tree.Boxes, around, stackalloc int[BvhTraversal.StackSize(tree.Boxes)]);
        while (walk.Next(0, out int item))
        {
            if (filter.Accepts(tree[item]))
                into.Add(tree[item]);
        }
    }

    /// <summary>
    /// Casts many rays on the worker threads. Each ray writes its own part of <paramref name="hits"/>, which is valid once the job is
    /// completed. Code that enables or reshapes a collider meanwhile waits for the job.
    /// </summary>
    public JobHandle ScheduleRays(ReadOnlyMemory<RayCommand> rays, Memory<RayHit> hits, int hitsPerRay, int raysPerJob)
    {
        if (hits.Length < (long)rays.Length * hitsPerRay)
            throw new ArgumentException($"{rays.Length} rays with {hitsPerRay} hits each do not fit into {hits.Length}.", nameof(hits));

        FlushChanges();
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
        if (hits.MaxDistance < 0)
            return;

        var filter = new QueryFilter(query, QueriesHitTriggers);
        var sweep = new SweptBox(from, dir, new Vector3(BoundsTolerance));
        CastAt(_fixed, sweep, sweep, filter, ref hits);
        var parts = new BvhTraversal(_moving.Boxes, sweep, stackalloc int[BvhTraversal.StackSize(_moving.Boxes)]);
        while (parts.Next(hits.MaxDistance, out int part))
        {
            if (filter.Accepts(_moving[part]))
                CastAt(_moving[part].Colliders, _moving[part].ToLocal(sweep), sweep, filter, ref hits);
        }
    }

    /// <param name="own">The sweep in the space of the tree.</param>
    private static void CastAt(ColliderTree<Collider> tree, in SweptBox own, in SweptBox sweep, in QueryFilter filter, ref HitList hits)
    {
        var walk = new BvhTraversal(tree.Boxes, own, stackalloc int[BvhTraversal.StackSize(tree.Boxes)]);
        while (walk.Next(hits.MaxDistance, out int item))
        {
            if (filter.Accepts(tree[item]))
                CastAt(tree[item], sweep.Origin, sweep.Direction, ref hits);
        }
    }

    private static void CastAt(Collider collider, Vector3 from, Vector3 dir, ref HitList hits)
    {
        ref readonly ColliderPose pose = ref collider.Pose;
        hits.Collider = collider;
        pose.Shape.Cast(pose.PointToLocal(from), Vector3.TransformNormal(dir, pose.ToLocal), pose.EdgeTolerance, ref hits);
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
                var found = new HitList(own, ray.Origin, ray.Direction, MathF.Min(ray.Distance, MaxDistance), ray.Query);
                scene.Cast(ray.Origin, ray.Direction, ray.Query, ref found);
                int count = found.Finish();
                if (count < hitsPerRay)
                    own[count] = default;
            }
        }
    }
}
