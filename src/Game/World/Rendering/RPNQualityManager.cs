namespace Vantrel.Core;

/// <summary>Adds the features of the renderer, and switches them for settings, weather, decals and views.</summary>
public sealed class RPNQualityManager : IManager<RPNQualityManager>
{
    /// <summary>Draws the handles of editors over the finished picture. Active while there are handles.</summary>
    public const string GizmoFeature = "Gizmo";

    public const string XRayAfterPostFeature = "XRayAfterPost";

    private RenderPipeline _pipeline = null!;
    private IDisplay _display = null!;
    private int _dynamicSkyRefCount, _rtsFogOfWarRefCount;
    private bool _isFsr1;
    private float _fsr1Sharpness;

    private static RPNGraphicSetting Settings => CommonDataManager.Instance.GetRPNGraphic();

    private RenderQuality Quality
    {
        get => _pipeline.Quality;
        set => _pipeline.Quality = value;
    }

    public void SetHDR(bool on) => Quality = Quality with { Hdr = on };
    public void SetEdgeSamples(int count) => Quality = Quality with { MsaaSamples = count };
    public void SetOpaque(bool on) => Quality = Quality with { EnableSceneColorCopy = on };
    public bool GetOpaque() => Quality.EnableSceneColorCopy;
    public bool GetDepthTextureFlag() => SceneDepth.Available;

    public void SetShadow(bool on) => Quality = Quality with { HasShadows = on };
    public void SetShadowDistance(float distance) => Quality = Quality with { ShadowDistance = distance };
    public void SetShadowCasade(int count) => Quality = Quality with { ShadowCascades = count };
    public void SetShadowResolution(int resolution) => Quality = Quality with { ShadowMapSize = resolution };

    public void SetNativeRenderScale(float scale)
    {
        Quality = Quality with { RenderScale = scale };
        GameLog.Info(LogModule.System, $"Set Native Render Scale {scale}");
    }

    /// <summary>Switches FSR 1, which scales the scene up to the size of the screen.</summary>
    public void SetFsr1(bool on)
    {
        _isFsr1 = on;
        SetFsr1Sharpness(_fsr1Sharpness);
    }

    public void SetFsr1Sharpness(float sharpness)
    {
        _fsr1Sharpness = sharpness;
        Quality = Quality with { Sharpness = _isFsr1 ? sharpness : null };
    }

    public void SetFsr2(bool on) => Switch<TemporalUpscalingFeature>(ESceneDepthReader.Fsr2, on);

    /// <summary>Switches FXAA. It stays off with the temporal upscaler, which smooths edges by itself.</summary>
    public void SetFxaa(bool on) => Quality = Quality with { EnableFxaa = on && Settings.fsr != EFsrOption.FSR22 };

    public void SetDecal(bool on) => RpnPipelineUtils.SetRendererFeatureActive("Decal", on);

    /// <summary>Switches the drawn outlines of figures with toon shading.</summary>
    public void SetOutline(bool on) => RpnPipelineUtils.SetRendererFeatureActive<ToonOutlineFeature>(on);
    public void SetBlur(bool on) => RpnPipelineUtils.SetRendererFeatureActive<BackdropBlurFeature>(on);
    public void SetXRayAfterPost(bool active) => SetXRayAfterPostActive(active);
    public void SetXRayAfterPostActive(bool active) => RpnPipelineUtils.SetRendererFeatureActiveByName(XRayAfterPostFeature, active);

    public void SetRtsFogOfWar(bool active) => Switch<RtsFogOfWarRenderFeature>(ESceneDepthReader.RtsFogOfWar, active);

    /// <returns>The shader of the fog; null if it or that of the masks is missing, and then no reference is counted.</returns>
    public Shader? AddRtsFogOfWarRef(out Shader? maskShader)
    {
        maskShader = null;
        if (_pipeline.Find<RtsFogOfWarRenderFeature>() is not { FogShader: { } fog, MaskShader: { } mask })
            return null;

        maskShader = mask;
        if (_rtsFogOfWarRefCount++ == 0)
            SetRtsFogOfWar(true);
        return fog;
    }

