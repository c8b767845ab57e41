namespace Vantrel.Core;

/// <summary>Goes from one area of the map to the next, rather towards the enemy than away, as long as there is nothing better to do.</summary>
public sealed class TankPatrolHandler : AbstractTankTaskHandler
{
    private static readonly ESpaceType[] SpaceTypes = Enum.GetValues<ESpaceType>();

    private readonly PatrolRoute _route = new(spread: 25);
    private Vector3 _destination;
    private bool _isUnderway;

    public override Type GetHandlerTaskType() => typeof(PatrolBotTask);
    public override float GetTaskWeight() => 0.1f;

    public override void Enter()
    {
        base.Enter();
        PathFollower.isStopped = false;
        PathFollower.intent = MovementIntent.Default;
        _route.SetOut(Tank);

        // A bot that was held up by a fight goes on: with a new goal after every glimpse of an enemy it would only drive to and fro.
        if (_isUnderway)
            PathFollower.SetDestination(_destination);
        else
            ToNextPoint();
    }

    public override void Update(float deltaTime)
    {
        // The way may end short of the place, at a wall or a bank.
        if (MathF.Min(PathFollower.remainingDistance, Vector3.Distance(Tank.GetPosition(), _destination)) < GetArrivalDistance() || _route.IsMoveBlocked(Tank))
            ToNextPoint();
    }

    public override string GetDebugLabel() =>
        $"Patrol [{_route.Source}] → {Vector3.Distance(Tank.GetPosition(), _destination):F0}m";

    public override void OnRecycled()
    {
        base.OnRecycled();
        _route.Reset();
        _destination = default;
        _isUnderway = false;
    }

    private void ToNextPoint()
    {
        _destination = ChoosePoint();
        _isUnderway = true;
        PathFollower.SetDestination(_destination);
    }

    private Vector3 ChoosePoint()
    {
        if (BaseGameMode.botTaskParameter.IsStraightToTarget)
        {
            RefreshGroundTargets();
            if (groundTargets.Count > 0)
                return Rand.Game.Pick(groundTargets).GetPlayerPosition();
        }

        return _route.Next(Tank, [.. SpaceTypes.Where(Tank.HasWayPointType)], Tank.GetNavAreaMask()) ?? Tank.GetPosition();
    }
}
