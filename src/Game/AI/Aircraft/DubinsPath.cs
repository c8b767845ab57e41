namespace Vantrel.Core;

/// <summary>Left, straight on, right.</summary>
public enum DubinsSegType { L = 0, S = 1, R = 2 }

/// <summary>
/// The shortest path between two positions and headings with a minimum turn radius: three segments, each a turn or a straight
/// (Dubins, 1957). Positions are (x, z), headings radians from +X towards +Z; left turns increase them.
/// </summary>
public readonly record struct DubinsPath(
    Vector2 start, float startAngle, float radius, DubinsSegType seg0, DubinsSegType seg1, DubinsSegType seg2, float len0, float len1, float len2)
{
    /// <summary>In radians. A turn this close to none or to a full circle is a rounding error: no turn is needed.</summary>
    private const float AngleEpsilon = 0.001f;

    public float totalLength => len0 + len1 + len2;

    public static DubinsPath SolveDubins(Vector2 start, float startAngle, Vector2 end, float endAngle, float radius)
    {
        var trip = new Query(start, startAngle, end, endAngle, radius);
        const DubinsSegType left = DubinsSegType.L, right = DubinsSegType.R;

        // Never null: two turns in the same direction can always be joined by a straight.
        DubinsPath best = trip.TryCSC(left, left)!.Value;
        foreach (DubinsPath? other in (ReadOnlySpan<DubinsPath?>)[trip.TryCSC(right, right), trip.TryCSC(left, right), trip.TryCSC(right, left), trip.TryCCC(left), trip.TryCCC(right)])
        {
            if (other?.totalLength < best.totalLength)
                best = other.Value;
        }

        return best;
    }

    public static Vector2 ToDirection(float heading) => new(MathF.Cos(heading), MathF.Sin(heading));

    public static float ToHeading(Vector2 offset) => MathF.Atan2(offset.Y, offset.X);

    /// <summary>The position after this many metres.</summary>
    public Vector2 GetPointAt(float distance)
    {
        (Vector2 position, float heading) = (start, startAngle);
        foreach ((DubinsSegType kind, float length) in (ReadOnlySpan<(DubinsSegType, float)>)[(seg0, len0), (seg1, len1), (seg2, len2)])
        {
            float flown = Math.Clamp(distance, 0, length), turned = heading + GetTurnSign(kind) * flown / radius;
            position = kind == DubinsSegType.S ? position + ToDirection(heading) * flown : CircleCenter(kind, position, heading, radius) - CircleCenter(kind, default, turned, radius);
            (heading, distance) = (turned, distance - length);
        }

        return position;
    }

    private static int GetTurnSign(DubinsSegType kind) => kind switch { DubinsSegType.L => 1, DubinsSegType.R => -1, _ => 0 };

    private static Vector2 CircleCenter(DubinsSegType turn, Vector2 point, float heading, float radius) => point + ToDirection(heading + GetTurnSign(turn) * MathF.PI / 2) * radius;

    private readonly record struct Query(Vector2 Start, float StartAngle, Vector2 End, float EndAngle, float Radius)
    {
        /// <summary>Computes a path of a turn, a straight and a turn. Null if two opposite circles overlap.</summary>
        public DubinsPath? TryCSC(DubinsSegType first, DubinsSegType last)
        {
            Vector2 between = CircleCenter(last, End, EndAngle, Radius) - CircleCenter(first, Start, StartAngle, Radius);
            float distance = between.Length(), heading = distance < 0.001f ? StartAngle : ToHeading(between), straight = distance;
            if (first != last)
            {
                if (distance < 2 * Radius)
                    return null;
                heading += GetTurnSign(first) * MathF.Asin(2 * Radius / distance);
                straight = MathF.Sqrt(distance * distance - 4 * Radius * Radius);
            }

            return new DubinsPath(Start, StartAngle, Radius, first, DubinsSegType.S, last, ArcLength(first, StartAngle, heading), straight, ArcLength(last, heading, EndAngle));
        }

        /// <summary>Computes a path of three turns, the middle one opposite. Null if its circle cannot touch both others, or these are one.</summary>
        public DubinsPath? TryCCC(DubinsSegType outer)
        {
            Vector2 between = CircleCenter(outer, End, EndAngle, Radius) - CircleCenter(outer, Start, StartAngle, Radius);
            float distance = between.Length();
            if (distance > 4 * Radius || distance < 0.001f)
                return null;

            DubinsSegType inner = outer == DubinsSegType.L ? DubinsSegType.R : DubinsSegType.L;
            float swing = GetTurnSign(outer) * (MathF.Acos(distance / (4 * Radius)) + MathF.PI / 2), into = ToHeading(between) + swing, outOf = ToHeading(between) - swing;
            return new DubinsPath(Start, StartAngle, Radius, outer, inner, outer, ArcLength(outer, StartAngle, into), ArcLength(inner, into, outOf), ArcLength(outer, outOf, EndAngle));
        }

        private float ArcLength(DubinsSegType turn, float from, float to)
        {
            float angle = GetTurnSign(turn) * (to - from);
            angle -= MathF.Tau * MathF.Floor(angle / MathF.Tau);
            return angle is < AngleEpsilon or > MathF.Tau - AngleEpsilon ? 0 : angle * Radius;
        }
    }
}
