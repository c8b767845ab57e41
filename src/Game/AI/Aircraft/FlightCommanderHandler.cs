/*
 * Turns a commander's order into flight. Each Update finds the place that the order means and
 * hands it, with the target, to Attack; then either Attack flies the aircraft, or this handler
 * leads it to the place and circles there. An attack discards the route, which is planned anew
 * afterwards. Exit must run on the same task as Enter, since it removes the subscriptions that
 * Enter made.
 */
using static Vantrel.Core.FlightPathFollowerBase;

namespace Vantrel.Core;

/// <summary>
/// Carries out a commander's order to a flying bot. Aeroplanes cannot stand still, so a bot that is to stay somewhere circles
/// there.
/// </summary>
public sealed class FlightCommanderHandler : AbstractFlightTaskHandler, IBotTargetProvider
{
    private const float FighterLoiterRadius = 1200, HelicopterLoiterRadius = 250, FighterAltitude = 800, HelicopterAltitude = 120;
    /// <summary>
    /// ArrivalDistance serves three tests: where circling begins, how far the place may shift from
    /// the circle's centre, and how far from the end of a planned route.
    /// </summary>
    private const float ArrivalDistance = 600, ReplanInterval = 4;
    private const int LoiterPoints = 8;

    /// <summary>Position of the aircraft when the order arrived.</summary>
    private Vector3? _holdPoint;

    /// <summary>Centre of the circles that the aircraft flies; null while it flies none.</summary>
    private Vector3? _loiterCenter;
    /// <summary>
    /// _needsPlan asks for a route at once, without waiting for ReplanInterval.
    /// </summary>
    private bool _isAttacking, _needsPlan;
    private float _replanTimer;

    /// <summary>The pilot's usual way of attacking. An order only sets the target, or where to look for one.</summary>
    public AbstractFlightAttackHandler Attack { get; set; } = null!;

    private CommanderTask Order => (CommanderTask)botTask!;
    private bool IsHelicopter => autopilot.flightCausualType == eFlightCausualType.Helicopter;

    public override Type GetHandlerTaskType() => typeof(CommanderTask);

    public override float GetTaskWeight() => Order.CommanderTaskType.Get() switch
    {
        ECommanderTaskType.None => 0,
        ECommanderTaskType.Follow or ECommanderTaskType.NonAction => 2.5f,
        _ => 3
    };

    public BaseInitSystem? GetCurrentTarget() => _isAttacking ? Attack.GetCurrentTarget() : null;

    public override Vector3? GetDebugTargetPosition() => (_isAttacking ? Attack.GetDebugTargetPosition() : null) ?? pathFollower.destination;

    public override string GetDebugLabel() => $"Commander [{Order.CommanderTaskType.Get()}{(_loiterCenter is null ? "" : "/Loiter")}]{(_isAttacking ? $" {Attack.GetDebugLabel()}" : "")}";

    public override void Enter()
    {
        ResetPlanning();
        Order.CommanderTaskType.OnValueChanged += OnCommanderTaskTypeChanged;
        Order.Destination.OnValueChanged += OnDestinationChanged;
    }

    public override void Update(float deltaTime)
    {
        _replanTimer += deltaTime;
        // No place means that the leader or target is gone, so the order is cancelled. An attack
        // order that names no target still has a place, its destination.
        if (FindPlace() is not { } position)
        {
            Order.AttackTarget.Set(null);
            Order.CommanderTaskType.Set(ECommanderTaskType.None);
            BreakOff();
            return;
        }

        Attack.SetOrder(Order.AttackTarget.Get(), position);
        // Attack gets the order before its weight is read, so that the weight can reflect it.
        if (Order.CommanderTaskType.Get() is ECommanderTaskType.Move or ECommanderTaskType.NonAction || Attack.GetTaskWeight() <= 0)
        {
            BreakOff();
            FlyToOrLoiter(position);
        }
        else if (_isAttacking)
        {
            Attack.Update(deltaTime);
        }
        else
        {
            (_isAttacking, _loiterCenter, _needsPlan) = (true, null, true);
            // Attack gets its first Update in the next call.
            Attack.Enter();
        }
    }

    public override void WatchSights()
    {
        if (_isAttacking)
            Attack.WatchSights();
    }

    public override void Exit()
    {
        Order.CommanderTaskType.OnValueChanged -= OnCommanderTaskTypeChanged;
        Order.Destination.OnValueChanged -= OnDestinationChanged;
        BreakOff();
        // Attack is the pilot's usual handler, so the order's target and place are taken out of it
        // again.
        Attack.SetOrder(null, null);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        Attack = null!;
        (_holdPoint, _loiterCenter, _isAttacking, _needsPlan, _replanTimer) = (null, null, false, false, 0);
    }

    private void OnCommanderTaskTypeChanged(ECommanderTaskType before, ECommanderTaskType now) => ResetPlanning();

    private void OnDestinationChanged(Vector3 before, Vector3 now) => ResetPlanning();

    /// <summary>
    /// Leaves a running attack alone; the next Update decides about it. With the hold point
    /// cleared, that Update takes the aircraft's current position as the place to defend.
    /// </summary>
    private void ResetPlanning() => (_holdPoint, _loiterCenter, _needsPlan) = (null, null, true);

    /// <returns>Destination of the order; null if the unit to follow or attack is gone.</returns>
    private Vector3? FindPlace() => Order.CommanderTaskType.Get() switch
    {
        ECommanderTaskType.Defence or ECommanderTaskType.NonAction => _holdPoint ??= Position,
        ECommanderTaskType.Follow => Order.FollowTransform.Get() is { } leader && leader.Object.Exists() ? leader.Position : null,
        ECommanderTaskType.Attack when Order.AttackTarget.Get() is { } target => IsAlive(target) ? target.GetPosition() : null,
        _ => Order.Destination.Get()
    };

    /// <summary>
    /// Can be called repeatedly, because Attack.Exit runs only after a matching Attack.Enter.
    /// </summary>
    private void BreakOff()
    {
        if (_isAttacking)
            Attack.Exit();
        _isAttacking = false;
    }

    private void FlyToOrLoiter(Vector3 point)
    {
        point = AtLeast(point, IsHelicopter ? HelicopterAltitude : FighterAltitude);
        pathFollower.directMode = false;
        // Compares the place with the centre, not with the aircraft, which on a 1200 m circle is
        // itself beyond 600 m. If a leader moves 500 m, the circle stays; at 700 m it is given up.
        if (_loiterCenter is { } center && Vector3.Distance(center, point) <= ArrivalDistance)
        {
            if (!pathFollower.HasWaypointsLeft)
                PlanLoiter(center);
            return;
        }

        _loiterCenter = null;
        // A route that ends within 600 m of the place is kept. One that ends 700 m away is
        // replaced, but only once 4 seconds have passed since the last plan.
        bool isOnItsWay = pathFollower.HasWaypointsLeft && Vector3.Distance(pathFollower.destination, point) <= ArrivalDistance;
        if (VectorMath.Horizontal(point - Position).Length() < ArrivalDistance)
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
