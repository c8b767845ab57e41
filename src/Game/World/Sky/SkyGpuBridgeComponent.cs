/*
 * Turns the weather state into shader globals for sky, light, clouds and fog, and puts a runtime
 * copy of the sky material on the atmosphere of SkyLightingComponent. Update sends the derived
 * groups only if the source's DerivedVersion has moved or a full push is pending; time, camera,
 * cloud drift and lightning go out on every call. ApplyTier requests such a full push, since step
 * counts, galaxy, cirrus and fog depend on the tier. Deactivation resets the globals and puts the
 * former sky back.
 */
using static Vantrel.Core.CloudRenderSettings;
using Ids = Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

public record struct SkyGpuBridgeComponentConfig(IWeatherStateSource Source, SkyLightingProfile Lighting, WeatherCatalog Catalog, Material? SkyMaterialTemplate);

/// <summary>Writes the weather to shader globals. Also owns the sky's material and the noise of the clouds.</summary>
public sealed partial class SkyGpuBridgeComponent : GameComponent<SkyGpuBridgeComponentConfig>, INotPooled, IUpdatable
{
    private const float SecondsADay = 86400, GalaxyShare = 0.4f, MinMie = 0.05f;

    /// <summary>The quality tier that is used until the weather system has set the real one.</summary>
    private static readonly WeatherQualityTier FirstTier = new() { galaxy = true, cirrus = true, cloudSteps = 32, cloudLightSteps = 4 };

    private Atmosphere _air = null!;
    private Material? _savedSky;
    private int _seenDerivedVersion = -1;
    /// <summary>
    /// Forces a full push although the version is unchanged: at the start, and after ApplyTier.
    /// </summary>
    private bool _pushAllPending = true;

    public override int UpdateOrder => 210;
    public WeatherQualityTier Tier { get; private set; } = FirstTier;
    public Material? SkyMaterial { get; private set; }

    public override void OnActivate()
    {
        // SkyLightingComponent must be on the same entity and have run PreActivate, where it
        // creates this atmosphere.
        _air = Entity.Get<SkyLightingComponent>()!.Air;
        // Keywords are set on a copy, so the template stays as it is. Without a template the
        // atmosphere's sky becomes null, and the material's keyword and textures are skipped.
        SkyMaterial = Config.SkyMaterialTemplate is { } template ? new Material(template) { Name = "OrvelSky (runtime)" } : null;
        (_savedSky, _air.Sky) = (_air.Sky, SkyMaterial);
        BindTextures();
        Update(0);
    }

    /// <summary>
    /// Keywords and textures change at once, the values that depend on the tier at the next Update.
    /// </summary>
    public void ApplyTier(in WeatherQualityTier tier)
    {
        Tier = tier;
        SkyMaterial?.SetKeyword(Ids.KeywordStars, tier.stars);
        ShaderGlobals.SetKeyword(Ids.KeywordSurfaceWeather, tier.surfaceWeather);
        BindTextures();
        _pushAllPending = true;
    }

    public void Update(float dt)
    {
        ref readonly WeatherState state = ref Config.Source.State;
        if (_pushAllPending || _seenDerivedVersion != Config.Source.DerivedVersion)
        {
            (_seenDerivedVersion, _pushAllPending) = (Config.Source.DerivedVersion, false);
            PushSky(state, state.gradient, Config.Lighting);
            PushLight(state, Config.Lighting);
            PushCelestials(state);
            PushWeather(state);
            PushClouds(state, Config.Lighting);
            PushFog(state, Config.Lighting);
        }

        PushPerFrame(state);
    }

    public override void OnDeactivate()
    {
        ReleaseNoise();
        WeatherGlobals.ResetToNeutral();
        // A sky that something else has set in the meantime is left alone.
        if (_air.Sky == SkyMaterial)
            _air.Sky = _savedSky;
        base.OnDeactivate();
    }

