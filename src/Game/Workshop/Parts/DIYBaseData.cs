using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.Data;

public enum DIYDataEnum { Undefined = 0, Hull = 1, Turret = 2, Gun = 3, Item = 4 }

/// <summary>
/// Definition of a part for player-built vehicles. Designs only refer to it. Use
/// its methods for the values of a placed part: they include the player's changes.
/// </summary>
public abstract partial class DIYBaseData : RecordAsset, IHandleLoadedBundleInfo
{
    /// <summary>Designs refer to the part by this GUID, so it never changes.</summary>
    public string itemGUID = "";
    public string editorAssetGuid = "";

    /// <summary>Old designs can still use the part, but the workshop does not offer it.</summary>
    public bool isDeprecated;

    /// <summary>Sort order in the catalogue, lowest first.</summary>
    public int weight;
    public LocalizedName displayName = new();
    public LocalizedName description = new();
    public LocalizedName tag = new();
    public Texture? icon;
    public bool is3DIcon = true;

    /// <summary>True if the part has a function inside a vehicle. It is then not offered as a decoration.</summary>
    public bool isModulePart;
    public int rank = 1;
    public int hp = 300;

    /// <summary>True if the part is made for the module mode. Lists mark such parts.</summary>
    public bool isModuleReady;
    public bool isOverrideSlotParent;
    public string overrideSlotParentPath = "";

    /// <summary>Slots for other parts. Designs refer to them by index.</summary>
    public DIYSlotInfo[] slotInfos = [];
    public InstanceLuaBehaviorConfig[] diyLuaBehaviors = [];

    // Settings for the tools with which authors build packages.
    public ECookedMeshCompression cookedMeshCompression = ECookedMeshCompression.High;
    public bool isGenLOD = true;
    public bool isPriorityAdvanceLOD = true;
    public string[] lodExtraItemPaths = [];
    public AssetProp visualModelFileProp = new();
    public string visualModelFilePath = "";
    public AssetProp hitBoxFileProp = new();
    public string hitBoxFilePath = "";
    public AssetProp prefabFileProp = new();
    public string prefabFilePath = "";

    private LoadedBundleInfo? _bundleInfo;

    public string ABName => itemGUID.Replace("-", "") + "_pre";
    public string ABExtension => "diy";

    /// <summary>File name of the bundle with the part's model.</summary>
    public string ABLoadUri => $"{ABName}.{ABExtension}";

    public virtual string EditorAssetGuid
    {
        get => editorAssetGuid;
        set => editorAssetGuid = value;
    }

    public virtual void SetLoadedBundleInfo(LoadedBundleInfo info) => _bundleInfo = info;

    public virtual LoadedBundleInfo? GetLoadedBundleInfo() => _bundleInfo;

    public virtual DIYDataEnum GetDataType() => DIYDataEnum.Item;

    /// <summary>
    /// Creates the values of an untouched part. Where the part has values
    /// of its own, they are the same, so enabling one changes nothing.
    /// </summary>
    public DIYUserCustomizeBaseProperty CreateDefaultProperty()
    {
        DIYUserCustomizeBaseProperty values = CreateOwnProperty();
        values.HP.SetValue(hp);
        return values;
    }

    public virtual DIYSlotInfo[] GetSlotInfos() => slotInfos;

    public virtual bool GetIsModuleReady() => isModuleReady;

    /// <summary>Whether the vehicle's paint and visibility apply to the part's renderers.</summary>
    public virtual bool ShouldRegisterRenderer(DIYUserDefined.Rule rule) => true;

    /// <summary>
    /// Builds the meshes, wheels and plates that depend on the player's values. Called at each
    /// assembly, after all parts were placed and before plates and modules are collected.
    /// </summary>
    /// <param name="binding">The part in the scene.</param>
    /// <param name="isBindComponents">True for a unit; false to show only the parts, as in the workshop.</param>
    public virtual Task AsyncBuildInstance(DIYRuntimeBindingData binding, bool isBindComponents) => Task.CompletedTask;

    /// <summary>Creates a record for this type of part, with the part's own values.</summary>
    protected virtual DIYUserCustomizeBaseProperty CreateOwnProperty() => new();

    public static List<string> GetTagNames() => DIYCommonTagValueProp.GetTags();

    public string GetDisplayName()
    {
        string name = displayName.GetDisplayName(), kind = tag.GetDisplayName();
        return kind.Length > 0 ? $"{name} ({kind})" : name;
    }

    public string GetDisplayNameWithType() => $"{GetDisplayName()} ({LocalizationManager.Get(GetDataType().ToString())})";

    public int GetRank() => rank;
}

/// <summary>A slot of a part, to which another part can be attached.</summary>
public struct DIYSlotInfo
{
    public Vector3 position;

    /// <summary>True if the attached part moves up and down with the gun.</summary>
    public bool isAttachToGun;
}
