namespace Vantrel.Core;

/// <summary>
/// Decides for a ground vehicle or ship that the local player does not drive. The vehicle owns it; <see cref="VehicleBotController"/> runs it.
/// </summary>
[LuaApi]
public abstract class BotLogic
{
    private const float AimDistance = 25;

    private TurretTransformTargetProvider? _turretTargetProvider;

    /// <summary>Which way the hull is to point while it stands; null if that does not matter.</summary>
    public Vector3? hullFacing { get; set; }

    protected VehicleInitSystem Vehicle { get; private set; } = null!;

    /// <summary>Where the turrets point.</summary>
    protected Transform AimPoint { get; private set; } = null!;

    /// <summary>The enemy that the bot fights now, or null.</summary>
    internal virtual BaseInitSystem? CurrentTarget => null;

    /// <summary>The enemy that the crew reports to its team, or null.</summary>
    internal virtual BaseInitSystem? SpottedTarget => null;

    /// <summary>The tasks of the bot that drives the vehicle; null if there is none.</summary>
    internal virtual BotTaskContainer? Tasks => null;

    /// <summary>Called when the bot takes over the vehicle.</summary>
    public virtual void OnStarted(VehicleInitSystem vehicle)
    {
        Vehicle = vehicle;
        AimPoint = Scene.Create("Virtual", vehicle.Anchor).Transform;
        _turretTargetProvider = new TurretTransformTargetProvider(AimPoint, priority: 1);
        foreach (TurretController turret in vehicle.vehicleComponents.turretControllerList)
            turret.AddTargetProvider(_turretTargetProvider);
    }

    /// <summary>Called when the bot leaves the vehicle.</summary>
    public virtual void OnDestroyed()
    {
        foreach (TurretController turret in Vehicle.vehicleComponents.turretControllerList)
            turret.RemoveTargetProvider(_turretTargetProvider!);
        SceneNodeManager.ObjectDestroy(AimPoint.Object);
    }

    /// <summary>Called at every physics step. The vehicle only drives if the logic passes on the driver's commands here.</summary>
    public virtual void Think(BotPathFollower driver) { }

    /// <summary>Called in every frame.</summary>
    public virtual void OnUpdated() { }

    /// <summary>Called four times a second.</summary>
    public virtual void OnQuarterTicked(float interval) { }

    /// <summary>Whether the crew replaces dead members by itself.</summary>
    public virtual bool IsAutoSubstituteCrew() => true;

    /// <summary>Called when the bot has noticed who shot at it.</summary>
    public virtual void OnAttacked(BaseInitSystem attacker) { }

    /// <summary>From now on the turrets point where the hull does.</summary>
    protected void AimAhead()
    {
        Transform hull = Vehicle.InstanceMesh!.Transform;
        float gunHeight = Vehicle.vehicleComponents.mainTurretController?.gunTransform is { } gun ? hull.ToLocal(gun.Position).Y : 0;
        AimPoint.SetParent(hull, keepWorldPose: false);
        AimPoint.LocalPosition = new Vector3(0, gunHeight, AimDistance);
    }

    /// <summary>While the vehicle is locked, its controls stay as they are.</summary>
    protected void Drive(DrivingCommand command)
    {
        if (Vehicle.vehicleComponents.vehicleController?.vehicleInput is { canControl: true } input)
            (input.accelG, input.steerG) = (command.throttle, command.steer);
    }
}

/// <summary>Logic of a bot that never fights: the vehicle stands still, with its turrets pointing ahead.</summary>
public sealed class TrainBotLogic : BotLogic
{
    public override void OnStarted(VehicleInitSystem vehicle)
    {
        base.OnStarted(vehicle);
        AimAhead();
    }
}
