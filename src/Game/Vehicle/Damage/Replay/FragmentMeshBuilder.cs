namespace Vantrel.Core;

/// <summary>
/// Builds one mesh of all streaks of a burst, which the shader "streak" lets grow and fade. All four corners of a streak lie at
/// its start. The normal is its direction; the tangent identifies the corner; the texture coordinates are its length and delay.
/// </summary>
public static class FragmentMeshBuilder
{
    public const int MAX_QUADS = 768;
    private const float CONE_TANGENT = 0.27f, BOUNDS_MARGIN = 0.6f;

    private static readonly Vector4[] Corners = [new(0, -1, 0, 1), new(0, 1, 0, 1), new(1, 1, 0, 1), new(1, -1, 0, 1)];
    private static readonly int[] Triangles = [0, 1, 2, 0, 2, 3];

    /// <summary>Builds the mesh. Null for a burst without segments.</summary>
    /// <param name="burst">The real streaks.</param>
    /// <param name="fillerPerSegment">Number of dimmer streaks added around each, as far as there is room.</param>
    public static Mesh? Build(FragmentBurstData burst, int fillerPerSegment)
    {
        if (burst.segments.Count == 0)
            return null;

        List<Streak> streaks = [.. burst.segments.Take(MAX_QUADS).Select((segment, i) => new Streak(segment, segment.end - segment.start, segment.energy, Hash01(burst.seed, i, 0)))];
        int fillers = Math.Min(fillerPerSegment, (MAX_QUADS - streaks.Count) / burst.segments.Count);
        for (int i = 0; i < burst.segments.Count; i++)
        {
            for (int k = 1; k <= fillers; k++)
                streaks.Add(Filler(burst, i, k));
        }

        return new Mesh(ForCorners(static streak => streak.Way.start), [.. Enumerable.Range(0, streaks.Count).SelectMany(static quad => Triangles.Select(corner => quad * 4 + corner))])
        {
            Name = "FragmentStreak",
            Normals = ForCorners(static streak => VectorMath.NormalizeOrZero(streak.Axis)),
            Tangents = [.. streaks.SelectMany(static _ => Corners)],
            Uv = ForCorners(static streak => new Vector2(streak.Axis.Length(), streak.Way.delay)),
            Colors = ForCorners(static streak => new Color(streak.Energy, (int)streak.Way.type / 3f, streak.Luck, 0)),
            Bounds = streaks.Aggregate(Bounds.Empty, static (box, streak) => box.Union(streak.Way.start).Union(streak.Way.start + streak.Axis)).Grown(BOUNDS_MARGIN)
        };

        T[] ForCorners<T>(Func<Streak, T> value) => [.. streaks.SelectMany(streak => Enumerable.Repeat(value(streak), Corners.Length))];
    }

    public static float Hash01(int seed, int index, int salt)
    {
        uint h = unchecked((uint)(seed * 0x165667B1 + index * 0x27D4EB2F + salt * 0x3A17BE79));
        h = unchecked((h ^ h >> 15) * 0x85EBCA77);
        h = unchecked((h ^ h >> 13) * 0xC2B2AE3D);
        return (h & 0xFFFFFF ^ h >> 16) / 16777215f;
    }

    private static Streak Filler(FragmentBurstData burst, int index, int k)
    {
        FragmentBurstData.Segment segment = burst.segments[index];
        Vector3 along = Vector3.Normalize(segment.end - segment.start);
        Vector3 tangent = VectorMath.NormalizeOrZero(Vector3.Cross(along, MathF.Abs(along.Y) > 0.95f ? Vector3.UnitX : Vector3.UnitY));
        Vector3 lateral = tangent * (2 * Random01(3 * k + 1) - 1) + Vector3.Cross(along, tangent) * (2 * Random01(3 * k + 2) - 1);
        float length = Vector3.Distance(segment.start, segment.end) * (0.35f + 0.55f * Random01(3 * k + 3));
        return new Streak(segment, VectorMath.NormalizeOrZero(along + lateral * CONE_TANGENT) * length, segment.energy * (0.25f + 0.3f * Random01(7 * k)), Random01(11 * k));

        float Random01(int salt) => Hash01(burst.seed, index, salt);
    }

    private readonly record struct Streak(FragmentBurstData.Segment Way, Vector3 Axis, float Energy, float Luck);
}
