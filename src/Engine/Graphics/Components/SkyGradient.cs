namespace Vantrel.Engine;

/// <summary>Colours of the clear sky, from the horizon to the zenith, as linear light without an upper limit.</summary>
/// <param name="MiddleHeight">Height of <paramref name="Middle"/>, as the sine of its angle above the horizon.</param>
/// <param name="Sunward">Colour of the horizon below a low sun.</param>
/// <param name="Halo">Colour of the glow around the sun, where it is strongest.</param>
/// <param name="HaloPower">Higher values keep the glow closer to the sun.</param>
public readonly record struct SkyGradient(
    Vector3 Zenith, Vector3 Middle, float MiddleHeight, Vector3 Horizon, Vector3 Sunward, Vector3 Halo, float HaloPower)
{
    /// <summary>
    /// Direction towards the sun; null for that of the scene's light. After sunset the sky still glows there while the moon shines.
    /// </summary>
    public Vector3? Sun { get; init; }
}
