using static Vantrel.Core.FlightPathFollowerBase;

namespace Vantrel.Core;

/// <summary>Carries out what a commander has told a flying bot. It cannot stand still, so wherever it is to stay, it circles.</summary>
public sealed class FlightCommanderHandler : AbstractFlightTaskHandler, IBotTargetProvider
{
    private const float FighterLoiterRadius = 1200, HelicopterLoiterRadius = 250, FighterAltitude = 800, HelicopterAltitude = 120;
    private const float ArrivalDistance = 600, ReplanInterval = 4, FireAngle = 15;
    private const int LoiterPoints = 8;

    private BaseInitSystem? _engagedTarget, _retaliationTarget;

    /// <summary>Null on the way.</summary>
    private Vector3? _loiterCenter;
    private bool _needsPlan;
    private float _replanTimer;

    private CommanderTask Order => (CommanderTask)botTask!;
    private bool IsHelicopter => autopilot.flightCausualType == eFlightCausualType.Helicopter;

    public override Type GetHandlerTaskType() => typeof(CommanderTask);

    public override float GetTaskWeight() => Order.CommanderTaskType.Get() switch
    {
        ECommanderTaskType.None => 0,
        ECommanderTaskType.Follow or ECommanderTaskType.NonAction => 2.5f,
        _ => 3
    };

    public BaseInitSystem? GetCurrentTarget() => _engagedTarget;

    public override Vector3? GetDebugTargetPosition() => Lives(_engagedTarget) ? _engagedTarget.GetPosition() : pathFollower.destination;

    public override string GetDebugLabel() => $"Commander [{Order.CommanderTaskType.Get()}{(_loiterCenter is null ? "" : "/Loiter")}]";

    public override void Enter()
    {
        ResetPlanning();
        Order.CommanderTaskType.OnValueChanged += OnCommanderTaskTypeChanged;
        Order.Destination.OnValueChanged += OnDestinationChanged;
    }

    public override void Update(float deltaTime)
    {
        _replanTimer += deltaTime;
        switch (Order.CommanderTaskType.Get())
        {
            case ECommanderTaskType.Defence:
                EngageNearestEnemy();
                FlyToOrLoiter(_loiterCenter ?? Position);
                break;
            case ECommanderTaskType.NonAction:
                HoldFire();
                FlyToOrLoiter(_loiterCenter ?? Position);
                break;
            case ECommanderTaskType.Move:
                HoldFire();
                FlyToOrLoiter(Order.Destination.Get());
                break;
            case ECommanderTaskType.Attack:
                UpdateAttack();
                break;
            case ECommanderTaskType.Follow:
                UpdateFollow();
                break;
        }
    }

    public override void Exit()
    {
        Order.CommanderTaskType.OnValueChanged -= OnCommanderTaskTypeChanged;
        Order.Destination.OnValueChanged -= OnDestinationChanged;
        HoldFire();
        pathFollower.directMode = false;
        _retaliationTarget = null;
    }

    public override void OnAttacked(BaseInitSystem attacker)
    {
        if (Lives(attacker) && IsEnemy(attacker))
            _retaliationTarget = attacker;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_engagedTarget, _retaliationTarget, _loiterCenter, _needsPlan, _replanTimer) = (null, null, null, false, 0);
    }

    private void OnCommanderTaskTypeChanged(ECommanderTaskType before, ECommanderTaskType now) => ResetPlanning();

    private void OnDestinationChanged(Vector3 before, Vector3 now) => ResetPlanning();

    private void ResetPlanning() => (_loiterCenter, _needsPlan) = (null, true);

    private void UpdateAttack()
    {
        BaseInitSystem? target = Order.AttackTarget.Get();
        if (target is null)
        {
            EngageNearestEnemy();
            FlyToOrLoiter(Order.Destination.Get());
        }
        else if (Lives(target))
        {
            _loiterCenter = null;
            pathFollower.FlyDirect(AimPointOf(target));
            AimAndFire(target);
        }
        else
        {
            Order.AttackTarget.Set(null);
            DropOrder();
        }
    }

    private void UpdateFollow()
    {
        if (Order.FollowTransform.Get() is { } leader && leader.Object.IsAlive())
        {
            EngageNearestEnemy();
            FlyToOrLoiter(leader.Position);
        }
        else
        {
            DropOrder();
        }
    }

    private void DropOrder()
    {
        Order.CommanderTaskType.Set(ECommanderTaskType.None);
        HoldFire();
    }

    private void HoldFire()
    {
        SetFireAll(false);
        _engagedTarget = null;
    }

    private void EngageNearestEnemy()
    {
        if (!Lives(_retaliationTarget) || DistanceTo(_retaliationTarget) >= AttackRange)
            _retaliationTarget = null;
        if ((_retaliationTarget ?? FindNearestEnemy()) is { } target)
            AimAndFire(target);
        else
            HoldFire();
    }

    private BaseInitSystem? FindNearestEnemy()
    {
        (BaseInitSystem? nearest, float least) = (null, AttackRange);
        foreach (AbstractBattlePlayer player in GameModeManager.Instance.GetBattlePlayerList())
        {
            if (Lives(player.Vehicle) && IsEnemy(player.Vehicle) && DistanceTo(player.Vehicle) is var distance && distance < least)
                (nearest, least) = (player.Vehicle, distance);
        }

        return nearest;
    }

    private void AimAndFire(BaseInitSystem target)
    {
        Vector3 point = AimPointOf(target);
        _engagedTarget = target;
        AimTurrets(point);
        if (Flies(target))
            SetFireAll(IsAhead(point, FireAngle));
        else
            SetFireBZ(point, IsAhead(point, FireAngle));
    }

    private void FlyToOrLoiter(Vector3 point)
    {
        point = AtLeast(point, IsHelicopter ? HelicopterAltitude : FighterAltitude);
        pathFollower.directMode = false;
        if (_loiterCenter is { } center && Vector3.Distance(center, point) <= ArrivalDistance)
        {
            if (!pathFollower.HasWaypointsLeft)
                PlanLoiter(center);
            return;
        }

        _loiterCenter = null;
        bool isOnItsWay = pathFollower.HasWaypointsLeft && Vector3.Distance(pathFollower.destination, point) <= ArrivalDistance;
        if (Ways.Flat(point - Position).Length() < ArrivalDistance)
        {
            PlanLoiter(point);
        }
        else if (_needsPlan || !isOnItsWay && _replanTimer >= ReplanInterval)
        {
            (_needsPlan, _replanTimer) = (false, 0);
            PlanToDestination(point);
        }
    }

    private void PlanLoiter(Vector3 center)
    {
        (_loiterCenter, _needsPlan) = (center, false);
        PlanCircle(center, IsHelicopter ? HelicopterLoiterRadius : FighterLoiterRadius, LoiterPoints, clearance: 0);
    }
}
