namespace Vantrel.Core;

// Applies the options to the renderer.
public sealed partial class RPNGraphicSetting
{
    /// <summary>Raised with the record whenever it has been applied.</summary>
    [NotForLua]
    public static StableEvent<RPNGraphicSetting> OnGraphicChanged { get; } = new();

    public EToggleOption GetGlobalIllumination => GameDataManager.IsDEGraphic ? globalIllumination : EToggleOption.closed;
    public EToggleOption GetColorAdjustment => WithPostEffects(isColorAdjustment);
    public EToggleOption GetTonemapping => WithPostEffects(isTonemapping);
    public EToggleOption GetBloom => WithPostEffects(isBloom);
    public EToggleOption GetMotionBlur => WithPostEffects(isMotionBlur);
    public EToggleOption EffectiveOpaqueTexture => isAdaptiveDegraded ? EToggleOption.closed : isOpaqueTexture;

    /// <param name="graphicLevel">The level of <see cref="BaseGraphicSetting"/>, which applies to both records.</param>
    [NotForLua]
    public void ApplyGraphic(EGraphicLevel graphicLevel)
    {
        if (graphicLevel != EGraphicLevel.custom)
            ApplyPreset(graphicLevel);

        bool isDegraded = isAdaptiveDegraded && graphicLevel != EGraphicLevel.custom;
        ELevelMoreOption shadowQuality = isDegraded && shadowQualityLevel > ELevelMoreOption.middle ? ELevelMoreOption.middle : shadowQualityLevel;
        (int cascades, float distance) = shadowDistanceLevel switch
        {
            ELevelMoreOption.low => (1, 20f),
            ELevelMoreOption.middle => (2, 50f),
            ELevelMoreOption.high => (3, 100f),
            _ => (4, 300f)
        };

        if (RPNQualityManager.IsValid)
        {
            RPNQualityManager renderer = RPNQualityManager.Instance;
            renderer.SetHDR(isHDR == EToggleDefaultOption.opened);
            SetRenderScale();
            renderer.SetShadowCasade(cascades);
            renderer.SetShadowDistance(distance);
            renderer.SetShadowResolution(256 << (int)shadowQuality);
            if (MapDataManager.IsValid)
                MapDataManager.Instance.SetMapQuality();
            renderer.SetFxaa(isFxaa.ToBool() && !isDegraded);

            // No multisampling with FXAA or in degraded mode, since it is expensive. Two samples are enough for a picture that is
            // enlarged without FSR: four look the same, and cost old laptop GPUs milliseconds for their memory.
            bool isEnlarged = fsr == EFsrOption.closed && renderScale_v1 < ELevelMoreMoreOption.high;
            renderer.SetEdgeSamples(isFxaa.ToBool() || isDegraded || isHDR == EToggleDefaultOption.closed ? 1 : isEnlarged ? 2 : 4);
            renderer.RefreshGlobalIllumination();
        }

        OnGraphicChanged.Invoke(this);
    }

    /// <summary>Sets the resolution of the scene, unless the temporal upscaler does. Also called when the window is resized.</summary>
    [NotForLua]
    public void SetRenderScale()
    {
        if (!RPNQualityManager.IsValid)
            return;

        RPNQualityManager renderer = RPNQualityManager.Instance;
        renderer.SetFsr1(fsr == EFsrOption.FSR1);
        renderer.SetFsr1Sharpness(fsrSharpen);
        float lines = RpnPipelineUtils.Current!.ScreenSize.Y;
        if (fsr == EFsrOption.closed && GameDataManager.isMobile)
            renderer.SetNativeRenderScale(renderScale_v1 == ELevelMoreMoreOption.fantastic ? 1 : HeightOf((ELevelMoreOption)renderScale_v1) / lines);
        else if (fsr == EFsrOption.closed)
            renderer.SetNativeRenderScale(ScaleOf(renderScale_v1));
        else if (fsr == EFsrOption.FSR1)
        {
            // Each quality is a fixed number of lines, chosen for phones. On a large screen, even "high" and "ultra" could be coarser than the
            // render scale "middle" without an upscaler, so that scale is their minimum.
            float minScale = fsrQuality >= ELevelMoreOption.high && !GameDataManager.isMobile ? ScaleOf(ELevelMoreMoreOption.middle) : 0;
            renderer.SetNativeRenderScale(MathF.Max(minScale, HeightOf(fsrQuality) / lines));
        }
    }

