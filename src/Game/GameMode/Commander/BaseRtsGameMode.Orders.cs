namespace Vantrel.Core.GameMode;

// Orders to selected units, and their progress.
public abstract partial class BaseRtsGameMode<T>
{
    /// <summary>Distance at which a unit counts as arrived, in horizontal metres.</summary>
    private const float GroundOrderArrivalDistance = 8, AirOrderArrivalDistance = 700;

    private readonly RtsFormationPlanner<T> _formationPlanner = new();
    private readonly List<RtsFormationOrder<T>> _formationOrders = [];

    /// <summary>The order that waits for a click on the field; null if there is none.</summary>
    public PropValue<RtsWorldPositionDelegate?> PendingWorldPositionAction { get; } = new();

    /// <summary>Gives an order to the selected units. An order with a destination waits until the player has picked one.</summary>
    public void IssueCommand(ERtsUnitCommand command)
    {
        if (SelectedUnits.Count == 0)
            return;

        if (command == ERtsUnitCommand.Move)
            PendingWorldPositionAction.Set(IssueMoveOrder);
        else if (command == ERtsUnitCommand.AttackMove)
            PendingWorldPositionAction.Set(IssueAttackMoveOrder);
        else
            ApplyCommand(command, Vector3.Zero);
    }

    public void CancelPendingCommand() => PendingWorldPositionAction.Set(null);

    /// <summary>Sends the selected units to a destination, each to its own position in a formation.</summary>
    public void IssueMoveOrder(Vector3 destination)
    {
        if (SelectedUnits.Count == 0)
            return;

        CancelPendingCommand();
        _formationPlanner.Plan(SelectedUnits, destination, _formationOrders);
        foreach ((T unit, Vector3 slot) in _formationOrders)
        {
            (unit.OrderTarget, unit.OrderDestination, unit.HasMoveOrder) = (null, slot, true);
            ExecuteUnitCommand(unit, ERtsUnitCommand.Move, slot, leadUnit: null);
        }
    }

    public void IssueAttackOrder(T? targetUnit)
    {
        if (targetUnit is not { IsAlive: true } || SelectedUnits.Count == 0)
            return;

        CancelPendingCommand();
        foreach (T unit in SelectedUnits.Where(unit => unit.IsAlive && TeamManager.IsEnemy(unit.OwnerTeam, targetUnit.OwnerTeam)))
        {
            (unit.OrderTarget, unit.OrderDestination, unit.HasMoveOrder) = (targetUnit, targetUnit.GetPosition(), true);
            ExecuteUnitAttackCommand(unit, targetUnit);
        }
    }

    /// <summary>Sends the selected units to a destination, where they stay. They fight on their way.</summary>
    private void IssueAttackMoveOrder(Vector3 destination) => ApplyCommand(ERtsUnitCommand.AttackMove, destination);

    /// <summary>Passes an order to the bot of one unit.</summary>
    protected abstract void ExecuteUnitCommand(T unit, ERtsUnitCommand command, Vector3 destination, T? leadUnit);

    protected abstract void ExecuteUnitAttackCommand(T unit, T targetUnit);

    private static void TrackOrder(T unit)
    {
        if (!unit.HasMoveOrder)
            return;

        if (unit.OrderTarget is { IsAlive: false } || !IsUnderOrder(unit))
            (unit.OrderTarget, unit.HasMoveOrder) = (null, false);
        else if (unit.OrderTarget is { } target)
            unit.OrderDestination = target.GetPosition();
        else
            unit.HasMoveOrder = ((unit.OrderDestination - unit.GetPosition()) with { Y = 0 }).Length() >= (unit.IsAircraft ? AirOrderArrivalDistance : GroundOrderArrivalDistance);
    }

    /// <summary>
    /// Whether the unit still follows the order in its record. It may have got another one since, for example from the large map.
    /// </summary>
    private static bool IsUnderOrder(T unit) => unit.LivingVehicle?.TryGetCommanderTask(out CommanderTask? task) == true &&
        (unit.OrderTarget is { } target
            ? task.AttackTarget.Get() == target.LivingVehicle
            : task.CommanderTaskType.Get() == ECommanderTaskType.Move && task.Destination.Get() == unit.OrderDestination);

    private void ApplyCommand(ERtsUnitCommand command, Vector3 destination)
    {
        foreach (T unit in SelectedUnits.Where(static unit => unit.IsAlive))
        {
            (unit.OrderTarget, unit.HasMoveOrder) = (null, false);
            ExecuteUnitCommand(unit, command, destination, leadUnit: null);
        }
    }
}
