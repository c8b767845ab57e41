namespace Vantrel.Data;

public enum ESerializedReferAssetType { AssetDataBaseGuid = 0 }

/// <summary>Refers to a file that comes with a configuration record.</summary>
[LuaApi]
public sealed class SerializedReferAsset
{
    public ESerializedReferAssetType serializedReferAssetType;

    /// <summary>Its path in the record's bundle; empty for nothing.</summary>
    public string fileName = "";
    public string guid = "";

    public string GetFileName() => fileName;
    public string GetAssetGuid() => guid;
}
