namespace Vantrel.Core;

/// <summary>Base of all tasks of ground vehicles and ships: the vehicle and its path follower.</summary>
public abstract class AbstractTankTaskHandler : AbstractBotTaskHandler
{
    /// <summary>The living enemies other than aircraft that no smoke hides, the nearest first, as <see cref="RefreshGroundTargets"/> has found them.</summary>
    protected readonly List<BaseInitSystem> groundTargets = [];
    private readonly DistanceToPointComparer _byDistance = new();

    protected VehicleInitSystem Tank => (VehicleInitSystem)Vehicle!;
    protected BotPathFollower PathFollower { get; private set; } = null!;

    public override void Enter()
    {
        if (Tank.vehicleComponents.battleVehiclePawn!.TryGetBehavior(out VehicleBotController? controller))
            PathFollower = controller.PathFollower!;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        PathFollower = null!;
        groundTargets.Clear();
        _byDistance.Origin = default;
    }

    /// <summary>Distance from the goal, in metres, that counts as arriving: a boat needs more room than a tank.</summary>
    protected float GetArrivalDistance() => Tank.GetMainWayPointType() == ESpaceType.OnWater ? 100 : 10;

    protected void RefreshGroundTargets()
    {
        groundTargets.Clear();
        groundTargets.AddRange(Tank.GetLivingEnemies().Where(static unit => unit is VehicleInitSystem or FPS.ArmyInitSystem && !unit.IsInSmoke()));
        _byDistance.Origin = Tank.GetPosition();
        groundTargets.Sort(_byDistance);
    }
}
