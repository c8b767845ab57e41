namespace Vantrel.Core;

/// <summary>Carries out a commander's order. Orders to attack, defend or move come before any fight; the gunners go on shooting meanwhile.</summary>
public sealed class TankCommanderHandler : AbstractTankTaskHandler, IBotTargetProvider
{
    /// <summary>Without a slot in a squad, the bot follows at an offset in this range on each axis, in metres.</summary>
    private const int MinDistance = 15, MaxDistance = 25;
    /// <summary>Arrival distances in metres: for a move, for an attack or a loose follower, and for a squad slot.</summary>
    private const float MoveStopDistance = 8, StopDistance = 25, SlotStopDistance = 12;
    /// <summary>A new path is requested when the goal of a move or an attack, or the leader of a loose follower, has moved this many metres.</summary>
    private const float GoalRepathDistance = 2, LeaderRepathDistance = 15;

    private Vector3 _looseOffset;
    private Vector3 _setDirection = Vector3.UnitZ;
    private bool _hasGoal;

    /// <summary>
    /// Whether the turret alone cannot lay the gun on the target. The hull then faces the target until the gunners have none, or it
    /// would turn to and fro.
    /// </summary>
    private bool _laysGunWithHull;

    private CommanderTask Order => (CommanderTask)botTask!;

    public override Type GetHandlerTaskType() => typeof(CommanderTask);

    public override float GetTaskWeight() => Order.CommanderTaskType.Get() switch
    {
        ECommanderTaskType.Defence or ECommanderTaskType.Attack or ECommanderTaskType.Move => 2,
        ECommanderTaskType.NonAction => 1.5f,
        ECommanderTaskType.Follow => 1,
        _ => 0
    };

    public override void Enter()
    {
        base.Enter();
        _hasGoal = false;
        _looseOffset = new Vector3(Aside(), 0, Aside());

        static float Aside() => Rand.Game.Range(MinDistance, MaxDistance) * (Rand.Game.Chance(0.5f) ? -1 : 1);
    }

    public override void Update(float deltaTime)
    {
        switch (Order.CommanderTaskType.Get())
        {
            case ECommanderTaskType.Attack when Order.AttackTarget.Get() is { } target:
                Attack(target);
                break;
            case ECommanderTaskType.Attack:
                MoveTo(Order.Destination.Get(), StopDistance, GoalRepathDistance);
                break;
            case ECommanderTaskType.Move:
                MoveTo(Order.Destination.Get(), MoveStopDistance, GoalRepathDistance);
                break;
            case ECommanderTaskType.Follow:
                Follow(Order.FollowTransform.Get());
                break;
            default:
                Stop(Tank.GetBotPoint()!.Forward);
                break;
        }

        BotTurretLayer? gunners = Order.Owner!.TurretLayer;
        _laysGunWithHull = gunners?.HasTarget() == true && (_laysGunWithHull || Tank.vehicleComponents.mainTurretController?.isTargetWithinRange == false);

        // Also turn at the end of the path: at a wall or a bank, it ends short of the goal.
        if (PathFollower.isStopped || PathFollower.remainingDistance < MoveStopDistance)
            PathFollower.hullFacing = _laysGunWithHull ? gunners!.GetTarget()!.GetPosition() - Tank.GetPosition() : _setDirection;
        else
            PathFollower.intent = MovementIntent.Default;
        gunners?.SetCommandTarget(Order.AttackTarget.Get());
    }

    public override void Exit()
    {
        Order.Owner!.TurretLayer?.SetCommandTarget(null);
        (PathFollower.isStopped, PathFollower.intent) = (false, MovementIntent.Default);
    }

    public BaseInitSystem? GetCurrentTarget() => Order.AttackTarget.Get();

    public override string GetDebugLabel() => $"Commander [{Order.CommanderTaskType.Get()}]";

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_looseOffset, _setDirection, _hasGoal, _laysGunWithHull) = (default, Vector3.UnitZ, false, false);
    }

    private void Attack(BaseInitSystem target)
    {
        if (!target.IsAlive || !TeamManager.IsEnemy(Tank.OwnerTeam, target.OwnerTeam))
        {
            Order.AttackTarget.Set(null);
            EndOrder();
        }
        else if (CanShootAt(target))
        {
            Stop(target.GetPosition() - Tank.GetPosition());
        }
        else
        {
            MoveTo(target.GetPosition(), StopDistance, GoalRepathDistance);
        }
    }

    /// <summary>
    /// Whether the gunners could fire at a target: a line of sight between the crews, and a distance within the bots' range and
    /// that of the main gun.
    /// </summary>
    private bool CanShootAt(BaseInitSystem target) =>
        Vector3.Distance(Tank.GetPosition(), target.GetPosition()) < MathF.Min(GameModeManager.Instance.GetGameMode()?.GetBotAttackRange() ?? 0, BotTurretLayer.ReachOf(Tank.vehicleComponents.mainTankFire)) &&
        !RayUtil.Linecast(Tank.GetPlayerPosition(), target.GetPlayerPosition(), SceneLayers.ViewMasks);

    private void Follow(Transform? leader)
    {
        if (leader is not { Object.IsGone: false })
        {
            EndOrder();
            return;
        }

        bool hasSlot = Order.HasFormationSlot.Get();
        Vector3 offset = hasSlot ? Vector3.Transform(Order.FormationOffset.Get(), leader.Rotation) : _looseOffset;
        MoveTo(leader.Position + offset, hasSlot ? SlotStopDistance : StopDistance, hasSlot ? SlotStopDistance / 2 : LeaderRepathDistance);
        _setDirection = leader.Forward;
    }

    private void Stop(Vector3 direction) => (PathFollower.isStopped, _setDirection) = (true, direction);

    private void MoveTo(Vector3 goal, float stopDistance, float slack)
    {
        bool isNew = !_hasGoal || Vector3.Distance(goal, PathFollower.destination) > slack;
        if (isNew)
            PathFollower.SetDestination(goal);
        _hasGoal = true;

        // The vehicle rolls on while it brakes, perhaps past the goal, and must not turn round for that.
        Vector3 offset = (goal - Tank.GetPosition()) with { Y = 0 };
        PathFollower.isStopped = offset.Length() < stopDistance;
        if (isNew || !PathFollower.isStopped)
            _setDirection = offset;
    }

    private void EndOrder()
    {
        Order.CommanderTaskType.Set(ECommanderTaskType.None);
        Stop(Tank.GetBotPoint()!.Forward);
    }
}