    public void RemoveRtsFogOfWarRef()
    {
        _rtsFogOfWarRefCount = Math.Max(_rtsFogOfWarRefCount - 1, 0);
        if (_rtsFogOfWarRefCount == 0)
            SetRtsFogOfWar(false);
    }

    /// <summary>
    /// Switches the weather's sky. While off, it holds no textures. If it has failed, it is tried again when it is next switched on.
    /// </summary>
    public void SetDynamicSky(bool on)
    {
        RpnPipelineUtils.SetRendererFeatureActive<OrvelSkyRenderFeature>(on);
        if (!on)
            _pipeline.Find<OrvelSkyRenderFeature>()?.Dispose();
    }

    public void AddDynamicSkyRef()
    {
        _dynamicSkyRefCount++;
        RefreshGlobalIllumination();
    }

    public void RemoveDynamicSkyRef()
    {
        _dynamicSkyRefCount = Math.Max(_dynamicSkyRefCount - 1, 0);
        RefreshGlobalIllumination();
    }

    /// <summary>Applies the player's setting for global illumination, which is always off while the weather's sky is on.</summary>
    public void RefreshGlobalIllumination() => SetGlobalIllumination(_dynamicSkyRefCount == 0 && Settings.GetGlobalIllumination.ToBool());

    public void SetGlobalIllumination(bool on) => Switch<IndirectLightFeature>(ESceneDepthReader.GlobalIllumination, on);

    protected override void OnCreated()
    {
        base.OnCreated();
        RpnPipelineUtils.Current = _pipeline = SceneHost.Current.Service<RenderPipeline>();
        SceneDepth.Reset();
        RealtimeReflection.Reset();
        WeatherGlobals.ResetToNeutral();
        AddFeatures();
        SetDecal(false);
        SetXRayAfterPostActive(XRayLayerVisibility.IsAfterPostPassNeeded);
        _display = SceneHost.Current.Service<DisplayService>().Display;
        _display.SizeChanged += HandleSizeChanged;
    }

    protected override void OnRemoved()
    {
        _display.SizeChanged -= HandleSizeChanged;
        _rtsFogOfWarRefCount = 0;
        SetRtsFogOfWar(false);
        SetXRayAfterPost(false);
        SetDecal(true);
        SceneDepth.Reset();
        RealtimeReflection.Reset();
        RpnPipelineUtils.Current = null;
        base.OnRemoved();
    }

    private static void HandleSizeChanged() => Settings.SetRenderScale();

    private static void Switch<T>(ESceneDepthReader reader, bool on) where T : RenderFeature
    {
        RpnPipelineUtils.SetRendererFeatureActive<T>(on);
        SceneDepth.Request(reader, on);
    }

    private void AddFeatures()
    {
        _pipeline.Add(new OrvelSceneDepthRenderFeature());
        _pipeline.Add(new OrvelSkyRenderFeature { Active = false });
        _pipeline.Add(new DecalFeature { Active = false });
        _pipeline.Add(new ToonOutlineFeature { Active = false });
        _pipeline.Add(new OrvelWaterRenderFeature());
        _pipeline.Add(new IndirectLightFeature { Active = false });
        _pipeline.Add(new RtsFogOfWarRenderFeature { Active = false });
        _pipeline.Add(new TemporalUpscalingFeature { Active = false });
        _pipeline.Add(new Nightvision.RPN.NightvisionFeature());
        _pipeline.Add(new BackdropBlurFeature { Active = false });
        _pipeline.Add(new LateLayersFeature(XRayAfterPostFeature, LayerMask.Of(SceneLayers.XRay, SceneLayers.InternalReplay)));
        _pipeline.Add(new LateLayersFeature(GizmoFeature, LayerMask.Of(SceneLayers.GizmoLayer)) { Active = false });
    }
}
