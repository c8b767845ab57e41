namespace Vantrel.Core.AssetSystem;

/// <summary>Starts the asset system with the game's first scene, and ends it with the game.</summary>
public sealed class AssetBundleEntry : IManager<AssetBundleEntry>
{
    /// <summary>Raised when the packages have been found.</summary>
    public event Action? OnPackageInitialized;

    public static AssetSystemConfig BuildConfig()
    {
        GamePreLoadRoot root = GamePreLoadRoot.Instance;
        var config = new AssetSystemConfig
        {
            BuiltInTarget = root.builtInTarget,
            HasProvisionalBuiltIn = root.builtInTarget.Length > 0,
            SupervisedOnly = GameDataManager.isSupervisedVersion,
            AutoInstallModPacks = !GameDataManager.isSupervisedVersion && SceneHost.Current.Service<SaveLock>().CanWrite   // another game may be unpacking them
        };
        config.BuiltInRoots.Add(new DirectoryInfo(Path.Combine(GamePaths.GameData, ResourceConsts.BUILT_IN_DIR)));
        config.ModRoots.Add(ResourceConsts.GetModDir());
        config.DisabledPackageGuids.UnionWith(root.disablePackageDatas.SelectMany(static list => list.forceDisablePackages).Select(static package => package.guid));
        return config;
    }

    /// <summary>
    /// Finds the packages, and may install waiting archives first. The content is registered later, by
    /// <see cref="AssetSystemStartup.RunRegistrarScanAsync"/>.
    /// </summary>
    public async Task AsyncInitialize()
    {
        await Frame.Next(Object.Token);
        await AssetSystemStartup.BootstrapAndResolvePackagesAsync(BuildConfig());
        OnPackageInitialized?.Invoke();
    }

    protected override void OnRemoved()
    {
        AssetSystemEntry.Shutdown();
        base.OnRemoved();
    }
}
