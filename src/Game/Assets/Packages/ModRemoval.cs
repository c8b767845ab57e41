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
        DirectoryInfo[] removed = [.. packages.Where(static package => package.Origin.CanRemove)
            .Select(static package => package.Origin.UserDirectory!).DistinctBy(static folder => folder.FullName).Where(TryDelete)];
        if (removed.Length == 0)
            return;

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
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.UI, $"Failed to delete mod folder {folder.FullName}: {e.Message}");
            return false;
        }

        // Or the workshop would bring it back.
        NetworkDelegateUtil.WorkshopUnsubscribeDelegate?.Invoke(folder.FullName);
        return true;
    }
}
