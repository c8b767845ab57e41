namespace Vantrel.Core.GameMode;

public sealed partial class VehicleDIYGameMode
{
    /// <summary>
    /// Saves the design under a name. A new name makes another design of it, and leaves the one of the old name as it is.
    /// False if it was refused; the player has been told why, and the edited design is what it was.
    /// </summary>
    public async Task<bool> SaveUserDefined(string saveName, bool overwriteWithoutConfirm, bool createThumbnail)
    {
        await WaitForEdits();
        EditObject();
        ClearPick();
        DIYUserDefined edited = CurUserDefined.Get(), saved = edited.GetDeepCopied();
        saved.definedName = saveName;
        if (edited.definedName != saveName || edited.guid.Length == 0 || UserDIYDataManager.Instance.GetYamlVehicleInfo(saveName) is null)
        {
            saved.guid = Guid.NewGuid().ToString();
            GameLog.Info(LogModule.GameMode, $"Try to save vehicle: {saveName} with guid: {saved.guid}");
        }

        if (!UserDIYDataManager.Instance.TrySetupDIYUserDefinedData(saved) || !await UserDIYDataManager.Instance.SetDIYUserDefined(saved, createThumbnail, overwriteWithoutConfirm))
            return false;

        foreach (DIYUserDefined.Rule rule in saved.rules)
            GetRule(rule.ruleGuid)?.isMain = rule.isMain;
        edited.extraInfos = saved.extraInfos;

        // Its parts stay the same objects: the vehicle in the scene knows them.
        if (edited.guid != saved.guid)
        {
            saved.rules = edited.rules;
            CurUserDefined.Set(saved);
        }

        return true;
    }
}
