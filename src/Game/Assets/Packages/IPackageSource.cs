namespace Vantrel.Core.AssetSystem;

/// <summary>A place where packages are found. One that cannot be read is logged and left out.</summary>
public interface IPackageSource
{
    /// <summary>For the log.</summary>
    string SourceId { get; }

    /// <summary>Reads in the background.</summary>
    Task<IReadOnlyList<RawPackage>> DiscoverAsync(CancellationToken ct = default);
}
