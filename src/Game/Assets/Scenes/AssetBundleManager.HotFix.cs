namespace Vantrel.Core.AssetSystem;

/// <summary>The build's folder of scripts, and the folder to which older versions downloaded their updates.</summary>
public sealed partial class AssetBundleManager
{
    private const float ToastMs = 1000;

    private static bool _hasTriedCleanHotFix, _legacyFolderCleanupAttempted;

    private static DirectoryInfo LegacyFolder => new(Path.Combine(GamePaths.User, GameDataManager.UniversalHotFixName));

    /// <summary>Chooses the build's folder of scripts and early content, and loads the built-in scripts.</summary>
    [NotForLua]
    public static async Task AsyncHotFix()
    {
        GamePreLoadRoot.Instance.InitHotfixEntry();
        TryCleanupLegacyHotFixFolder();
        if (AssetHotFixEntry.Instance.hotFixConfig is null)
        {
            ResourceLog.Log("Config Null Skip HotFix");
            return;
        }

        Dictionary<string, byte[]> files = await AsyncLoadPreloadedLuaFiles(BuiltInTarget, BuiltInProject);
        CreateLuaEnv(files, "main.lua", priority: -1, "BuiltInLua");
        ResourceLog.Log($"Built-in Lua preloaded: {files.Count} files");
        await Frame.Until(static () => !IsLoadingAB());
    }

    /// <summary>Deletes the downloads of older versions. Tries it only once in each run of the game.</summary>
    [NotForLua]
    public static void TryCleanupLegacyHotFixFolder()
    {
        if (_legacyFolderCleanupAttempted)
            return;

        _legacyFolderCleanupAttempted = true;
        if (LegacyFolder.Exists && TryDeleteLegacyFolder("Failed to clean legacy hotfix folder: "))
            ResourceLog.Log($"Deleted legacy hotfix folder at {LegacyFolder.FullName}");
    }

    /// <summary>Deletes the downloads of older versions at the player's request. Asks him first if there is anything to lose.</summary>
    [NotForLua]
    public static void CleanHotFix()
    {
        if (_hasTriedCleanHotFix)
            return;

        _hasTriedCleanHotFix = true;
        if (!LegacyFolder.Exists)
        {
            ShowCleaned();
            return;
        }

        GameDialog.ShowConfirm(LocalizationManager.Get("ResCleanPop"), static isConfirmed =>
        {
            if (isConfirmed && TryDeleteLegacyFolder("Failed to delete legacy hotfix folder: "))
                ShowCleaned();
            _hasTriedCleanHotFix = false;
        }, hasCancel: true);

        static void ShowCleaned() => GameDialog.ShowToast(LocalizationManager.Get("NoOldUpdates"), ToastMs);
    }

    private static bool TryDeleteLegacyFolder(string failure)
    {
        try
        {
            RetryingFile.DeleteFolder(LegacyFolder.FullName);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error(failure + e.Message);
            return false;
        }
    }
}
