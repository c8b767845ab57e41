using Vantrel.RPNCore;

namespace Vantrel.Core;

/// <summary>Runs the garage: the scene between battles, with one vehicle at a time.</summary>
public sealed partial class GarageManager : IManager<GarageManager>
{
    private const string GARAGE_GROUP = "GARAGE";

    /// <summary>The key is misspelled in saved profiles, so it must stay.</summary>
    private const string LAST_VEHICLE = "LAST_VEHCILE";

    /// <summary>Packages add vehicles one by one. The list is updated after this many seconds without a change.</summary>
    private const float NEW_VEHICLE_REFRESH_DEBOUNCE_SEC = 2.5f;
    private const string CameraGroup = "garagecameragroup.prefab", Screen = "garage_ui.udoc";

    /// <summary>Screens of the garage. They are closed when the player leaves it, since they would cover the next scene.</summary>
    private static readonly UDocUIEnum[] Screens =
    [
        UDocUIEnum.GARAGE_PANEL, UDocUIEnum.MODE_SELECT_PANEL, UDocUIEnum.AMMUNITION_PANEL, UDocUIEnum.EQUIPMENT_PANEL, UDocUIEnum.CREW_PANEL,
        UDocUIEnum.ARMY_WEAPON_PANEL, UDocUIEnum.CAMOUFLAGE_PANEL, UDocUIEnum.DECAL_PANEL, UDocUIEnum.GUN_MARK_PANEL, UDocUIEnum.TECH_TREE_PANEL, UDocUIEnum.AVATAR_PANEL,
        UDocUIEnum.REPLAY_PANEL, UDocUIEnum.MOD_HUB, UDocUIEnum.MOD_INSTALLED_PANEL
    ];

    /// <summary>True if a screen of the garage covers it, such as paint, crew or ammunition.</summary>
    public static bool HasScreenOpen => Array.Exists(Screens, static screen => screen != UDocUIEnum.GARAGE_PANEL && UDocUIManager.Instance.IsUIShown(screen));

    private List<VehicleInfo> _vehicleList = [];
    private float _secondsToListRefresh = -1;

    /// <summary>Raised when the garage's list of vehicles has been updated.</summary>
    public StableEvent OnVehicleListChanged { get; } = new();

    /// <summary>True from the start of entering the garage until it is left.</summary>
    public PropValue<bool> inGarage { get; } = new(false);

