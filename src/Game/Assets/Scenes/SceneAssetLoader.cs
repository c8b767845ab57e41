namespace Vantrel.Core.AssetSystem;

/// <summary>Makes a scene, from a bundle or from the game's own data, the one that is played.</summary>
public static class SceneAssetLoader
{
    /// <summary>Nobody knows how long a bundle takes, so the bar fills slowly and waits near its end.</summary>
    private const float SecondsShown = 5, MostShown = 0.9f;

    /// <param name="bundleName">Empty for a scene of the game's data.</param>
    /// <returns>False if there is no such scene or it cannot be read. The old scene stays then.</returns>
    public static Task<bool> LoadSceneAsync(string sceneName, string? bundleName, LoadMode mode, Action<float>? onProgress = null) =>
        string.IsNullOrEmpty(bundleName) ? LoadBuiltInAsync(sceneName, mode, onProgress) : LoadFromBundleAsync(bundleName, mode, onProgress);

    public static async Task<bool> LoadBuiltInAsync(string sceneName, LoadMode mode, Action<float>? onProgress = null)
    {
        SceneFolder folder = SceneHost.Current.Scenes;
        onProgress?.Invoke(0);
        if (await Work.Run(() => folder.Read(sceneName)) is not { } file)
            return false;

        Scene.Load(file.Build(folder), mode);
        return true;
    }

    /// <summary>A bundle holds one scene.</summary>
    public static async Task<bool> LoadFromBundleAsync(string bundleName, LoadMode mode, Action<float>? onProgress = null)
    {
        // The scene takes its assets over, so the bundle may go at once. The next time it is read anew: scenes are not copied.
        Task<IAssetHandle<SceneObject>?> loading = AssetSys.Scheduler!.LoadAssetAsync<SceneObject>(bundleName,
            new LoadOptions { RetentionOverride = Retention.Immediate, BypassFrameBudget = true });
        for (float time = 0; !loading.IsCompleted; time += GameTime.RealDelta)
        {
            onProgress?.Invoke(Math.Min(time / SecondsShown, MostShown));
            await Frame.Next();
        }

        using IAssetHandle<SceneObject>? scene = await loading;
        if (scene is null)
            return false;

        onProgress?.Invoke(1);
        Scene.Load(scene.Asset, mode);
        return true;
    }
}
