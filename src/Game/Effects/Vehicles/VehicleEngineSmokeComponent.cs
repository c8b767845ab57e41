/*
 * Turns the state of an engine into smoke, soot and hot air at each exhaust pipe. OnActivate
 * collects the pipes, and QuarterTick retries TryBuildOutlets until the pooled effects are there.
 * FixedUpdate then advances start-up, spool, soot and warm-up, from which RefreshLook derives
 * rate, colour and size at a lower frequency. A change of quality releases the outlets and clears
 * _built, so that the next quarter tick builds them anew. Starting and stopping goes through
 * SetPlaying, which keeps _playing in step with the outlets.
 */
namespace Vantrel.Core;

public struct VehicleEngineSmokeConfig
{
    public VehicleInitSystem? vehicle;
}

/// <summary>
/// Exhaust smoke: thin while the engine idles, thicker under load, pale while it is cold, black when it starts, when the
/// driver floors it and when it is damaged.
/// </summary>
public sealed class VehicleEngineSmokeComponent : GameComponent<VehicleEngineSmokeConfig>, IFixedUpdatable, IQuarterTickable, IExteriorVisibilityConsumer
{
    /// <summary>Drift of the smoke in m/s at a wind speed of 1, and the minimum squared change of the drift that updates the particles.</summary>
    private const float WindDriftScale = 5, WindEpsilonSq = 0.01f;

    // Density of the plume.
    private const float IdleDensity = 0.14f, RpmCurvePower = 1.35f, SootDensity = 0.85f, StartupDensity = 0.9f;
    private const float DamageDensity = 0.7f, ColdDensity = 0.3f, MaxDensity = 1.8f;

    // Soot, which burns off within a second.
    private const float SootGain = 0.12f, SootDecay = 1.6f, SootBurstThreshold = 0.5f, SootBurstInterval = 0.5f;
    private const int SootBurstCount = 5, StartupSootCount = 14;

    private const float WarmupSeconds = 8, StartupDelay = 0.9f, StartupSeconds = 2.2f, SpoolDownSeconds = 3.5f;

    /// <summary>New particles have at least this fraction of the smoke's present brightness.</summary>
    private const float TintSpread = 0.78f;
    private const float HazeIdleHeat = 0.45f, HazeColdFalloff = 0.6f;

    /// <summary>Physics steps between two updates of the visible smoke.</summary>
    private const int StepsPerLook = 4;

    private static readonly Color HotExhaust = new(0.62f, 0.60f, 0.58f), ColdExhaust = new(0.87f, 0.88f, 0.91f), SootExhaust = new(0.12f, 0.11f, 0.10f);

    private readonly List<Transform> _points = [];
    private readonly List<ExhaustOutlet> _outlets = [];
    private Vector3 _wind;
    private PassiveWaterInteractComponent? _water;
    private ELevelOption _vfxQuality = ELevelOption.high;
    private bool _opaqueTexture;
    /// <summary>
    /// Also true for a vehicle without pipes, so that QuarterTick does not keep trying.
    /// </summary>
    private bool _built;
    private bool _playing = true;
    /// <summary>
    /// Lets TickStart notice the step in which the engine begins to run. It is false after
    /// recycling, so an engine that already runs at activation counts as just started.
    /// </summary>
    private bool _wasRunning;
    private int _visualTick;
    private float _sootCooldown;
    private float _startupTimer;

    // The state of the engine, each from 0 to 1; only the warm-up is in seconds.
    private float _demand;
    private float _soot;
    private float _startup;
    private float _warmup;
    private float _spool = 1;

    public PropValue<bool> isVisible { get; } = new(true);
    public override int UpdateOrder => ComponentOrder.Visual;

    private float QualityScale => _vfxQuality switch { ELevelOption.low => 0.45f, ELevelOption.middle => 0.75f, _ => 1 };

    public override void OnActivate()
    {
        base.OnActivate();
        VehicleInitSystem vehicle = Config.vehicle!;
        _water = vehicle.vehicleComponents.passiveWaterInteractComponent;
        SnapshotQuality();
        AddPoint(vehicle.referenceManager!.EngineSmoke?.Transform);
        foreach (Transform point in vehicle.referenceManager.engineSmokePoints)
            AddPoint(point);

        _built = _points.Count == 0;
        if (_built)
            return;

        PoolManager.Warm([ExhaustOutlet.SmokeSpawnName, ExhaustOutlet.HazeSpawnName]);
        TryBuildOutlets();
    }

    public override void AddListeners()
    {
        Listen(isVisible, HandleVisibleChanged);
        Listen(BaseGraphicSetting.OnGraphicChanged, _ => RefreshQuality());
        Listen(RPNGraphicSetting.OnGraphicChanged, _ => RefreshQuality());
    }

    public void QuarterTick(float interval)
    {
        if (!_built)
            TryBuildOutlets();
        FollowWind();
    }

