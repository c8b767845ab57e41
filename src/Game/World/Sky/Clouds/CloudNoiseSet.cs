using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>The loaded noise textures of one cloud variant.</summary>
public sealed class CloudNoiseSet : IDisposable
{
    public static readonly CloudNoiseSet Empty = new(new IAssetHandle<Texture>?[6]);

    private readonly IAssetHandle<Texture>?[] _handles;

    private CloudNoiseSet(IAssetHandle<Texture>?[] handles) => _handles = handles;

    public Texture? Coverage => _handles[0]?.Asset;
    public Texture? Base => _handles[1]?.Asset;
    public Texture? Structure => _handles[2]?.Asset;
    public Texture? Detail => _handles[3]?.Asset;
    public Texture? BaseWarp => _handles[4]?.Asset;
    public Texture? DetailWarp => _handles[5]?.Asset;

    /// <summary>Whether all textures are loaded except the warps, which are optional.</summary>
    public bool IsComplete => Coverage is not null && Base is not null && Structure is not null && Detail is not null;

    /// <summary>Loads the noise textures of a variant. Those that cannot be loaded are logged, and missing in the set.</summary>
    /// <param name="role">Name of the layer in the log.</param>
    public static async Task<CloudNoiseSet> LoadAsync(CloudVariant variant, string role) =>
        new(await Task.WhenAll(variant.NoiseProps.Select(prop => LoadOneAsync(prop, role))));

    public static async Task<IAssetHandle<Texture>?> LoadOneAsync(AssetProp prop, string role)
    {
        string bundle = CloudVariant.NoiseBundleOf(prop);
        return CloudVariant.HasTexture(prop)
            ? await WeatherAssets.LoadAsync<Texture>(bundle, Retention.Immediate, why => $"[Weather] {role} noise bundle {bundle} ({prop.extra}) failed to load: {why}")
            : null;
    }

    public void Dispose()
    {
        foreach (IAssetHandle<Texture>? handle in _handles)
            handle?.Dispose();
        Array.Clear(_handles);
    }
}
