namespace Vantrel.Core;

/// <summary>Level of the interaction between objects and the water.</summary>
public enum EWaterInteraction
{
    None = 0,
    /// <summary>Rings and wakes are painted on.</summary>
    Stamp = 1,
    /// <summary>Objects also cause simulated waves.</summary>
    Sim = 2
}

/// <summary>Quality settings of the sea.</summary>
/// <param name="visibleWaves">Number of waves drawn in a steady wind, the longest first.</param>
/// <param name="lite">The surface does not read the scene behind it.</param>
/// <param name="farRingStart">The first ring without fine detail.</param>
/// <param name="underwaterFx">0 fog alone, 1 also shimmer and caustics, 2 also bubbles and shafts of light.</param>
/// <param name="tessMaxFactor">0 leaves it to the tuning.</param>
public readonly record struct WaterQualityTier(
    int ringCount, int ringCells, int visibleWaves, int detailLayers, bool chop, bool rainRipple, bool refraction, bool lite, int farRingStart,
    EWaterInteraction interaction, int interactionResolution, float interactionSize, int wakeResolution, bool fxHalfRes, int underwaterFx,
    bool tessellation, float tessMaxFactor)
{
    public bool ReadsSceneDepth => !lite;

    public WaterQualityTier WithoutRefraction() => this with { refraction = false };
    public WaterQualityTier WithTessellation(bool enabled) => this with { tessellation = enabled };

    public WaterQualityTier WithInteraction(EWaterInteraction mode) =>
        mode == EWaterInteraction.Sim ? this with { interaction = mode, interactionResolution = 512, interactionSize = 256 } : this with { interaction = mode };
}

public static class WaterQualityTable
{
    private const bool Yes = true, No = false;
    private const EWaterInteraction Stamp = EWaterInteraction.Stamp, Sim = EWaterInteraction.Sim;

    public static readonly IReadOnlyList<WaterQualityTier> Mobile =
    [
        new(4, 32, 4, 1, chop: No, rainRipple: No, refraction: No, lite: Yes, 3, Stamp, 256, 200, 512, fxHalfRes: Yes, 0, tessellation: No, 0),
        new(6, 48, 8, 2, chop: No, rainRipple: No, refraction: No, lite: No, 4, Stamp, 256, 200, 512, fxHalfRes: Yes, 0, tessellation: No, 0),
        new(6, 64, 16, 2, chop: Yes, rainRipple: Yes, refraction: Yes, lite: No, 4, Stamp, 256, 200, 512, fxHalfRes: Yes, 1, tessellation: Yes, 4),
        new(6, 64, 16, 2, chop: Yes, rainRipple: Yes, refraction: Yes, lite: No, 4, Stamp, 256, 200, 1024, fxHalfRes: Yes, 2, tessellation: Yes, 8)
    ];

    public static readonly IReadOnlyList<WaterQualityTier> Pc =
    [
        new(4, 48, 4, 1, chop: No, rainRipple: No, refraction: No, lite: Yes, 3, Stamp, 512, 200, 512, fxHalfRes: Yes, 0, tessellation: No, 0),
        new(6, 64, 8, 2, chop: Yes, rainRipple: Yes, refraction: Yes, lite: No, 4, Stamp, 512, 200, 1024, fxHalfRes: Yes, 1, tessellation: No, 0),
        new(6, 64, 16, 2, chop: Yes, rainRipple: Yes, refraction: Yes, lite: No, 4, Sim, 512, 256, 1024, fxHalfRes: No, 2, tessellation: Yes, 0),
        new(7, 96, 16, 2, chop: Yes, rainRipple: Yes, refraction: Yes, lite: No, 5, Sim, 512, 256, 1024, fxHalfRes: No, 2, tessellation: Yes, 0)
    ];

    public static WaterQualityTier Get(int level, bool mobile) => (mobile ? Mobile : Pc)[Math.Clamp(level, 0, Pc.Count - 1)];
}
