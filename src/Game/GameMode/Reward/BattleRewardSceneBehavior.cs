namespace Vantrel.Core;

/// <summary>The stage on which players see, one after the other, the vehicles of the battle that they have left. The reward screen says which.</summary>
public sealed class BattleRewardSceneBehavior : SceneComponent
{
    /// <summary>From where an aircraft is seen, along its course. The view does not bank with it, or there would be no horizon to bank against.</summary>
    private static readonly Vector3 ViewOfAircraft = new(10, -2, 25);

    /// <summary>The share of its way to a soldier that the camera comes nearer than for a tank.</summary>
    private const float ApproachToSoldier = 0.6f;

    public SceneObject? mainCameraObject;
    public Transform? vehicleTransform;

    /// <summary>The hall with its light, and the open sky that an aircraft gets in its place.</summary>
    public SceneObject[] groundObjects = [];
    public SceneObject? airSkyBox;

    private BaseInitSystem? _vehicle;
    private Vector3 _originalPos;
    private Quaternion _originalRot;

    protected override void OnFirstFrame()
    {
        (_originalPos, _originalRot) = (mainCameraObject!.Transform.Position, mainCameraObject.Transform.Rotation);
        mainCameraObject.Get<Camera>()!.CullingMask = GameCameraFactory.BattleCullingMask;
        RefreshXRay();
        VtrEventManager.AddListener<BattleRewardSpawnVehicleEvent>(ShowVehicle);
        VtrEventManager.AddListener<BattleRewardModuleToggleEvent>(OnModulesToggled);
        UIManager.Instance.ShowUI(UIEnum.BATTLE_REWARD_UI);
        AssetLoadConcurrencyPolicy.Instance.AddHighSpeedTask(this);
    }

    protected override void OnLateFrame(float dt)
    {
        if (_vehicle is not FlightInitSystem { IsGone: false, flightComponents.rigid.Transform: { } body })
            return;

        mainCameraObject!.Transform.Position = body.Position + Vector3.Transform(ViewOfAircraft, Turn.Euler(0, Turn.Angles(body.Rotation).Y, 0));
        mainCameraObject.Transform.LookAt(body.Position);
    }

    protected override void OnRemoved()
    {
        VtrEventManager.RemoveListener<BattleRewardSpawnVehicleEvent>(ShowVehicle);
        VtrEventManager.RemoveListener<BattleRewardModuleToggleEvent>(OnModulesToggled);
        UIManager.Instance.RemoveUI(UIEnum.BATTLE_REWARD_UI);
        AssetLoadConcurrencyPolicy.Instance.RemoveHighSpeedTask(this);
    }

    private void OnModulesToggled(BattleRewardModuleToggleEvent change) => RefreshXRay();

    private void RefreshXRay() => XRayLayerVisibility.Set(mainCameraObject!.Get<Camera>(), SceneLayers.XRay,
        GameDataManager.IsModuleMode && CommonDataManager.Instance.GetMiscSetting().isDisplayDamagedModule.ToBool());

    private void ShowVehicle(BattleRewardSpawnVehicleEvent request)
    {
        // A vehicle that gives way before it is there would never take its mask off the screen.
        if (_vehicle is { IsLoaded: false })
            CreateVehicleUtility.CloseVehicleLoading();
        _vehicle?.ManualDestroy();
        _vehicle = null;
        if (VehicleInfoManager.Instance.GetVehicleInfoByGuid(request.Data!.vehicleGuid, checkKey: true) is not { } vehicleInfo)
            return;

        bool isInAir = vehicleInfo.type == VehicleInfo.Type.Aviation;
        Array.ForEach(groundObjects, part => part.Active = !isInAir);
        airSkyBox?.Active = isInAir;
        float approach = vehicleInfo.type == VehicleInfo.Type.Army ? ApproachToSoldier : 0;
        mainCameraObject!.Transform.SetPose(Vector3.Lerp(_originalPos, vehicleTransform!.Position + Vector3.UnitY, approach), _originalRot);

        // The request goes back to its pool before the vehicle is there.
        BattleTemporarilyResult end = request.Data.temporarilyResult;
        CreateVehicleUtility.OpenVehicleLoading(vehicleInfo);
        _vehicle = CreateVehicleUtility.CreateLocalBot(
            vehicleInfo, vehicleTransform.Position, vehicleTransform.Rotation, GameDataManager.PlayerTeam, isKeepWreckage: false, isIdle: true, unit => Prepare(unit, end));
    }

    private static void Prepare(BaseInitSystem unit, BattleTemporarilyResult end)
    {
        unit.InstanceNetType = InstanceNetType.BattleReward;
        if (unit is FPS.ArmyInitSystem { soliderInfo: { } info } soldier)
            soldier.weaponInfos = FPS.ArmyWeaponLoadoutManager.LoadPlayerWeapons(info.GetLoadGUID());
        unit.OnVehicleLoaded.AddListener(() =>
        {
            unit.vehicleCamoData = AchievementManager.Instance.GetVehicleCamoData(unit.VehicleName);
            unit.AsyncApplyVehicleCamoData(MapData.Season.None);
            CreateVehicleUtility.CloseVehicleLoading();
            ShowDamage(unit, end);
        });
    }

    private static void ShowDamage(BaseInitSystem unit, BattleTemporarilyResult end)
    {
        VehicleModuleDisplayManager display = RecycleClassManager.Get<VehicleModuleDisplayManager>();
        display.Init(unit);
        unit.Entity!.Add(display);
        foreach (InternalModule module in VehicleModuleUtil.GetModules(unit))
            module.Component?.CurrentHitPoint = end.GetHitPoint((int)module.GetIndex());
        display.RefreshModuleColor();
    }
}
