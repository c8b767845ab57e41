namespace Vantrel.Core.Data;

/// <summary>Catalogue entry of a player-built vehicle. Its model is assembled on demand.</summary>
public abstract class AbstractDIYVehicleInfo : VehicleInfo
{
    protected AbstractDIYVehicleInfo() => extraRepairCost = FreeRepairs;

    /// <summary>Whether all parts of the design are installed.</summary>
    public virtual bool HasInstalledAllItems() => Enumerable.Range(0, GetItemCount()).All(i => DIYDataManager.Instance.HasGuid(GetItemGuid(i)));

    /// <summary>Gets the design. Null if it cannot be used.</summary>
    public abstract Task<DIYUserDefined?> AsyncGetUserDefined();

    public abstract string GetDefinedName();

    public abstract int GetItemCount();

    public abstract string GetItemGuid(int index);

    public override string GetModelBundleName() => "";

    public override string GetChoiceKey() => GetLoadGUID();
}

/// <summary>An asset that contains a design.</summary>
[StoredName("DIYUserDefinedDataHolder")]
public sealed class DIYUserDefinedDataHolder : RecordAsset
{
    public DIYUserDefined? userDefined;
}

/// <summary>A design that is kept in memory: from a package, a replay or a room.</summary>
public sealed class DIYVehicleInfo : AbstractDIYVehicleInfo
{
    public DIYUserDefinedDataHolder? userDefinedDataHolder;

    /// <summary>Picture of the vehicle as PNG or JPEG; empty if there is none.</summary>
    [NotStored] public byte[] picture = [];

    private DIYUserDefined? Design => userDefinedDataHolder?.userDefined;

    public override string GetDisplayName() => LocalizedName.GetDisplayNameFromItems(localizedNames, defaultName) is { Length: > 0 } name ? name
        : Design is { definedName.Length: > 0 } design ? design.definedName
        : Design is null ? "" : base.GetDisplayName();

    public override string GetVehicleName() => Design is null ? "" : Design.definedName.Length > 0 ? Design.definedName : vehicleName;

    public override string GetLoadGUID() => Design is null ? "" : assetGuid.Length > 0 ? assetGuid : Design.GetLoadGuid();

    public override bool IsSupportModuleMode() => Design?.IsSupportModuleMode() ?? false;

    public override int GetRank() => Design?.GetRank() ?? 1;

    public override NationType GetNationType() => Design?.GetNationType() ?? NationType.NONE;

    public override bool HasInstalledAllItems() => Design is not null && base.HasInstalledAllItems();

    public override Task<DIYUserDefined?> AsyncGetUserDefined() => Task.FromResult(Design);

    public override string GetDefinedName() => Design?.definedName ?? "";

    public override int GetItemCount() => Design?.rules.Count ?? 0;

    public override string GetItemGuid(int index) => Design!.rules[index].itemGuid;
}
