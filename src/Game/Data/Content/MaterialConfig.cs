/*
 * Gives a referenced material asset a name and describes it as a configuration record.
 */
namespace Vantrel.Data;

/// <summary>A material that scripts can cover things with.</summary>
[StoredName("Vantrel.Data.MaterialConfig"), LuaApi]
public sealed class MaterialConfig : SerializedGameConfig
{
    public string materialName = "";
    public SerializedReferAsset material = new();

    public override EConfigType GetConfigType() => EConfigType.Material;
    public override string GetSaveFolder() => "Material";
    /// <summary>
    /// With no material set, this is still one entry, an empty string, not an empty array.
    /// </summary>
    public override string[] GetBundleGuids() => [material.GetAssetGuid()];
    public override string GetName() => materialName;
}
