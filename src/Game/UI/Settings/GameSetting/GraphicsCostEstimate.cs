namespace Vantrel.Core;

/// <summary>Rough estimate of the GPU load of the graphics settings.</summary>
internal static class GraphicsCostEstimate
{
    /// <summary>Fractions of the bar from which the load counts as moderate or heavy.</summary>
    public const float Moderate = 0.25f, Heavy = 0.6f;

    /// <summary>The score that fills the bar, and the frame rate that scores are meant for.</summary>
    private const float MaxScore = 200, ReferenceFps = 60;

    /// <summary>Estimates the load, from 0 to 1.</summary>
    public static float Estimate(BaseGraphicSetting basics, RPNGraphicSetting picture)
    {
        int score = 10 + 2 * (int)basics.textureQuality + 5 * (int)basics.lod + 5 * (int)basics.viewDistance + 5 * (int)basics.vfxQuality
            + (GameDataManager.IsDEGraphic ? 5 * (int)basics.oceanQuality_v3 : 0) + 8 * (int)basics.susptionOption_v2
            + (picture.isFoliage == EToggleDefaultOption.opened ? 10 : 0) + (picture.GetGlobalIllumination.ToBool() ? 30 : 0);
        picture.PerformanceScore(ref score);
        return Math.Clamp(score * GetTargetFps(basics.vsync) / ReferenceFps / MaxScore, 0, 1);
    }

    private static float GetTargetFps(EVsyncOption option) => option switch
    {
        EVsyncOption.fps_20 => 20,
        EVsyncOption.fps_30 => 30,
        EVsyncOption.fps_45 => 45,
        EVsyncOption.fps_90 => 90,
        EVsyncOption.fps_120 => 120,
        EVsyncOption.fps_144 or EVsyncOption.unlimited => 144,
        _ => ReferenceFps
    };
}
