namespace Vantrel.Core;

/// <summary>What the reward screen shows of the vehicle: how it stood when the battle ended for its player.</summary>
public sealed class BattleTemporarilyResult
{
    private readonly int[] _hitPoints;

    public BattleTemporarilyResult(BaseInitSystem vehicle)
    {
        vehicleInfo = vehicle.VehicleInfo;
        _hitPoints = [.. vehicle.ModuleManager?.InternalModules.Select(module => module.Component?.CurrentHitPoint ?? 0) ?? []];
    }

    /// <summary>The catalogue may not have it any more: a friend's design leaves with his room.</summary>
    public VehicleInfo? vehicleInfo { get; }

    public MapData? mapData { get; } = MapDataManager.Instance.currentMap;

    /// <summary>The battle pays.</summary>
    public bool isCalculateRewards { get; init; } = BattleCountingRules.IsBattle;

    /// <summary>Modules broke one by one under the rules of that battle. Those of the player may be others.</summary>
    public bool HasModules => _hitPoints.Length > 0;

    /// <summary>The hit points that a module had left.</summary>
    public int GetHitPoint(int moduleIndex) => moduleIndex >= 0 && moduleIndex < _hitPoints.Length ? _hitPoints[moduleIndex] : 0;
}
