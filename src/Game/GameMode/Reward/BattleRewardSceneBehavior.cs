namespace Vantrel.Core;

/// <summary>
/// The stage of the reward screen. It shows the player's vehicles of the last battle one after the other; the screen selects which.
/// </summary>
public sealed class BattleRewardSceneBehavior : SceneListener
{
    /// <summary>Direction from an aircraft to the camera.</summary>
    private static readonly Vector3 ViewOfAircraft = new(10, -2, 25);

    // The free part of the picture: its extent above and below the centre, and the width taken by the figures, in halves of the picture's height.
    private const float FreeAbove = 0.68f, FreeBelow = 0.85f, WidthOfFigures = 0.76f;

    public SceneObject? mainCameraObject;
    public Transform? vehicleTransform;

    /// <summary>Position of boats.</summary>
    public Transform? boatTransform;

    /// <summary>The hall with its light, and the open sky that an aircraft gets in its place.</summary>
    public SceneObject[] groundObjects = [];
    public SceneObject? airSkyBox;

    private BaseInitSystem? _vehicle;
    private bool _hasModules;
    private Quaternion _originalRot;

    protected override void OnFirstFrame()
    {
        _originalRot = mainCameraObject!.Transform.Rotation;
        mainCameraObject.Get<Camera>()!.CullingMask = GameCameraFactory.BattleCullingMask;
        Listen<BattleRewardSpawnVehicleEvent>(ShowVehicle);
        Listen<BattleRewardModuleToggleEvent>(_ => RefreshXRay());
        UIManager.Instance.ShowUI(UIEnum.BATTLE_REWARD_UI);
        AssetLoadConcurrencyPolicy.Instance.AddHighSpeedTask(this);
    }

    protected override void OnRemoved()
    {
        base.OnRemoved();
        UIManager.Instance.RemoveUI(UIEnum.BATTLE_REWARD_UI);
        AssetLoadConcurrencyPolicy.Instance.RemoveHighSpeedTask(this);
    }

    private void RefreshXRay() => XRayLayerVisibility.Set(mainCameraObject!.Get<Camera>(), SceneLayers.XRay,
        _hasModules && CommonDataManager.Instance.GetMiscSetting().isDisplayDamagedModule.ToBool());

    private void ShowVehicle(BattleRewardSpawnVehicleEvent request)
    {
        _vehicle?.ManualDestroy();
        _vehicle = null;

        // Take the data out of the request, since listeners must not keep the request itself.
        BattleTemporarilyResult end = request.Data!.temporarilyResult;
        _hasModules = end.HasModules;
        RefreshXRay();
        if (end.vehicleInfo is not { } vehicleInfo)
            return;

        bool isInAir = vehicleInfo.type == VehicleInfo.Type.Aviation;
        Array.ForEach(groundObjects, part => part.Active = !isInAir);
        airSkyBox?.Active = isInAir;
        Transform transform = vehicleInfo.GetPreferSpawnPointType() == ESpawnPointType.OnWater ? boatTransform! : vehicleTransform!;

        _vehicle = CreateVehicleUtility.CreateLocalBot(
            vehicleInfo, transform.Position, transform.Rotation, GameDataManager.PlayerTeam, isKeepWreckage: false, isIdle: true, unit => Prepare(unit, end));
    }

    private void Prepare(BaseInitSystem unit, BattleTemporarilyResult end)
    {
        unit.InstanceNetType = InstanceNetType.BattleReward;
        if (unit is FPS.ArmyInitSystem { soliderInfo: { } info } soldier)
            soldier.weaponInfos = FPS.ArmyWeaponLoadoutManager.LoadPlayerWeapons(info.GetLoadGUID());
        CreateVehicleUtility.ApplyAppearance(unit, unit.VehicleInfo!);
        unit.OnVehicleLoaded.AddListener(() =>
        {
            LookAt(unit);

            // Freeze boats and aircraft: without a pilot, an aircraft would fall.
            if (unit.VehicleInfo!.GetPreferSpawnPointType() != ESpawnPointType.OnGround)
                unit.GetRigidbody()?.IsKinematic = true;
            if (end.HasModules)
                ShowDamage(unit, end);
        });
        CreateVehicleUtility.OpenVehicleLoading(unit);
    }

    /// <summary>Moves the camera as close as possible, with the whole unit visible between title and figures.</summary>
    private void LookAt(BaseInitSystem unit)
    {
        Bounds box = unit switch
        {
            VehicleInitSystem vehicle => GetBounds(vehicle.referenceManager!.FinestRenderers),
            FlightInitSystem aircraft => GetBounds(aircraft.flightComponents.referenceManager!.FinestRenderers),
            FPS.ArmyInitSystem { character.characterData.height: var height } => Bounds.FromCenter(unit.GetPosition() + Vector3.UnitY * height / 2, new Vector3(1, height, 1)),
            _ => Bounds.FromCenter(unit.GetPosition(), Vector3.One)
        };

        // Use a smaller box for aircraft: wings and fuselage form a cross, so the corners of their bounds are empty.
        (Quaternion view, Vector3 extents) = unit is FlightInitSystem ? (Turn.Look(-ViewOfAircraft), box.Extents * 0.75f) : (_originalRot, box.Extents);
        Camera camera = mainCameraObject!.Get<Camera>()!;
        float aspect = (float)camera.PixelSize.X / camera.PixelSize.Y, slope = MathF.Tan(camera.FieldOfView / 2 * Turn.ToRadians), distance = 0;
        for (int corner = 0; corner < 8; corner++)
        {
            Vector3 offset = Vector3.Transform(extents * new Vector3((corner & 1) * 2 - 1, (corner & 2) - 1, (corner & 4) / 2 - 1), Quaternion.Conjugate(view));
            distance = MathF.Max(distance, MathF.Max(MathF.Abs(offset.X) / (aspect - WidthOfFigures), MathF.Abs(offset.Y) * 2 / (FreeAbove + FreeBelow)) / slope - offset.Z);
        }

        Vector3 eye = new Vector3(0, (FreeBelow - FreeAbove) / 2 * slope, -1) * distance;
        mainCameraObject.Transform.SetPose(box.Center + Vector3.Transform(eye, view), view);

        static Bounds GetBounds(IEnumerable<MeshRenderer> parts) => parts.Aggregate(Bounds.Empty, static (all, part) => all.Union(part.Bounds));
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
