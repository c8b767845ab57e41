namespace Vantrel.Core;

public record struct SkyLightingComponentConfig(IWeatherStateSource Source, SkyLightingProfile Lighting, Light? CelestialLight);

/// <summary>
/// Lights the scene as the weather says: sun or moon, the soft light of the sky, and fog. It adds an <see cref="Atmosphere"/> of
/// its own above the map's, which is unchanged when the weather ends.
/// </summary>
public sealed class SkyLightingComponent : GameComponent<SkyLightingComponentConfig>, INotPooled, IUpdatable
{
    public const float AmbientMinInterval = 0.1f;

    /// <summary>
    /// Sine of an elevation. If the sun or moon is lower, a brighter flash of lightning lights the scene from its own
    /// position: light from so low would hardly reach the ground.
    /// </summary>
    private const float LowBody = 0.055f;

    private static readonly Vector3 FlashColor = new(0.85f, 0.9f, 1), Luminance = new(0.2126f, 0.7152f, 0.0722f);

    /// <summary>Irradiance of level ground at a clear noon, which effects take as 1.</summary>
    private static readonly float VfxReference = ClearNoon();

    public float debugAmbientBoost = 1, debugLightBoost = 1;

    private float _ambientTimer;
    private int _ambientVersion = -1;

    public override int UpdateOrder => ComponentOrder.Visual;
    public Atmosphere Air { get; private set; } = null!;

    public override void PreActivate() => Air = sceneObject!.Add<Atmosphere>(static air => air.FogMode = FogMode.ExponentialSquared);
    public override void OnActivate() => Update(0);

    public void ApplyTier(in WeatherQualityTier tier) => Air.HasFog = !OrvelSkyRenderFeature.OwnsFog(tier);

    public void Update(float dt)
    {
        ref readonly WeatherState state = ref Config.Source.State;
        ref readonly SkyGradientKeyframe sky = ref state.gradient;
        Vector3 toBody = SkyLightModel.LightDirection(state), toLight = toBody;
        float flash = state.lightningFlash > 0.001f ? state.lightningFlash : 0;
        Vector3 color = Vector3.Lerp(sky.lightColor, FlashColor, MathF.Min(0.7f * flash, 1));
        float body = debugLightBoost * MathF.Max(sky.lightIntensity, 0), strike = 2 * flash, intensity = body + strike;
        if (toBody.Y < LowBody && strike > body)
            (toLight, color, intensity) = (state.lightningDirection, FlashColor, strike);
        if (Config.CelestialLight is { } light)
        {
            (light.Color, light.Intensity) = (Color.FromLinear(color), intensity);
            light.ShadowStrength = state.shadowStrength * (1 - 0.5f * state.cloudCoverage);

            // Turn the light in small steps, not continuously, or the edges of all shadows would crawl.
            Quaternion turn = Turn.Look(-toLight);
            if (MathF.Abs(Quaternion.Dot(turn, light.Transform.Rotation)) <= 0.999999f)
                light.Transform.Rotation = turn;
        }

        _ambientTimer += GameTime.RealDelta;
        if (Air.Ambient is null || _ambientVersion != Config.Source.DerivedVersion && _ambientTimer >= AmbientMinInterval)
            BuildAmbient(state, toBody);
        Air.Gradient = SkyAmbientModel.ToGradient(sky, state.sunDirection, state.nightFactor, state.skyExposure);
        (Air.FogColor, Air.FogDensity) = (sky.fogColor, MathF.Max(sky.fogDensity * Config.Lighting.queltFogDensityScale * FogBelow(state), 0));

        ShaderGlobals.Set(WeatherShaderIds.VfxAmbient, new Vector4(state.ambientSky * debugAmbientBoost, 1 / VfxReference));
        ShaderGlobals.Set(WeatherShaderIds.VfxLight, new Vector4(color * intensity, 0));
        ShaderGlobals.Set(WeatherShaderIds.VfxLightDir, new Vector4(toLight, 0));
    }

    public override void OnDeactivate()
    {
        if (Air.Exists())
        {
            Air.Enabled = false;
            Air.Remove();
        }

        ShaderGlobals.Set(WeatherShaderIds.VfxAmbient, Vector4.Zero);
        base.OnDeactivate();
    }

    /// <summary>
    /// Mean fog below the camera, as a fraction of that on the ground. The weather's fog thins out with height, the renderer's
    /// own does not: from above it would hide the whole land.
    /// </summary>
    private static float FogBelow(in WeatherState state)
    {
        float altitude = state.cameraAltitudeKm * 1000, onGround = state.fogDensity + state.fogDensity2;
        return onGround <= 0 ? 1 : (state.fogDensity * Mean(state.fogHeightFalloff, state.fogHeight) + state.fogDensity2 * Mean(state.fogHeightFalloff2, state.fogHeight2)) / onGround;

        float Mean(float falloffPer100, float evenUpTo)
        {
            float even = MathF.Max(evenUpTo, 0), thinning = altitude - even, drop = falloffPer100 * 0.01f * thinning;
            return thinning <= 0 || drop < 0.01f ? 1 : (even + thinning * (1 - MathF.Exp(-drop)) / drop) / altitude;
        }
    }

    private static float ClearNoon()
    {
        SkyGradientKeyframe noon = SkyDayCycleDefault.Sample(SkyDayCycleDefault.Clear, 12);
        return Vector3.Dot(SkyAmbientModel.UpIrradiance(noon, Vector3.UnitY, 0) + noon.lightColor * noon.lightIntensity, Luminance);
    }

    private void BuildAmbient(in WeatherState state, Vector3 toLight)
    {
        (_ambientTimer, _ambientVersion) = (0, Config.Source.DerivedVersion);
        ref readonly SkyGradientKeyframe sky = ref state.gradient;
        Vector3 ground = (state.ambientSky + sky.lightColor * (MathF.Max(toLight.Y, 0) * MathF.Max(sky.lightIntensity, 0))) * Config.Lighting.groundAlbedo;
        Air.Ambient = SkyAmbientModel.BuildProbe(
            sky, state.sunDirection, state.nightFactor, state.probeFloor, state.ambientIntensityMul * debugAmbientBoost, ground * debugAmbientBoost);
    }
}
