namespace Vantrel.Engine;

public sealed partial class QueryScene
{
    /// <summary>Fills the nearest hits of a moving ball, sorted, and tells their number.</summary>
    public int SphereCast(Vector3 from, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Sweep(new RoundProbe(from, Vector3.Zero, radius), dir, distance, query, hits);

    /// <param name="a">Centre of one cap.</param>
    /// <param name="b">Centre of the other.</param>
    public int CapsuleCast(Vector3 a, Vector3 b, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Sweep(new RoundProbe(a, b - a, radius), dir, distance, query, hits);

    /// <summary>The same for a short way within which <see cref="CollectNearFixed"/> and <see cref="CollectNearMoving"/> have looked, as long as no collider moves.</summary>
    internal int CapsuleCast(List<Collider> near, Vector3 a, Vector3 b, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits)
    {
        var probe = new RoundProbe(a, b - a, radius);
        var found = new HitList(hits, probe.Center, dir, distance, query);
        var filter = new QueryFilter(query, QueriesHitTriggers);
        var beam = new Beam(probe.Center, dir, probe.Reach + new Vector3(WorldGrace));
        Bounds way = beam.BoundsUpTo(distance);
        foreach (Collider collider in near)
        {
            if (filter.Takes(collider) && collider.Pose.Bounds.Touches(way))
                collider.Sweep(probe, beam, query.HitMultipleFaces, ref found);
        }

        return found.Finish();
    }

    /// <param name="halfSize">From the centre to the sides.</param>
    public int BoxCast(Vector3 center, Vector3 halfSize, Quaternion rotation, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Sweep(new BoxProbe(center, halfSize, rotation), dir, distance, query, hits);

    /// <summary>Fills the colliders that touch a ball, in the order of their ids, and tells their number.</summary>
    public int OverlapSphere(Vector3 at, float radius, in QueryParameters query, Span<Collider> found) =>
        Overlap(new RoundProbe(at, Vector3.Zero, radius), query, found);

    public int OverlapCapsule(Vector3 a, Vector3 b, float radius, in QueryParameters query, Span<Collider> found) =>
        Overlap(new RoundProbe(a, b - a, radius), query, found);

    /// <summary>The same where both have looked.</summary>
    internal int OverlapCapsule(List<Collider> near, Vector3 a, Vector3 b, float radius, in QueryParameters query, Span<Collider> found)
    {
        var probe = new RoundProbe(a, b - a, radius);
        var filter = new QueryFilter(query, QueriesHitTriggers);
        var box = new Bounds(probe.Center - probe.Reach, probe.Center + probe.Reach);
        int count = 0;
        foreach (Collider collider in near)
        {
            if (count < found.Length && filter.Takes(collider) && collider.Pose.Bounds.Touches(box) && collider.IsTouchedBy(probe))
                found[count++] = collider;
        }

        found[..count].Sort(static (a, b) => a.Id.CompareTo(b.Id));
        return count;
    }

    public int OverlapBox(Vector3 center, Vector3 halfSize, Quaternion rotation, in QueryParameters query, Span<Collider> found) =>
        Overlap(new BoxProbe(center, halfSize, rotation), query, found);

    /// <summary>Adds the triangles of fixed colliders that touch a box. Solver threads may ask while the scene's thread waits for them.</summary>
    public void CollectTriangles(in Bounds box, int layerMask, List<NearTriangle> into) => CollectTriangles(box, layerMask, into, keepsBoxesWhole: false);

    /// <param name="keepsBoxesWhole">Box colliders come as one entry, whose face is <see cref="NearGround.WholeBox"/>: their triangles depend on who asks.</param>
    internal void CollectTriangles(in Bounds box, int layerMask, List<NearTriangle> into, bool keepsBoxesWhole)
    {
        Beam around = Beam.Around(box);
        var filter = new QueryFilter(new QueryParameters { LayerMask = layerMask, Triggers = TriggerMode.Ignore }, false);
        var walk = new TreeWalk(_fixed.Boxes, around, stackalloc int[TreeWalk.Room(_fixed.Boxes)]);
        while (walk.Next(0, out int item))
        {
            Collider collider = _fixed[item];
            if (!filter.Takes(collider))
                continue;

            if (keepsBoxesWhole && collider.Pose.Shape is CubeShape)
                into.Add(new NearTriangle { Collider = collider, Face = NearGround.WholeBox });
            else
                collider.CollectTriangles(box, around, into);
        }
    }

    internal Vector3 ClosestPoint(Collider collider, Vector3 point)
    {
        Settle();
        return collider.NearestPoint(point);
    }

    private int Sweep<T>(in T probe, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) where T : struct, IProbe
    {
        Settle();
        var found = new HitList(hits, probe.Center, dir, MathF.Min(distance, LongestWay), query);
        if (found.Distance < 0)
            return 0;

        var filter = new QueryFilter(query, QueriesHitTriggers);
        var beam = new Beam(probe.Center, dir, probe.Reach + new Vector3(WorldGrace));
        SweepAt(_fixed, probe, beam, beam, filter, query.HitMultipleFaces, ref found);
        var parts = new TreeWalk(_moving.Boxes, beam, stackalloc int[TreeWalk.Room(_moving.Boxes)]);
        while (parts.Next(found.Distance, out int part))
        {
            if (filter.Takes(_moving[part]))
                SweepAt(_moving[part].Colliders, probe, _moving[part].Look(beam), beam, filter, query.HitMultipleFaces, ref found);
        }

        return found.Finish();
    }

    private static void SweepAt<T>(
        ColliderTree<Collider> tree, in T probe, in Beam own, in Beam beam, in QueryFilter filter, bool takesEveryFace, ref HitList hits)
        where T : struct, IProbe
    {
        var walk = new TreeWalk(tree.Boxes, own, stackalloc int[TreeWalk.Room(tree.Boxes)]);
        while (walk.Next(hits.Distance, out int item))
        {
            if (filter.Takes(tree[item]))
                tree[item].Sweep(probe, beam, takesEveryFace, ref hits);
        }
    }

    private int Overlap<T>(in T probe, in QueryParameters query, Span<Collider> found) where T : struct, IProbe
    {
        Settle();
        var filter = new QueryFilter(query, QueriesHitTriggers);
        var beam = new Beam(probe.Center, Vector3.Zero, probe.Reach);
        int count = OverlapAt(_fixed, probe, beam, filter, found, 0);
        var parts = new TreeWalk(_moving.Boxes, beam, stackalloc int[TreeWalk.Room(_moving.Boxes)]);
        while (parts.Next(0, out int part))
        {
            if (filter.Takes(_moving[part]))
                count = OverlapAt(_moving[part].Colliders, probe, _moving[part].Look(beam), filter, found, count);
        }

        found[..count].Sort(static (a, b) => a.Id.CompareTo(b.Id));
        return count;
    }

    private static int OverlapAt<T>(ColliderTree<Collider> tree, in T probe, in Beam beam, in QueryFilter filter, Span<Collider> found, int count)
        where T : struct, IProbe
    {
        var walk = new TreeWalk(tree.Boxes, beam, stackalloc int[TreeWalk.Room(tree.Boxes)]);
        while (count < found.Length && walk.Next(0, out int item))
        {
            if (filter.Takes(tree[item]) && tree[item].IsTouchedBy(probe))
                found[count++] = tree[item];
        }

        return count;
    }
}
