using Vantrel.Core.Delegate;

namespace Vantrel.Core.AssetSystem;

/// <summary>Uninstalls the player's packages.</summary>
public static class ModRemoval
{
    /// <summary>
    /// Deletes the packages' folders and unregisters their content. Packages of the game itself are skipped. If one fails, the player is
    /// told and the others are still deleted.
    /// </summary>
    public static async Task DeletePackagesAsync(IEnumerable<IModPackageView> packages)
    {
        IModPackageView[] unwanted = [.. packages.Where(static package => package.Origin.CanRemove).DistinctBy(static package => package.Origin.UserDirectory!.FullName)];
        var failures = new List<string>();
        DirectoryInfo[] removed = await Work.Run(() => unwanted.Where(package => TryDelete(package, failures)).Select(static package => package.Origin.UserDirectory!).ToArray(), "deleting packages");
        if (failures.Count > 0)
            GameDialog.Tell(string.Join('\n', failures));
        if (removed.Length == 0)
            return;

        // Unsubscribe, or the workshop would install the packages again.
        foreach (DirectoryInfo folder in removed)
            NetworkDelegateUtil.WorkshopUnsubscribeDelegate?.Invoke(folder.FullName);

        try
        {
            await AssetBundleManager.UnregisterExternalPackagesAsync(removed);
            await AssetBundleManager.ForceResolvePackageAsync();
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.ErrorWithCause(LogModule.UI, $"Failed to refresh mod packages: {e.Message}", e);
        }

        ModInstalledXmlCtrl.ShowNews();
    }

    private static bool TryDelete(IModPackageView package, List<string> failures)
    {
        DirectoryInfo folder = package.Origin.UserDirectory!;
        try
        {
            new FolderReplacement(Path.TrimEndingDirectorySeparator(folder.FullName)).Remove();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.UI, $"Failed to delete mod folder {folder.FullName}: {e.Message}");
            failures.Add(LocalizationManager.Format("ModNotDeleted", package.Title(), e.Message));
            return false;
        }
    }
}
