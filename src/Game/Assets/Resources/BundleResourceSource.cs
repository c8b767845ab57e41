namespace Vantrel.Core.AssetSystem;

/// <summary>A resource that is the main asset of a bundle.</summary>
public sealed class BundleResourceSource<T>(string bundleName) : IDynamicResourceSource<T> where T : EngineObject
{
    public async Task<IDynamicResourceLease<T>?> LoadAsync() =>
        await SimpleResourceManager.Instance.LoadAsyncWithHandle<T>(bundleName, new LoadOptions { RetentionOverride = Retention.Idle }) is { } handle
            ? new Lease(handle)
            : null;

    private sealed class Lease(IAssetHandle<T> handle) : IDynamicResourceLease<T>
    {
        public T Asset => handle.Asset;
        public void Dispose() => handle.Dispose();
    }
}
