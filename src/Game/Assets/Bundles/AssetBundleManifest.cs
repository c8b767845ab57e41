namespace Vantrel.Core.AssetSystem;

/// <summary>The main asset of a package's manifest bundle: which of its bundles need which.</summary>
[StoredName("AssetBundleManifest")]
public sealed class AssetBundleManifest : RecordAsset
{
    public List<ModFileManifest> bundles = [];
}

/// <summary>Which bundles of a package need which, as the cache keeps it: by names in lower case.</summary>
public sealed class BundleManifestSnapshot
{
    public Dictionary<string, string[]> Dependencies { get; } = [];
}
