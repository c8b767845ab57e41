using Vantrel.Core.Delegate;

namespace Vantrel.Core.AssetSystem;

/// <summary>Uninstalls the player's packages.</summary>
public static class ModRemoval
{
    /// <summary>
    /// Deletes their folders and takes what they brought out of the game. Packages of the game itself are passed over. What fails is
    /// logged, and does not keep the others.
    /// </summary>
    public static async Task DeletePackagesAsync(IEnumerable<IModPackageView> packages)
    {
        DirectoryInfo[] folders = [.. packages.Where(static package => package.Origin.CanRemove)
            .Select(static package => package.Origin.UserDirectory!).DistinctBy(static folder => folder.FullName)];
        DirectoryInfo[] removed = await Work.Run(() => folders.Where(TryDelete).ToArray(), "deleting packages");
        if (removed.Length == 0)
            return;

        // Or the workshop would bring them back.
        foreach (DirectoryInfo folder in removed)
            NetworkDelegateUtil.WorkshopUnsubscribeDelegate?.Invoke(folder.FullName);

        try
        {
            await AssetBundleManager.UnregisterExternalPackagesAsync(removed);
            await AssetBundleManager.ForceResolvePackageAsync();
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.Error(LogModule.UI, $"Failed to refresh mod packages: {e.Message}");
        }
    }

    private static bool TryDelete(DirectoryInfo folder)
    {
        try
        {
            PatientFile.DeleteFolder(folder.FullName);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.UI, $"Failed to delete mod folder {folder.FullName}: {e.Message}");
            return false;
        }
    }
}
