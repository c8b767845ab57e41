using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>Narrow phase of queries: tests single colliders against query shapes, points and each other.</summary>
internal static class ColliderGeometry
{
    // Scratch list, one for each thread: the solver collects triangles on several threads at once.
    [ThreadStatic]
    private static List<Face>? _faces;

    [ThreadStatic]
    private static List<Face>? _otherFaces;

    /// <summary>Adds the first contact of a moving query shape, or with <paramref name="includeAllFaces"/> one for each face.</summary>
    public static void Sweep<T>(this Collider collider, in T shape, in SweptBox sweep, bool includeAllFaces, ref HitList hits) where T : struct, IQueryShape
    {
        Vector3 dir = sweep.Direction;
        var hit = new SweepHit { Distance = hits.MaxDistance };
        hits.Collider = collider;
        if (collider.Pose.Shape is RoundShape round)
        {
            (Vector3 a, Vector3 b) = round.EndsIn(collider.Pose.ToWorld);
            if (shape.SweepCapsule(a, b, round.Radius, dir, ref hit))
                hits.Add(hit.Distance, hit.Point, hit.Normal, isBack: false);
            return;
        }

        if (collider.Contains(shape.Center))
        {
            hits.Add(0, shape.Center, -dir, isBack: false);
            return;
        }

        foreach (ref readonly Face face in collider.Pose.FacesNear(sweep, hits.MaxDistance, _faces ??= []))
        {
            if (includeAllFaces)
                hit.Distance = hits.MaxDistance;
            if (shape.SweepFace(face, dir, hits.IncludeBackFaces, ref hit))
                hits.Add(hit.Distance, hit.Point, hit.Normal, Vector3.Dot(face.Cross, dir) > 0);
        }
    }

    public static bool Overlaps<T>(this Collider collider, in T shape) where T : struct, IQueryShape
    {
        if (collider.Pose.Shape is RoundShape round)
        {
            (Vector3 a, Vector3 b) = round.EndsIn(collider.Pose.ToWorld);
            return shape.OverlapsCapsule(a, b, round.Radius);
        }

        if (collider.Contains(shape.Center))
            return true;

        var around = new SweptBox(shape.Center, Vector3.Zero, shape.Extents);
        foreach (ref readonly Face face in collider.Pose.FacesNear(around, 0, _faces ??= []))
        {
            if (shape.OverlapsFace(face))
                return true;
        }

        return false;
    }

    public static bool Overlaps(this Collider collider, Collider other)
    {
        // A ball, capsule or box is tested as a query shape against the other collider.
        if (other.Pose.Shape is RoundShape or CubeShape)
            return collider.OverlapsSimple(other);
        if (collider.Pose.Shape is RoundShape or CubeShape)
            return other.OverlapsSimple(collider);
        return OverlapsAsMeshes(collider, other);
    }

    public static Vector3 NearestPoint(this Collider collider, Vector3 point)
    {
        if (collider.Pose.Shape is EmptyShape || collider.Contains(point))
            return point;
        if (collider.Pose.Shape is RoundShape round)
            return Vector3.Transform(round.OnSurface(collider.Pose.PointToLocal(point)), collider.Pose.ToWorld);

        // Search around the point with a growing radius, until nothing outside can be nearer than the point found. Most points are close
        // by, while a ground collider has thousands of faces.
        const float farFirst = 1;
        Bounds whole = collider.Pose.Bounds;
        float farthest = Vector3.Distance(point, whole.Center) + whole.Size.Length();
        float searchRadius = Vector3.Distance(point, Vector3.Clamp(point, whole.Min, whole.Max)) + MathF.Min(whole.Size.Length() / 64, farFirst) + 0.01f;
        while (true)
        {
            float nearest = float.PositiveInfinity;
            Vector3 found = point;
            foreach (ref readonly Face face in collider.Pose.FacesNear(new SweptBox(point, Vector3.Zero, new Vector3(searchRadius)), 0, _faces ??= []))
            {
                Vector3 at = Nearest.OnFace(point, face);
                float distance = Vector3.Distance(point, at);
                if (distance < nearest)
                    (nearest, found) = (distance, at);
            }

            // Written so that the search also ends for a point that is NaN.
            if (nearest <= searchRadius || !(searchRadius <= farthest))
                return found;
            searchRadius *= 2;
        }
    }

    /// <summary>Adds the triangles whose bounds overlap a box, for the solver.</summary>
    public static void CollectTriangles(this Collider collider, in Bounds box, in SweptBox aroundBox, List<NearTriangle> into)
    {
        foreach (ref readonly Face face in collider.Pose.FacesNear(aroundBox, 0, _faces ??= []))
        {
            if (!face.Bounds.Overlaps(box))
                continue;

            TriangleEdges smooth = collider.Pose.Shape.GetInternalEdges(face.Index);
            if (collider.Pose.IsMirrored)
                smooth = Face.Mirrored(smooth);
            into.Add(new NearTriangle(face.A, face.B, face.C, Vector3.Normalize(face.Cross), collider, smooth | face.CutEdges, face.Index));
        }
    }

    /// <summary>Whether a point lies inside a solid collider.</summary>
    private static bool Contains(this Collider collider, Vector3 point) => collider.IsSolid && collider.Pose.Shape.Contains(collider.Pose.PointToLocal(point));

    private static bool OverlapsSimple(this Collider collider, Collider simple)
    {
        ref readonly Matrix4x4 m = ref simple.Pose.ToWorld;
        if (simple.Pose.Shape is RoundShape round)
        {
            (Vector3 a, Vector3 b) = round.EndsIn(m);
            return collider.Overlaps(new QueryCapsule(a, b - a, round.Radius));
        }

        var x = new Vector3(m.M11, m.M12, m.M13);
        var y = new Vector3(m.M21, m.M22, m.M23);
        var size = new Vector3(x.Length(), y.Length(), new Vector3(m.M31, m.M32, m.M33).Length());
        return collider.Overlaps(new QueryBox(m.Translation, size / 2, Turn.Look(Vector3.Cross(x, y), y)));
    }

    private static bool OverlapsAsMeshes(Collider a, Collider b)
    {
        ReadOnlySpan<Face> first = a.Pose.FacesNear(SweptBox.Around(b.Pose.Bounds), 0, _faces ??= []);
        ReadOnlySpan<Face> second = b.Pose.FacesNear(SweptBox.Around(a.Pose.Bounds), 0, _otherFaces ??= []);
        foreach (ref readonly Face face in first)
        {
            Bounds box = face.Bounds;
            foreach (ref readonly Face other in second)
            {
                if (box.Overlaps(other.Bounds) && (GoesThrough(face, other) || GoesThrough(other, face)))
                    return true;
            }
        }

        // No edge pierces the other mesh, but one mesh may lie wholly inside the other; then any of its corners does.
        return first.Length > 0 && b.Contains(first[0].A) || second.Length > 0 && a.Contains(second[0].A);
    }

    private static bool GoesThrough(in Face face, in Face other) =>
        Nearest.Pierces(face.A, face.B, other, out _) || Nearest.Pierces(face.B, face.C, other, out _) || Nearest.Pierces(face.C, face.A, other, out _);
}
