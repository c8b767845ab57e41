using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>
/// The start-up object of the entry scene. It warns a player whose files are lost, locked or held, or who has the game running
/// already, and offers a way past what may have ended the last game.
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

    /// <summary>Before any package is read. Those that run by themselves lie there under names of their own.</summary>
    private static bool HasScripts()
    {
        try
        {
            return ResourceConsts.GetModDir().EnumerateFiles("*.lua*", new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true }).Any();
        }
        catch (IOException)
        {
            return false;   // a link whose target is away; the log has told of it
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
