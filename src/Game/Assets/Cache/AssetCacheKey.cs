namespace Vantrel.Core.AssetSystem;

/// <summary>Identifies the file, and its content, from which a cached record was made. The default is no valid key.</summary>
/// <param name="SourceHash">The 32-bit xxHash of the whole file.</param>
/// <param name="AssetName">The file's name.</param>
public readonly record struct AssetCacheKey(string SourcePath, ulong SourceHash, long SourceSize, string AssetName, int CodecVersion)
{
    public bool IsValid => SourceHash != 0 && !string.IsNullOrEmpty(AssetName);

    public bool Equals(AssetCacheKey other) =>
        (SourceHash, SourceSize, CodecVersion, AssetName) == (other.SourceHash, other.SourceSize, other.CodecVersion, other.AssetName) &&
        string.Equals(SourcePath, other.SourcePath, StringComparison.OrdinalIgnoreCase);

    public override int GetHashCode() => HashCode.Combine(SourceHash, SourceSize, CodecVersion, AssetName);
    public override string ToString() => $"{AssetName}@{SourceHash:x16}_v{CodecVersion}";
}
