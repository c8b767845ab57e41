using System.Runtime.InteropServices;

namespace Vantrel.Engine;

public sealed partial class QueryScene
{
    // Each thread has its own: the solver asks for near triangles from several at once.
    [ThreadStatic]
    private static List<Face>? _faces;

    private static List<Face> Faces => _faces ??= new List<Face>(256);

    /// <summary>Fills the nearest hits of a moving ball, sorted, and tells their number.</summary>
    public int SphereCast(Vector3 from, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Sweep(new RoundProbe(from, Vector3.Zero, radius), dir, distance, query, hits);

    /// <param name="a">Centre of one cap.</param>
    /// <param name="b">Centre of the other.</param>
    public int CapsuleCast(Vector3 a, Vector3 b, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Sweep(new RoundProbe(a, b - a, radius), dir, distance, query, hits);

    /// <param name="halfSize">From the centre to the sides.</param>
    public int BoxCast(Vector3 center, Vector3 halfSize, Quaternion rotation, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Sweep(new BoxProbe(center, halfSize, rotation), dir, distance, query, hits);

    /// <summary>Fills the colliders that touch a ball, in the order of their ids, and tells their number.</summary>
    public int OverlapSphere(Vector3 at, float radius, in QueryParameters query, Span<Collider> found) =>
        Overlap(new RoundProbe(at, Vector3.Zero, radius), query, found);

    public int OverlapCapsule(Vector3 a, Vector3 b, float radius, in QueryParameters query, Span<Collider> found) =>
        Overlap(new RoundProbe(a, b - a, radius), query, found);

    public int OverlapBox(Vector3 center, Vector3 halfSize, Quaternion rotation, in QueryParameters query, Span<Collider> found) =>
        Overlap(new BoxProbe(center, halfSize, rotation), query, found);

    /// <summary>Adds the triangles of fixed colliders that touch a box. Solver threads may ask while the scene's thread waits for them.</summary>
    public void CollectTriangles(in Bounds box, int layerMask, List<NearTriangle> into)
    {
        List<Face> faces = Faces;
        Beam beam = Beam.Around(box);
        var filter = new QueryFilter(new QueryParameters { LayerMask = layerMask, Triggers = TriggerMode.Ignore }, false);
        var walk = new TreeWalk(_fixed.Boxes, beam, stackalloc int[TreeWalk.Room(_fixed.Boxes)]);
        while (walk.Next(0, out int item))
        {
            Collider collider = _fixed[item];
            if (!filter.Takes(collider))
                continue;

            faces.Clear();
            collider.Shape.CollectFaces(beam.SeenFrom(collider), 0, faces);
            foreach (ref readonly Face local in CollectionsMarshal.AsSpan(faces))
            {
                Face face = local.Moved(collider.ToWorld, collider.IsMirrored);
                if (!face.Bounds.Touches(box))
                    continue;

                TriangleEdges smooth = collider.Shape.SmoothEdges(face.Index);
                if (collider.IsMirrored)
                    smooth = Face.Mirrored(smooth);
                into.Add(new NearTriangle(face.A, face.B, face.C, Vector3.Normalize(face.Cross), collider, smooth | face.CutEdges, face.Index));
            }
        }
    }

    internal Vector3 ClosestPoint(Collider collider, Vector3 point)
    {
        Settle();
        Vector3 local = collider.PlaceToLocal(point);
        if (collider.Shape is EmptyShape || collider.IsSolid && collider.Shape.Contains(local))
            return point;
        if (collider.Shape is RoundShape round)
            return Vector3.Transform(round.OnSurface(local), collider.ToWorld);

        // Look around the point, farther each time, until nothing outside can be nearer than what was found.
        List<Face> faces = Faces;
        Bounds whole = collider.WorldBounds;
        float reach = Vector3.Distance(point, Vector3.Clamp(point, whole.Min, whole.Max)) + whole.Size.Length() / 64 + 0.01f;
        while (true)
        {
            faces.Clear();
            collider.Shape.CollectFaces(new Beam(point, Vector3.Zero, new Vector3(reach)).SeenFrom(collider), 0, faces);
            float nearest = float.PositiveInfinity;
            Vector3 found = point;
            foreach (ref readonly Face face in CollectionsMarshal.AsSpan(faces))
            {
                Vector3 at = Nearest.OnFace(point, face.Moved(collider.ToWorld, collider.IsMirrored));
                float distance = Vector3.Distance(point, at);
                if (distance < nearest)
                    (nearest, found) = (distance, at);
            }

            if (nearest <= reach || reach > 4 * LongestWay)
                return found;
            reach *= 2;
        }
    }

    private int Sweep<T>(in T probe, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) where T : struct, IProbe
    {
        Settle();
        var found = new HitList(hits, probe.Center, dir, MathF.Min(distance, LongestWay), query);
        if (found.Distance < 0)
            return 0;

        var filter = new QueryFilter(query, QueriesHitTriggers);
        var beam = new Beam(probe.Center, dir, probe.Reach + new Vector3(Grace * 5));
        SweepAt(_fixed, probe, beam, filter, query.HitMultipleFaces, ref found);
        SweepAt(_moving, probe, beam, filter, query.HitMultipleFaces, ref found);
        return found.Finish();
    }

    private static void SweepAt<T>(ColliderTree tree, in T probe, in Beam beam, in QueryFilter filter, bool takesEveryFace, ref HitList hits)
        where T : struct, IProbe
    {
        Vector3 dir = beam.Direction;
        var walk = new TreeWalk(tree.Boxes, beam, stackalloc int[TreeWalk.Room(tree.Boxes)]);
        while (walk.Next(hits.Distance, out int item))
        {
            Collider collider = tree[item];
            if (!filter.Takes(collider))
                continue;

            hits.Collider = collider;
            var hit = new ProbeHit { Distance = hits.Distance };
            if (collider.Shape is RoundShape round)
            {
                (Vector3 a, Vector3 b) = round.EndsIn(collider.ToWorld);
                if (probe.MeetsRound(a, b, round.Radius, dir, ref hit))
                    hits.Add(hit.Distance, hit.Point, hit.Normal, isBack: false);
                continue;
            }

            if (collider.IsSolid && collider.Shape.Contains(collider.PlaceToLocal(probe.Center)))
            {
                hits.Add(0, probe.Center, -dir, isBack: false);
                continue;
            }

            List<Face> faces = Faces;
            faces.Clear();
            collider.Shape.CollectFaces(beam.SeenFrom(collider), hits.Distance, faces);
            foreach (ref readonly Face local in CollectionsMarshal.AsSpan(faces))
            {
                Face face = local.Moved(collider.ToWorld, collider.IsMirrored);
                if (takesEveryFace)
                    hit.Distance = hits.Distance;
                if (probe.Meets(face, dir, hits.TakesBackFaces, ref hit))
                    hits.Add(hit.Distance, hit.Point, hit.Normal, Vector3.Dot(face.Cross, dir) > 0);
            }
        }
    }

    private int Overlap<T>(in T probe, in QueryParameters query, Span<Collider> found) where T : struct, IProbe
    {
        Settle();
        var filter = new QueryFilter(query, QueriesHitTriggers);
        int count = OverlapAt(_fixed, probe, filter, found, 0);
        count = OverlapAt(_moving, probe, filter, found, count);
        found[..count].Sort(static (a, b) => a.Id.CompareTo(b.Id));
        return count;
    }

    private static int OverlapAt<T>(ColliderTree tree, in T probe, in QueryFilter filter, Span<Collider> found, int count) where T : struct, IProbe
    {
        var beam = new Beam(probe.Center, Vector3.Zero, probe.Reach);
        var walk = new TreeWalk(tree.Boxes, beam, stackalloc int[TreeWalk.Room(tree.Boxes)]);
        while (count < found.Length && walk.Next(0, out int item))
        {
            Collider collider = tree[item];
            if (filter.Takes(collider) && Touches(probe, beam, collider))
                found[count++] = collider;
        }

        return count;
    }

    private static bool Touches<T>(in T probe, in Beam around, Collider collider) where T : struct, IProbe
    {
        if (collider.Shape is RoundShape round)
        {
            (Vector3 a, Vector3 b) = round.EndsIn(collider.ToWorld);
            return probe.TouchesRound(a, b, round.Radius);
        }

        if (collider.IsSolid && collider.Shape.Contains(collider.PlaceToLocal(probe.Center)))
            return true;

        List<Face> faces = Faces;
        faces.Clear();
        collider.Shape.CollectFaces(around.SeenFrom(collider), 0, faces);
        foreach (ref readonly Face local in CollectionsMarshal.AsSpan(faces))
        {
            if (probe.Touches(local.Moved(collider.ToWorld, collider.IsMirrored)))
                return true;
        }

        return false;
    }
}
