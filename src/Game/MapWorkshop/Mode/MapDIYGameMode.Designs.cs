namespace Vantrel.Core.GameMode;

// Saves, loads and deletes designs.
public sealed partial class MapDIYGameMode
{
    private readonly EditorDraft _draft = new("map");

    /// <summary>True while a map is being loaded. It must be neither saved nor replaced then.</summary>
    public bool IsLoadingMap { get; private set; }

    /// <summary>
    /// The open design as text, as it was directly after loading. Loading moves start points
    /// onto the navmesh, which must not count as unsaved work. Null if there is none, for example after a save.
    /// </summary>
    private string? _opened;

    /// <summary>True if replacing the map would lose work.</summary>
    public bool HasUnsavedWork()
    {
        if (_registeredItems.Count + _leftOut.rules.Count == 0)
            return false;
        if (UserDIYMapDataManager.Instance.GetUserDefine(CurrentMapName.Get()) is not { } saved)
            return true;

        string present = Describe(Gather());
        return present != Describe(saved) && present != _opened;
    }

    /// <summary>Creates a design of the map and saves it. If a design of this name exists, the player may be asked before it is replaced.</summary>
    public DIYMapUserDefined SaveMap(string mapName, bool overwriteWithoutConfirm)
    {
        DIYMapUserDefined design = MakeNamed(mapName);
        UserDIYMapDataManager.Instance.SetDIYUserDefined(design, overwriteWithoutConfirm, () =>
        {
            SetCurrentDesign(design);
            _draft.Delete();
        });
        return design;
    }

    /// <summary>
    /// Creates a design of the map without saving it. Throws <see cref="DIYMapSerializationTagException"/> if a
    /// needed point is missing, and <see cref="BudgetExceededException"/> if the map exceeds its budget.
    /// </summary>
    public DIYMapUserDefined SerializeMap()
    {
        ThrowIfTooMuch();
        DIYMapUserDefined design = Snapshot(CurrentMapName.Get().Length > 0 ? CurrentMapName.Get() : "Untitled", CurrentMapGuid.Get());
        CurrentMapGuid.Set(design.guid);
        return design;
    }

    /// <summary>
    /// Runs an action that needs a valid map. Does nothing if a point is missing or the map exceeds its budget; the player has been told so.
    /// </summary>
    public static void IfComplete(Action action)
    {
        try
        {
            action();
        }
        catch (Exception e) when (e is DIYMapSerializationTagException or BudgetExceededException)
        {
        }
    }

    /// <summary>Throws if the map exceeds its budget, and tells the player.</summary>
    private void ThrowIfTooMuch()
    {
        if (_registeredItems.Sum(static item => item.GetCost()) <= SceneBudgets.Map)
            return;

        SceneBudgets.ReportExceeded(CurrentMapName.Get());
        throw new BudgetExceededException();
    }

    /// <summary>Makes a package of the map, for others to install. Throws like <see cref="SerializeMap"/>.</summary>
    public DIYMapUserDefined ExportMap()
    {
        DIYMapUserDefined design = SerializeMap();
        DIYDataPackageManager.Instance.ExportMapUserDefine(design).Forget("Exporting a map");
        return design;
    }

    /// <summary>Replaces the open map. If the new design is invalid, the old map stays.</summary>
    public async Task LoadMapAsync(DIYMapUserDefined design)
    {
        if (MapDesignValidator.FindFault(design) is { } fault)
            throw new BadDataException($"'{design.definedName}' cannot be opened: {fault}");

        _commands.Clear();
        DIYMapSerializationUtil.CleanScene();

        IsLoadingMap = true;
        try
        {
            // Wait until the old map's objects are destroyed, which happens at the end of the frame.
            await Frame.Next();
            RestoreSceneInfo(design);

            using var budget = new SceneBudget(SceneBudgets.MapToShow);
            _leftOut = await DIYMapSerializationUtil.AsyncDeserializeToCurrentScene(design, progress: null, isRuntimeMode: false);
            budget.Close();
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            // Detach the partly loaded map from its design, so that it is saved neither over the complete map nor over the previous one.
            ForgetDesign();
            ApplyOceanState(SceneInfo.isOceanEnabled, SceneInfo.oceanHeight);
            throw;
        }
        finally
        {
            IsLoadingMap = false;
        }

        RestoreFolders(design.folders);
        LiftCamera();
        SetCurrentDesign(design);
        if (UserDIYMapDataManager.Instance.GetUserDefine(design.definedName) == design)
            _opened = Describe(Gather());
        DIYMapSerializationUtil.ReportMissing(_leftOut);
        OnMapLoaded.Invoke();
    }

