using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

/// <summary>The path of a track around the wheels of one side: the convex hull of their rims.</summary>
internal sealed class BeltPath
{
    private const int PointsPerWheel = 24;
    private const int Samples = 512;

    // Evenly spaced samples of the path: the position and the rotation that a link has at each.
    private readonly (Vector2 Place, Quaternion Turn)[] _samples = new (Vector2, Quaternion)[Samples];

    /// <param name="wheels">Z and Y of each wheel's centre, and its radius.</param>
    public BeltPath(IReadOnlyList<(Vector2 Middle, float Radius)> wheels)
    {
        var rims = new List<Vector2>();
        foreach ((Vector2 middle, float radius) in wheels)
        {
            for (int i = 0; i < PointsPerWheel; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / PointsPerWheel);
                rims.Add(middle + new Vector2(cos, sin) * radius);
            }
        }

        Vector2[] corners = Around(rims);
        float[] ways = new float[corners.Length + 1];
        for (int i = 0; i < corners.Length; i++)
            ways[i + 1] = ways[i] + Vector2.Distance(corners[i], corners[(i + 1) % corners.Length]);
        Length = ways[^1];
        for (int i = 0, corner = 0; i < Samples; i++)
        {
            float way = i * Length / Samples;
            while (way >= ways[corner + 1])
                corner++;
            Vector2 from = corners[corner], to = corners[(corner + 1) % corners.Length];
            float pitch = MathF.Atan2(from.Y - to.Y, to.X - from.X);
            _samples[i] = (Vector2.Lerp(from, to, (way - ways[corner]) / (ways[corner + 1] - ways[corner])), Quaternion.CreateFromAxisAngle(Vector3.UnitX, pitch));
        }
    }

    public float Length { get; }

    /// <summary>Pose of a link at a distance along the closed path.</summary>
    public WorldPose At(float way, float side)
    {
        float at = way / Length;
        at = (at - MathF.Floor(at)) * Samples;
        int sample = Math.Min((int)at, Samples - 1);
        Vector2 place = Vector2.Lerp(_samples[sample].Place, _samples[(sample + 1) % Samples].Place, at - sample);
        return new WorldPose(new Vector3(side, place.Y, place.X), _samples[sample].Turn);
    }

    /// <summary>The convex hull of the points, in order.</summary>
    private static Vector2[] Around(List<Vector2> points)
    {
        var sorted = points.Distinct().OrderBy(static p => p.X).ThenBy(static p => p.Y).ToList();
        var hull = new List<Vector2>();
        foreach (IEnumerable<Vector2> half in new[] { sorted, Enumerable.Reverse(sorted) })
        {
            int start = hull.Count;
            foreach (Vector2 point in half)
            {
                while (hull.Count >= start + 2 && IsInside(hull[^2], hull[^1], point))
                    hull.RemoveAt(hull.Count - 1);
                hull.Add(point);
            }

            hull.RemoveAt(hull.Count - 1);
        }

        return [.. hull];
    }

    private static bool IsInside(Vector2 a, Vector2 b, Vector2 c) => (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X) <= 0;
}
