namespace Vantrel.Core;

/// <summary>One decal for vehicles.</summary>
public sealed class DecalTextureInfo
{
    public string name = "";
    public LocalizedName displayName = new();
    public AssetProp texProp = new();
    public Texture? tex;

    /// <summary>Whether the texture is loaded by name when it is needed.</summary>
    public bool isStream;

    /// <summary>The file of a picture that the player has added. It is loaded when it is needed.</summary>
    [NotStored] public FileInfo? file;

    /// <summary>The package that the decal came from.</summary>
    [NotStored] public LoadedBundleInfo? bundleInfo;

    public Task<Texture?> AsyncLoadTexture() =>
        isStream ? SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<Texture>($"{name}.decaltex") :
        file is not null ? TextureUtil.LoadFileAsync(file, wrap: TextureWrap.Clamp) : Task.FromResult(tex);
}

/// <summary>A set of decals.</summary>
[StoredName("VehicleDecalData")]
public sealed class VehicleDecalData : RecordAsset, IHandleLoadedBundleInfo
{
    private LoadedBundleInfo? _bundleInfo;

    public string guid = "";
    public List<DecalTextureInfo> texList = [];

    /// <summary>Whether the regulated edition leaves out the whole set.</summary>
    public bool isOversea;

    public void SetLoadedBundleInfo(LoadedBundleInfo info)
    {
        _bundleInfo = info;
        foreach (DecalTextureInfo decal in texList)
            decal.bundleInfo = info;
    }

    public LoadedBundleInfo? GetLoadedBundleInfo() => _bundleInfo;
}

public enum EDecalType { None = 0, Decal = 1, Item = 2 }

/// <summary>The decals and items that a player has placed on a vehicle.</summary>
public sealed class VehicleDecalPlacementData
{
    public string vehicleGuid = "";
    public List<SlotData> slots = [];

    public sealed class SlotData
    {
        public int slotId;
        public string decalGuid = "";
        public string itemGuid = "";

        /// <summary>Index of the model part to which the decal is attached.</summary>
        public int attachedIndex;
        public SerializeVector3 localPosition;
        public SerializeVector3 localEulerAngles;
        public SerializeVector3 localScale;

        public bool IsEmpty() => decalGuid.Length == 0 && itemGuid.Length == 0;

        public EDecalType GetDecalType() =>
            decalGuid.Length > 0 ? EDecalType.Decal : itemGuid.Length > 0 ? EDecalType.Item : EDecalType.None;
    }
}