    /// <summary>Saves unsaved work as a draft, even if the map is not ready for battles.</summary>
    public override bool SaveDraft()
    {
        if (WouldLoseWork)
            return _draft.Save(System.Text.Encoding.UTF8.GetBytes(Yaml.Write(Gather())));

        _draft.Delete();
        return true;
    }

    public override void DeleteDraft() => _draft.Delete();

    /// <summary>Deletes the saved map. The open map stays.</summary>
    public void DeleteMap(string definedName) => UserDIYMapDataManager.Instance.DeleteDIYUserDefined(definedName);

    public void SnapshotEditorState(DIYMapUserDefined design)
    {
        // Without a chosen menu camera, use the present view. Otherwise menus would show the map from its origin.
        if (SceneInfo.sceneCameraPos.ToVector3() == Vector3.Zero && FreeCamSystem?.CameraController?.CameraTransform is { } eye)
            (SceneInfo.sceneCameraPos, SceneInfo.sceneCameraRot) = (new SerializeVector3(eye.Position), new SerializeVector4(eye.Rotation));
        (design.folders, design.sceneInfo) = (SnapshotFolders(), SceneInfo.DeepCopy());
    }

    public void RestoreSceneInfo(DIYMapUserDefined design)
    {
        (SceneInfo, Season) = (design.sceneInfo.DeepCopy(), design.season);
        ApplyOceanState(SceneInfo.isOceanEnabled, SceneInfo.oceanHeight);
    }

    public static void ApplyOceanState(bool enabled, float height)
    {
        if (!OceanManager.IsValid)
            return;

        if (OceanManager.Instance.IsOceanEnabled)
            OceanManager.Instance.Clear();
        if (enabled)
            OceanManager.Instance.AsyncInitialize(new Vector3(0, height, 0), Quaternion.Identity, reuseSceneObject: false);

        Scene.Collect<DIYMapSubSceneComponent>().ForEach(landscape => landscape.RefreshWater(enabled));
    }

    /// <summary>Opens the draft. Items that are not installed are left out, and saved again with the others.</summary>
    /// <param name="load">Loads the draft. If that is not possible now, it tells the player why, and returns false.</param>
    private Task OpenDraft(Func<DIYMapUserDefined, Task<bool>> load) => _draft.Open(
        static file => Yaml.Read<DIYMapUserDefined>(file) ?? throw new BadDataException("it is empty"),
        static _ => null,
        (design, written) =>
        {
            UserDIYMapDataManager.Instance.AssignFreeName(design, written);
            return load(design);
        });

    /// <summary>
    /// Creates a design with this name. If the player already has a map of this name, the design takes over its
    /// GUID, so that players and campaigns that have chosen the old map get the new one.
    /// </summary>
    private DIYMapUserDefined MakeNamed(string mapName)
    {
        ThrowIfTooMuch();
        return Snapshot(mapName, UserDIYMapDataManager.Instance.FindSaved(mapName)?.Head.guid ?? "");
    }

    /// <summary>The design as it is now, which may lack what a battle needs. Does not set the menu camera: saving the map does that.</summary>
    private DIYMapUserDefined Gather()
    {
        DIYMapUserDefined design = DIYMapSerializationUtil.GatherScene(CurrentMapName.Get(), CurrentMapGuid.Get(), _leftOut);
        (design.season, design.folders, design.sceneInfo) = (Season, SnapshotFolders(), SceneInfo.DeepCopy());
        return design;
    }

    private DIYMapUserDefined Snapshot(string name, string guid)
    {
        DIYMapUserDefined design = DIYMapSerializationUtil.SerializeCurrentScene(name, guid, _leftOut);
        design.season = Season;
        SnapshotEditorState(design);
        return design;
    }

    /// <summary>
    /// The design as text, to detect unsaved work. Excludes which folders are open, and the GUID, which an example gets when it is saved.
    /// </summary>
    private static string Describe(DIYMapUserDefined design)
    {
        DIYMapUserDefined copy = design.GetDeepCopied();
        copy.guid = "";
        copy.folders.ForEach(static folder => folder.isExpanded = true);
        return RecordJson.Write(copy);
    }

    private void OnDesignRemoved(string definedName)
    {
        if (CurrentMapName.Get() == definedName)
            SetCurrentDesign(new DIYMapUserDefined());
    }

    /// <summary>Resets the design's data, so that the items on the map belong to no design.</summary>
    private void ForgetDesign()
    {
        ClearFolders();
        (SceneInfo, Season, _leftOut) = (new DIYMapSceneInfo(), MapData.Season.Spring, new DIYMapUserDefined());
        SetCurrentDesign(new DIYMapUserDefined());
    }

    private void SetCurrentDesign(DIYMapUserDefined design)
    {
        _opened = null;
        CurrentMapName.Set(design.definedName);
        CurrentMapGuid.Set(design.guid);
    }
}
