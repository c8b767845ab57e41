/*
 * Computes closest points between points, finite segments and triangles, for the capsule queries
 * and a fallback of the box's contact point. OfSegments finishes with OnSegment; OfSegmentAndFace,
 * unless Pierces finds a crossing, picks the best of five pairs from OnFace and OfSegments.
 * Nothing is stored, and callers measure the distance between the points themselves.
 */
namespace Vantrel.Engine;

/// <summary>The nearest points of segments and triangles.</summary>
internal static class Nearest
{
    public static Vector3 OnSegment(Vector3 point, Vector3 a, Vector3 b)
    {
        Vector3 segment = b - a;
        float length = segment.LengthSquared();
        // Clamping keeps the result between the ends. A segment shorter than 1e-10 counts as the
        // point a, which avoids dividing by zero.
        return length < 1e-20f ? a : a + segment * Math.Clamp(Vector3.Dot(point - a, segment) / length, 0, 1);
    }

    /// <summary>
    /// The point of a triangle that is nearest to a given point; see Ericson, "Real-Time Collision Detection" (2005), 5.1.5.
    /// </summary>
    public static Vector3 OnFace(Vector3 point, in Face face)
    {
        Vector3 ab = face.B - face.A;
        Vector3 ac = face.C - face.A;
        Vector3 fromA = point - face.A;
        float abA = Vector3.Dot(ab, fromA);
        float acA = Vector3.Dot(ac, fromA);
        if (abA <= 0 && acA <= 0)
            return face.A;

        Vector3 fromB = point - face.B;
        float abB = Vector3.Dot(ab, fromB);
        float acB = Vector3.Dot(ac, fromB);
        if (abB >= 0 && acB <= abB)
            return face.B;

        // Up to a common factor, each outside value is the barycentric weight of the corner
        // opposite its edge. Zero or less puts the point on or beyond that edge; the two dot
        // products then check that it projects between the edge's ends.
        float outsideAB = abA * acB - abB * acA;
        if (outsideAB <= 0 && abA >= 0 && abB <= 0)
            return face.A + ab * (abA / (abA - abB));

        Vector3 fromC = point - face.C;
        float abC = Vector3.Dot(ab, fromC);
        float acC = Vector3.Dot(ac, fromC);
        if (acC >= 0 && abC <= acC)
            return face.C;

        float outsideAC = abC * acA - abA * acC;
        if (outsideAC <= 0 && acA >= 0 && acC <= 0)
            return face.A + ac * (acA / (acA - acC));

        float outsideBC = abB * acC - abC * acB;
        if (outsideBC <= 0 && acB - abB >= 0 && abC - acC >= 0)
            return face.B + (face.C - face.B) * ((acB - abB) / (acB - abB + (abC - acC)));

        // Only the inside is left, so the weights are scaled to a sum of one. For A (0,0,0), B
        // (4,0,0), C (0,4,0) and the point (1,1,5) they are 128, 64 and 64, which gives (1,1,0).
        float all = 1 / (outsideBC + outsideAC + outsideAB);
        return face.A + ab * (outsideAC * all) + ac * (outsideAB * all);
    }

    /// <summary>Closest points of two segments (Ericson, 5.1.9).</summary>
    public static (Vector3 OnFirst, Vector3 OnSecond) OfSegments(Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        Vector3 first = b - a;
        Vector3 second = d - c;
        Vector3 between = a - c;
        float lengthOfFirst = first.LengthSquared();
        float lengthOfSecond = second.LengthSquared();
        if (lengthOfFirst < 1e-20f)
            return (a, OnSegment(a, c, d));
        if (lengthOfSecond < 1e-20f)
            return (OnSegment(c, a, b), c);

        float along = Vector3.Dot(first, second);
        float firstBetween = Vector3.Dot(first, between);
        float secondBetween = Vector3.Dot(second, between);
        float slant = lengthOfFirst * lengthOfSecond - along * along;
        // For nearly parallel segments, with a sine below about 0.001, the division would be
        // unstable, so the search starts at a.
        float fraction = slant > 1e-6f * lengthOfFirst * lengthOfSecond
            ? Math.Clamp((along * secondBetween - firstBetween * lengthOfSecond) / slant, 0, 1)
            : 0;
        // Clamping to the second segment can shift its point, so the first point is projected anew
        // from there.
        Vector3 onSecond = OnSegment(a + first * fraction, c, d);
        return (OnSegment(onSecond, a, b), onSecond);
    }

    /// <summary>Closest points of a segment and a triangle; the same point twice where the segment pierces it.</summary>
    public static (Vector3 OnSegment, Vector3 OnFace) OfSegmentAndFace(Vector3 from, Vector3 to, in Face face)
    {
        if (Pierces(from, to, face, out Vector3 through))
            return (through, through);

        (Vector3 OnSegment, Vector3 OnFace) best = (from, OnFace(from, face));
        Try(ref best, (to, OnFace(to, face)));
        Try(ref best, OfSegments(from, to, face.A, face.B));
        Try(ref best, OfSegments(from, to, face.B, face.C));
        Try(ref best, OfSegments(from, to, face.C, face.A));
        return best;

        static void Try(ref (Vector3 A, Vector3 B) best, (Vector3 A, Vector3 B) other)
        {
            if (Vector3.DistanceSquared(other.A, other.B) < Vector3.DistanceSquared(best.A, best.B))
                best = other;
        }
    }

    /// <summary>Whether a segment goes through a triangle.</summary>
    public static bool Pierces(Vector3 from, Vector3 to, in Face face, out Vector3 through)
    {
        Vector3 normal = face.Cross;
        float height = Vector3.Dot(from - face.A, normal);
        float otherHeight = Vector3.Dot(to - face.A, normal);
        through = from;
        // An end exactly on the plane is no crossing here; OfSegmentAndFace then finds any contact
        // through its other candidates.
        if (height * otherHeight >= 0)
            return false;

        // The normal's length cancels out: heights 3 and -1 put the crossing at 3/4 of the way.
        through = from + (to - from) * (height / (height - otherHeight));
        return IsInside(through, face.A, face.B, normal) && IsInside(through, face.B, face.C, normal) && IsInside(through, face.C, face.A, normal);

        static bool IsInside(Vector3 point, Vector3 a, Vector3 b, Vector3 normal) => Vector3.Dot(Vector3.Cross(b - a, point - a), normal) >= 0;
    }
}
