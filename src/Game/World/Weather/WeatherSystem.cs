using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>
/// Controls the sky and the weather of a scene. It builds them below the scene's <see cref="WeatherRigBootstrap"/>, and adapts their
/// quality to the settings.
/// </summary>
[LuaApi]
public sealed partial class WeatherSystem : IManager<WeatherSystem>
{
    /// <summary>About the 20th of August: at the hours that the settings call dawn and dusk the sun stands just above the horizon.</summary>
    private const int DefaultDayOfYear = 232;

    private IAssetHandle<WeatherCatalog>? _catalog;
    private WeatherRigBootstrap? _rig;
    private GameEntity? _entity;
    private WeatherStateComponent? _stateComponent;
    private bool _activating;

    public static bool IsReady => IsValid && Instance.IsActive;
    public bool IsActive => _entity is { State: EntityState.Active };
    public IWeatherStateSource? StateSource => _stateComponent;
    public WeatherQualityTier Tier { get; private set; }

    /// <summary>Null until it is loaded.</summary>
    public WeatherCatalog? Catalog => _catalog?.Asset;
    public WeatherAPI CurrentWeather => IsActive ? _stateComponent!.CurrentWeather : WeatherAPI.ClearSky;

    /// <summary>Date and time of the sky. Scripts get them in seconds: os.date("!%H:%M", …) shows the time.</summary>
    public DateTime CurrentDateTime => IsActive ? _stateComponent!.Clock.DateTime : default;

    /// <summary>Whether the player looks from inside a vehicle: it neither rains nor snows there.</summary>
    internal bool IsEyeIndoors { get; set; }

    /// <summary>Whether the camera is indoors or under water, where it neither rains nor snows.</summary>
    internal bool IsEyeSheltered => IsEyeIndoors || WaterSystem.IsReady && WaterSystem.Instance.StateSource!.State.isCameraUnderwater;

    /// <summary>Variant of the clouds that is shown instead of the weather's own.</summary>
    public string? CloudVariantOverride { get; private set; }
    public string? UpperVariantOverride { get; private set; }

    internal static Camera? GameCamera => CamManager.IsValid && CamManager.Instance.GetGameCamera() is { } camera && camera.Exists() ? camera : null;

    /// <summary>The state, for methods that change it. While there is no weather, it is null, and an error is logged.</summary>
    private WeatherStateComponent? Running
    {
        get
        {
            if (IsActive)
                return _stateComponent;

            GameLog.Error(LogModule.System, "WeatherSystem API called while inactive; call ActivateAsync first");
            return null;
        }
    }

    /// <summary>Begins with a clear sky. If that fails, <see cref="IsActive"/> stays false.</summary>
    public async Task ActivateAsync()
    {
        if (IsActive || _activating)
            return;
        if (_rig is null)
        {
            GameLog.Error(LogModule.System, "WeatherSystem.ActivateAsync called without a weather rig");
            return;
        }

        _activating = true;
        try
        {
            _catalog ??= await WeatherAssets.LoadAsync<WeatherCatalog>(
                WeatherCatalog.BundleName, Retention.Pinned, static why => $"Weather catalog load failed: {WeatherCatalog.BundleName} ({why})");
        }
        finally
        {
            _activating = false;
        }

        if (Catalog is { } catalog && _rig is { } rig && !IsActive)
            Build(catalog, rig);
    }

    public void Deactivate()
    {
        if (_entity is not { } entity)
            return;

        WeatherGlobals.ResetToNeutral();
        if (RPNQualityManager.IsValid)
        {
            RPNQualityManager.Instance.SetDynamicSky(false);
            RPNQualityManager.Instance.RemoveDynamicSkyRef();
        }

        SceneDepth.Request(ESceneDepthReader.Weather | ESceneDepthReader.Precipitation, false);
        WeatherAPI last = CurrentWeather;
        (_entity, _stateComponent) = (null, null);
        GameWorldRunner.World?.DestroyEntity(entity);
        WeatherStateChangedEvent.Dispatch(last);
    }

    public void AttachRig(WeatherRigBootstrap rig) => _rig = rig;

    public void DetachRig(WeatherRigBootstrap rig)
    {
        if (_rig != rig)
            return;

        Deactivate();
        _rig = null;
    }

    /// <param name="transitionSeconds">Duration of the change, in seconds; below 0 for the usual duration of this weather.</param>
    public void SetWeather(WeatherAPI weather, float transitionSeconds = -1) => Running?.SetWeather(weather, transitionSeconds);
    public void SetDateTime(int year, int dayOfYear, int hour, int minute, int second) => Running?.SetDateTime(year, dayOfYear, hour, minute, second);
    public void SetTimeOfDay(int hour, int minute) => Running?.SetTimeOfDay(hour, minute);
    public void SetTimeProgressMode(TimeProgressModeAPI mode) => Running?.SetTimeProgressMode(mode);
    public void SetCloudLayer(float bottomHeight, float topHeight) => Running?.SetCloudLayer(bottomHeight, topHeight);

    /// <summary>Stops the clock, the drift of the clouds and the lightning. A change of weather that has begun goes on.</summary>
    public void SetPaused(bool paused) => Running?.SetPaused(paused);
    public void SetCloudVariantSeed(int seed) => _stateComponent?.SetCloudVariantSeed(seed);

