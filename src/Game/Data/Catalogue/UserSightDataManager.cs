namespace Vantrel.Core;

/// <summary>
/// The available gun sights: the game's own, the player's files, and those of packages. If two have the same name or GUID, the first
/// counts.
/// </summary>
public sealed class UserSightDataManager : IManager<UserSightDataManager>
{
    public List<UserSightData> UserSightDataList { get; } = [];

    public UserSightData? GetSightDataFromName(string sightName) => sightName.Length == 0 ? null : UserSightDataList.Find(sight => sight.Name == sightName);

    /// <summary>The sight that the player has chosen for the vehicle. Null if he has chosen none, or it no longer exists.</summary>
    public UserSightData? GetSightDataFromVehicle(string vehicleName) =>
        CommonDataManager.Instance.GetSightOverrideGuid(vehicleName) is { Length: > 0 } guid ? UserSightDataList.Find(sight => sight.GetGuid() == guid) : null;

    /// <summary>The sight to show: the player's choice, else the sight made for the gun, else the default one.</summary>
    /// <param name="customSightData">The gun's own sight. A registered sight of the same name replaces it.</param>
    public UserSightData ResolveEffectiveSight(string vehicleName, UserSightData? customSightData) =>
        GetSightDataFromVehicle(vehicleName) ?? GetSightDataFromName(customSightData?.Name ?? "") ?? customSightData ??
        StaticResourcesReferences.Instance?.UserSightData ?? UserSightDataList[0];

    protected override void OnCreated()
    {
        base.OnCreated();
        UserSightDataList.AddRange(GameRoot.GlobalCoreConfig.builtInUserSightDataConfig.GetUserSightList());
    }
}
