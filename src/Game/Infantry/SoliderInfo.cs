namespace Vantrel.Core.FPS;

/// <summary>A member of a crew on foot, as the catalogue lists him.</summary>
[StoredName("SoliderInfo")]
public sealed class SoliderInfo : VehicleInfo
{
    /// <summary>The character whose model he uses.</summary>
    public string vrmCharacterGuid = "";

    public static SoliderInfo CreateFromCrew(CrewData crewData) => new()
    {
        vehicleName = "army_" + crewData.guid,
        assetGuid = crewData.guid,
        vrmCharacterGuid = crewData.vrmCharacterGuid,
        defaultName = crewData.crewName.GetDisplayName(),
        type = Type.Army,
        rank = 1,
        extraRepairCost = FreeRepairs,
        isBotDirveable = true,
        isExtraFile = true
    };

    public override string GetLoadGUID() => vrmCharacterGuid;

    /// <summary>Soldiers are hidden in lists if there are no weapons for them.</summary>
    public override bool IsShownInList() => VehicleInfoManager.IsValid && VehicleInfoManager.Instance.HasAnyWeaponInfo;

    public override bool IsSupportModuleMode() => true;
}
