namespace Vantrel.Core.FPS;

/// <summary>Carries out a commander's order, which comes before any fight. The soldier shoots at enemies that he sees on the way.</summary>
public sealed class ArmyCommanderHandler : AbstractArmyTaskHandler, IBotTargetProvider
{
    /// <summary>Arrival distances for a move, for an attack and for a follower, in metres.</summary>
    private const float MoveStopDistance = 3, EngageStopDistance = 60, FollowStopDistance = 8;

    /// <summary>Distance of each follower's own position from the leader.</summary>
    private const float FollowSpread = 5;

    /// <summary>The goal moves no farther than this, in metres, before a new path is requested.</summary>
    private const float RepathDistance = 5;

    /// <summary>Seconds that a soldier stays with one enemy before he looks round again.</summary>
    private const float TargetRefreshInterval = 1;

    private BaseInitSystem? _engagedTarget;
    private Vector3 _followOffset;
    private float _targetRefreshTimer;

    private CommanderTask Order => (CommanderTask)botTask!;

    public override Type GetHandlerTaskType() => typeof(CommanderTask);

    public override float GetTaskWeight() => Order.CommanderTaskType.Get() switch
    {
        ECommanderTaskType.None => 0,
        ECommanderTaskType.Follow => 1.75f,
        _ => 2
    };

    public override void Enter()
    {
        _followOffset = Vector3.Transform(Vector3.UnitZ * FollowSpread, Turn.Euler(0, Rand.Game.Range(0f, 360f), 0));
        PathFollower.IsStopped = false;
    }

    public override void Update(float deltaTime)
    {
        switch (Order.CommanderTaskType.Get())
        {
            case ECommanderTaskType.Attack:
                SteerToAttack();
                break;
            case ECommanderTaskType.Follow:
                SteerToLeader();
                break;
            case ECommanderTaskType.Move:
                SteerTo(Order.Destination.Get(), MoveStopDistance);
                break;
            default:
                PathFollower.IsStopped = true;
                break;
        }

        DriveMovement();
        Engage(deltaTime);
    }

    public override void Exit()
    {
        PathFollower.IsStopped = false;
        Bot.SetMoveDirection(Vector3.Zero);
        Bot.IsTriggerHeld = false;
        _engagedTarget = null;
    }

    public override void OnAttacked(BaseInitSystem attacker)
    {
        if (attacker.IsAlive && IsInRange(attacker) && TeamManager.IsEnemy(Army.OwnerTeam, attacker.OwnerTeam))
            (_engagedTarget, _targetRefreshTimer) = (attacker, 0);
    }

    public BaseInitSystem? GetCurrentTarget() => _engagedTarget;

    public override string GetDebugLabel() => $"Commander [{Order.CommanderTaskType.Get()}] → {_engagedTarget?.PlayerName ?? "-"}";

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_engagedTarget, _followOffset, _targetRefreshTimer) = (null, Vector3.Zero, 0);
    }

    private void SteerTo(Vector3 destination, float stopDistance)
    {
        // The old path is kept only if it ends near enough to the new goal for the soldier to stop there.
        if (PathFollower.RequestedDestination is not { } asked || Vector3.Distance(asked, destination) > MathF.Min(RepathDistance, stopDistance - 1))
            PathFollower.SetDestination(destination);
        PathFollower.IsStopped = LevelDistanceTo(destination) < stopDistance;
    }

    private void SteerToAttack()
    {
        if (Order.AttackTarget.Get() is { IsAlive: true } target)
        {
            SteerTo(target.GetPlayerPosition(), CanSee(target) ? EngageStopDistance : MoveStopDistance);
        }
        else if (Order.AttackTarget.Get() is not null)
        {
            Order.AttackTarget.Set(null);
            EndOrder();
        }
        else if (_engagedTarget is null)
        {
            SteerTo(Order.Destination.Get(), MoveStopDistance);
        }
        else
        {
            PathFollower.IsStopped = true;
        }
    }

    private void SteerToLeader()
    {
        if (Order.FollowTransform.Get() is { Object.IsGone: false } leader)
            SteerTo(leader.Position + leader.DirectionToWorld(_followOffset), FollowStopDistance);
        else
            EndOrder();
    }

    private void EndOrder()
    {
        Order.CommanderTaskType.Set(ECommanderTaskType.None);
        PathFollower.IsStopped = true;
    }

    private void Engage(float deltaTime)
    {
        _engagedTarget = ResolveEngageTarget(deltaTime);
        if (_engagedTarget is null)
        {
            Bot.IsTriggerHeld = false;
            return;
        }

        FireAtTarget(_engagedTarget);
    }

    private BaseInitSystem? ResolveEngageTarget(float deltaTime)
    {
        if (Order.AttackTarget.Get() is { IsAlive: true } ordered && IsInRange(ordered) && CanSee(ordered))
            return ordered;

        _targetRefreshTimer += deltaTime;
        if (_engagedTarget is { IsAlive: true } && _targetRefreshTimer < TargetRefreshInterval)
            return _engagedTarget;

        _targetRefreshTimer = 0;
        return FindVisibleGroundTarget();
    }
}
