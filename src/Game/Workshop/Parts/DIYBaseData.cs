using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.Data;

public enum DIYDataEnum { Undefined = 0, Hull = 1, Turret = 2, Gun = 3, Item = 4 }

/// <summary>
/// A part that vehicles can be built from, as a package brings it. A design only names it: whoever wants a value of a placed part
/// asks here, and gets the player's value where there is one.
/// </summary>
public abstract partial class DIYBaseData : RecordAsset, IHandleLoadedBundleInfo
{
    /// <summary>Designs name the part by this, so it never changes.</summary>
    public string itemGUID = "";
    public string editorAssetGuid = "";

    /// <summary>Old designs may have it; new ones are not offered it.</summary>
    public bool isDeprecated;

    /// <summary>The catalogue begins with the lightest.</summary>
    public int weight;
    public LocalizedName displayName = new();
    public LocalizedName description = new();
    public LocalizedName tag = new();
    public Texture? icon;
    public bool is3DIcon = true;

    /// <summary>It has a job inside a vehicle, and is not offered as a decoration.</summary>
    public bool isModulePart;
    public int rank = 1;
    public int hp = 300;

    /// <summary>Vehicles with it can fight where modules break.</summary>
    public bool isModuleReady;
    public bool isOverrideSlotParent;
    public string overrideSlotParentPath = "";

    /// <summary>Where other parts can hang. Designs count them from 0.</summary>
    public DIYSlotInfo[] slotInfos = [];
    public InstanceLuaBehaviorConfig[] diyLuaBehaviors = [];

    // For the makers of packages.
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

    /// <summary>The bundle of its model.</summary>
    public string ABLoadUri => $"{ABName}.{ABExtension}";

    public virtual string EditorAssetGuid
    {
        get => editorAssetGuid;
        set => editorAssetGuid = value;
    }

    public virtual void SetLoadedBundleInfo(LoadedBundleInfo info) => _bundleInfo = info;

    public virtual LoadedBundleInfo? GetLoadedBundleInfo() => _bundleInfo;

    public virtual DIYDataEnum GetDataType() => DIYDataEnum.Item;

    /// <summary>The values of an untouched part. To switch one of them on changes nothing yet.</summary>
    public DIYUserCustomizeBaseProperty CreateDefaultProperty()
    {
        DIYUserCustomizeBaseProperty values = CreateOwnProperty();
        values.HP.SetValue(hp);
        return values;
    }

    public virtual DIYSlotInfo[] GetSlotInfos() => slotInfos;

    public virtual bool GetIsModuleReady() => isModuleReady;

    /// <summary>Whether what is seen of it belongs to the vehicle's paint and visibility.</summary>
    public virtual bool ShouldRegisterRenderer(DIYUserDefined.Rule rule) => true;

    /// <summary>
    /// Makes whatever of the model follows from the player's values: meshes, wheels, plates. Runs at each assembly, when all parts
    /// stand in their places and before anybody counts plates and modules.
    /// </summary>
    /// <param name="binding">The part as it stands.</param>
    /// <param name="isBindComponents">For a battle, not for the workshop.</param>
    public virtual Task AsyncBuildInstance(DIYRuntimeBindingData binding, bool isBindComponents) => Task.CompletedTask;

    /// <summary>A new record for this kind of part, with what the part does in each value.</summary>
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

/// <summary>A place of a part where another one can hang.</summary>
public struct DIYSlotInfo
{
    public Vector3 position;

    /// <summary>What hangs there goes up and down with the gun.</summary>
    public bool isAttachToGun;
}