    private static void Set(ShaderProperty global, float x, float y, float z = 0, float w = 0) => ShaderGlobals.Set(global, new Vector4(x, y, z, w));
    private static void Set(ShaderProperty global, Vector3 xyz, float w) => ShaderGlobals.Set(global, new Vector4(xyz, w));

    private static void PushWeather(in WeatherState state)
    {
        Set(Ids.Wind, state.windDirection.X, state.windDirection.Y, state.windSpeed, state.windTurbulence);
        Set(Ids.PlantWind, state.Wind, 0);
        Set(Ids.Wetness, state.wetnessTarget, state.snowTarget, state.rain, state.snow);

        // The first channel tells a sea at height 0 from no sea at all, as both send a level of 0.
        bool hasSea = OceanManager.IsValid && OceanManager.Instance.IsOceanEnabled;
        Set(Ids.WaterPlane, hasSea ? 1 : 0, hasSea ? OceanManager.Instance.GetSeaLevel() : 0);
    }

    private void BindTextures()
    {
        Texture? noise = Config.Catalog.blueNoise;
        // A missing texture counts as 1 by 1, which keeps the reciprocals finite.
        float width = noise?.Width ?? 1, height = noise?.Height ?? 1;
        ShaderGlobals.SetTexture(Ids.BlueNoise, noise);
        Set(Ids.BlueNoiseSize, width, height, 1 / width, 1 / height);
        ShaderGlobals.SetTexture(Ids.SurfaceWeatherTex, Config.Catalog.surfaceWeatherTexture);
        ShaderGlobals.SetTexture(Ids.CirrusTex, SkyMaterial?.GetTexture(Ids.MatCirrusTex));
        ShaderGlobals.SetTexture(Ids.CloudDetail2D, SkyMaterial?.GetTexture(Ids.MatCloudDetail2DTex) ?? Grey);
    }

    private void PushPerFrame(in WeatherState state)
    {
        ShaderGlobals.Set(Ids.Planet, Config.Source.Planet.ToShaderVector(state.cameraAltitudeKm));
        // Wrapped before the cast, so that the float stays fine enough: just below 86400 its steps
        // are 1/128 s, after ten days without the wrap they would be 1/16 s. Once a day the value
        // jumps back to 0.
        Set(Ids.Time, (float)(state.elapsedSeconds % SecondsADay), state.dayFraction, state.nightFactor);
        Set(Ids.CameraPos, WeatherSystem.GameCamera?.Transform.Position ?? Vector3.Zero, 0);
        Set(Ids.CloudWind, state.windDirection.X, state.windDirection.Y, state.cloudWindOffsetKm, state.windTurbulence);
        Set(Ids.CloudCamera, state.cloudInsideFactor, state.cameraAboveCloudLayer ? 1 : 0, LayerEvalBottom, LayerEvalTop);
        Set(Ids.LightningFlash, state.lightningFlash, state.lightningDirection.X, state.lightningDirection.Y, state.lightningDirection.Z);
    }

    private void PushSky(in WeatherState state, in SkyGradientKeyframe sky, SkyLightingProfile lighting)
    {
        Set(Ids.SunDirection, state.sunDirection, state.sunDirection.Y);
        Set(Ids.MoonDirection, state.moonDirection, state.moonDirection.Y);
        Set(Ids.GradZenith, sky.zenith, MathF.Max(sky.skyHdr, 0.01f));
        Set(Ids.GradZenithTrans, sky.zenithTransition, sky.zenithTransitionPos);
        Set(Ids.GradHorizon, sky.horizon, 1);
        Set(Ids.GradHorizonSun, sky.horizonSun, 1);
        Set(Ids.GradParams, 1, sky.starIntensity, MathF.Max(sky.sunHaloPower, 1));
        Set(Ids.SunRadiance, sky.sunDisc, lighting.sunAngularRadiusDeg * Turn.ToRadians);
        Set(Ids.SunHalo, sky.sunHalo, sky.sunHaloIntensity);
        Set(Ids.MoonRadiance, lighting.moonColor.Rgb * lighting.moonDiscIntensity, lighting.moonAngularRadiusDeg * Turn.ToRadians);
        // The galaxy follows the stars: a star intensity of 0.5 gives it 0.5 * 0.4 = 0.2, and a
        // tier without galaxy gives 0.
        Set(Ids.SkyParams, 1, MathF.Max(state.mieStrength, MinMie), sky.starIntensity, Tier.galaxy ? sky.starIntensity * GalaxyShare : 0);
        ShaderGlobals.Set(Ids.SkyTint, (Vector4)state.skyTint);
        Set(Ids.SkyFloor, state.probeFloor * state.ambientIntensityMul, state.nightFactor);
        Set(Ids.SkySun, state.sunDirection, 1);
        // The last channel follows the moon's height and phase, and is 0 at a new moon.
        Set(Ids.SkyMoon, state.moonDirection, SkyLightModel.MoonSkyScale(state, lighting));
    }

