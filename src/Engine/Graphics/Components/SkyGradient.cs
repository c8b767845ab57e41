namespace Vantrel.Engine;

/// <summary>The clear sky, from the horizon to the zenith. These colours are light, not paint: linear, and without an upper end.</summary>
/// <param name="MiddleHeight">Where <paramref name="Middle"/> lies, as the sine of its angle above the horizon.</param>
/// <param name="Sunward">The horizon below the sun.</param>
/// <param name="Halo">The glow around the sun, at its strongest.</param>
/// <param name="HaloPower">Higher ones keep the glow closer to the sun.</param>
public readonly record struct SkyGradient(
    Vector3 Zenith, Vector3 Middle, float MiddleHeight, Vector3 Horizon, Vector3 Sunward, Vector3 Halo, float HaloPower)
{
    /// <summary>Towards the sun, where that is not what lights the scene: its afterglow stays while the moon takes over.</summary>
    public Vector3? Sun { get; init; }
}
