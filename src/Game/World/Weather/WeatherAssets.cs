using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Loads the assets of the weather. Each may be missing, and is then logged with the caller's message.</summary>
internal static class WeatherAssets
{
    /// <param name="describeFailure">Builds the log message from the reason.</param>
    public static async Task<IAssetHandle<T>?> LoadAsync<T>(string bundle, Retention retention, Func<string, string> describeFailure) where T : EngineObject
    {
        SimpleResourceManager resources = SimpleResourceManager.Instance;
        bool exists = resources.TryGetAssetPath(bundle, out _);
        IAssetHandle<T>? handle = exists ? await resources.LoadAsyncWithHandle<T>(bundle, new LoadOptions { RetentionOverride = retention }) : null;
        if (handle is null)
            GameLog.Error(LogModule.Resource, describeFailure(exists ? $"it holds no {typeof(T).Name} that can be read" : "no package has it"));
        return handle;
    }
}
