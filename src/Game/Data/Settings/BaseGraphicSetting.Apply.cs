/*
 * Turns the record's options into settings of the render pipeline, the display and the effects.
 * ApplyGraphic runs the steps in order: a preset level first overwrites the single options, then
 * these are translated and applied, and listeners are told last. While frames are too slow, lower
 * values are derived at the point of use and the options keep theirs, so a later call without the
 * flag brings back full quality.
 */
namespace Vantrel.Core;

// Applies the options to the engine.
public sealed partial class BaseGraphicSetting
{
    private const int TextureLevels = 3;

    /// <summary>Raised with the record whenever it has been applied.</summary>
    [NotForLua]
    public static StableEvent<BaseGraphicSetting> OnGraphicChanged { get; } = new();

    /// <summary>
    /// Caps the replay at "middle" while degraded: "ultra" gives "middle", but "low" stays "low".
    /// Readers that need the limit must use this, not the field.
    /// </summary>
    public ELevelMoreMoreOption EffectiveModuleDamageReplay =>
        IsDegraded && moduleDamageReplay > ELevelMoreMoreOption.middle ? ELevelMoreMoreOption.middle : moduleDamageReplay;

    public ESuspensionOption EffectiveSuspension =>
        IsDegraded && susptionOption_v2 > ESuspensionOption.player_only ? ESuspensionOption.player_only : susptionOption_v2;

    /// <summary>
    /// The custom level is exempt, so the player's own choices hold even while the flag is set.
    /// </summary>
    private bool IsDegraded => isAdaptiveDegraded && graphicLevel != EGraphicLevel.custom;

    [NotForLua]
    public void ApplyGraphic()
    {
        // Must come first, since all later steps read the options that it sets.
        if (graphicLevel != EGraphicLevel.custom)
            ApplyPreset();

        RenderPipeline pipeline = SceneHost.Current.Service<RenderPipeline>();
        // Changes only these three values and keeps the rest. Texture quality counts upwards but
        // skipped levels count downwards: "ultra" (3) skips 0, "high" (2) skips 1, "low" (0) skips
        // 3.
        pipeline.Quality = pipeline.Quality with
        {
            SkippedTextureLevels = Math.Clamp(TextureLevels - (int)textureQuality, 0, TextureLevels),
            Anisotropy = IsDegraded ? 1 : AnisotropyOf(anisotropic),
            LodBias = GetLodBias(MapDataManager.IsValid ? MapDataManager.Instance.currentMap : null, lod, GameDataManager.isMobile)
        };
        SceneHost.Current.Service<DisplayService>().Display.Pacing = PacingOf(vsync);
        ApplyEffects(pipeline);
        // Comes last, so that listeners find the new settings in force.
        OnGraphicChanged.Invoke(this);
    }

    private void ApplyEffects(RenderPipeline pipeline)
    {
        // Soft particles need the scene depth, so the request is withdrawn when the option is
        // closed or quality is degraded.
        SceneDepth.Request(ESceneDepthReader.VfxSoftParticles, isSoftParticle == EToggleOption.opened && !IsDegraded);
        (PoolManager.MaxInstanceCount, float step) = IsDegraded ? (3, 0.5f) : vfxQuality switch
        {
            ELevelOption.high => (50, 0.08f),
            ELevelOption.middle => (5, 0.1f),
            _ => (3, 0.5f)
        };
        // Starts from the current quality, which keeps the texture and model values that
        // ApplyGraphic has just set.
        pipeline.Quality = pipeline.Quality with { ParticleStep = step };
    }

    /// <summary>The level until the player chooses one. Intel's small integrated GPUs reach some 45 frames a second at "middle".</summary>
    /// <param name="renderer">The renderer's name from the graphics driver.</param>
    [NotForLua]
    public static EGraphicLevel FirstLevelFor(string renderer) =>
        renderer.Contains("HD Graphics", StringComparison.OrdinalIgnoreCase) || renderer.Contains("(ADL-N)", StringComparison.Ordinal) ? EGraphicLevel.low : EGraphicLevel.middle;

    /// <summary>Factor for the distance up to which detailed models are shown. Maps can change it.</summary>
    public static float GetLodBias(MapData? map, ELevelMoreOption level, bool isMobile) => ((isMobile ? map?.mobileLodBias : map?.desktopLodBias) ?? 1) * level switch
    {
        ELevelMoreOption.low => 0.4f,
        ELevelMoreOption.middle => 0.6f,
        ELevelMoreOption.high => 0.8f,
        ELevelMoreOption.ultra => 2,
        _ => 1
    };

    private static int AnisotropyOf(EAnisotropicOption option) => option switch
    {
        EAnisotropicOption.closed => 1,
        EAnisotropicOption.half => 4,
        _ => 16
    };

    /// <summary>
    /// "v_sync" takes the default case, as does any number without a name; "unlimited" still passes
    /// a limit of 999.
    /// </summary>
    private static FramePacing PacingOf(EVsyncOption option) => option switch
    {
        EVsyncOption.fps_20 => new FramePacing(false, 20),
        EVsyncOption.fps_30 => new FramePacing(false, 30),
        EVsyncOption.fps_45 => new FramePacing(false, 45),
        EVsyncOption.fps_60 => new FramePacing(false, 60),
        EVsyncOption.fps_90 => new FramePacing(false, 90),
        EVsyncOption.fps_120 => new FramePacing(false, 120),
        EVsyncOption.fps_144 => new FramePacing(false, 144),
        EVsyncOption.unlimited => new FramePacing(false, 999),
        _ => new FramePacing(true)
    };

    /// <summary>
    /// Overwrites the options in the record itself. Those not set here, such as vsync, remain the
    /// player's choice at every level.
    /// </summary>
    private void ApplyPreset()
    {
        // An option's levels have the same names and numbers as the overall graphics level.
        var level = (ELevelMoreOption)graphicLevel;
        bool isLow = graphicLevel == EGraphicLevel.low;
        // The caller must exclude "custom": as 4, it would count as rich here.
        bool isRich = graphicLevel >= EGraphicLevel.high;

        lod = level;
        viewDistance = level;
        textureQuality = isLow ? ELevelMoreOption.high : ELevelMoreOption.ultra;
        // With AnisotropyOf, "low" gives 1, "middle" and "high" give 4, and "ultra" gives 16.
        anisotropic = isLow ? EAnisotropicOption.closed : graphicLevel == EGraphicLevel.ultra ? EAnisotropicOption.full : EAnisotropicOption.half;

        // Show the module status even at the level "low": without hit points, it is the only display of the vehicle's condition.
        moduleStatus = isLow ? ELevelMoreMoreOption.middle : (ELevelMoreMoreOption)level;
        moduleDamageReplay = (ELevelMoreMoreOption)level;
        susptionOption_v2 = isLow ? ESuspensionOption.closed : ESuspensionOption.player_only;
        isTrackMark = (!isLow).ToOption();
        isDamageStick = (!isLow).ToOption();
        isTerrainDeform = (!isLow).ToOption();
        isSoftParticle = isRich.ToOption();
        vfxQuality = graphicLevel switch
        {
            EGraphicLevel.high => ELevelOption.middle,
            EGraphicLevel.ultra => ELevelOption.high,
            _ => ELevelOption.low
        };
    }
}
