namespace Vantrel.Core.GameMode;

public readonly record struct RtsFormationOrder<T>(T Unit, Vector3 Destination);

/// <summary>
/// Plans a formation around a destination, facing the direction of march. Units
/// take the nearest free positions: greedy assignment.
/// </summary>
public sealed class RtsFormationPlanner<T> where T : RtsUnitInfo
{
    /// <summary>In metres: the smallest distance between centres, and the gap between two vehicles.</summary>
    private const float DefaultSpacing = 14, Gap = 4;

    /// <summary>Width of the formation divided by its depth.</summary>
    private const float FormationWidthRatio = 1.6f;

    /// <summary>
    /// Largest group in which all pairs of unit and position are compared, which
    /// takes cubic time. In larger groups, the units choose one after the other.
    /// </summary>
    private const int ClosestPairUnitLimit = 64;

    private readonly List<(T Unit, Vector3 Position)> _units = [];
    private readonly List<Vector3> _slots = [];

    /// <summary>Plans a position for each living unit.</summary>
    public void Plan(IEnumerable<T> selectedUnits, Vector3 destination, List<RtsFormationOrder<T>> output)
    {
        output.Clear();
        _units.Clear();
        _units.AddRange(selectedUnits.Where(static unit => unit.IsAlive).Select(static unit => (unit, unit.GetPosition())));
        if (_units.Count == 0)
            return;

        ComputeSlots(destination);
        bool isSmall = _units.Count <= ClosestPairUnitLimit;
        while (_units.Count > 0)
        {
            (int unit, int slot) = FindClosestPair(firstUnit: isSmall ? 0 : _units.Count - 1);
            output.Add(new RtsFormationOrder<T>(_units[unit].Unit, _slots[slot]));
            _units.RemoveAt(unit);
            _slots.RemoveAt(slot);
        }
    }

    private static float SpacingOf(T unit) =>
        unit.LivingVehicle is VehicleInitSystem vehicle
            ? 2 * (PathProfile.FromVehicleType(vehicle.CurPlayerStateParam.botVehicleType).vehicleRadius + BotAvoidance.OverhangOf(vehicle)) + Gap
            : DefaultSpacing;

    private void ComputeSlots(Vector3 destination)
    {
        int count = _units.Count, columns = (int)MathF.Ceiling(MathF.Sqrt(count * FormationWidthRatio)), rows = (count + columns - 1) / columns;
        float spacing = MathF.Max(DefaultSpacing, _units.Max(static entry => SpacingOf(entry.Unit)));
        Vector3 facing = FacingTowards(destination), right = new(facing.Z, 0, -facing.X);
        _slots.Clear();
        for (int row = 0; row < rows; row++)
        {
            int inRow = Math.Min(columns, count - columns * row);
            for (int file = 0; file < inRow; file++)
                _slots.Add(destination + spacing * (right * (file - (inRow - 1) / 2f) - facing * (row - (rows - 1) / 2f)));
        }
    }

    /// <summary>The formation's direction. A group that is already at the destination keeps the heading of its first unit.</summary>
    private Vector3 FacingTowards(Vector3 destination)
    {
        Vector3 middle = _units.Aggregate(Vector3.Zero, static (sum, entry) => sum + entry.Position) / _units.Count;
        Vector3 direction = (destination - middle) with { Y = 0 };
        if (direction.LengthSquared() < 0.001f)
            direction = Vector3.Transform(Vector3.UnitZ, _units[0].Unit.LivingVehicle!.GetRotation()) with { Y = 0 };
        return direction.Length() > 1e-5f ? Vector3.Normalize(direction) : Vector3.UnitZ;
    }

    private (int Unit, int Slot) FindClosestPair(int firstUnit)
    {
        (int Unit, int Slot) pair = (firstUnit, 0);
        float minDistance = float.PositiveInfinity;
        for (int unit = firstUnit; unit < _units.Count; unit++)
        {
            for (int slot = 0; slot < _slots.Count; slot++)
            {
                float distance = Vector3.DistanceSquared(_units[unit].Position, _slots[slot]);
                if (distance < minDistance)
                    (pair, minDistance) = ((unit, slot), distance);
            }
        }

        return pair;
    }
}
