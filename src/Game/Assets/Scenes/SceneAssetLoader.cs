namespace Vantrel.Core.AssetSystem;

/// <summary>Loads a scene from a bundle or from the game's own data, in place of the present one or beside it.</summary>
public static class SceneAssetLoader
{
    /// <summary>The duration of a load is unknown, so the progress bar fills slowly and waits near its end.</summary>
    private const float SecondsShown = 5, MaxProgressShown = 0.9f;

    /// <param name="bundleName">Empty for a scene of the game's data.</param>
    /// <returns>
    /// False if the scene does not exist, or if its bundle cannot be read. A damaged file of the game's data throws. In both cases the old scene
    /// stays.
    /// </returns>
    public static Task<bool> LoadSceneAsync(string sceneName, string? bundleName, LoadMode mode, Action<float>? onProgress = null) =>
        string.IsNullOrEmpty(bundleName) ? LoadBuiltInAsync(sceneName, mode, onProgress) : LoadFromBundleAsync(bundleName, mode, onProgress);

    public static async Task<bool> LoadBuiltInAsync(string sceneName, LoadMode mode, Action<float>? onProgress = null) =>
        Show(await ReadBuiltInAsync(sceneName, onProgress), mode);

    /// <summary>Loads the scene of a bundle. Each bundle contains only one.</summary>
    public static async Task<bool> LoadFromBundleAsync(string bundleName, LoadMode mode, Action<float>? onProgress = null) =>
        Show(await ReadFromBundleAsync(bundleName, onProgress), mode);

    /// <summary>
    /// Reads the objects of a scene without activating them, for callers that want to change them first. Null if the scene does not exist, or if
    /// its bundle cannot be read. A damaged file of the game's data throws.
    /// </summary>
    /// <param name="bundleName">Empty for a scene of the game's data.</param>
    public static Task<SceneObject?> ReadSceneAsync(string sceneName, string? bundleName) =>
        string.IsNullOrEmpty(bundleName) ? ReadBuiltInAsync(sceneName, onProgress: null) : ReadFromBundleAsync(bundleName, onProgress: null);

    private static bool Show(SceneObject? scene, LoadMode mode)
    {
        if (scene is not null)
            Scene.Load(scene, mode);
        return scene is not null;
    }

    private static async Task<SceneObject?> ReadBuiltInAsync(string sceneName, Action<float>? onProgress)
    {
        SceneFolder folder = SceneHost.Current.Scenes;
        onProgress?.Invoke(0);
        return (await Work.Run(() => folder.Read(sceneName)))?.Build(folder);
    }

    private static async Task<SceneObject?> ReadFromBundleAsync(string bundleName, Action<float>? onProgress)
    {
        // Scenes are not copied: the loaded objects themselves become active, and take over their assets.
        Task<IAssetHandle<SceneObject>?> loading = AssetSys.Scheduler!.LoadAssetAsync<SceneObject>(bundleName, new LoadOptions { IsExclusive = true, BypassFrameBudget = true });
        for (float time = 0; !loading.IsCompleted; time += GameTime.RealDelta)
        {
            onProgress?.Invoke(Math.Min(time / SecondsShown, MaxProgressShown));
            await Frame.Next();
        }

        using IAssetHandle<SceneObject>? scene = await loading;
        if (scene is not null)
            onProgress?.Invoke(1);
        return scene?.Asset;
    }
}
