namespace Vantrel.Core.GameMode;

public sealed partial class VehicleDIYGameMode
{
    private readonly EditorDraft _draft = new("vehicle");
    private bool _isSaving;

    /// <summary>Whether changes would be lost if another design was opened now.</summary>
    public bool HasUnsavedWork()
    {
        SaveEditedMesh();
        return GetRules().Count > 0 && (_runningEdits > 0 || !UserDIYDataManager.Instance.IsSaved(CurUserDefined.Get()));
    }

    /// <summary>
    /// A copy of the edited design for exports and drafts. It includes the mesh being
    /// modelled, and the names of all parts, since others may lack some.
    /// </summary>
    public DIYUserDefined CreateExportCopy()
    {
        SaveEditedMesh();
        DIYUserDefined design = CurUserDefined.Get().GetDeepCopied();
        UserDIYDataManager.NameParts(design);
        return design;
    }

    /// <summary>
    /// Saves the design under a name. With a new name it becomes another design, and the old one stays. If it replaces an older design, players
    /// and campaigns that have chosen that one get the new one. False if it was not saved; the player has
    /// then been told of any error. During a save, no other design can be opened and no test drive can begin.
    /// </summary>
    public async Task<bool> SaveUserDefined(string saveName, bool overwriteWithoutConfirm, bool createThumbnail)
    {
        if (_isSaving)
            return false;

        _isSaving = true;
        await WaitForEdits();
        _runningEdits++;
        try
        {
            return await SaveAs(saveName, overwriteWithoutConfirm, createThumbnail);
        }
        finally
        {
            _runningEdits--;
            _isSaving = false;
        }
    }

    public override bool SaveDraft()
    {
        if (HasUnsavedWork())
            return _draft.Save(DesignFile.Write(CreateExportCopy()));

        _draft.Delete();
        return true;
    }

    public override void DeleteDraft() => _draft.Delete();

    private Task OpenDraft() => _draft.Open(
        static file => DesignFile.Read(file) ?? throw new BadDataException("it is empty"),
        static design => FindMissing(design) is { } missing ? LocalizationManager.Format("DraftLacksPart", missing.Name) : null,
        async (design, written) =>
        {
            UserDIYDataManager.Instance.AssignFreeName(design, written);
            await AsyncLoadNewUserDefined(design);
            return CurUserDefined.Get() == design;
        });

    private async Task<bool> SaveAs(string saveName, bool overwriteWithoutConfirm, bool createThumbnail)
    {
        EditObject();
        ClearPick();
        DIYUserDefined edited = CurUserDefined.Get(), saved = edited.GetDeepCopied();
        saved.definedName = saveName;
        UserDIYDataManager.Instance.AssignOwnGuid(saved);
        GameLog.Info(LogModule.GameMode, $"Try to save vehicle: {saveName} with guid: {saved.guid}");

        if (!UserDIYDataManager.Instance.TrySetupDIYUserDefinedData(saved) || !await UserDIYDataManager.Instance.SetDIYUserDefined(saved, createThumbnail, overwriteWithoutConfirm))
            return false;

        (edited.extraInfos, edited.preferSpawnPointType) = (saved.extraInfos, saved.preferSpawnPointType);

        // Keep the same rule objects, since the vehicle in the scene refers to them.
        if ((edited.guid, edited.definedName) != (saved.guid, saveName))
        {
            saved.rules = edited.rules;
            CurUserDefined.Set(saved);
        }

        _draft.Delete();
        return true;
    }
}
