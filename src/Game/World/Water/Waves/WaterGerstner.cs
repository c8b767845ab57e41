namespace Vantrel.Core;

/// <summary>Sum of Gerstner waves. The same as in seawaves.glsl.</summary>
public static class WaterGerstner
{
    /// <summary>The smallest normal float.</summary>
    public const float Tiny = 1.1754944e-38f;

    /// <summary>Computes the displacement of the water that is at this position when the sea is still.</summary>
    /// <param name="local">Position relative to the origin of the packed waves.</param>
    /// <param name="spacingEff">With <paramref name="fade"/>, from <see cref="WaterClipmapLayout.Attenuation"/>.</param>
    /// <param name="jacobian">Below 1 where the water is compressed, as in a crest.</param>
    public static void Evaluate(ReadOnlySpan<Vector4> a, ReadOnlySpan<Vector4> b, int count, Vector2 local, float spacingEff, float fade, float minWavelength,
        out Vector3 displacement, out Vector3 normal, out float jacobian)
    {
        displacement = Vector3.Zero;
        float xx = 1, zz = 1, xz = 0;
        Vector2 slope = Vector2.Zero;
        for (int i = 0; i < count; i++)
        {
            float weight = WaterClipmapLayout.WaveWeight(b[i].Z, spacingEff) * fade;
            if (minWavelength > 0)
                weight *= Smooth((b[i].Z - minWavelength) / minWavelength);
            if (weight <= 0)
                continue;

            var direction = new Vector2(a[i].X, a[i].Y);
            float k = a[i].Z, height = b[i].X * weight, chop = b[i].Y * weight;
            (float sin, float cos) = MathF.SinCos(a[i].W + k * Vector2.Dot(direction, local));
            displacement += new Vector3(direction.X * chop * cos, height * sin, direction.Y * chop * cos);
            float pinch = k * chop * sin;
            xx -= direction.X * direction.X * pinch;
            zz -= direction.Y * direction.Y * pinch;
            xz -= direction.X * direction.Y * pinch;
            slope += direction * (k * height * cos);
        }

        jacobian = zz * xx - xz * xz;
        normal = new Vector3(slope.Y * xz - zz * slope.X, jacobian, xz * slope.X - slope.Y * xx);
        normal = normal.LengthSquared() > Tiny ? Vector3.Normalize(normal) : Vector3.UnitY;
    }

    /// <summary>The height at a position. The water there was displaced from elsewhere; its origin is found by fixed-point iteration.</summary>
    public static float SampleHeight(ReadOnlySpan<Vector4> a, ReadOnlySpan<Vector4> b, int count, Vector2 local, float spacingEff, float fade, float minWavelength,
        int iterations, out Vector3 normal)
    {
        Vector3 moved = Vector3.Zero;
        do
        {
            Evaluate(a, b, count, local - new Vector2(moved.X, moved.Z), spacingEff, fade, minWavelength, out moved, out normal, out _);
        }
        while (iterations-- > 0);
        return moved.Y;
    }

    internal static float Smooth(float t)
    {
        t = MathF.Max(float.MinNumber(t, 1), 0);
        return t * t * (3 - 2 * t);
    }
}
