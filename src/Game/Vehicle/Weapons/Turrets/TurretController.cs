using Vantrel.Core.Interface;

namespace Vantrel.Core;

public struct TurretControllerConfig
{
    /// <summary>The parts that elevate, traverse and recoil.</summary>
    public Transform? gunTransform;
    public Transform? turretTransform;
    public Transform? dymTransform;
    public ITurretParamProvider? turretParamProvider;
    /// <summary>Modules that came with the turret. Some of them also serve its guns.</summary>
    public InternalModule[]? modules;
    public BaseInitSystem? baseInitSystem;
}

/// <summary>A turret. It turns towards the point that the first of its target providers gives, as fast and as far as it can.</summary>
[LuaApi]
public sealed class TurretController : GameComponent<TurretControllerConfig>,
    IVehicleTraversingModule, IVehicleElevatorModule, IDynamicDataPatchable, IPawnControlledComponent, IUpdatable
{
    /// <summary>A gun that is aimed by the hull needs a little traverse of its own, or the hull would never come to rest.</summary>
    private const float MinHullGunTraverseDegrees = 2;

    private readonly List<ITurretTargetProvider> _targetProviders = [];
    private TurretLaying? _laying;
    private Vector3 _targetPos;

    /// <summary>Sound of the motor. Only the player hears that of his turret.</summary>
    private TurretSndxSoundModule? _motor;

    public TurretParameter turretParams { get; private set; } = new();

    /// <summary>The pivot of the turret at rest.</summary>
    public VirtualTransform InitialTrans => _laying?.Rest ?? default;
    /// <inheritdoc cref="TurretLaying.IsTargetWithinRange"/>
    public bool isTargetWithinRange => _laying?.IsTargetWithinRange ?? true;
    /// <inheritdoc cref="TurretLaying.MaxElevation"/>
    public float maxElevation => _laying?.MaxElevation ?? 0;

    /// <summary>How far the gun can be lowered in the turret's present direction, in degrees.</summary>
    public float maxDepression => _laying?.MaxDepression ?? 0;
    /// <summary>Present angle of the turret without its stabiliser, in degrees to the right.</summary>
    public float turretTraverseAngle => _laying?.Traverse ?? 0;

    /// <summary>Present angle of the gun without its stabiliser, in degrees upwards.</summary>
    public float elevationAngle => _laying?.Elevation ?? 0;

    /// <summary>Whether the turret is locked, and does not turn towards its target.</summary>
    public bool isLocked { get; set; }

    /// <summary>What the range setting adds to the elevation, in degrees.</summary>
    public float fireAngle { get; set; }

    /// <summary>Whether the turret is on a drone. The range that the player sets in the vehicle does not apply to it.</summary>
    public bool IsOnDrone { get; set; }

    /// <summary>Whether the player aims from above. The gun is then raised for the place that the player looks at, whatever range is set.</summary>
    public bool IsLaidFromAbove { get; set; }

    /// <summary>Whether buffs have no effect on the speeds of turret and gun.</summary>
    public bool IsIgnoreBuffCoff { get; set; }

    public BuffProperty TurretSpeedBuffedCoff { get; } = new();
    public BuffProperty GunSpeedBuffedCoff { get; } = new();

    public override int UpdateOrder => ComponentOrder.Controller;
    public Transform? turretTransform => Config.turretTransform;
    public Transform? gunTransform => Config.gunTransform;
    public Transform? dymTransform => Config.dymTransform;
    public IReadOnlyList<InternalModule> modules => Config.modules ?? [];
    public BaseInitSystem? baseInitSystem => Config.baseInitSystem;

    /// <summary>The part from which the angle of the range setting is measured; null if the setting does not apply.</summary>
    public Transform? FireAngleFromTransform => IsOnDrone || IsLaidFromAbove ? null : turretParams.ffPointAlignType == FFPointAlignType.Dym ? dymTransform : gunTransform;

    public float GetTurretDegreesPerSecond() => Buffed(TurretSpeedBuffedCoff, turretParams.turretDegreesPerSecond);
    public float GetGunDegreesPerSecond() => Buffed(GunSpeedBuffedCoff, turretParams.gunDegreesPerSecond);

    /// <summary>Whether the stabilisers are switched on, if the turret has any.</summary>
    public bool IsStabilizerActive { get; private set; } = true;

    public bool IsVerticalStabilizer() => IsStabilizerActive && turretParams.isVerticalStabilizer;

    public bool IsHorizontalStabilizer() => IsStabilizerActive && turretParams.isHorizontalStabilizer;

    public void SetStabilizerActivation(bool isActive) => IsStabilizerActive = isActive;

    /// <summary>The point at which the turret should aim.</summary>
    public Vector3 GetTargetPos() => _targetPos;

    /// <summary>
    /// A point far ahead in the gun's present direction. With this point as target the gun does not move, even if the player has set a
    /// range.
    /// </summary>
    public Vector3 GetPointAhead()
    {
        const float distance = 1000;
        return Raise(gunTransform!.Position + gunTransform.Forward * distance, -fireAngle);
    }

    /// <summary>Raises a point by an angle of the range setting. Returns it unchanged where that does not apply.</summary>
    internal Vector3 Raise(Vector3 point, float degrees)
    {
        if (degrees == 0 || FireAngleFromTransform is not { } gun)
            return point;

        const float steepest = 89;
        Vector3 offset = point - gun.Position;
        float flat = VectorMath.Horizontal(offset).Length(), angle = Math.Clamp(MathF.Atan2(offset.Y, flat) * Turn.ToDegrees + degrees, -steepest, steepest);
        return gun.Position + offset with { Y = flat * MathF.Tan(angle * Turn.ToRadians) };
    }

    public void AddTargetProvider(ITurretTargetProvider provider)
    {
        if (_targetProviders.Contains(provider))
            return;

        _targetProviders.Add(provider);
        _targetProviders.Sort(static (a, b) => a.GetPriority().CompareTo(b.GetPriority()));
    }

    public void RemoveTargetProvider(ITurretTargetProvider provider) => _targetProviders.Remove(provider);

    /// <summary>The first provider of that class, or null.</summary>
    public T? GetTargetProvider<T>() where T : class, ITurretTargetProvider => (T?)_targetProviders.Find(static provider => provider is T);

    public void SetTargetPosition(Vector3 value)
    {
        foreach (ITurretTargetProvider provider in _targetProviders)
            provider.SetPosition(value);
    }

    /// <summary>Adds the components that the turrets of tank destroyers and artillery need for aiming.</summary>
    public void CreateActionComponents()
    {
        if (turretParams.actionData is null || baseInitSystem is not VehicleInitSystem vehicle)
            return;

        HydraulicSuspensionComponent? suspension = turretParams.actionData is StrvTurretAction hydraulics ? AddSuspension(vehicle, hydraulics) : null;
        if (turretParams.actionData is SPGTurretAction artillery)
            Entity.Add<SPGAimComponent, SPGAimConfig>(new() { vehicle = vehicle, turretController = this, maxDistance = artillery.maxDistance });

        Entity.Add<TurretHullSteerComponent, TurretHullSteerConfig>(new() { vehicle = vehicle, turretController = this, suspensionGate = suspension });
    }

    public void Update(float dt)
    {
        if (_targetProviders.Count == 0)
            return;

        ITurretTargetProvider provider = _targetProviders[0];
        _targetPos = provider.GetTargetPosition(this, isFireAngleIncluded: false);
        if (isLocked || baseInitSystem is not { IsDestroyed: false } vehicle)
            return;

        _laying!.LayOn(LayingPoint(vehicle, provider), turretParams, Speeds, dt);
    }

    /// <summary>Whether turret and gun are as near to their target as they can get.</summary>
    internal bool IsLaid() => isLocked || _laying is null || _targetProviders.Count == 0 || baseInitSystem is not { IsDestroyed: false } vehicle ||
        _laying.IsLaidOn(LayingPoint(vehicle, _targetProviders[0]), turretParams, Speeds);

    /// <summary>Points the turret at its target at once, without the time for turning. Used in replays.</summary>
    public void LayAtOnce()
    {
        if (_targetProviders.Count == 0 || _laying is null)
            return;

        const float atOnce = 1e4f;
        _targetPos = _targetProviders[0].GetTargetPosition(this, isFireAngleIncluded: false);
        var speeds = new LayingSpeeds(atOnce, atOnce, IsHorizontalStabilizer() ? atOnce : null, IsVerticalStabilizer() ? atOnce : null);

        // Lay the gun twice, since its limits depend on the angle of the turret.
        _laying.LayOn(_targetPos, turretParams, speeds, dt: 1);
        _laying.LayOn(_targetPos, turretParams, speeds, dt: 1);
    }

    public void OnDynamicDataPatch() => ReadParameters();

    /// <summary>Removes all target providers.</summary>
    public void OnControllerChanging()
    {
        isLocked = false;
        _targetProviders.Clear();
    }

    public void OnControllerChanged()
    {
        bool isPlayer = baseInitSystem!.IsLocalPlayer();
        if (_motor is not null && !isPlayer)
        {
            RemoveChild(_motor);
            _motor = null;
        }
        else if (_motor is null && isPlayer && turretParams.isEnableTurretSound &&
            (turretParams.overrideTurretSound ?? GameRoot.GlobalCoreConfig.builtInSoundConfig.defaultTurretSndxSoundData) is { } sounds)
        {
            _motor = AddChild<TurretSndxSoundModule, TurretSndxSoundModuleConfig>(new() { sndxSoundData = sounds, turret = turretTransform, gun = gunTransform });
        }
    }

    public override void OnActivate()
    {
        base.OnActivate();
        OnControllerChanged();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        turretParams = new TurretParameter();
        _laying = null;
        _motor = null;
        isLocked = false;
        fireAngle = 0;
        IsOnDrone = IsLaidFromAbove = IsIgnoreBuffCoff = false;
        _targetProviders.Clear();
        _targetPos = default;
        TurretSpeedBuffedCoff.RemoveAllBuffs();
        GunSpeedBuffedCoff.RemoveAllBuffs();
        IsStabilizerActive = true;
    }

    protected override void OnInit()
    {
        base.OnInit();
        ReadParameters();
        baseInitSystem!.AddDynamnicDataPatcher(this);
        turretTransform!.LocalRotation *= Turn.Euler(0, turretParams.offset, 0);
        _laying = new TurretLaying(turretTransform, gunTransform!);
    }

    private HydraulicSuspensionComponent? AddSuspension(VehicleInitSystem vehicle, StrvTurretAction action)
    {
        if (vehicle.vehicleComponents.trackController is null)
        {
            GameLog.Error(LogModule.Vehicle, $"[{vehicle.VehicleName}] StrvTurretAction requires a TrackController chassis; hydraulic suspension disabled.");
            return null;
        }

        return Entity.Add<HydraulicSuspensionComponent, HydraulicSuspensionConfig>(new() { vehicle = vehicle, turretController = this, action = action });
    }

    private void ReadParameters()
    {
        turretParams = Config.turretParamProvider!.GetTurretParam();
        if (turretParams.actionData is not null && baseInitSystem is VehicleInitSystem)
            turretParams.maxTurretAngle = MathF.Max(turretParams.maxTurretAngle, MinHullGunTraverseDegrees);
        if (!GameDataManager.IsModuleMode || !turretParams.moduleData.hasOverride)
            return;

        turretParams.turretDegreesPerSecond = turretParams.moduleData.turretDegreesPerSecond;
        turretParams.gunDegreesPerSecond = turretParams.moduleData.gunDegreesPerSecond;
    }

    private LayingSpeeds Speeds => new(GetTurretDegreesPerSecond(), GetGunDegreesPerSecond(),
        IsHorizontalStabilizer() ? Buffed(GunSpeedBuffedCoff, turretParams.horizontalStabilizerSpeed) : null,
        IsVerticalStabilizer() ? Buffed(GunSpeedBuffedCoff, turretParams.verticalStabilizerSpeed) : null);

    /// <summary>The point at which turret and gun are laid. Includes the range setting only for the player: bots have none.</summary>
    private Vector3 LayingPoint(BaseInitSystem vehicle, ITurretTargetProvider provider) => provider.GetTargetPosition(this, isFireAngleIncluded: vehicle.IsLocalPlayer());

    private float Buffed(BuffProperty property, float speed) => IsIgnoreBuffCoff ? speed : property.GetBuffValue(speed);
}
