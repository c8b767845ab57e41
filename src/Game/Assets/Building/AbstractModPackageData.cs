using CustomAttributes;

namespace Vantrel.Core.AssetSystem;

/// <summary>The ways in which a package is distributed.</summary>
public enum EUShipType { ModPack = 0, ModIO = 1, Workshop = 2 }

/// <summary>The assets that the last build for one platform contained.</summary>
public sealed class BuildCache
{
    [LocalizedLabel("TargetPlatform")] public string targetPlatform = "";
    [LocalizedLabel("RelatedAssets")] public List<string> relatedAssets = [];
}

/// <summary>An author's description of his package. The package builder converts it into a <see cref="ModPackageInfo"/>.</summary>
public abstract class AbstractModPackageData : RecordAsset
{
    // Groups of the fields in an inspector.
    public const string BASE_INFO_GROUP = "BaseInfoGroup", RUNTIME_INFO_GROUP = "RuntimeInfoGroup", PUBLISH_GROUP = "PublishGroup",
        FILE_INFO_GROUP = "FileInfoGroup", OFFICIAL_SHIP_OPTION_GROUP = "OfficialShipOption";

    private const string NoAuthor = "Your Name", NoAddress = "https://your-page.example";

    [LocalizedLabel("ModName")] public BaseLocalizedName localizedModName = new();
    [LocalizedLabel("ModDescription")] public BaseLocalizedName localizedDescription = new();
    [LocalizedLabel("ModAuthor")] public string author = NoAuthor;
    [LocalizedLabel("SupportURL")] public string supportURL = NoAddress;
    [LocalizedLabel("ModVersion")] public int modVersion = 1;
    public PackageSocialLink[] socialLinks = [];
    [LocalizedLabel("BuildTarget")] public string buildTarget = "Default";
    [LocalizedLabel("ShipType")] public EUShipType shipTypes = EUShipType.ModIO;
    [LocalizedLabel("ModGUID")] public string guid = "";
    public List<ModPackageDependencyData> dependencyGuids = [];
    public List<BuildCache> buildCaches = [];

    public ModFileManifest[] modFileManifiests = [];

    /// <summary>Lets a manifest bundle, and not <c>package.json</c>, store the dependencies between bundles.</summary>
    public bool isLoadManifest;
    [LocalizedLabel("CreatedTime")] public long createdTime;
    [LocalizedLabel("IsHidden")] public bool shipIsHidden;
    [LocalizedLabel("ClientVersion")] public EUShipClientVersion shipClientVersion;
    [LocalizedLabel("RenderPipline")] public EUShipRenderPipline shipRenderPipline;
    public string[] imgUrls = [];

    // Despite their names, these are true when the author has filled in the field.
    public bool IsDefaultModName => localizedModName.GetDisplayName().Length > 0;
    public bool IsDefaultDescription => localizedDescription.GetDisplayName().Length > 0;
    public bool IsDefaultAuthor => author is not ("" or NoAuthor);
    public bool IsDefaultSupportURL => supportURL is not ("" or NoAddress);
}

[StoredName("ModPackageData")]
public sealed class ModPackageData : AbstractModPackageData;
