namespace Vantrel.Engine;

/// <summary>Computes the weights of the clips in a blend space.</summary>
public static class BlendSpace
{
    /// <summary>
    /// Gradient band interpolation (Johansen, "Automated Semi-Procedural Animation for Character Locomotion", 2009). A clip's weight falls
    /// from 1 at its own point to 0 at each of the others; the lowest of these slopes counts. On a line that is linear interpolation
    /// between the two neighbours. The weights add up to 1.
    /// </summary>
    public static void ComputeWeights(ReadOnlySpan<Vector2> points, Vector2 at, Span<float> weights)
    {
        float sum = 0;
        for (int i = 0; i < points.Length; i++)
        {
            float weight = 1;
            foreach (Vector2 other in points)
            {
                Vector2 offset = other - points[i];
                if (offset != Vector2.Zero)
                    weight = MathF.Min(weight, 1 - Vector2.Dot(at - points[i], offset) / offset.LengthSquared());
            }

            sum += weights[i] = MathF.Max(weight, 0);
        }

        for (int i = 0; i < points.Length; i++)
            weights[i] /= sum;
    }
}
