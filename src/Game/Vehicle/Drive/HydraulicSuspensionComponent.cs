using Vantrel.Core.Buff;
using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>A suspension with an aiming mode.</summary>
public interface ISuspensionModeAction
{
    bool IsSuspensionModeActive { get; }

    event Action<bool>? OnSuspensionModeChanged;

    void SetSuspensionModeActive(bool isActive);
}

public struct HydraulicSuspensionConfig
{
    public VehicleInitSystem? vehicle;
    /// <summary>The turret whose gun the hull raises and lowers.</summary>
    public TurretController? turretController;
    public StrvTurretAction? action;
}

/// <summary>Raises and lowers a gun by tilting the whole hull on its wheels. Meanwhile, the vehicle crawls and its gun reloads faster.</summary>
public sealed class HydraulicSuspensionComponent : GameComponent<HydraulicSuspensionConfig>, IUpdatable, ISuspensionModeAction, IPawnControlledComponent
{
    /// <summary>A gun with more travel than this covers a part of the elevation by itself.</summary>
    private const float MinGunTravelDegrees = 5;

    private readonly Dictionary<WheelCollider, float> _defaultSuspensionDistance = [];
    private readonly PIDController _pidController = new();
    private IBuffCaster[] _buffs = [];
    /// <summary>Current tilt: metres added to the suspension travel at the front, and subtracted at the rear.</summary>
    private float _suspensionDis;

    public event Action<bool>? OnSuspensionModeChanged;

    public bool IsAttackingMode { get; private set; }
    public bool IsSuspensionModeActive => IsAttackingMode;
    public bool IsPlayerControlled => Config.vehicle!.basePawn is { IsPlayerControlled: true };
    public override int UpdateOrder => ComponentOrder.Controller;

    private static bool IsAuto => CommonDataManager.Instance.GetControlSetting().suspensionControlType == SuspensionControlType.Auto;
    private StrvTurretAction Numbers => Config.action!;
    private TrackController Drive => Config.vehicle!.vehicleComponents.trackController!;

    public override void OnActivate()
    {
        base.OnActivate();
        _buffs =
        [
            new ReloadSpeedBuff(isMultipleCoff: true, Numbers.attackModeReloadSpeedBuff),
            new EngineMinSpeedBuff(isMultipleCoff: true, Numbers.attackModeMinSpeedBuff),
            new EngineMaxSpeedBuff(isMultipleCoff: true, Numbers.attackModeMaxSpeedBuff)
        ];
        foreach (WheelCollider wheel in Drive.allWheelColliders)
            _defaultSuspensionDistance[wheel] = wheel.SuspensionDistance;
    }

    public void Update(float dt)
    {
        if (!IsPlayerControlled || LocalPlayerController.IsLookingAway)
            return;

        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        if (keys.Hydraulic.WasPerformedThisFrame)
            SwitchMode();

        if (!IsAuto)
            ProcessPlayerManualInput(keys.HydraulicMove.Value);
        else if (IsAttackingMode && !Config.turretController!.isLocked)
            FollowTarget(dt);
    }

    /// <summary>Ends the aiming mode: a bot would crawl on in it for the rest of the battle.</summary>
    public void OnControllerChanging() => SetSuspensionModeActive(false);

    public void OnControllerChanged() { }

    public void SwitchMode() => SetSuspensionModeActive(!IsAttackingMode);

    public void SetSuspensionModeActive(bool isActive)
    {
        if (isActive == IsAttackingMode)
            return;

        IsAttackingMode = isActive;
        _suspensionDis = 0;
        _pidController.ResetAll();
        foreach ((WheelCollider wheel, float travel) in _defaultSuspensionDistance)
            wheel.SuspensionDistance = isActive ? Numbers.attackingSuspension : travel;

        BuffContainer container = Config.vehicle!.VehicleBuffContainer!;
        foreach (IBuffCaster buff in _buffs)
        {
            if (isActive)
                container.AddBuff(buff);
            else if (container.Contains(buff))
                container.RemoveBuff(buff, interrupted: false);
        }

        OnSuspensionModeChanged?.Invoke(isActive);
    }

    /// <summary>Tilts the hull by hand, as far as it moves in one frame.</summary>
    /// <param name="value">1 lifts the nose, -1 lowers it.</param>
    public void ProcessPlayerManualInput(float value)
    {
        if (value == 0 || float.IsNaN(value))
            return;

        SetSuspensionModeActive(true);
        ElevateWheels(GameTime.Delta * value * Numbers.maxElevateAnglePerSecond);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        OnSuspensionModeChanged = null;
        _defaultSuspensionDistance.Clear();
        _pidController.ResetAll();
        (_buffs, _suspensionDis, IsAttackingMode) = ([], 0, false);
    }

    /// <summary>Tilts the hull by the elevation that the gun cannot reach by itself.</summary>
    private void FollowTarget(float dt)
    {
        TurretController turret = Config.turretController!;
        Vector3 offset = turret.GetTargetPos() - turret.gunTransform!.Position;
        float rise = Vector3.Dot(turret.turretTransform!.Up, VectorMath.NormalizeOrZero(offset));
        if (turret.maxElevation + turret.maxDepression > MinGunTravelDegrees)
            rise -= Math.Clamp(rise, -MathF.Sin(turret.maxDepression * Turn.ToRadians), MathF.Sin(turret.maxElevation * Turn.ToRadians));
        if (rise == 0)
            return;

        float rate = _pidController.GetFactorFromPIDController(dt, Numbers.autoPidFactors, MathF.Asin(Math.Clamp(rise, -1, 1)) * Turn.ToDegrees);
        float side = Vector3.Dot(offset, transform!.Forward) >= 0 ? 1 : -1;
        ElevateWheels(dt * Math.Clamp(side * rate, -Numbers.maxElevateAnglePerSecond, Numbers.maxElevateAnglePerSecond));
    }

    private void ElevateWheels(float delta)
    {
        float most = MathF.Min(Numbers.wheelElevateClamp, Numbers.attackingSuspension);
        _suspensionDis = Math.Clamp(_suspensionDis + delta, -most, most);
        Tilt(Drive.leftWheelInfos);
        Tilt(Drive.rightWheelInfos);
    }

    /// <param name="wheels">From the front to the rear.</param>
    private void Tilt(IReadOnlyList<RoadWheelRuntimeInfo> wheels)
    {
        for (int i = 0; i < wheels.Count; i++)
            wheels[i].col.SuspensionDistance = Numbers.attackingSuspension + float.Lerp(_suspensionDis, -_suspensionDis, (i + 1f) / wheels.Count);
    }
}
