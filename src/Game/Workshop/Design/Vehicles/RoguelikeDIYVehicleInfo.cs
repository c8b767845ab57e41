namespace Vantrel.Core.Data;

/// <summary>The vehicle that a player drafts from parts in the wave mode.</summary>
public sealed class RoguelikeDIYVehicleInfo : AbstractDIYVehicleInfo
{
    private const string Unnamed = "DIY";

    private DIYUserDefined? _userDefined;

    public void Init(DIYUserDefined design) => _userDefined = design;

    public override string GetDisplayName() => GetDefinedName();
    public override string GetVehicleName() => _userDefined?.GetLoadGuid() is { Length: > 0 } key ? key : Unnamed;
    public override string GetLoadGUID() => _userDefined?.GetLoadGuid() ?? "";
    public override int GetRank() => _userDefined?.GetRank() ?? 1;
    public override ESpawnPointType GetPreferSpawnPointType() => _userDefined?.preferSpawnPointType ?? ESpawnPointType.OnGround;

    /// <summary>Always true, since only parts that are ready for this mode are drafted.</summary>
    public override bool IsSupportModuleMode() => true;

    /// <summary>Always true, since only installed parts are drafted.</summary>
    public override bool HasInstalledAllItems() => true;
    public override Task<DIYUserDefined?> AsyncGetUserDefined() => Task.FromResult(_userDefined);
    public override string GetDefinedName() => _userDefined is { definedName.Length: > 0 } design ? design.definedName : Unnamed;
    public override int GetItemCount() => _userDefined?.rules.Count ?? 0;
    public override string GetItemGuid(int index) => _userDefined!.rules[index].itemGuid;
}