    /// <summary>
    /// Sets the time and weather that a player has chosen. The sky has today's date only if the player has chosen the time of the device;
    /// otherwise the day of the year is always the same.
    /// </summary>
    public void Apply(DynamicWeatherConfig config)
    {
        if (Running is not { } state)
            return;

        config.ResolveTime(out int hour, out int minute);
        WeatherAPI weather = config.ResolveWeather();
        DateTime today = SkyClockComponent.DeviceTime;
        state.SetTimeProgressMode(config.ResolveTimeProgressMode());
        state.SetDateTime(today.Year, config.timeMode == TimeSettingMode.SystemTime ? today.DayOfYear : DefaultDayOfYear, hour, minute, 0);
        state.SetWeather(weather, 0);
        LogDiagnostics("apply");
    }

    public bool TryCapture(out WeatherClockSnapshot snapshot)
    {
        snapshot = default;
        if (!IsActive)
            return false;

        SkyClockComponent clock = _stateComponent!.Clock;
        DateTime time = clock.DateTime;
        (string? clouds, string? upper) = _stateComponent.CloudLooks;
        snapshot = new WeatherClockSnapshot(
            CurrentWeather, time.Year, time.DayOfYear, time.Hour, time.Minute, time.Second, clock.ProgressMode, clock.Paused,
            clouds, upper, _stateComponent.CloudWindOffsetKm, clock.ElapsedSeconds, _stateComponent.Revision);
        return true;
    }

    /// <param name="age">Age of the snapshot in seconds. Unless it is paused, the sky is moved forward by this time.</param>
    public void Restore(in WeatherClockSnapshot snapshot, float age = 0)
    {
        if (Running is not { } state)
            return;

        state.SetTimeProgressMode(snapshot.ProgressMode);
        if (snapshot.ProgressMode != TimeProgressModeAPI.SystemTime)
            state.SetDateTime(snapshot.Year, snapshot.DayOfYear, snapshot.Hour, snapshot.Minute, snapshot.Second);
        state.SetPaused(snapshot.Paused);
        (state.CloudWindOffsetKm, state.Clock.ElapsedSeconds) = (snapshot.CloudWindOffsetKm, snapshot.ElapsedSeconds);
        state.SetWeather(snapshot.Weather, 0, (snapshot.CloudVariant, snapshot.UpperVariant));
        state.PassTime(age);
        state.Revision = snapshot.Choice ?? state.Revision;
    }

    public void OverrideCloudVariant(string? name) => CloudVariantOverride = string.IsNullOrEmpty(name) ? null : name;
    public void OverrideUpperVariant(string? name) => UpperVariantOverride = string.IsNullOrEmpty(name) ? null : name;
    public void ClearCloudVariantOverride() => CloudVariantOverride = null;
    public void ClearUpperVariantOverride() => UpperVariantOverride = null;

    /// <summary>Switches to the quality tier of the player's settings.</summary>
    public void RefreshTier() => OverrideTier(WeatherQualityTable.Get((int)CommonDataManager.Instance.GetRPNGraphic().skyQuality, GameDataManager.isMobile));
    public void ClearTierOverride() => RefreshTier();

    public void OverrideTier(in WeatherQualityTier tier)
    {
        Tier = tier;
        ReapplyTier();
    }

    public void ReapplyTier()
    {
        if (!IsActive)
            return;

        _entity!.Get<SkyLightingComponent>()!.ApplyTier(Tier);
        _entity.Get<SkyGpuBridgeComponent>()!.ApplyTier(Tier);
        _entity.Get<SkyReflectionComponent>()!.ApplyTier(Tier);
        _entity.Get<PrecipitationComponent>()!.ApplyTier(Tier);
        SceneDepth.Request(ESceneDepthReader.Weather, Tier.ReadsSceneDepth);
        SceneDepth.Request(ESceneDepthReader.Precipitation, Tier.softPrecipitation);
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        Listen(RPNGraphicSetting.OnGraphicChanged, _ => RefreshTier());
        RefreshTier();
    }

    protected override void OnRemoved()
    {
        Deactivate();
        _catalog?.Dispose();
        base.OnRemoved();
    }

    private void Build(WeatherCatalog catalog, WeatherRigBootstrap rig)
    {
        GameEntity entity = _entity = GameWorldRunner.World!.CreateEntity(rig.Transform);
        WeatherStateComponent state = _stateComponent = entity.Add<WeatherStateComponent>();
        state.Init(new(catalog, catalog.lighting));
        entity.Add<SkyLightingComponent>().Init(new(state, catalog.lighting, rig.celestialLight));
        entity.Add<SkyGpuBridgeComponent>().Init(new(state, catalog.lighting, catalog, catalog.skyMaterial));
        entity.Add<SkyReflectionComponent>().Init(new(state));
        entity.Add<PrecipitationComponent>().Init(new(state, catalog, rig.Transform));
        entity.Add<WeatherAudioComponent>().Init(new(state, catalog));
        entity.Activate();
        ReapplyTier();
        RPNQualityManager.Instance.SetDynamicSky(true);
        RPNQualityManager.Instance.AddDynamicSkyRef();
        LogDiagnostics("activated");
    }
}
