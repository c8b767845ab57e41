namespace Vantrel.Core.AssetSystem;

/// <summary>Makes a scene from a bundle the one that is played.</summary>
public static class SceneAssetLoader
{
    /// <summary>Nobody knows how long a bundle takes, so the bar fills slowly and waits near its end.</summary>
    private const float SecondsShown = 5, MostShown = 0.9f;

    /// <returns>False if the bundle cannot be read or holds no scene. The old scene stays then.</returns>
    public static async Task<bool> LoadSceneAsync(string bundleName, LoadMode mode, Action<float>? onProgress = null)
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
