namespace Vantrel.Core;

// Queries about this unit and others.
public abstract partial class BaseInitSystem
{
    /// <summary>Height of eyes and targets above the point at which bots aim.</summary>
    private const float SightHeight = 2;

    /// <summary>The first unit of the scene, or of the garage, that is ready; null if there is none.</summary>
    public static BaseInitSystem? GetActiveVehicle(bool isGarageVehicle) =>
        Scene.Collect<BaseInitSystem>().Find(unit => unit.IsLoaded && (!isGarageVehicle || IsGarage(unit.InstanceNetType)));

    /// <summary>The places that bots aim at, the main one first.</summary>
    public IReadOnlyList<Transform> GetBotPoints()
    {
        if (_botPointList.Count == 0)
            CollectBotPoints(_botPointList);
        return _botPointList;
    }

    /// <summary>True if no ground, fixed object or bush is between the two units.</summary>
    public bool CheckVisibilityToVehicle(BaseInitSystem other) => CheckVisibilityToVehicle(other, out _);

    public bool CheckVisibilityToVehicle(BaseInitSystem other, out float distance)
    {
        Vector3 from = GetPlayerPosition() + Vector3.UnitY * SightHeight;
        Vector3 to = other.GetPlayerPosition() + Vector3.UnitY * SightHeight;
        distance = Vector3.Distance(from, to);
        return !Physics.Linecast(from, to, SceneLayers.ViewMasks);
    }

    /// <summary>The other vehicles of its side that still fight, in the order of the battle's players.</summary>
    public IEnumerable<VehicleInitSystem> GetLivingFriends() => GameModeManager.Instance.GetBattlePlayerList()
        .Select(static player => player.Vehicle)
        .OfType<VehicleInitSystem>()
        .Where(other => other != this && other.IsAlive && other.OwnerTeam == OwnerTeam);

    /// <summary>
    /// The enemies that the unit's bot may fight, including those placed by maps and scripts, which belong to no participant. Idle ones
    /// of these are left out: they are practice targets for players, and a spawner would replace them for ever if bots destroyed them.
    /// </summary>
    internal IEnumerable<BaseInitSystem> GetLivingEnemies()
    {
        foreach (VehicleDetectionComponent box in VehicleDetectionComponent.Components)
        {
            if (box.vehicle is { IsAlive: true } unit && unit is not { IsIdle: true, OwnerBattlePlayer: null } && TeamManager.IsEnemy(OwnerTeam, unit.OwnerTeam))
                yield return unit;
        }
    }

    /// <summary>Whether the unit's modules can be damaged one by one.</summary>
    public bool CanEnableModule() =>
        VehicleInfo?.IsSupportModuleMode() == true && (GameDataManager.IsModuleMode || IsOnShow);

    protected static EDeadActionType GetDeadActionType(ModuleKnockdownType knockType) => knockType switch
    {
        ModuleKnockdownType.crew_number => EDeadActionType.CrewKnockdown,
        ModuleKnockdownType.ammo_shell => EDeadActionType.AmmoShellExploded,
        _ => EDeadActionType.Normal
    };

    protected virtual void CollectBotPoints(List<Transform> points)
    {
        if (GetBotPoint() is { } main)
            points.Add(main);
    }
}
