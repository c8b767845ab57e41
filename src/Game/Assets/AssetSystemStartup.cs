/*
 * Creates the one asset system and gives its scheduler to the resource manager before packages are
 * resolved. Await the first task before starting the scan, which registers the files of the
 * packages found by then.
 */
namespace Vantrel.Core.AssetSystem;

/// <summary>The two halves of the asset system's start: first the packages, then their content.</summary>
public static class AssetSystemStartup
{
    public static Task BootstrapAndResolvePackagesAsync(AssetSystemConfig config)
    {
        // Throws directly to the caller, not through the returned task, if an earlier system was
        // not shut down.
        AssetSystemEntry system = AssetSystemEntry.Bootstrap(config, CoreRegistrars.All);

        SimpleResourceManager.Instance = new SimpleResourceManager(system.Scheduler);
        AssetSystemConsoleCommands.Register();
        return system.InitializePackagesAsync();
    }

    public static Task RunRegistrarScanAsync(Action<QueryProgress>? progress)
    {
        if (AssetSys.Entry is { } system)
            return system.RunInitialScanAsync(progress);

        // The caller still gets a successfully completed task, so a missing system shows in the
        // log, not as an exception.
        ResourceLog.Error("AssetSystemEntry not bootstrapped. Did AssetBundleEntry.AsyncInitialize run?");
        return Task.CompletedTask;
    }
}