    /// <summary>
    /// Enters the garage, unless the player is there already. If that fails, the player is told and returns to the start screen.
    /// </summary>
    public async Task AsyncEnterGarage()
    {
        if (inGarage.Get())
            return;

        inGarage.Set(true);
        AssetLoadConcurrencyPolicy.Instance.AddHighSpeedTask(this);
        try
        {
            await LoadSceneAsync();
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.Error(LogModule.Resource, "The garage cannot be entered:", e);
            LeaveGarage();
            UDocUIManager.Instance.ShowGameComponentUI<LoginPanelCtrl>(UDocUIEnum.LOGIN_PANEL, static screen => screen.OfferPlay());
            GameDialog.Tell(LocalizationManager.Get("GarageLoadFailed"));
            return;
        }

        // A battle may have begun while the garage was loading.
        if (!inGarage.Get())
            return;

        AsyncReloadSound().Forget("The garage's sound");
        RefreshVehicleList();
        if ((GetGaragePickedVehicleInfo() ?? AnyVehicle()) is { } vehicle)
            LoadVehicle(vehicle);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GARAGE_PANEL);
        if (GameDataManager.isSupervisedVersion)
            SupervisedUpgradeManager.CheckAndPromptAsync().Forget("Asking for the time of an upgrade");
        else
            DiscordUICtrl.ShowOnce();
    }

    /// <summary>Leaves the garage, if the player is there. The scene stays until another one takes its place.</summary>
    public void LeaveGarage()
    {
        if (!inGarage.Get())
            return;

        inGarage.Set(false);
        AssetLoadConcurrencyPolicy.Instance.RemoveHighSpeedTask(this);
        _secondsToListRefresh = -1;
        ReleaseSound();
        ForgetVehicle();
        foreach (UDocUIEnum screen in Screens)
            UDocUIManager.Instance.RemoveUI(screen);
    }

    /// <summary>The available vehicles. Callers must not change the list.</summary>
    public List<VehicleInfo> GetVehicleList() => _vehicleList;

    public void RefreshVehicleList()
    {
        _vehicleList = VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true);
        OnVehicleListChanged.Invoke();
    }

    /// <summary>Enters the garage anew if the player has chosen another map for it.</summary>
    public async Task AsyncReloadScene()
    {
        if (MapDataManager.Instance.GetGarageMap() == MapDataManager.Instance.currentMap)
            return;

        LeaveGarage();
        await AsyncEnterGarage();
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        Listen(inGarage, OnInGarageChanged);
        Listen(ExitEvent.Instance, OnBack);
        Listen(() => VehicleInfoManager.OnNewVehicleAdded += HandleVehicleListChange, () => VehicleInfoManager.OnNewVehicleAdded -= HandleVehicleListChange);
        Listen(() => VehicleInfoManager.OnExistVehicleRemoved += HandleVehicleListChange, () => VehicleInfoManager.OnExistVehicleRemoved -= HandleVehicleListChange);
        Listen<GarageVehiclePickEvent>(HandleGarageVehiclePickEvent);
        Listen<GarageTouchRayEvent>(HandleGarageTouchRayEvent);
        Listen<ArmyWeaponLoadoutChangedEvent>(HandleArmyWeaponLoadoutChanged);
        Listen<CrewChangeEvent>(_ => RefreshCommander());
        Listen<CrewSkillChangedEvent>(_ => RefreshCommanderBuffs());
        Listen<GarageHeroCameraToggledEvent>(HandleHeroCameraToggled);
    }

    protected override void OnFirstFrame()
    {
        _lastPickedGuid = StorageAPI.GetStringValue(GARAGE_GROUP, LAST_VEHICLE, "");
        Listen(QuarterTickManager.Instance.OnTickEvent, OnTick);
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, RefreshCommander);

        // Update the list when parts are added or removed, since designs become complete or incomplete with them.
        DIYDataManager designs = DIYDataManager.Instance;
        Listen(() => designs.OnNewDataAdded += RefreshListSoon, () => designs.OnNewDataAdded -= RefreshListSoon);
    }

    /// <summary>Ignores the back key until the screen is visible, instead of asking whether to quit.</summary>
    private void OnBack(ExitContext press)
    {
        if (inGarage.Get() && !UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL))
            press.TryUse();
    }

    private async Task LoadSceneAsync()
    {
        // Without its screen, the player could not leave the garage.
        if (await SimpleResourceManager.Instance.LoadAssetAsync<UiMarkup>(Screen) is null)
            throw new BadDataException("its screen cannot be loaded");
        SceneObject cameras = await SimpleResourceManager.Instance.LoadAssetAsync<SceneObject>(CameraGroup) ?? throw new BadDataException("it has no camera");
        if (!inGarage.Get())
            return;

        // Wait for a map that is still loading: only one can load at a time, and a refusal would look like a damaged map.
        while (AssetBundleManager.IsLoadingScene)
            await Frame.Until(static () => !AssetBundleManager.IsLoadingScene);
        if (!inGarage.Get())
            return;

        // If the player's own map is damaged, use the default one: the setting that changes the map is only available in the garage.
        if (!await LoadMap() && !(MapDataManager.Instance.ForgetGarageMap() && await LoadMap()))
            throw new BadDataException("its map cannot be loaded");
        if (!inGarage.Get())
            return;

        VehicleInfoManager.Instance.Clear(isGarage: true);
        PoolManager.Initialize();

        Task<bool> LoadMap() => AssetBundleManager.AsyncLoadScene(MapDataManager.Instance.GetGarageMap(), () => CreateCamera(cameras));
    }

    /// <summary>Creates the camera before the loading screen closes. Otherwise the player would see the hall from outside.</summary>
    private void CreateCamera(SceneObject template)
    {
        if (!inGarage.Get())
            return;

        RefreshVehicleStartPoint();
        _basePoint = Scene.Create("GaragePoint").Transform;
        _cameraGroup = Scene.Instantiate(template, _startPosition, _startRotation);
        _garageCamera = _cameraGroup.Get<RPNGarageCamera>()!;
        _garageCamera.GetCamera()!.CullingMask = GameCameraFactory.BattleCullingMask;
    }

    /// <summary>Any available vehicle. It is random if the player has chosen that.</summary>
    private VehicleInfo? AnyVehicle() =>
        CommonDataManager.Instance.GetMiscSetting().garageDefaultVehicleType == EGarageDefaultVehicleType.Random && _vehicleList.Count > 0
            ? Rand.Game.Pick(_vehicleList)
            : VehicleInfoManager.FirstChoice(_vehicleList);

    private void OnTick(float interval)
    {
        KeepSoundPlaying();
        if (_secondsToListRefresh <= 0)
            return;

        _secondsToListRefresh -= interval;
        if (_secondsToListRefresh > 0)
            return;

        RefreshVehicleList();
        ReplaceLostVehicle();
    }

    /// <summary>Switches physics optimizations off in the garage, so that a vehicle's plates and modules stay enabled.</summary>
    private static void OnInGarageChanged(bool before, bool isInGarage) => GameDataManager.EnablePhysicsOpts = !isInGarage;

    private void HandleVehicleListChange(VehicleInfo vehicle) => RefreshListSoon();

    private void RefreshListSoon()
    {
        if (inGarage.Get())
            _secondsToListRefresh = NEW_VEHICLE_REFRESH_DEBOUNCE_SEC;
    }

    private static void HandleGarageTouchRayEvent(GarageTouchRayEvent tap) => ArmorInspectService.TapRay(tap.CameraRay);
}