    public void FixedUpdate(float step)
    {
        if (_outlets.Count == 0 || Config.vehicle?.vehicleComponents.vehicleController is not { } engine)
            return;

        // A drowned engine counts as stopped, and so does one without a state.
        bool isRunning = engine.vehicleState?.isEngineRunning == true && _water?.IsDrowning.Get() != true;
        TickStart(isRunning, step);
        // Jumps to 1 at the start but takes 3.5 seconds to fall to 0, so smoke thins out after the
        // engine stops: 1.75 seconds later it is 0.5.
        _spool = isRunning ? 1 : MathF.Max(0, _spool - step / SpoolDownSeconds);
        // Resets the warm-up in each step without a running engine, so the smoke is pale again
        // after a restart.
        if (!isRunning)
            _warmup = _demand = _soot = 0;
        // Start-up and spool have already advanced here, while soot and warm-up stand still as
        // long as the vehicle is hidden. Smoke that ends because the engine has run down uses
        // Finish, a hidden vehicle uses Clear.
        if (!isVisible.Get() || _spool <= 0)
        {
            SetPlaying(false, isVisible.Get() ? ParticleStop.Finish : ParticleStop.Clear);
            return;
        }

        SetPlaying(true, ParticleStop.Finish);
        // Damage is the lost share of engine power: a coefficient of 0.7 gives 0.3. Values above
        // 1, or an engine without this module, give 0.
        float damage = 1 - Math.Clamp((engine as IVehicleEngineModule)?.EnginePowerBuffedCoff.GetBuffValue(1) ?? 1, 0, 1);
        TickSoot(isRunning ? engine.vehicleInput?.Demand(Config.vehicle.CurEngineParam.isWheelVehicle) ?? 0 : 0, damage, step);
        _warmup = MathF.Min(_warmup + step, WarmupSeconds);
        if (++_visualTick % StepsPerLook == 0)
            RefreshLook(Math.Clamp((engine.vehicleOutput?.rpmPercentage ?? 0) * 0.01f, 0, 1), damage);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        ReleaseOutlets();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _points.Clear();
        // Only forgets the outlets. OnDeactivate must have returned them to the pool before.
        _outlets.Clear();
        _wind = Vector3.Zero;
        _water = null;
        isVisible.Reset();
        _vfxQuality = ELevelOption.high;
        _opaqueTexture = _built = _wasRunning = false;
        _playing = true;
        _visualTick = 0;
        _sootCooldown = _startupTimer = _demand = _soot = _startup = _warmup = 0;
        _spool = 1;
    }

    /// <summary>Adds an exhaust pipe. Ignores a marker at its parent's origin: its author has never placed it.</summary>
    private void AddPoint(Transform? point)
    {
        if (point is not null && point.LocalPosition != Vector3.Zero)
            _points.Add(point);
    }

    private void SnapshotQuality()
    {
        _vfxQuality = CommonDataManager.Instance.GetBaseGraphic().vfxQuality;
        _opaqueTexture = CommonDataManager.Instance.GetRPNGraphic().EffectiveOpaqueTexture == EToggleOption.opened;
    }

    /// <summary>Builds all outlets or none: the effect may still have to be loaded, and then the next quarter tick tries again.</summary>
    private void TryBuildOutlets()
    {
        foreach (Transform point in _points)
        {
            if (ExhaustOutlet.Build(point, hasEddies: _vfxQuality != ELevelOption.low, hasHaze: _vfxQuality == ELevelOption.high && _opaqueTexture) is not { } outlet)
            {
                // Returns the outlets built so far, or the next try would add second ones to the
                // same pipes.
                ReleaseOutlets();
                return;
            }

            _outlets.Add(outlet);
        }

        _built = true;
        // New outlets start without wind. With the old value kept, FollowWind might see no change
        // and leave them without drift.
        _wind = Vector3.Zero;
        FollowWind();
        // Fresh outlets are taken to be playing, so the call below acts only if the vehicle is
        // hidden.
        _playing = true;
        SetPlaying(isVisible.Get(), ParticleStop.Clear);
    }

    private void ReleaseOutlets()
    {
        foreach (ExhaustOutlet outlet in _outlets)
            outlet.Release();
        _outlets.Clear();
    }

    private void SetPlaying(bool isPlaying, ParticleStop how)
    {
        if (isPlaying == _playing)
            return;

        _playing = isPlaying;
        foreach (ExhaustOutlet outlet in _outlets)
            outlet.SetPlaying(isPlaying, how);
    }

    /// <summary>Emits a black puff shortly after the engine begins to run.</summary>
    private void TickStart(bool isRunning, float step)
    {
        // The puff waits for 0.9 seconds. Then _startup jumps to 1 and fades over 2.2 seconds,
        // which darkens and thickens the plume meanwhile.
        if (isRunning && !_wasRunning)
            (_startup, _startupTimer) = (0, StartupDelay);
        _wasRunning = isRunning;
        if (_startupTimer > 0)
        {
            _startupTimer -= step;
            if (_startupTimer <= 0)
            {
                _startup = 1;
                EmitSoot(StartupSootCount, 0.85f);
            }
        }

        _startup = MathF.Max(0, _startup - step / StartupSeconds);
    }

