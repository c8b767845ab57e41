using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>
/// The start-up object of the entry scene. Warns the player if his files are lost or locked, or if the game is running already. After a
/// crash, offers ways to avoid its possible cause.
/// </summary>
public sealed class RPNStartUp : StartUp
{
    protected override void OnAsyncStart()
    {
        base.OnAsyncStart();
        SaveLock saves = SceneHost.Current.Service<SaveLock>();
        if (saves.HasLostFiles)
            GameDialog.Tell(LocalizationManager.Format("SavesUnreadable", GamePaths.Saves));
        else if ((saves.UnavailableFile ?? KeyValueStore.Shared.UnavailableFile) is { } held)
            GameDialog.Tell(LocalizationManager.Format("SavesHeld", held));
        else if (saves.WasLockedAtStart)
            GameDialog.Tell(LocalizationManager.Get("SavesInUse"));
        else if (GamePaths.FindLockedSaves(KeyValueStore.Shared) is { } locked)
            GameDialog.Tell(LocalizationManager.Format("SavesLocked", Path.GetDirectoryName(locked)));

        CommonDataManager profile = CommonDataManager.Instance;
        if (saves.HasCrashed && (profile.HasRichGraphics || HasScripts() || profile.GetGarageMapInfoList().Exists(static garage => garage.isSelected)))
            GameDialog.ShowConfirm(LocalizationManager.Get("LastGameBrokeOff"), ApplySafeMode, hasCancel: true, needsButton: true);
    }

    /// <summary>
    /// Whether there may be scripts of mods. Works before packages are read: scripts that run automatically have their own file names.
    /// </summary>
    private static bool HasScripts()
    {
        try
        {
            return ResourceConsts.GetModDir().EnumerateFiles("*.lua*", new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true }).Any();
        }
        catch (IOException)
        {
            return false;   // the mod folder is a symbolic link to a missing folder, which is logged elsewhere
        }
    }

    private static void ApplySafeMode(bool isWanted)
    {
        if (!isWanted)
            return;

        LuaBridgeManager.Instance.AreModsSuspended = true;
        MapDataManager.Instance.ForgetGarageMap();
        CommonDataManager.Instance.LowerGraphics();
        CommonDataManager.Instance.SaveStorage();
    }
}
