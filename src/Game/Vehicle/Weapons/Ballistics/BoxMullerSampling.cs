namespace Vantrel.Core;

/// <summary>Random numbers that gather around a middle value, by the method of Box and Muller.</summary>
public static class BoxMullerSampling
{
    /// <param name="mu">The middle.</param>
    /// <param name="sigma">Two thirds of the numbers are no farther away than this.</param>
    public static float GetRandom(float mu, float sigma)
    {
        // From 0 up to 1: the logarithm needs it the other way round.
        float u1 = 1 - Rand.Game.Value();
        float u2 = Rand.Game.Value();
        return mu + sigma * MathF.Sqrt(-2 * MathF.Log(u1)) * MathF.Sin(2 * MathF.PI * u2);
    }
}