    private void TickSoot(float demand, float damage, float step)
    {
        // Only a rising demand makes soot, measured per second. From 0 to 1 within 0.5 seconds the
        // rise is 2, which gives 0.24 and no burst; within 0.02 seconds it is 50, which is clamped
        // to 1.
        float rise = MathF.Max(0, demand - _demand) / MathF.Max(step, 0.0001f);
        // Soot jumps up at once but falls by 1.6 per second, so a full value is gone after 0.625
        // seconds.
        _soot = MathF.Max(_soot - SootDecay * step, Math.Clamp(SootGain * rise, 0, 1));
        _demand = demand;
        _sootCooldown -= step;
        if (_sootCooldown > 0 || _soot < SootBurstThreshold)
            return;

        _sootCooldown = SootBurstInterval;
        EmitSoot(_soot * SootBurstCount, 0.55f + 0.35f * _soot + 0.2f * damage);
    }

    private void EmitSoot(float amount, float alpha)
    {
        // Low quality turns the 14 particles of a start into 6 (6.3 rounded). Small amounts may
        // round to 0 and emit nothing.
        int count = (int)MathF.Round(amount * QualityScale);
        if (count <= 0 || !_playing)
            return;

        foreach (ExhaustOutlet outlet in _outlets)
            outlet.Soot.Emit(count, SootExhaust with { A = Math.Clamp(alpha, 0, 1) });
    }

    private void RefreshLook(float rpm, float damage)
    {
        float heat = _spool * rpm, cold = 1 - _warmup / WarmupSeconds;
        float dark = Math.Clamp(0.8f * _soot + 0.85f * _startup + 0.6f * damage + 0.9f * (1 - _spool), 0, 1);
        float alpha = Math.Clamp(0.35f + 0.4f * heat + 0.25f * _soot + 0.3f * _startup + 0.2f * damage, 0, 1);
        // Soot is blended in last, so at full darkness the smoke is black however cold the engine
        // is.
        Color color = Color.Lerp(Color.Lerp(HotExhaust, ColdExhaust, cold), SootExhaust, dark);
        var tint = new EffectColor(color with { A = alpha }, (color * TintSpread) with { A = alpha });

        // A warm idling engine has a density of 0.14, a cold one 0.44, and full revolutions alone
        // give 1. All terms together reach 3.75, hence the cap of 1.8 below.
        float density = IdleDensity + (1 - IdleDensity) * MathF.Pow(heat, RpmCurvePower) +
            SootDensity * _soot + StartupDensity * _startup + DamageDensity * damage + ColdDensity * cold;
        // The spool is applied after the cap, so that the plume always thins to nothing when the
        // engine stops.
        float rate = QualityScale * _spool * MathF.Min(density, MaxDensity);
        float size = (0.75f + 0.35f * _demand) * (1 + 0.35f * damage);
        float hazeHeat = HazeIdleHeat + (1 - HazeIdleHeat) * heat;
        // Soot is left out because EmitSoot sets its tint with each burst.
        foreach (ExhaustOutlet outlet in _outlets)
        {
            outlet.Plume.SetLook(rate, tint, speed: 0.5f + 0.5f * heat, size, lifetime: 0.85f + 0.35f * heat);
            outlet.Haze.SetLook(QualityScale * _spool * hazeHeat * (1 - HazeColdFalloff * cold), Color.White with { A = _spool * Math.Clamp(hazeHeat, 0, 1) });
        }
    }

    /// <summary>
    /// Hides the smoke at once instead of at the next physics step. Showing it again is left to
    /// FixedUpdate, which also checks the spool.
    /// </summary>
    private void HandleVisibleChanged(bool before, bool visible)
    {
        if (!visible)
            SetPlaying(false, ParticleStop.Clear);
    }

    private void RefreshQuality()
    {
        (ELevelOption quality, bool hadTexture) = (_vfxQuality, _opaqueTexture);
        SnapshotQuality();
        // Without pipes _built has to stay true, and an unrelated change of settings must not
        // restart the smoke.
        if (_points.Count == 0 || quality == _vfxQuality && hadTexture == _opaqueTexture)
            return;

        ReleaseOutlets();
        _built = false;
    }

    private void FollowWind()
    {
        Vector2 drift = WeatherSystem.IsReady && WeatherSystem.Instance.StateSource is { } weather
            ? weather.State.windDirection * weather.State.windSpeed * WindDriftScale
            : Vector2.Zero;
        var wind = new Vector3(drift.X, 0, drift.Y);
        // Compares with the wind last applied, not the last one seen, so slow changes add up until
        // they exceed 0.1 m/s.
        if (Vector3.DistanceSquared(wind, _wind) < WindEpsilonSq)
            return;

        _wind = wind;
        foreach (ExhaustOutlet outlet in _outlets)
        {
            outlet.Plume.SetWind(wind);
            outlet.Soot.SetWind(wind);
            outlet.Haze.SetWind(wind);
        }
    }
}
