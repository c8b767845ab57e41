namespace Vantrel.Core;

/// <summary>Normally distributed random numbers (Box–Muller transform).</summary>
public static class BoxMullerSampling
{
    /// <param name="mu">Mean.</param>
    /// <param name="sigma">Standard deviation.</param>
    public static float GetRandom(float mu, float sigma)
    {
        // Value() is in [0, 1), but the logarithm needs (0, 1].
        float u1 = 1 - Rand.Game.Value();
        float u2 = Rand.Game.Value();
        return mu + sigma * MathF.Sqrt(-2 * MathF.Log(u1)) * MathF.Sin(2 * MathF.PI * u2);
    }
}
