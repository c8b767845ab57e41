namespace Vantrel.Core;

/// <summary>Assigns commanders to the player's vehicles.</summary>
public static class CommanderAssignments
{
    /// <summary>Whether the vehicle can have a commander. True for ground vehicles and ships, if any commander is available.</summary>
    public static bool CanHaveOne(VehicleInfo vehicle) => vehicle.type == VehicleInfo.Type.Ground && CrewManager.Instance.GetCrews().Count > 0;

    /// <summary>The vehicle's commander. Null if it has none, if commanders are switched off, or if the commander's package was removed.</summary>
    public static CrewData? Of(VehicleInfo vehicle) =>
        AchievementManager.Instance.TryGetCommander(vehicle.GetLoadGUID(), out string guid) && CrewManager.Instance.TryGetCrew(guid, out CrewData? crew) ? crew : null;

    /// <param name="commander">Null to assign nobody.</param>
    public static void Assign(VehicleInfo vehicle, CrewData? commander)
    {
        AchievementManager.Instance.SetCommander(vehicle.GetLoadGUID(), commander?.guid ?? "");
        AchievementManager.Instance.SaveStorage();
    }
}
