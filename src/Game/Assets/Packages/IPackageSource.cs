namespace Vantrel.Core.AssetSystem;

/// <summary>A source of packages. Returns none if it cannot be read.</summary>
public interface IPackageSource
{
    string SourceId { get; }

    /// <summary>Finds the packages of this source, in the background.</summary>
    Task<IReadOnlyList<RawPackage>> DiscoverAsync(CancellationToken ct = default);
}
