namespace Vantrel.Core.GameMode;

public sealed partial class VehicleDIYGameMode
{
    private readonly EditorDraft _draft = new("vehicle");
    private bool _isSaving;

    /// <summary>Something would be lost if another design took the place of this one.</summary>
    public bool HasUnsavedWork()
    {
        SaveEditedMesh();
        return GetRules().Count > 0 && (_runningEdits > 0 || !UserDIYDataManager.Instance.IsSaved(CurUserDefined.Get()));
    }

    /// <summary>A copy of the edited design for others, with the surface that is being modelled and the names of all parts: they may lack some.</summary>
    public DIYUserDefined CreateExportCopy()
    {
        SaveEditedMesh();
        DIYUserDefined design = CurUserDefined.Get().GetDeepCopied();
        UserDIYDataManager.NameParts(design);
        return design;
    }

    /// <summary>
    /// Saves the design under a name. A new name makes another design of it, and leaves the one of the old name as it is. Over an
    /// older design it takes that one's place wherever players and campaigns have chosen it.
    /// False if it was refused; the player has been told why, and the edited design is what it was. Also false while another save
    /// runs. Until a save has ended, no other design is opened and nobody drives.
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

    public override void SaveDraft()
    {
        if (HasUnsavedWork())
            _draft.Save(DesignFile.Write(CreateExportCopy()));
        else
            _draft.Delete();
    }

    public override void DeleteDraft() => _draft.Delete();

    private Task OpenDraft() => _draft.Open(
        static file => DesignFile.Read(file) ?? throw new BadDataException("it is empty"),
        static design => FindMissing(design) is { } missing ? LocalizationManager.Format("DraftLacksPart", missing.Name) : null,
        async design =>
        {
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

        // Its parts stay the same objects: the vehicle in the scene knows them.
        if ((edited.guid, edited.definedName) != (saved.guid, saveName))
        {
            saved.rules = edited.rules;
            CurUserDefined.Set(saved);
        }

        _draft.Delete();
        return true;
    }
}
