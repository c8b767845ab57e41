/*
 * Stores which bundles each bundle of a package needs, as a proto record. CacheCodec calls Encode
 * before it encrypts and Decode after it has decrypted, and logs what either throws.
 */
using Network.Client;

namespace Vantrel.Core.AssetSystem;

/// <summary>Caches the dependencies of a package, so that its manifest bundle is not opened at every start.</summary>
public sealed class BundleManifestCacheCodec : CacheCodec<BundleManifestSnapshot>
{
    /// <summary>
    /// CodecVersion becomes part of the cache key through Version, so raising it stops existing
    /// entries from matching.
    /// </summary>
    public const int CodecVersion = 1, DtoVersion = 1;

    public override int Version => CodecVersion;
    public override string FileExtension => ".pb";

    protected override string Label => "BundleManifest proto";

    protected override byte[] Encode(BundleManifestSnapshot asset)
    {
        var record = new BundleManifestCacheData { DtoVersion = DtoVersion };
        // A bundle that needs no others still gets an entry, so its name is also a key after
        // decoding.
        foreach ((string name, string[] needs) in asset.Dependencies.Where(static bundle => bundle.Key.Length > 0))
        {
            var entry = new BundleDependencyEntry { Name = name };
            entry.Dependencies.AddRange(needs.Where(static need => need.Length > 0));
            record.Entries.Add(entry);
        }

        return Wire.Write(record);
    }

    protected override BundleManifestSnapshot Decode(byte[] content)
    {
        var snapshot = new BundleManifestSnapshot();
        // If a name occurs twice, the later entry replaces the earlier one.
        foreach (BundleDependencyEntry entry in Wire.Read<BundleManifestCacheData>(content).Entries.Where(static entry => entry.Name.Length > 0))
            snapshot.Dependencies[entry.Name] = [.. entry.Dependencies];
        return snapshot;
    }
}
