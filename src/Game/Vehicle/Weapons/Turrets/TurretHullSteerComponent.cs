namespace Vantrel.Core;

public struct TurretHullSteerConfig
{
    public VehicleInitSystem? vehicle;
    public TurretController? turretController;
    /// <summary>If set, the hull helps only while this suspension is in aiming mode.</summary>
    public ISuspensionModeAction? suspensionGate;
}

/// <summary>Turns the whole vehicle towards a target that is outside the arc of the player's turret. Manual driving takes precedence.</summary>
public sealed class TurretHullSteerComponent : GameComponent<TurretHullSteerConfig>, IUpdatable
{
    private bool _isSteering;

    public override int UpdateOrder => ComponentOrder.Controller;

    public void Update(float dt)
    {
        if (Config.vehicle!.vehicleComponents.vehicleController?.vehicleInput is not { } input)
            return;

        TurretController turret = Config.turretController!;
        bool steers = Config.vehicle.basePawn is { IsPlayerControlled: true } && turret is { isTargetWithinRange: false, isLocked: false } &&
            input is { steerG: 0, accelG: 0 } && Config.suspensionGate is null or { IsSuspensionModeActive: true };
        if (steers)
        {
            Vector3 offset = turret.GetTargetPos() - turret.turretTransform!.Position;
            input.extraSteerG = Vector3.Dot(offset, turret.turretTransform.Right) >= 0 ? 1 : -1;
        }
        else if (_isSteering)
        {
            input.extraSteerG = 0;
        }

        _isSteering = steers;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _isSteering = false;
    }
}
