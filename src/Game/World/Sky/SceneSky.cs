namespace Vantrel.Core;

/// <summary>
/// Computes the sky of a clear day from hour, date and latitude: the sun's position, its light and that of the sky, and the distance
/// haze. Thus light, shadows, haze and horizon agree.
/// </summary>
public sealed class SceneSky : SceneComponent
{
    // The sun's height at which night begins, and at which it is complete.
    private const float NightStart = -2, NightFull = -12;

    /// <summary>Light that is left in the sky at night.</summary>
    private static readonly Vector3 NightSkyFloor = new(0.17f, 0.22f, 0.34f);

    /// <summary>Fraction of the sky that is covered by clouds, with their whiter light.</summary>
    private const float CloudShare = 0.36f;

    /// <summary>Albedo of the ground.</summary>
    private const float GroundAlbedo = 0.26f;

    /// <summary>Factors from the day cycle's haze and sunlight to the renderer's units.</summary>
    private const float FogScale = 0.04f;
    public const float SunScale = 1.65f;

    /// <summary>Fraction of the sunlight that a cloud absorbs.</summary>
    private const float CloudShadows = 0.5f;

    // The layers that cast shadows in the distance.
    private static readonly LayerMask Standing = LayerMask.Of(SceneLayers.DefaultLayer, SceneLayers.BuildingLayer);
    private static readonly LayerMask Moving = LayerMask.Of(SceneLayers.VehicleRig);

    private static readonly ShaderProperty SunDisc = ShaderProperty.Id("_SunDisc"), Stars = ShaderProperty.Id("_Stars"), CloudMap = ShaderProperty.Id("_CloudMap");
    private static readonly ShaderProperty CloudLight = ShaderProperty.Id("_CloudLight"), CloudMiddle = ShaderProperty.Id("_CloudMiddle"), CloudShade = ShaderProperty.Id("_CloudShade");

    /// <summary>Local solar time, from 0 to 24.</summary>
    public float hour = 14;

    /// <summary>In degrees, north of the equator.</summary>
    public float latitude = 45;
    public int dayOfYear = 200;

    /// <summary>Size in metres of the box around this object in which distant things cast shadows.</summary>
    public Vector3 size = new(1000, 120, 1000);

    /// <summary>Cloud map for the sky's shader. Without it there are no clouds.</summary>
    public Texture? clouds;

    private Light? _light;
    private Atmosphere? _atmosphere;
    private Material? _material;

    /// <summary>Sets the lighting that follows from the values above.</summary>
    public void Apply()
    {
        DateTime time = new DateTime(2022, 1, 1, 0, 0, 0, DateTimeKind.Unspecified).AddDays(dayOfYear - 1).AddHours(hour);
        CelestialSolver.Result sky = CelestialSolver.Solve(time, latitude, longitudeDeg: 0, utcOffsetHours: 0);
        SkyGradientKeyframe key = SkyDayCycleDefault.Sample(SkyDayCycleDefault.Clear, hour);
        SkyLightModel.ApplySunElevation(ref key, sky.solarElevationDeg);
        float night = Math.Clamp((sky.solarElevationDeg - NightStart) / (NightFull - NightStart), 0, 1);
        Vector3 toLight = sky.solarElevationDeg < SkyLightModel.MoonSwitchElevation ? sky.moonDirection : sky.sunDirection;
        Paint(_material!, key, clouds);
        _atmosphere!.Sky = _material;
        Apply(key, sky.sunDirection, toLight, night);
    }

    /// <summary>Lights the scene by the given sky.</summary>
    /// <param name="night">From 0 by day to 1.</param>
    public void Apply(in SkyGradientKeyframe key, Vector3 toSun, Vector3 toLight, float night)
    {
        _light!.Color = Color.FromLinear(key.lightColor);
        _light.Intensity = key.lightIntensity;
        _light.Transform.Rotation = Turn.Look(-toLight);
        _light.FarShadows = new FarShadows(Bounds.FromCenter(Transform.Position, size), Standing, Moving);

        Vector3 floor = NightSkyFloor * night + key.cloudMid * CloudShare;
        Vector3 onGround = SkyAmbientModel.UpIrradiance(key, toSun, night) + floor + key.lightColor * (key.lightIntensity * MathF.Max(0, toLight.Y));
        _atmosphere!.Ambient = SkyAmbientModel.BuildProbe(key, toSun, night, floor, skyScale: 1, onGround * GroundAlbedo);
        _atmosphere.Gradient = SkyAmbientModel.ToGradient(key, toSun, night, exposure: 1);
        (_atmosphere.HasFog, _atmosphere.FogMode, _atmosphere.FogDensity) = (true, FogMode.Haze, key.fogDensity * FogScale);
        _atmosphere.CloudShadows = clouds is null ? 0 : CloudShadows;
    }

    /// <summary>Sets what the sky's shader draws over the clear sky: the sun's disc, stars and clouds.</summary>
    public static void Paint(Material material, in SkyGradientKeyframe key, Texture? clouds)
    {
        material.Set(SunDisc, new Vector4(key.sunDisc, 0));
        material.Set(Stars, key.starIntensity);
        material.Set(CloudMap, clouds);
        material.Set(CloudLight, new Vector4(key.cloudBase, 0));
        material.Set(CloudMiddle, new Vector4(key.cloudMid, 0));
        material.Set(CloudShade, new Vector4(key.cloudShadow, 0));
    }

    protected override void OnCreated()
    {
        _light = Scene.Create("Sun", Transform).Add<Light>(static sun => (sun.Gain, sun.Sets) = (SunScale, true));
        _atmosphere = Object.Add<Atmosphere>();
        _material = new Material(Shaders.Get("sky"));
        Apply();
    }
}
