/*
 * Answers overlap and sweep queries of a ball or capsule against triangles, balls and capsules.
 * Overlaps compare the distance between the nearest points with the radii. Sweeps first settle a
 * touch at the start, through StartWithin; otherwise they move a sphere from the first cap's
 * centre against the target stretched by -axis, handing one distance and normal through the
 * SphereSweep calls. The caller's hit changes only when a contact is reported.
 */
namespace Vantrel.Engine;

/// <summary>
/// A ball, or a capsule from one cap's centre to the other. A capsule is swept as a sphere against the Minkowski sum of the target and the
/// capsule's axis.
/// </summary>
internal readonly struct QueryCapsule(Vector3 from, Vector3 axis, float radius) : IQueryShape
{
    public Vector3 Center => from + axis * 0.5f;
    public Vector3 Extents => Vector3.Abs(axis) * 0.5f + new Vector3(radius);
    /// <summary>
    /// The comparison is exact: an axis of any other length, however short, takes the capsule path.
    /// </summary>
    private bool IsBall => axis == Vector3.Zero;

    public bool OverlapsFace(in Face face)
    {
        (Vector3 own, Vector3 other) = NearestTo(face);
        return Vector3.DistanceSquared(own, other) <= radius * radius;
    }

    public bool OverlapsCapsule(Vector3 a, Vector3 b, float otherRadius)
    {
        (Vector3 own, Vector3 other) = Nearest.OfSegments(from, from + axis, a, b);
        return Vector3.DistanceSquared(own, other) <= (radius + otherRadius) * (radius + otherRadius);
    }

    public bool SweepFace(in Face face, Vector3 dir, bool includeBackFaces, ref SweepHit hit)
    {
        Vector3 normal = Vector3.Normalize(face.Cross);
        if (Vector3.Dot(dir, normal) >= 0 && !includeBackFaces)
            return false;

        float height = Vector3.Dot(from - face.A, normal);
        float otherHeight = height + Vector3.Dot(axis, normal);
        // The costlier nearest-point test runs only if the capsule reaches the plane: with radius
        // 0.5, heights 2 and 0.7 skip it, 2 and -1 do not.
        if (MathF.Min(height, otherHeight) <= radius && MathF.Max(height, otherHeight) >= -radius)
        {
            (Vector3 own, Vector3 other) = NearestTo(face);
            Vector3 away = own - other;
            float gap = away.Length();
            if (gap <= radius)
            {
                // A capsule that stands on the face and moves into it is stopped; one that slides off its rim normally is not.
                bool isOnFace = MathF.Abs(Vector3.Dot(away, normal)) >= 0.999f * gap;
                // The factor 0.999 allows about 2.6 degrees off the normal, and an axis that
                // pierces the face, with gap zero, passes too. A refused start ends the test
                // without a sweep.
                return (includeBackFaces || isOnFace || Vector3.Dot(dir, away) < 0) && StartWithin(dir, ref hit);
            }
        }

        float distance = hit.Distance;
        if (!ApproachFace(face, dir, ref distance, ref normal))
            return false;

        hit.Distance = distance;
        hit.Normal = normal;
        Vector3 at = from + dir * distance;
        // The normal points towards this shape, so a ball touches one radius against it. A capsule
        // may touch anywhere along its axis, so the nearest point is searched again at the place
        // of contact.
        hit.Point = IsBall ? at - normal * radius : Nearest.OfSegmentAndFace(at, at + axis, face).OnFace;
        return true;
    }

    public bool SweepCapsule(Vector3 a, Vector3 b, float otherRadius, Vector3 dir, ref SweepHit hit)
    {
        (Vector3 own, Vector3 other) = Nearest.OfSegments(from, from + axis, a, b);
        Vector3 away = own - other;
        float gap = away.Length();
        float reach = radius + otherRadius;
        // With radii 0.5 and 0.3, a gap of 0.2 is a hit in any direction, as this axis lies inside
        // the other body; a gap of 0.6 is one only when approaching.
        if (gap <= reach)
            return (gap < otherRadius || Vector3.Dot(dir, away) < 0) && StartWithin(dir, ref hit);

        float distance = hit.Distance;
        Vector3 normal = default;
        bool isHit = SphereSweep.ToSegment(from, dir, reach, a, b, ref distance, ref normal);
        if (!IsBall)
        {
            // Tests the inside of the parallelogram that the other axis forms when stretched; the
            // next three calls test its remaining sides. With |= they run even after a hit, since
            // a later one may be nearer.
            isHit |= SphereSweep.ToPlate(from, dir, reach, a, b - a, -axis, false, ref distance, ref normal);
            isHit |= SphereSweep.ToSegment(from, dir, reach, a - axis, b - axis, ref distance, ref normal);
            isHit |= SphereSweep.ToSegment(from, dir, reach, a, a - axis, ref distance, ref normal);
            isHit |= SphereSweep.ToSegment(from, dir, reach, b, b - axis, ref distance, ref normal);
        }

        if (!isHit)
            return false;

        Vector3 at = from + dir * distance;
        hit.Distance = distance;
        hit.Normal = normal;
        hit.Point = Nearest.OfSegments(at, at + axis, a, b).OnSecond + normal * otherRadius;
        return true;
    }

    private (Vector3 Own, Vector3 Other) NearestTo(in Face face) =>
        IsBall ? (from, Nearest.OnFace(from, face)) : Nearest.OfSegmentAndFace(from, from + axis, face);

    private bool StartWithin(Vector3 dir, ref SweepHit hit)
    {
        // No contact point is computed for a touch at the start: the shape's own centre is
        // reported, with a normal against the motion.
        hit = new SweepHit { Distance = 0, Point = Center, Normal = -dir };
        return true;
    }

    private bool ApproachFace(in Face face, Vector3 dir, ref float distance, ref Vector3 normal)
    {
        Vector3 a = face.A, b = face.B, c = face.C;
        bool isHit = SphereSweep.ToPlate(from, dir, radius, a, b - a, c - a, true, ref distance, ref normal);
        if (IsBall && isHit)
            return true;   // where a ball hits the inside of a triangle, no edge is nearer

        isHit |= ApproachRim(a, b, dir, ref distance, ref normal);
        isHit |= ApproachRim(b, c, dir, ref distance, ref normal);
        isHit |= ApproachRim(c, a, dir, ref distance, ref normal);
        // This is where the second cap lands. Falling straight down from height 5 with axis
        // (0,-2,0) and radius 0.5, the sphere meets ground at 0, shifted to 2, after 2.5.
        if (!IsBall)
            isHit |= SphereSweep.ToPlate(from, dir, radius, a - axis, b - a, c - a, true, ref distance, ref normal);
        return isHit;
    }

    /// <summary>Sweeps against an edge. For a capsule the edge is stretched along the axis to a parallelogram, whose other rims count too.</summary>
    private bool ApproachRim(Vector3 a, Vector3 b, Vector3 dir, ref float distance, ref Vector3 normal)
    {
        bool isHit = SphereSweep.ToSegment(from, dir, radius, a, b, ref distance, ref normal);
        if (IsBall)
            return isHit;

        isHit |= SphereSweep.ToSegment(from, dir, radius, a - axis, b - axis, ref distance, ref normal);
        // The side at b is left out because ApproachFace goes round the triangle, so each corner
        // is a once.
        isHit |= SphereSweep.ToSegment(from, dir, radius, a, a - axis, ref distance, ref normal);
        isHit |= SphereSweep.ToPlate(from, dir, radius, a, b - a, -axis, false, ref distance, ref normal);
        return isHit;
    }
}
