namespace Vantrel.Core;

public interface IRtsMinimapUnit
{
    TeamManager.Team Team { get; }
    bool IsAlive { get; }
    Vector3 WorldPosition { get; }
}

/// <summary>A mode played from above, with its own map on which units can be selected.</summary>
public interface IRtsMinimapSource
{
    /// <summary>Units of both sides, including destroyed ones.</summary>
    IReadOnlyList<IRtsMinimapUnit> MinimapUnits { get; }

    bool IsMinimapUnitSelected(IRtsMinimapUnit unit);

    /// <summary>Whether the player's side sees the unit, by the same rules as on the field.</summary>
    bool IsMinimapUnitInSight(IRtsMinimapUnit unit);

    /// <summary>Whether this position is within the range of sight of the player's side.</summary>
    bool IsInRangeOfSight(Vector3 position);

    /// <param name="unit">The clicked unit.</param>
    /// <param name="additive">True to keep the earlier selection.</param>
    void SelectMinimapUnit(IRtsMinimapUnit unit, bool additive);
}