    private void PushLight(in WeatherState state, SkyLightingProfile lighting)
    {
        Vector3 toLight = SkyLightModel.LightDirection(state);
        // Both results are on the sun's scale: a moonIntensity of 0.5 against a sunIntensity of 5
        // leaves a tenth of the moon's curve, before its phase. The test is the one inside
        // LightDirection, so colour and direction switch together, at a solar elevation of -6
        // degrees.
        Vector3 light = SkyLightModel.UseMoonLight(state)
            ? lighting.moonColor.Rgb * SkyLightModel.MoonIlluminanceE1(state, lighting)
            : lighting.sunColor.Rgb * SkyLightModel.SunIlluminanceE1(state, lighting);
        PlanetFrame planet = Config.Source.Planet;
        light *= state.directIntensityMul * AtmosphereMath.Transmittance(planet, planet.SurfaceRadiusKm, toLight, state.mieStrength, steps: 8);
        Set(Ids.CloudLight, light, lighting.cloudAmbientScale);
        Set(Ids.CloudLightDir, toLight, lighting.cloudMultiScatter);
        Set(Ids.CloudPaletteSun, state.gradient.cloudBase, lighting.cloudAmbientScale);
        Set(Ids.CloudPaletteShadow, state.gradient.cloudShadow, 1);
    }

    private void PushCelestials(in WeatherState state)
    {
        Vector3 moon = state.moonDirection, tangent = Vector3.Cross(Vector3.UnitY, moon);
        // Within about 0.06 degrees of straight up or down the cross product nearly vanishes and
        // can't be normalized reliably, so a fixed axis is used. Otherwise a moon at (0, 0, 1)
        // gives right = (1, 0, 0), and the matrix below gets (0, 1, 0) as its second axis.
        Vector3 right = tangent.LengthSquared() < 1e-6f ? Vector3.UnitX : Vector3.Normalize(tangent);
        Set(Ids.MoonParams, state.moonPhase, 1, Config.Lighting.moonGlow);
        ShaderGlobals.Set(Ids.StarsRotation, Matrix4x4.CreateFromQuaternion(state.starsRotation));

        // Shaders read our matrices transposed, and want these three as rows.
        ShaderGlobals.Set(Ids.MoonFrame, Matrix4x4.Transpose(Matrix4x4.Create(new(right, 0), new(Vector3.Cross(moon, right), 0), new(moon, 0), Vector4.UnitW)));
    }

