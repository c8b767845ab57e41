namespace Vantrel.RPNCore;

/// <summary>
/// Displays the plates and modules of a vehicle as an overlay on another camera's picture, and
/// applies what the player tests on it. At the end, it restores the vehicle's own materials.
/// </summary>
public sealed partial class ArmorInspector : SceneListener
{
    public const int ArmorCullingMask = 1 << SceneLayers.HitBoxLayer | 1 << SceneLayers.WheelHitBoxLayer | 1 << SceneLayers.InternalHitBoxLayer;

    /// <summary>Materials for the thickness view: one for plain plates, one for all others.</summary>
    public Material? StaticArmorMaterial, IntermittentStaticMaterial;

    public Material? ProtectionOverlayMaterial;

    /// <summary>Material for modules that have none of their own, except for tracks.</summary>
    public Material? ModuleMaterial;

    /// <summary>Shells in each gun before the armour screen loaded others.</summary>
    private readonly Dictionary<TankFire, int[]> _ownLoads = [];

    private Camera? _armorCamera;
    private IReadOnlyList<HitBox> _hitBoxList = [];
    private GameEntity? _simulateEntity;
    private VehicleDetectionComponent? _heldDetection;

    public Camera? BaseCamera { get; private set; }
    public SimulateFireState SimulateFireState { get; private set; } = null!;
    public BaseInitSystem? Vehicle { get; private set; }
    public bool IsInspecting { get; private set; }

    /// <summary>Sets the camera on whose picture the inspector draws. Call this before <see cref="BeginInspect"/>.</summary>
    public void Bind(Camera baseCamera)
    {
        if (baseCamera == BaseCamera && _armorCamera.Exists())
            return;

        DestroyArmorCamera();
        BaseCamera = baseCamera;

        // An overlay camera needs an active object, but must not be enabled itself, or it would also render a frame of its own.
        SceneObject lens = Scene.Create("ArmorInspectorCamera", baseCamera.Transform);
        lens.Active = false;
        _armorCamera = lens.Add<Camera>(static camera =>
            (camera.Enabled, camera.Clear, camera.CullingMask, camera.Shadows, camera.PostProcess) = (false, ClearMode.Depth, ArmorCullingMask, false, false));
        baseCamera.Overlays.Add(_armorCamera);
        CopyLens();
    }

    public void BeginInspect(BaseInitSystem? vehicle)
    {
        EndInspect();
        (Vehicle, IsInspecting) = (vehicle, true);
        _hitBoxList = vehicle?.GetHitBoxes() ?? [];
        if (vehicle is not null && vehicle.TryGetGameComponent(out _heldDetection))
            _heldDetection.AddHold(this);

        ShowVisuals();
        ResetProtectionMap();
        _armorCamera!.Object.Active = true;
    }

    public void EndInspect()
    {
        if (!IsInspecting)
            return;

        IsInspecting = false;
        DeactivateProtectionView();
        ClearReplayOverride();
        if (_armorCamera.Exists())
            _armorCamera.Object.Active = false;

        RestoreVisuals();
        if (Vehicle is { IsGone: false, Entity: not null })
        {
            // In the garage, repair the vehicle. Elsewhere, damage from test shots stays.
            if (BaseInitSystem.IsGarage(Vehicle.InstanceNetType))
                Repair(Vehicle);
            foreach ((TankFire gun, int[] shells) in _ownLoads)
                Load(Vehicle, gun, shells);
            _heldDetection?.RemoveHold(this);
        }

        _ownLoads.Clear();
        (_heldDetection, _hitBoxList, Vehicle) = (null, [], null);
    }

    protected override void OnCreated()
    {
        if (ProtectionOverlayMaterial is null)
            GameLog.Error(LogModule.System, "ProtectionOverlayMaterial is not assigned on ArmorInspector");
        else
            _protectionMaterial = new Material(ProtectionOverlayMaterial);

        _simulateEntity = GameWorldRunner.World!.CreateEntity(Transform);
        SimulateFireState = _simulateEntity.Add<SimulateFireState>();
        _simulateEntity.Activate();
        SimulateFireState.OnDamagedInternalModule.AddListener(HandleSimulatedDamage);

        Listen<InspectShellDistanceChangedEvent>(HandleDistanceChanged);
        Listen<InspectStaticArmorEvent>(HandleStaticArmor);
        Listen<InspectRuntimeArmorEvent>(HandleRuntimeArmor);
        Listen<InspectAmmoCountChangedEvent>(HandleAmmoCountChanged);
        Listen<InspectRepairEvent>(HandleRepair);
        Listen<InspectDisplayModuleEvent>(HandleDisplayModule);
        Listen(GameMainInternalDamageReplayUIComponent.IsReplaying, HandleReplayingChanged);
    }

