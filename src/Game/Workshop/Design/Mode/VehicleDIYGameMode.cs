namespace Vantrel.Core.GameMode;

/// <summary>
/// The vehicle workshop. It holds the edited design, the vehicle built from it, the selection and the undo history. Panels record changes
/// of parts as commands, and the mode rebuilds the vehicle.
/// </summary>
public sealed partial class VehicleDIYGameMode : BaseGameMode
{
    private const int CameraPlayerUid = -130;
    private const float CameraDistance = 9, FocusHeight = 1.2f;

    /// <summary>In metres: far enough for a whole boat to fit between the panels.</summary>
    private const float MaxCameraDistance = 60;

    /// <summary>Direction from the vehicle to the camera at first. It shows the left side and the front.</summary>
    private static readonly Vector3 FirstView = new(-0.6f, 0.25f, 0.75f);

    private bool _isEmptyScene;
    private Vector3 _startPosition;
    private Quaternion _startRotation = Quaternion.Identity;

    /// <summary>Renderers of the background, not of the vehicle.</summary>
    private readonly List<MeshRenderer> _backgroundMeshes = [];
    private readonly List<TerrainRenderer> _backgroundGrounds = [];
    private readonly List<PlantRenderer> _backgroundPlants = [];

    public VehicleDIYGameMode()
    {
        _objectCommands = new(this);
        _meshCommands = new(this);
    }

    /// <summary>Raised when the scene is loaded and the camera is ready.</summary>
    public event Action? OnSceneReady;

    /// <summary>Null until the camera is ready.</summary>
    public FreeCameraInitSystem? FreeCamSystem { get; private set; }

    public PropValue<bool> xRayMode { get; } = new();

    /// <summary>Visible labels of points on the vehicle.</summary>
    public ObservedList<VehicleDIYFloatingTextComponent> floatingTextComponents => VehicleDIYFloatingTextComponent.Visible;

    public override bool IsContentEditor => true;
    public override bool WouldLoseWork => HasUnsavedWork();
    public override bool ShouldRecordReplay => false;

    private bool IsRunning => GameModeManager.IsValid && GameModeManager.Instance.GetGameMode() == this;

    public static bool TryGetActive([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out VehicleDIYGameMode? mode)
    {
        mode = null;
        return GameModeManager.IsValid && GameModeManager.Instance.TryGetGameMode(out mode);
    }

    public override bool IsOfflineMode() => true;
    public override bool HasBattleReward() => false;
    public override bool IsLockPlayerMouseInput() => CurTestDrive.Get();

    /// <summary>0 seconds: when the player loses the vehicle in a test drive, he returns to the workshop at once.</summary>
    public override float GetPlayerCameraKeepTime() => 0;
    public override bool IsEnableDynamicWeather() => false;
    public override string GetModeName() => "VehicleDIY";

    /// <summary>Height of the ground below the vehicle.</summary>
    public float FloorHeight => _startPosition.Y;

    public override void OnStartNode()
    {
        base.OnStartNode();
        GameModeManager.Instance.LoadBattleScene(GetScene(out _isEmptyScene), Begin);
    }

    public override void AddListeners()
    {
        base.AddListeners();

        // Hide or show the water when it is ready, since it is loaded later than the rest of the map.
        Listen<WaterReadyEvent>(sea =>
        {
            if (sea.activated)
                RefreshSceneVisibility();
        });
    }

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        AddPlugin(new BotSpawnPlugin(showSwitchVehicle: false) { AutoStart = false });
    }

    public override void OnFrameUpdated() => Plyform.Tick(GameTime.Delta);

    public override void OnFixedUpdated() => RebuildIfDirty();

    public override void OnExitMode()
    {
        base.OnExitMode();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.VEHICLE_WORKSHOP_UI);
        _objectCommands.Clear();
        _meshCommands.Clear();
        Plyform.Dispose();
        ClearVehicle();
    }

    /// <summary>The background map of the workshop. isEmptyScene is true if it has only light and sky, so that nobody can drive there.</summary>
    public static MapData? GetScene(out bool isEmptyScene)
    {
        MapDataManager maps = MapDataManager.Instance;
        MapData? map = maps.GetMapDataByGuid(VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.BackgroundMap, "")) ?? maps.GetMapData("Prototype") ?? maps.GetMapData("Physic-Play");
        isEmptyScene = map is null;
        return map ?? maps.GetMapData("Empty-Scene");
    }

    /// <summary>Another map if the chosen background cannot be loaded: the setting that changes it is only available in the workshop.</summary>
    public override MapData? FindOtherMap()
    {
        if (VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.BackgroundMap, "").Length == 0)
            return null;

        StorageAPI.SetStringValue(VehicleDIYSettingKeys.Group, VehicleDIYSettingKeys.BackgroundMap, "");
        StorageAPI.SaveStorage();
        return GetScene(out _isEmptyScene);
    }

    /// <summary>Shows the background if the player wants it, and always during a test drive.</summary>
    public void RefreshSceneVisibility()
    {
        bool isHidden = !CurTestDrive.Get() && !VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.SceneVisibility, true);
        foreach (MeshRenderer mesh in _backgroundMeshes)
            mesh.ForceOff = isHidden;
        foreach (TerrainRenderer ground in _backgroundGrounds)
            ground.Enabled = !isHidden;
        foreach (PlantRenderer plants in _backgroundPlants)
            plants.Enabled = !isHidden;
        if (isHidden)
            WaterSystem.Instance.Deactivate();
        else if (OceanManager.Instance is { IsOceanEnabled: true, IsReuseSceneObject: false })
            WaterSystem.Instance.ActivateAsync().Forget("the sea around the workshop");
    }

    /// <summary>Creates the camera in the loaded background map.</summary>
    private void Begin()
    {
        Scene.Collect(_backgroundMeshes);
        _backgroundMeshes.RemoveAll(static mesh => mesh.ForceOff);
        Scene.Collect(_backgroundGrounds);
        Scene.Collect(_backgroundPlants);
        RefreshSceneVisibility();
        Plyform.Initialize();

        if (Scene.Collect<VehicleDIYPointAttributeComponent>() is [{ } mark, ..])
            (_startPosition, _startRotation) = (mark.Transform.Position, mark.Transform.Rotation);

        Vector3 focus = _startPosition + Vector3.UnitY * FocusHeight, eye = focus + Vector3.Transform(Vector3.Normalize(FirstView), _startRotation) * CameraDistance;
        BattlePlayerManager.Instance.CreateFreeCameraPlayer(CameraPlayerUid, eye, Turn.Look(focus - eye), unit =>
        {
            unit.UIMode = FreeCameraUIMode.NoUI;
            unit.OnVehicleLoaded.AddListener(() => HandleCameraLoaded(unit, focus));
        });
    }

    private void HandleCameraLoaded(FreeCameraInitSystem unit, Vector3 focus)
    {
        if (!IsRunning || unit.CameraController is not { } camera)
            return;

        FreeCamSystem = unit;
        camera.DistanceLimit = MaxCameraDistance;
        camera.MoveTo(focus);
        camera.SetDistance(CameraDistance);
        camera.SetRendererSlot(ECameraRendererSlot.SceneEditor);
        camera.SnapPose();
        OnSceneReady?.Invoke();
        UDocUIManager.Instance.ShowGameComponentUI<VehicleWorkshopUICtrl>(UDocUIEnum.VEHICLE_WORKSHOP_UI, screen =>
        {
            screen.InitComponents();
            OpenDraft().Forget("What was built when the game ended");
        });
    }
}
