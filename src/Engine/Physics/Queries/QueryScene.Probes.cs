namespace Vantrel.Engine;

public sealed partial class QueryScene
{
    /// <summary>Sweeps a ball. Fills the nearest hits, sorted by distance, and returns their number.</summary>
    public int SphereCast(Vector3 from, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Sweep(new QueryCapsule(from, Vector3.Zero, radius), dir, distance, query, hits);

    /// <param name="a">Centre of one cap.</param>
    /// <param name="b">Centre of the other.</param>
    public int CapsuleCast(Vector3 a, Vector3 b, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Sweep(new QueryCapsule(a, b - a, radius), dir, distance, query, hits);

    /// <summary>
    /// Sweeps a capsule a short way, only against colliders from <see cref="CollectNearbyStatic"/> and <see cref="CollectNearbyMoving"/>. The
    /// sweep must stay in the box for which they were collected, and no collider may have moved since.
    /// </summary>
    internal int CapsuleCast(List<Collider> near, Vector3 a, Vector3 b, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits)
    {
        var shape = new QueryCapsule(a, b - a, radius);
        var found = new HitList(hits, shape.Center, dir, distance, query);
        var filter = new QueryFilter(query, QueriesHitTriggers);
        var sweep = new SweptBox(shape.Center, dir, shape.Extents + new Vector3(BoundsTolerance));
        Bounds sweptBounds = sweep.BoundsUpTo(distance);
        foreach (Collider collider in near)
        {
            if (filter.Accepts(collider) && collider.Pose.Bounds.Overlaps(sweptBounds))
                collider.Sweep(shape, sweep, query.HitMultipleFaces, ref found);
        }

        return found.Finish();
    }

    /// <param name="halfSize">From the centre to the sides.</param>
    public int BoxCast(Vector3 center, Vector3 halfSize, Quaternion rotation, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Sweep(new QueryBox(center, halfSize, rotation), dir, distance, query, hits);

    /// <summary>Fills the colliders that touch a ball, in the order of their ids, and returns their number.</summary>
    public int OverlapSphere(Vector3 at, float radius, in QueryParameters query, Span<Collider> found) =>
        Overlap(new QueryCapsule(at, Vector3.Zero, radius), query, found);

    public int OverlapCapsule(Vector3 a, Vector3 b, float radius, in QueryParameters query, Span<Collider> found) =>
        Overlap(new QueryCapsule(a, b - a, radius), query, found);

    /// <summary>Fills those of the given colliders that touch a capsule, in the order of their ids, and returns their number.</summary>
    internal int OverlapCapsule(List<Collider> near, Vector3 a, Vector3 b, float radius, in QueryParameters query, Span<Collider> found)
    {
        var shape = new QueryCapsule(a, b - a, radius);
        var filter = new QueryFilter(query, QueriesHitTriggers);
        var box = new Bounds(shape.Center - shape.Extents, shape.Center + shape.Extents);
        int count = 0;
        foreach (Collider collider in near)
        {
            if (count < found.Length && filter.Accepts(collider) && collider.Pose.Bounds.Overlaps(box) && collider.Overlaps(shape))
                found[count++] = collider;
        }

        found[..count].Sort(static (a, b) => a.Id.CompareTo(b.Id));
        return count;
    }

    public int OverlapBox(Vector3 center, Vector3 halfSize, Quaternion rotation, in QueryParameters query, Span<Collider> found) =>
        Overlap(new QueryBox(center, halfSize, rotation), query, found);

    /// <summary>
    /// Adds those triangles of fixed colliders whose bounds touch a box. Solver threads may call it while the scene's thread waits for them.
    /// </summary>
    public void CollectTriangles(in Bounds box, int layerMask, List<NearTriangle> into) => CollectTriangles(box, layerMask, into, keepBoxesWhole: false);

    /// <param name="keepBoxesWhole">Adds each box collider as one entry, whose face is <see cref="StaticTriangleCache.WholeBox"/>: its
    /// triangles depend on the area asked for.</param>
    internal void CollectTriangles(in Bounds box, int layerMask, List<NearTriangle> into, bool keepBoxesWhole)
    {
        SweptBox around = SweptBox.Around(box);
        var filter = new QueryFilter(new QueryParameters { LayerMask = layerMask, Triggers = TriggerMode.Ignore }, false);
        var walk = new BvhTraversal(_fixed.Boxes, around, stackalloc int[BvhTraversal.StackSize(_fixed.Boxes)]);
        while (walk.Next(0, out int item))
        {
            Collider collider = _fixed[item];
            if (!filter.Accepts(collider))
                continue;

            if (keepBoxesWhole && collider.Pose.Shape is CubeShape)
                into.Add(new NearTriangle { Collider = collider, Face = StaticTriangleCache.WholeBox });
            else
                collider.CollectTriangles(box, around, into);
        }
    }

    internal Vector3 ClosestPoint(Collider collider, Vector3 point)
    {
        FlushChanges();
        return collider.NearestPoint(point);
    }

    private int Sweep<T>(in T shape, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) where T : struct, IQueryShape
    {
        FlushChanges();
        var found = new HitList(hits, shape.Center, dir, MathF.Min(distance, MaxDistance), query);
        if (found.MaxDistance < 0)
            return 0;

        var filter = new QueryFilter(query, QueriesHitTriggers);
        var sweep = new SweptBox(shape.Center, dir, shape.Extents + new Vector3(BoundsTolerance));
        SweepAt(_fixed, shape, sweep, sweep, filter, query.HitMultipleFaces, ref found);
        var parts = new BvhTraversal(_moving.Boxes, sweep, stackalloc int[BvhTraversal.StackSize(_moving.Boxes)]);
        while (parts.Next(found.MaxDistance, out int part))
        {
            if (filter.Accepts(_moving[part]))
                SweepAt(_moving[part].Colliders, shape, _moving[part].ToLocal(sweep), sweep, filter, query.HitMultipleFaces, ref found);
        }

        return found.Finish();
    }

    private static void SweepAt<T>(
        ColliderTree<Collider> tree, in T probe, in SweptBox own, in SweptBox sweep, in QueryFilter filter, bool includeAllFaces, ref HitList hits)
        where T : struct, IQueryShape
    {
        var walk = new BvhTraversal(tree.Boxes, own, stackalloc int[BvhTraversal.StackSize(tree.Boxes)]);
        while (walk.Next(hits.MaxDistance, out int item))
        {
            if (filter.Accepts(tree[item]))
                tree[item].Sweep(probe, sweep, includeAllFaces, ref hits);
        }
    }

    private int Overlap<T>(in T shape, in QueryParameters query, Span<Collider> found) where T : struct, IQueryShape
    {
        FlushChanges();
        var filter = new QueryFilter(query, QueriesHitTriggers);
        var sweep = new SweptBox(shape.Center, Vector3.Zero, shape.Extents);
        int count = OverlapAt(_fixed, shape, sweep, filter, found, 0);
        var parts = new BvhTraversal(_moving.Boxes, sweep, stackalloc int[BvhTraversal.StackSize(_moving.Boxes)]);
        while (parts.Next(0, out int part))
        {
            if (filter.Accepts(_moving[part]))
                count = OverlapAt(_moving[part].Colliders, shape, _moving[part].ToLocal(sweep), filter, found, count);
        }

        found[..count].Sort(static (a, b) => a.Id.CompareTo(b.Id));
        return count;
    }

    private static int OverlapAt<T>(ColliderTree<Collider> tree, in T shape, in SweptBox sweep, in QueryFilter filter, Span<Collider> found, int count)
        where T : struct, IQueryShape
    {
        var walk = new BvhTraversal(tree.Boxes, sweep, stackalloc int[BvhTraversal.StackSize(tree.Boxes)]);
        while (count < found.Length && walk.Next(0, out int item))
        {
            if (filter.Accepts(tree[item]) && tree[item].Overlaps(shape))
                found[count++] = tree[item];
        }

        return count;
    }
}
