using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core.GameMode;

// The editor: the player chooses a map and writes a campaign for it.
public sealed partial class HistoricalGameMode
{
    private const int CampaignEditorCameraUid = -100;
    private const float EditorCameraDistance = 20;
    private MapData? _selectedMap;
    private FreeCameraInitSystem? _editorCamera;

    /// <summary>Opens a copy of a campaign, and clears the undo history.</summary>
    public void LoadCampaign(CampaignDocument? document)
    {
        CampaignDocument campaign = CampaignDocumentUtility.Clone(document);
        _commands.Clear();
        _compiledPlan = null;
        CurCampaign.Set(campaign);
        _selectedMap = campaign.mapGuid.Length == 0 ? null : MapDataManager.Instance.GetMapDataByGuid(campaign.mapGuid);
        OnCommandsChanged.Invoke(true);
    }

    /// <summary>
    /// Leaves the editor so that the player can pick a vehicle for the battle. If the campaign has errors, shows the first one instead.
    /// </summary>
    public void StartBattleFromCampaignEditor()
    {
        if (CurStage.Get() != HistoricalGameModeStage.Editor)
            return;

        CampaignCompileResult result = CampaignCompiler.Compile(CurCampaign.Get(), CanEnterPlayerMode(), GetEmptyTeamReason());
        _compiledPlan = result.Plan;
        if (!result.Validation.IsValid)
        {
            GameDialog.ShowToast(result.Validation.Issues[0]);
            return;
        }

        // Tell the player why a vehicle of the initial forces will be missing from the battle.
        if (ExplainFirst(static entry => FindFighter(entry) is null) is { } leftOut)
            GameDialog.ShowToast(leftOut);

        // Save a draft, since the mode ends with the battle: the author can continue from it later.
        SetDraft(CopyCurrent());
        LeaveEditor();
        CurStage.Set(HistoricalGameModeStage.Pick);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.HISTORICAL_GAME_MODE);
        GameModeManager.Instance.LoadBattleUI(OnConfirmInfo);
    }

    /// <summary>Opens the map form, which stays open while the player is asked whether to leave.</summary>
    private void ShowMapForm() => OpenForm("BattleConfig", ctrl =>
    {
        ctrl.OnExitClicked = GameModeManager.Instance.TryExitGameMode;
        if (Drafts is [.., { } newest])
            _selectedMap ??= MapDataManager.Instance.GetMapDataByGuid(newest.campaign.mapGuid);
        AddMapSection(ctrl, _selectedMap, map => _selectedMap = map, MapData.Mode.InfiniteMode);
        ctrl.AddWeatherSection();
    }, LoadSelectedMap);

    private void LoadSelectedMap() => GameModeManager.Instance.LoadBattleScene(_selectedMap, EnterEditor);

    private void EnterEditor()
    {
        MapData? map = MapDataManager.Instance.currentMap;
        if (CurCampaign.Get().mapGuid.Length == 0)
            LoadPreset(Drafts.Find(draft => IsOn(map, draft)));
        BindToMap(map);
        CurStage.Set(HistoricalGameModeStage.Editor);
        CreateFreeCamera(CampaignEditorCameraUid, camera => _editorCamera = camera, () =>
        {
            if (_editorCamera is not { CameraController: { } controller } camera)
                return;

            controller.SetDistance(EditorCameraDistance);
            controller.SetRendererSlot(ECameraRendererSlot.SceneEditor);
            ShowScreen(screen => screen.ShowEditor(this, camera));
        });
    }

    /// <summary>Stores the selected map and its season in the campaign.</summary>
    private void BindToMap(MapData? map)
    {
        CampaignDocument campaign = CurCampaign.Get();
        _selectedMap = map;
        campaign.season = map?.GetMapSeason() ?? MapData.Season.Spring;

        // Keep a reference that matches the map: it may be the map's name instead of its GUID.
        if (map is null || !MapDataManager.Instance.Matches(campaign.mapGuid, map))
            campaign.mapGuid = map?.GetGuid() ?? "";
    }

    private void LeaveEditor()
    {
        if (_editorCamera is null)
            return;

        if (TransformGizmoManager.IsValid)
            (TransformGizmoManager.Instance.Mode, TransformGizmoManager.Instance.Target) = (EGizmoType.None, null);
        if (GridManager.IsValid)
            GridManager.Instance.Visible = false;
        _editorCamera = null;
        GameModeManager.Instance.RemoveBattlePlayer(CampaignEditorCameraUid);
    }

    private static void ShowScreen(Action<IHistoricalGameModeScreen> fill) =>
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.HISTORICAL_GAME_MODE, screen => fill((IHistoricalGameModeScreen)screen));

    /// <summary>Creates a free camera at the map's initial view.</summary>
    /// <param name="uid">Uid of the camera's player.</param>
    /// <param name="keep">Receives the camera at once, while it is still loading.</param>
    /// <param name="onLoaded">Called when the camera can be used.</param>
    private static void CreateFreeCamera(int uid, Action<FreeCameraInitSystem> keep, Action onLoaded)
    {
        MapData? map = MapDataManager.Instance.currentMap;
        BattlePlayerManager.Instance.CreateFreeCameraPlayer(uid, map?.GetSceneCameraPos ?? Vector3.Zero, map?.GetSceneCameraRot ?? Quaternion.Identity, camera =>
        {
            camera.UIMode = FreeCameraUIMode.NoUI;
            keep(camera);
            camera.OnVehicleLoaded.AddListener(onLoaded);
        });
    }
}