    protected override void OnLateFrame(float dt)
    {
        if (!IsInspecting)
            return;

        if (!BaseCamera.Exists() || !Vehicle.Exists())
        {
            ArmorInspectService.End();
            return;
        }

        CopyLens();
        UpdateProtectionMap(BaseCamera, Vehicle);
    }

    protected override void OnRemoved()
    {
        base.OnRemoved();
        EndInspect();
        DestroyArmorCamera();
        _protectionSampler.Dispose();
        _protectionMaterial?.Dispose();

        // The simulated gun's listeners and shooter are removed with its entity.
        GameWorldRunner.World?.DestroyEntity(_simulateEntity);
        ArmorInspectService.HandleInspectorDestroyed(this);
    }

    private void CopyLens()
    {
        (Camera from, Camera to) = (BaseCamera!, _armorCamera!);
        (to.FieldOfView, to.Near, to.Far, to.Orthographic, to.OrthoSize) = (from.FieldOfView, from.Near, from.Far, from.Orthographic, from.OrthoSize);
    }

    private void DestroyArmorCamera()
    {
        if (_armorCamera is null)
            return;

        BaseCamera?.Overlays.Remove(_armorCamera);
        if (_armorCamera.Exists())
            _armorCamera.Object.Destroy();
        _armorCamera = null;
    }

    private void HandleAmmoCountChanged(InspectAmmoCountChangedEvent change)
    {
        foreach (TankFire gun in change.Vehicle?.vehicleComponents.tankfireList ?? [])
        {
            _ownLoads.TryAdd(gun, [.. gun.bulletCountList]);
            int[] load = new int[gun.bulletCountList.Length];
            if (load.Length > 0)
                load[0] = IntMath.Round(change.Ratio * gun.tankFireParam!.AmmoCount);
            Load(change.Vehicle!, gun, load);
        }

        MarkMapDirty(CameraSettleDelay);
    }

    private static void Load(BaseInitSystem vehicle, TankFire gun, int[] shells)
    {
        shells.CopyTo(gun.bulletCountList, 0);
        if (vehicle.ModuleManager is { } modules && modules.TryGetAmmoManager(out VehicleModuleAmmoManager? racks))
            racks.RefreshTankFireAmmo(gun);
    }

    private void HandleRepair(InspectRepairEvent request)
    {
        if (Vehicle.Exists())
            Repair(Vehicle);
        MarkMapDirty(0);
        GameDialog.ShowToast(LocalizationManager.Get("Repair"));
    }

    private static void Repair(BaseInitSystem vehicle)
    {
        foreach (BaseArmorMono piece in VehicleModuleUtil.GetModules(vehicle).Concat<BaseArmorMono>(vehicle.GetHitBoxes()))
            piece.Repair(EModuleRepairType.Point);

        // Outside the garage, remove only fires: the vehicle keeps other buffs that it has received, and its initial buffs must not be
        // applied again.
        if (vehicle.IsOnShow)
            vehicle.RefreshInitialBuffs();
        else if (vehicle.VehicleBuffContainer is { } buffs)
            buffs.IterateBuffs<VehicleOilFireBuff>(fire => buffs.RemoveBuff(fire, interrupted: true));
        vehicle.Entity?.Get<VehicleDamageStickManager>()?.RemoveSticks();
    }

    private void HandleSimulatedDamage(InternalModuleDamageInfo shot)
    {
        InternalDamageReplayEvent.Raise(shot, isLocalPlayerKnockDown: false);
        MarkMapDirty(AfterShotDelay);
    }

    /// <summary>Hides the vehicle's plates and modules, except for the wheels, during the replay of a shot, which shows a copy of them.</summary>
    private void HandleReplayingChanged(bool before, bool isReplaying)
    {
        if (!IsInspecting || !_armorCamera.Exists())
            return;

        if (isReplaying)
        {
            CameraCullingMaskComponent.Of(_armorCamera).SetOverride(1 << SceneLayers.WheelHitBoxLayer);
            XRayLayerVisibility.Set(_armorCamera, SceneLayers.InternalReplay, visible: true);
        }
        else
        {
            ClearReplayOverride();
        }
    }

    private void ClearReplayOverride()
    {
        if (!_armorCamera.Exists())
            return;

        XRayLayerVisibility.Set(_armorCamera, SceneLayers.InternalReplay, visible: false);
        CameraCullingMaskComponent.Of(_armorCamera).ClearOverride();
    }
}
