namespace Vantrel.Core;

/// <summary>The stage on which players see, one after the other, the vehicles of the battle that they have left. The reward screen says which.</summary>
public sealed class BattleRewardSceneBehavior : SceneComponent
{
    public SceneObject? mainCameraObject;
    public Transform? vehicleTransform;

    private BaseInitSystem? _vehicle;

    protected override void OnFirstFrame()
    {
        mainCameraObject!.Get<Camera>()!.CullingMask = GameCameraFactory.BattleCullingMask;
        VtrEventManager.AddListener<BattleRewardSpawnVehicleEvent>(ShowVehicle);
        UIManager.Instance.ShowUI(UIEnum.BATTLE_REWARD_UI);
        AssetLoadConcurrencyPolicy.Instance.AddHighSpeedTask(this);
    }

    protected override void OnRemoved()
    {
        VtrEventManager.RemoveListener<BattleRewardSpawnVehicleEvent>(ShowVehicle);
        UIManager.Instance.RemoveUI(UIEnum.BATTLE_REWARD_UI);
        AssetLoadConcurrencyPolicy.Instance.RemoveHighSpeedTask(this);
    }

    private void ShowVehicle(BattleRewardSpawnVehicleEvent request)
    {
        _vehicle?.ManualDestroy();
        _vehicle = null;
        if (VehicleInfoManager.Instance.GetVehicleInfoByGuid(request.Data!.vehicleGuid, checkKey: true) is not { } vehicleInfo)
            return;

        CreateVehicleUtility.OpenVehicleLoading(vehicleInfo);
        _vehicle = CreateVehicleUtility.CreateLocalBot(
            vehicleInfo, vehicleTransform!.Position, vehicleTransform.Rotation, GameDataManager.PlayerTeam, isKeepWreckage: false, isIdle: true, Prepare);
    }

    private static void Prepare(BaseInitSystem unit)
    {
        unit.InstanceNetType = InstanceNetType.BattleReward;
        unit.OnVehicleLoaded.AddListener(() =>
        {
            unit.vehicleCamoData = AchievementManager.Instance.GetVehicleCamoData(unit.VehicleName);
            unit.AsyncApplyVehicleCamoData(MapData.Season.None);
            CreateVehicleUtility.CloseVehicleLoading();
        });
    }
}
