namespace Vantrel.Core;

/// <summary>Final state of the player's vehicle, for the reward screen.</summary>
public sealed class BattleTemporarilyResult
{
    private readonly int[] _hitPoints;

    public BattleTemporarilyResult(BaseInitSystem vehicle)
    {
        vehicleInfo = vehicle.VehicleInfo;
        _hitPoints = [.. vehicle.ModuleManager?.InternalModules.Select(module => module.Component?.CurrentHitPoint ?? 0) ?? []];
    }

    /// <summary>The vehicle. It is stored here because the catalogue may no longer have it: a friend's design is removed with his room.</summary>
    public VehicleInfo? vehicleInfo { get; }

    public MapData? mapData { get; } = MapDataManager.Instance.currentMap;

    /// <summary>Whether the battle gives rewards.</summary>
    public bool isCalculateRewards { get; init; } = BattleCountingRules.IsBattle;

    /// <summary>Whether the vehicle's modules took damage separately in that battle. The player's own rules may differ.</summary>
    public bool HasModules => _hitPoints.Length > 0;

    /// <summary>The remaining hit points of a module.</summary>
    public int GetHitPoint(int moduleIndex) => moduleIndex >= 0 && moduleIndex < _hitPoints.Length ? _hitPoints[moduleIndex] : 0;
}
