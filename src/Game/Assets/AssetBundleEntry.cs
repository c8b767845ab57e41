namespace Vantrel.Core.AssetSystem;

/// <summary>Starts the asset system with the game's first scene, and ends it with the game.</summary>
public sealed class AssetBundleEntry : IManager<AssetBundleEntry>
{
    /// <summary>Finds the packages. Their content is registered later, by <see cref="AssetSystemEntry.RunInitialScanAsync"/>.</summary>
    public async Task AsyncInitialize()
    {
        await Frame.Next(Object.Token);
        AssetSystemEntry system = AssetSystemEntry.Bootstrap(BuildConfig(), CoreRegistrars.All);
        SimpleResourceManager.Instance = new SimpleResourceManager(system.Scheduler);
        await system.ResolveAndApplyAsync();
    }

    protected override void OnRemoved()
    {
        AssetSystemEntry.Shutdown();
        base.OnRemoved();
    }

    private static AssetSystemConfig BuildConfig()
    {
        var config = new AssetSystemConfig();
        config.BuiltInRoots.Add(new DirectoryInfo(Path.Combine(GamePaths.GameData, ResourceConsts.BUILT_IN_DIR)));
        config.ModRoots.Add(ResourceConsts.GetModDir());
        return config;
    }
}
