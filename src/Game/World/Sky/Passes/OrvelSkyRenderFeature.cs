using Ids = Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

/// <summary>
/// Renders the weather: atmosphere LUTs, clouds and their shadows, shafts of light, drops on the lens. The expensive passes run
/// for the player's camera only; other cameras reuse its clouds.
/// </summary>
public sealed class OrvelSkyRenderFeature : OrvelRenderFeature
{
    private const float MinLensPrecipitation = 0.003f, InsideCloudThreshold = 0.001f;

    private readonly CloudPresenterArbiter _arbiter = new();
    private SkyPasses? _passes;
    private bool _missingLogged, _neutral;

    /// <summary>
    /// Whether one pass may blend atmosphere, shafts of light and clouds over the picture. If not, the first two are missing, and
    /// cloud shadows and clouds in front of objects get passes of their own.
    /// </summary>
    public static bool CompositeEnabled { get; set; } = true;

    /// <summary>Whether clouds are left out, which would hide the land from high above.</summary>
    public static bool IsCloudless { get; set; }

    /// <summary>Index of an <see cref="EWeatherCloudRenderer"/> that replaces the tier's.</summary>
    public static int CloudRendererOverride { get; set; } = -1;
    public static IReadOnlyList<string> PassSamplerNames => SkyPassNames.Timed;

    /// <summary>Whether the weather draws the fog. The renderer's own fog must be off then.</summary>
    public static bool OwnsFog(in WeatherQualityTier tier) => CompositeEnabled && tier.atmospherePass;
    public static bool UsesSkyView(in WeatherQualityTier tier) => OwnsFog(tier) && tier.aerialPerspective;

    /// <summary>Whether a camera shows the weather. Thumbnails and maps do not, as they show no sky, nor do thermal sights.</summary>
    public static bool ShouldRender(Camera camera) =>
        WeatherSystem.IsReady && camera.Clear == ClearMode.Sky && !camera.Orthographic && camera.Profile == RenderProfile.Forward;

    protected override void Enqueue(CameraContext camera, PassQueue queue)
    {
        if (!WeatherSystem.IsReady && !_neutral)
            WeatherGlobals.ResetToNeutral();
        _neutral = !WeatherSystem.IsReady;
        ShaderGlobals.Set(Ids.SurfacesInAir, 0);
        if (!ShouldRender(camera.Camera))
            return;

        WeatherSystem weather = WeatherSystem.Instance;
        WeatherQualityTier tier = weather.Tier;

        // Set even if passes are missing: surfaces compute the weather's fog without them, and the renderer's own fog is off.
        ShaderGlobals.Set(Ids.SurfacesInAir, OwnsFog(tier) ? 1 : 0);
        if (_passes is null || _passes.Lut is null && _passes.LutShader != Shaders.Find(weather.Catalog!.skyLutShader))
            _passes = new SkyPasses(weather.Catalog!, camera.Pipeline.Device);
        if (_passes.Lut is null)
        {
            if (!_missingLogged)
                GameLog.Error(LogModule.System, "OrvelSkyRenderFeature: WeatherCatalog.skyLutShader is not assigned; sky disabled");
            _missingLogged = true;
            return;
        }

        bool isMain = IsMainGameCamera(camera.Camera), composites = OwnsFog(tier) && _passes.Atmosphere is not null;
        queue.Add(_passes.Lut);
        (bool Direct, bool Shafts) used = default;
        if (isMain)
            used = (EnqueueClouds(_passes, queue, tier, weather.StateSource!.State, composites, camera.FrameNumber), EnqueueAir(_passes, queue, tier, weather.StateSource.State));
        else if (_arbiter.Cached != EWeatherCloudRenderer.None)
            ShaderGlobals.Set(Ids.CloudMode, Vector4.UnitX);

        if (!composites)
            return;

        (_passes.Atmosphere!.UseCloudsDirect, _passes.Atmosphere.UseVolumetrics) = used;
        queue.Add(_passes.Atmosphere);
    }

    protected override void OnBroken()
    {
        WeatherGlobals.ResetToNeutral();
        _arbiter.Reset();
    }

    protected override void Release()
    {
        _passes?.Release();
        (_passes, _missingLogged) = (null, false);
        OnBroken();
    }

    /// <returns>True if shafts of light are ray-marched.</returns>
    private static bool EnqueueAir(SkyPasses passes, PassQueue queue, in WeatherQualityTier tier, in WeatherState state)
    {
        passes.Lens?.EnqueueIf(tier.lensEffects && !WeatherSystem.Instance.IsEyeSheltered && state.precipitationFactor * state.Precipitation > MinLensPrecipitation, queue);
        return passes.Volumetrics?.EnqueueIf(CompositeEnabled && tier.volumetrics, queue) ?? false;
    }

    /// <returns>True if clouds are ray-marched directly in this frame.</returns>
    private bool EnqueueClouds(SkyPasses passes, PassQueue queue, in WeatherQualityTier tier, in WeatherState state, bool composites, int frame)
    {
        _arbiter.Resolve(tier, IsCloudless ? (int)EWeatherCloudRenderer.None : CloudRendererOverride, passes is { Field: not null, Panorama: not null }, passes.Direct is not null, state, frame);
        ShaderGlobals.Set(Ids.CloudMode, _arbiter.Mode);
        foreach (ShaderProperty ofOneFrame in (ReadOnlySpan<ShaderProperty>)[Ids.CloudShadowParams, Ids.CloudShadowApply, Ids.CloudNearParams, Ids.CloudLightCacheParams])
            ShaderGlobals.Set(ofOneFrame, Vector4.Zero);

        bool hasClouds = _arbiter.Cached != EWeatherCloudRenderer.None, isDirect = _arbiter.Direct, isInside = state.cloudInsideFactor > InsideCloudThreshold;
        if (hasClouds)
        {
            passes.Field!.WantShadow = tier.cloudShadow;
            queue.Add(passes.Field);
            (passes.Panorama!.Renderer, passes.Panorama.CycleMul) = (_arbiter.Cached, _arbiter.DirectBlend >= 1 ? CloudRenderSettings.PanoramaDirectCycleMul : 1);
            queue.Add(passes.Panorama);
        }

        passes.Direct?.EnqueueIf(isDirect, queue);
        passes.Near?.EnqueueIf(hasClouds && !isDirect && isInside, queue);
        passes.ShadowApply?.EnqueueIf(hasClouds && !OwnsFog(tier) && tier.cloudShadow, queue);
        passes.CloudApply?.EnqueueIf(hasClouds && !isDirect && !composites && (state.cameraAboveCloudLayer || isInside), queue);
        return isDirect;
    }
}