    private void PushClouds(in WeatherState state, SkyLightingProfile lighting)
    {
        // Comes first, because the field size and the two descriptions below read the slots.
        UpdateVariants(state);
        // Cloud heights are sent as distances from the planet's centre: with a ground radius of
        // 6360 km, a base of 1.5 and a thickness of 2, the layer reaches from 6361.5 to 6363.5.
        float ground = Config.Source.Planet.GroundRadiusKm, bottom = ground + state.CloudBaseKm;
        // At least 1 km for a bound variant, as the reciprocal is sent too.
        float field = _deckSlot.Bound is { } look ? MathF.Max(look.coverage.featureKm, 1) : FieldSizeKm;
        Set(Ids.CloudLayer, bottom, bottom + state.CloudThicknessKm, state.cloudCoverage, state.cloudDensity);
        Set(Ids.CloudShape, 0, state.cloudErosion, 0, state.cloudAmbientFloor);
        Set(Ids.CloudMarch, Math.Max(Tier.cloudSteps, 8), Math.Max(Tier.cloudLightSteps, 2), JitterStrength, MaxMarchDistanceKm);
        Set(Ids.CloudFieldParams, 1 / field, field, lighting.weatherMapVariation, FieldSeed);
        // Fog shortens the distance over which clouds fade: a density of 0.4 halves it, since 0.4
        // * 2.5 + 1 = 2, but never to less than 12 km. AerialFadeKm must not be below 12, or
        // Math.Clamp throws.
        Set(Ids.CloudAerial, 1 / Math.Clamp(AerialFadeKm / (state.fogDensity * 2.5f + 1), 12, AerialFadeKm), HorizonFadeY, GroundBounce, SunScale);
        Set(Ids.Cirrus, Tier.cirrus ? state.cirrusAlpha : 0, CirrusAltitudeKm, CirrusTilingPerKm);
        // Metres become kilometres here, with at least 0.2 km of height and 0.1 km of thickness.
        // Coverage is sent as an offset from one half, so 0.5 becomes 0.
        Set(Ids.UpperLayer, ground + MathF.Max(state.altoBaseHeight, 200) * 0.001f, MathF.Max(state.altoThickness, 100) * 0.001f, state.altoCoverage - 0.5f);
        Set(Ids.CloudSkylight, state.deckTopIrradiance * lighting.cloudSkylight, lighting.cloudSkylightFalloff);
        // The depth is there in full as soon as precipitation passes 0.01, while the strength
        // grows with it from near zero.
        Set(Ids.CloudScud, state.Precipitation > 0.01f ? state.CloudThicknessKm * lighting.precipScudDepth : 0, state.Precipitation * lighting.precipScudStrength);
        // The deck's extinction is sent relative to DeckExtinctionPerKm, that of the upper layer
        // without this division.
        ShaderGlobals.Set(Ids.VarParams, Describe(_deckSlot.Bound, VariantExtinctionScale / DeckExtinctionPerKm));
        ShaderGlobals.Set(Ids.UpperParams, Describe(_upperSlot.Bound, VariantExtinctionScale));

        // The first channel is 1 for a bound variant; all four are 0 without one.
        static Vector4 Describe(CloudVariant? look, float scale) => look is null ? Vector4.Zero : new Vector4(1, look.coverageIntensity, look.extinctionPerKm * scale, 0);
    }

    private void PushFog(in WeatherState state, SkyLightingProfile lighting)
    {
        Set(Ids.Fog, state.fogDensity, state.fogHeightFalloff, state.fogHeight, state.fogStartDistance);
        Set(Ids.Fog2, state.fogDensity2, state.fogHeightFalloff2, state.fogHeight2, state.fogMaxOpacity);
        // Aerial perspective, like the volumetric steps below, needs the atmosphere pass as well
        // as its own switch in the tier; otherwise 0 is sent.
        Set(Ids.FogParams, state.fogColorBlend, lighting.fogInscatter, Tier is { atmospherePass: true, aerialPerspective: true } ? lighting.aerialPerspective : 0);
        Set(Ids.VolumetricsParams, Tier is { atmospherePass: true, volumetrics: true } ? Tier.volumetricsSteps : 0, lighting.volumetricsMaxDistance,
            state.volAnisotropy, state.volSunShare);
        // This is the colour that SkyLightingComponent.Update last wrote, so it is current only if
        // that has run first.
        Set(Ids.BuiltinFog, 0, _air.FogColor.X, _air.FogColor.Y, _air.FogColor.Z);
    }
}
