namespace Vantrel.Data;

/// <summary>A record that is only there for what it brings: pictures and templates for scripts.</summary>
[StoredName("Vantrel.Data.ResourceTableConfig")]
[LuaApi]
public sealed class ResourceTableConfig : SerializedGameConfig
{
    public string resourceTableName = "";
    public ResourceTableInfo[] resourceTableInfos = [];

    public override EConfigType GetConfigType() => EConfigType.ResourceTable;
    public override string GetName() => resourceTableName;
    public override string[] GetBundleGuids() => Array.ConvertAll(resourceTableInfos, static info => info.asset.GetAssetGuid());
    public override string GetSaveFolder() => "ResourceTable";
}

[LuaApi]
public sealed class ResourceTableInfo
{
    public SerializedReferAsset asset = new();
}
