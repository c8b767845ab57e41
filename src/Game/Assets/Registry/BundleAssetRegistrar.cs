namespace Vantrel.Core.AssetSystem;

/// <summary>Registers content that is the main asset of a bundle.</summary>
/// <param name="onAssetLoaded">Hands it to whoever collects such content.</param>
/// <param name="onRemoved">Takes it back when its package goes. Most content stays until the game ends.</param>
public sealed class BundleAssetRegistrar<T>(string filePattern, string displayKey, Action<RegistrarContext, T> onAssetLoaded, Action<T>? onRemoved = null)
    : IAssetRegistrar where T : EngineObject
{
    private readonly Dictionary<IPackageFile, T> _added = [];

    public string FilePattern => filePattern;
    public string DisplayKey => displayKey;
    public int LoadOrder { get; init; }

    /// <summary>How long the bundle stays. What only describes a resource lets it go; the resource itself is soon asked for again.</summary>
    public LoadOptions Options { get; init; } = new() { RetentionOverride = Retention.Immediate };

    public async Task OnFileAddedAsync(RegistrarContext context)
    {
        using IAssetHandle<T>? handle = await context.Scheduler.LoadAssetAsync<T>(context.OwnerPackage, context.File, Options);
        if (handle is null)
        {
            ResourceLog.Error($"[AssetSystem] Failed to load a {typeof(T).Name} from {context.File.GetReadPath()}");
            return;
        }

        if (handle.Asset is IHandleLoadedBundleInfo item)
            context.ApplyBundleInfoTo(item);
        onAssetLoaded(context, handle.Asset);
        if (onRemoved is not null)
            _added.Add(context.File, handle.Asset);
    }

    public void OnFileRemoved(RegistrarContext context)
    {
        if (_added.Remove(context.File, out T? asset))
            onRemoved!(asset);
    }
}
