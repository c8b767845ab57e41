/*
 * Walks a soldier from goal to goal without ever firing. Entering picks the first goal, and each
 * update steers along the path and picks another on arrival or when the route reports him blocked.
 * The low constant weight lets an order or a visible enemy outweigh it.
 */
namespace Vantrel.Core.FPS;

/// <summary>Patrol of a soldier who has nothing better to do: from one place on the map to the next.</summary>
public sealed class ArmyPatrolHandler : AbstractArmyTaskHandler
{
    /// <summary>In metres.</summary>
    private const float ArrivalDistance = 3, PointSpread = 10;

    private static readonly ESpaceType[] Ground = [ESpaceType.OnGround];

    private readonly PatrolRoute _route = new(PointSpread);
    private Vector3? _dstPoint;

    public override Type GetHandlerTaskType() => typeof(PatrolBotTask);

    public override float GetTaskWeight() => 0.1f;

    public override void Enter()
    {
        _route.SetOut(Army);
        ToNextPoint();
    }

    public override void Update(float deltaTime)
    {
        DriveMovement();
        // Without a goal, only the blocked check can lead to a new choice.
        if (_dstPoint is { } goal && LevelDistanceTo(goal) < ArrivalDistance || _route.IsMoveBlocked(Army))
            ToNextPoint();
    }

    public override void Exit() => Bot.SetMoveDirection(Vector3.Zero);

    public override string GetDebugLabel() => $"Patrol [{_route.Source}] → {Vector3.Distance(Army.GetPosition(), _dstPoint ?? Army.GetPosition()):F0}m";

    public override void OnRecycled()
    {
        base.OnRecycled();
        _route.Reset();
        _dstPoint = null;
    }

    /// <summary>
    /// Picks no goal for an idle soldier, a random enemy's position if bots go straight to targets,
    /// and otherwise a route point. The enemy may be out of sight or range, and the goal stays
    /// where he stood.
    /// </summary>
    private void ToNextPoint()
    {
        // Patrols do not run after aircraft.
        _dstPoint = Army.IsIdle ? null : BaseGameMode.botTaskParameter.IsStraightToTarget && RefreshGroundTargets().FindAll(static enemy => enemy.Unit is not FlightInitSystem) is { Count: > 0 } enemies
            ? Rand.Game.Pick(enemies).Unit.GetPlayerPosition()
            : _route.Next(Army, Ground, ArmyPathFollower.Areas);
        // Stopping also keeps the follower from renewing the path to the old goal.
        PathFollower.IsStopped = _dstPoint is null;
        if (_dstPoint is { } goal)
            PathFollower.SetDestination(goal);
    }
}