    /// <summary>Lowers the most expensive options to those of a level. The others stay as the player has set them.</summary>
    [NotForLua]
    public void CapAtPreset(EGraphicLevel graphicLevel)
    {
        var cap = new RPNGraphicSetting();
        cap.ApplyPreset(graphicLevel);
        renderScale_v1 = Min(renderScale_v1, cap.renderScale_v1);
        if (fsr != EFsrOption.closed)
            fsrQuality = Min(fsrQuality, (ELevelMoreOption)graphicLevel + 1);   // with this quality, the upscalers draw no more pixels than the level without them
        shadowDistanceLevel = Min(shadowDistanceLevel, cap.shadowDistanceLevel);
        shadowQualityLevel = Min(shadowQualityLevel, cap.shadowQualityLevel);
        skyQuality = Min(skyQuality, cap.skyQuality);
        globalIllumination = EToggleOption.closed;

        static T Min<T>(T one, T other) where T : struct, Enum => Comparer<T>.Default.Compare(one, other) < 0 ? one : other;
    }

    /// <summary>Adds what these options cost to the load that the settings screen shows.</summary>
    public void PerformanceScore(ref int score)
    {
        score += fsr == EFsrOption.closed
            ? 5 * (int)renderScale_v1
            : 5 * (int)fsrQuality;
        score += skyQuality switch
        {
            ELevelMoreMoreOption.middle => 5,
            ELevelMoreMoreOption.high => 30,
            ELevelMoreMoreOption.ultra => 60,
            ELevelMoreMoreOption.fantastic => 100,
            _ => 0
        };
        score += shadowDistanceLevel switch
        {
            ELevelMoreOption.middle => 5,
            ELevelMoreOption.high => 10,
            ELevelMoreOption.ultra => 30,
            _ => 0
        };
    }

    private static EToggleOption WithPostEffects(EToggleOption option) => GameDataManager.IsPostProcessEffects ? option : EToggleOption.closed;

    private static int HeightOf(ELevelMoreOption level) => level switch
    {
        ELevelMoreOption.low => 360,
        ELevelMoreOption.middle => 480,
        ELevelMoreOption.high => 720,
        _ => 1080
    };

    private static float ScaleOf(ELevelMoreMoreOption level) => level switch
    {
        ELevelMoreMoreOption.low => 0.5f,
        ELevelMoreMoreOption.middle => 0.75f,
        ELevelMoreMoreOption.high => 1,
        ELevelMoreMoreOption.ultra => 1.5f,
        _ => 2
    };

    private void ApplyPreset(EGraphicLevel graphicLevel)
    {
        // An option's levels have the same names and numbers as the overall graphics level.
        var level = (ELevelMoreOption)graphicLevel;
        bool isLow = graphicLevel == EGraphicLevel.low;
        bool isRich = graphicLevel >= EGraphicLevel.high;
        bool isUltra = graphicLevel == EGraphicLevel.ultra;

        trackQuality = isRich ? ELevelLessOption.high : ELevelLessOption.middle;
        isHDR = isLow ? EToggleDefaultOption.closed : EToggleDefaultOption.opened;
        isShadowMask = isHDR;
        // Beyond 100 m shadows cost more than they show. Players who want them use the custom level.
        shadowDistanceLevel = isUltra ? ELevelMoreOption.high : level;
        shadowQualityLevel = level;
        isFoliage = isRich ? EToggleDefaultOption.opened : EToggleDefaultOption.closed;
        isOpaqueTexture = isUltra.ToOption();
        renderScale_v1 = (ELevelMoreMoreOption)level;
        fsr = isRich ? EFsrOption.FSR1 : EFsrOption.closed;
        if (isRich)
        {
            fsrQuality = level;
            fsrSharpen = 0.5f;
        }

        isFxaa = EToggleOption.closed;
        if (GameDataManager.IsPostProcessEffects)
        {
            isMotionBlur = EToggleOption.closed;
            isBloom = (!isLow).ToOption();
            isColorAdjustment = (!isLow).ToOption();
            isTonemapping = (!isLow).ToOption();
        }

        if (GameDataManager.IsDEGraphic)
        {
            skyQuality = isLow ? ELevelMoreMoreOption.low : ELevelMoreMoreOption.middle;
            cloudDepthBlend = isUltra.ToOption();
        }
    }
}
