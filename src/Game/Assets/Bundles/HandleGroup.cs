/*
 * Gathers handles in a list, optionally indexed by bundle name, so that one call disposes of them;
 * the group is then empty and can be filled again.
 */
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.AssetSystem;

/// <summary>Handles that are disposed of together. Not thread-safe.</summary>
/// <param name="dedupByBundleName">Lets <see cref="TryGet"/> find the newest handle of each bundle.</param>
public sealed class HandleGroup(int capacity = 0, bool dedupByBundleName = false) : IDisposable
{
    private readonly List<IAssetHandle> _handles = new(Math.Max(0, capacity));
    private readonly Dictionary<string, IAssetHandle>? _byName = dedupByBundleName ? new(StringComparer.OrdinalIgnoreCase) : null;

    public int Count => _handles.Count;

    public void Add(IAssetHandle? handle)
    {
        if (handle is null)
            return;

        // A second handle for a bundle replaces the first only here; the list keeps both, so both
        // are disposed of.
        _byName?[handle.BundleName] = handle;
        _handles.Add(handle);
    }

    /// <summary>
    /// False if the group has no index. A handle found still belongs to the group, which disposes
    /// of it.
    /// </summary>
    public bool TryGet(string? bundleName, [NotNullWhen(true)] out IAssetHandle? handle) =>
        (handle = bundleName is null ? null : _byName?.GetValueOrDefault(bundleName)) is not null;

    public void DisposeAll()
    {
        foreach (IAssetHandle handle in _handles)
            handle.Dispose();
        _handles.Clear();
        _byName?.Clear();
    }

    public void Dispose() => DisposeAll();
}
