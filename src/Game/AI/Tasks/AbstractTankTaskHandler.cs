using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>What all tasks of ground vehicles share: the vehicle, and whoever drives it where the task wants it.</summary>
public abstract class AbstractTankTaskHandler : AbstractBotTaskHandler
{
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
    }

    /// <summary>So near to a place counts as there. A boat needs more room than a tank.</summary>
    protected float GetArrivalDistance() => Tank.GetMainWayPointType() == ESpaceType.OnWater ? 100 : 10;

    /// <summary>The nearest living enemy on the ground that no smoke hides.</summary>
    protected bool TryFindNearestEnemy([NotNullWhen(true)] out VehicleInitSystem? enemy)
    {
        enemy = null;
        float nearest = float.PositiveInfinity;
        foreach (AbstractBattlePlayer player in GameModeManager.Instance.GetBattlePlayerList())
        {
            if (!player.IsAlive || player.Vehicle is not VehicleInitSystem unit || !TeamManager.IsEnemy(Tank.OwnerTeam, unit.OwnerTeam) || unit.IsInSmoke())
                continue;

            float distance = Vector3.DistanceSquared(unit.GetPosition(), Tank.GetPosition());
            if (distance < nearest)
                (enemy, nearest) = (unit, distance);
        }

        return enemy is not null;
    }
}
