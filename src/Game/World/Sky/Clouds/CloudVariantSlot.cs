/*
 * Keeps one cloud variant and its noise textures bound for a layer, and swaps them when another
 * name is wanted. Update starts a load or, for a name outside the catalog, binds nothing at once.
 * LoadAsync fetches the variant, then its noise, and a request that is still current ends in Bind,
 * which replaces both together. The generation is compared after each await, so a late result is
 * disposed instead of bound.
 */
using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Loads the wanted variant of a cloud layer. The old one stays while the new one is loaded.</summary>
/// <param name="role">Name of the layer in the log.</param>
/// <param name="onBound">Called after each binding, even of no variant, before the old textures are freed.</param>
public sealed class CloudVariantSlot(string role, Action onBound)
{
    private IAssetHandle<CloudVariant>? _handle;
    private string? _wanted, _rejected;
    private bool _resolved;

    // Incremented by each request, so that results of older ones are dropped.
    private int _generation;

    public CloudVariant? Bound => _handle?.Asset;
    public CloudNoiseSet Noise { get; private set; } = CloudNoiseSet.Empty;
    public string Label => Bound?.Name ?? "-";

    public void Update(string? wanted, WeatherCatalog catalog)
    {
        // _resolved tells a first request for null from the initial null, so onBound runs for it
        // too. A failed name is not retried until another is wanted or Release runs.
        if (_resolved && wanted == _wanted)
            return;

        (_wanted, _resolved) = (wanted, true);
        _generation++;
        if (catalog.TryGetVariant(wanted, out CloudVariantEntry entry))
        {
            LoadAsync(entry, _generation).Forget("Loading a look of clouds");
            return;
        }

        if (!string.IsNullOrEmpty(wanted))
            Reject(wanted, "is not in the catalog (tools/bake_cloud_variants.py registers it; rebuild the bundle)");
        Bind(null, CloudNoiseSet.Empty);
    }

    public void Release()
    {
        _generation++;
        _handle?.Dispose();
        Noise.Dispose();
        (_handle, Noise, _wanted, _rejected, _resolved) = (null, CloudNoiseSet.Empty, null, null, false);
    }

    private async Task LoadAsync(CloudVariantEntry entry, int generation)
    {
        IAssetHandle<CloudVariant>? handle = await WeatherAssets.LoadAsync<CloudVariant>(
            entry.bundle, Retention.Immediate, why => $"[Weather] {role} variant bundle {entry.bundle} failed to load: {why}");
        CloudNoiseSet noise = generation == _generation && handle is { Asset.IsBaked: true } ? await CloudNoiseSet.LoadAsync(handle.Asset, role) : CloudNoiseSet.Empty;
        if (generation == _generation && noise.IsComplete)
        {
            Bind(handle, noise);
            return;
        }

        // Must precede the disposal below, because it reads handle.Asset.
        string fault = handle is null ? "asset missing from its bundle"
            : !handle.Asset.IsBaked ? "has no baked textures (run tools/bake_cloud_variants.py)"
            : "is missing noise bundles (rebuild the runtime support package)";
        noise.Dispose();
        handle?.Dispose();
        if (generation != _generation)
            return;

        Reject(entry.name, fault);
        Bind(null, CloudNoiseSet.Empty);
    }

    /// <summary>
    /// The using locals are disposed when the method ends, so onBound sees the new pair while the
    /// old textures still exist.
    /// </summary>
    private void Bind(IAssetHandle<CloudVariant>? handle, CloudNoiseSet noise)
    {
        using IAssetHandle<CloudVariant>? oldHandle = _handle;
        using CloudNoiseSet oldNoise = Noise;
        (_handle, Noise) = (handle, noise);
        onBound();
    }

    /// <summary>
    /// A successful load keeps _rejected: if A fails, B loads and A fails again, A is logged once.
    /// </summary>
    private void Reject(string name, string why)
    {
        if (_rejected != name)
            GameLog.Error(LogModule.System, $"[Weather] {role} variant {name} {why}");
        _rejected = name;
    }
}
