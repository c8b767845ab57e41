namespace Vantrel.Core;

/// <summary>The gun sights to choose from: the game's own, the player's files, those of packages. Of two that are alike the first counts.</summary>
public sealed class UserSightDataManager : IManager<UserSightDataManager>
{
    public List<UserSightData> UserSightDataList { get; } = [];

    public UserSightData? GetSightDataFromName(string sightName) => sightName.Length == 0 ? null : UserSightDataList.Find(sight => sight.Name == sightName);

    /// <summary>What the player has chosen for the vehicle, if that sight is still there.</summary>
    public UserSightData? GetSightDataFromVehicle(string vehicleName) =>
        CommonDataManager.Instance.GetSightOverrideGuid(vehicleName) is { Length: > 0 } guid ? UserSightDataList.Find(sight => sight.GetGuid() == guid) : null;

    /// <summary>The player's choice, or else the one that was made for the gun, or else the usual one.</summary>
    /// <param name="customSightData">The gun's own. A sight of the same name takes its place.</param>
    public UserSightData ResolveEffectiveSight(string vehicleName, UserSightData? customSightData) =>
        GetSightDataFromVehicle(vehicleName) ?? GetSightDataFromName(customSightData?.Name ?? "") ?? customSightData ??
        StaticResourcesReferences.Instance?.UserSightData ?? UserSightDataList[0];

    protected override void OnCreated()
    {
        base.OnCreated();
        UserSightDataList.AddRange(GameRoot.GlobalCoreConfig.builtInUserSightDataConfig.GetUserSightList());
    }
}
