namespace Vantrel.Core.AssetSystem;

// Build settings of a package, as stored in authors' files. The game itself does not use them.

public enum EModelBuildQuality { Default = 0, HighQuality = 1, LowQuality = 2 }

[StoredName("DefaultResourceBuildPiplineData")]
public class DefaultResourceBuildPiplineData : RecordAsset
{
    public List<EngineObject> linkedObjects = [];
    public bool isLoadManifest;
}

public abstract class AbstractModPackageBuildPiplineData : DefaultResourceBuildPiplineData
{
    // Whether assets that several bundles use are put into a shared bundle, for each kind of asset.
    public bool shareDependenceShaders = true;
    public bool shareDependenceTextures = true;
    public bool shareDependenceModels = true;
    public bool shareDependenceMaterials;
    public bool shareDependenceAssets;
    public List<SharedBlockInfo> sharedBlockInfos = [];
    public int sharedBundleNum;
    public bool appenModPackHashToDependences = true;
    public bool forceRepackPrefabBeforeBuild;
    public ShaderCollectionData? shaderCollectionData;

    /// <summary>Additional folders with configuration records.</summary>
    public List<string> configPaths = [];
    public EModelBuildQuality modelBuildQuality;
    public AbstractModPackageData? linkedModPackage;
    public bool isBuildLog;
}

[StoredName("ModPackageBuildPiplineData")]
public sealed class ModPackageBuildPiplineData : AbstractModPackageBuildPiplineData;

/// <summary>Assets that go into one shared bundle.</summary>
public sealed class SharedBlockInfo
{
    public string comment = "";
    public List<EngineObject> assets = [];
}

/// <summary>Bundle names that the author has set by hand.</summary>
[StoredName("ManualNameBuildPiplineData")]
public sealed class ManualNameBuildPiplineData : RecordAsset
{
    public List<BundleNameMap> bundleNameMaps = [];
}

public sealed class BundleNameMap
{
    public string bundleName = "";
    public EngineObject? bundleObject;
}

/// <summary>Assets that are built together.</summary>
public abstract class GenericBuildGroup : ToolBarScriptableObject
{
    public abstract List<EngineObject> GetBuildObjects();
}

[StoredName("NestBuildGroup")]
public sealed class NestBuildGroup : GenericBuildGroup
{
    public List<EngineObject> nestObjects = [];

    public override List<EngineObject> GetBuildObjects() => nestObjects;
}

/// <summary>The shader variants that a package has to include.</summary>
[StoredName("ShaderCollectionData")]
public sealed class ShaderCollectionData : ToolBarScriptableObject
{
    [CustomAttributes.LocalizedLabel("ShaderCollectionAssets")] public ShaderVariationCollect shaderVariationCollect = new();
}

public sealed class ShaderVariationCollect
{
    public ShaderKeywords[] shaderKeywords = [];
    public string[] scenes = [];
}

public sealed class ShaderKeywords
{
    /// <summary>The shader's name, as in materials.</summary>
    public string shader = "";
    public string[] keywords = [];
}
