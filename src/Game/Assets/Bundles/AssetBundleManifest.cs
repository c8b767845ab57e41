namespace Vantrel.Core.AssetSystem;

/// <summary>The main asset of a package's manifest bundle: the dependencies between its bundles.</summary>
[StoredName("AssetBundleManifest")]
public sealed class AssetBundleManifest : RecordAsset
{
    public List<ModFileManifest> bundles = [];
}

/// <summary>The dependencies between a package's bundles, as stored in the cache: by names in lower case.</summary>
public sealed class BundleManifestSnapshot
{
    public Dictionary<string, string[]> Dependencies { get; } = [];
}
