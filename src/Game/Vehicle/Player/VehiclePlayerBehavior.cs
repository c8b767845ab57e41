/*
 * Connects the local player to one vehicle: input, camera, turret aiming, firing and crew voices
 * are started here and undone in matching hooks. The pawn must be set before OnActivate, because
 * the components created there and the listeners reach the vehicle through it. OnActivate requests
 * the camera rig without waiting for it, so BindCameraRig can come later; until then, and again
 * after ReleaseCameraRig, Tick does nothing. OnDeactivate takes the camera's aim point away from
 * the turrets, and OnRecycled clears the state so that the object can serve another vehicle.
 */
using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>
/// The local player's behaviour on a ground vehicle or ship, for as long as the player
/// drives it: camera, triggers, aiming aids, feedback and the battle result.
/// </summary>
public sealed partial class VehiclePlayerBehavior()
    : BasePlayerBehavior<GameCameraRig<VehicleCameraPlugin>>(UIEnum.TANK_UI, UDocUIEnum.GROUND_AA_RADAR_OVERLAY, UDocUIEnum.APS_OVERLAY), IVehiclePawnBehavior
{
    /// <summary>
    /// Null until BindCameraRig and again after ReleaseCameraRig. Other methods therefore test it
    /// with a pattern, which does not match null, before they use the camera.
    /// </summary>
    private VehicleCameraPlugin? _cameraPlugin;
    private VehicleWeaponInputComponent? _weaponInput;
    private FireAssistComponent? _fireAssist;
    private FireLockComponent? _fireLock;
    private bool _isXRay;

    public BattleVehiclePawn? VehiclePawn { get; set; }

    /// <summary>
    /// Null clears the pawn. A pawn of another type throws an InvalidCastException here, at the
    /// assignment.
    /// </summary>
    IPawn? IPawnBehavior.Pawn { set => VehiclePawn = (BattleVehiclePawn?)value; }
    protected override BaseInitSystem CameraRigOwner => Vehicle;
    /// <summary>
    /// Throws while no pawn is set, so neither this nor Parts may be used before the assignment or
    /// after OnRecycled.
    /// </summary>
    private VehicleInitSystem Vehicle => VehiclePawn!.vehicleSystem!;
    private VehicleComponents Parts => Vehicle.vehicleComponents;

    public override void OnActivate()
    {
        base.OnActivate();
        _weaponInput = Entity.Get<VehicleWeaponInputComponent>();
        WarmUpHitSound(Life);

        _fireAssist = AddChild<FireAssistComponent, FireAssistComponentConfig>(new() { vehicleInitSystem = Vehicle });
        _fireLock = AddChild<FireLockComponent, FireLockComponentConfig>(new() { baseInitSystem = Vehicle });
        if (GameDataManager.IsModuleMode)
        {
            VehicleModuleDisplayManager display = RecycleClassManager.Get<VehicleModuleDisplayManager>();
            display.Init(Vehicle);
            AddChild(display);
        }

        Greet();
        AcquireCameraRig(Life).Forget("The player's camera");
    }

    public override void AddListeners()
    {
        base.AddListeners();
        foreach (TankFire gun in Parts.tankfireList)
            RegisterTankFire(gun);
        Listen(Parts.tankfireList, FollowGuns);
        Listen(Parts.turretControllerList, FollowTurrets);
        RecordBattle();
        Listen(VehiclePawn!.OnDamaged, HandleOnDamaged);
        Listen(VehiclePawn.OnRicocheted, HandleOnRicocheted);
        Listen(VehiclePawn.OnNotBreakDowned, HandleNotBreakDowned);
        AddVoiceListeners();
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        // The listeners of the single guns are kept in their own dictionary, so they are stopped
        // one by one. Clearing it leaves no stopped listener behind for the next AddListeners.
        foreach (Listener listener in _gunListeners.Values)
            listener.StopAllListening();
        _gunListeners.Clear();
    }

    protected override void BindInput()
    {
        base.BindInput();
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        InputBinder.BindStarted(keys.LockTargetWithAssistance, _ => _fireAssist!.ToggleLockTarget());
        InputBinder.BindPerformed(keys.AutoChangeFireAngle, _ => AutoChangeFireAngle());
        InputBinder.BindPerformed(keys.NextZoom, _ => NextZoom());
        // The pattern also gives false while there is no camera, so the sight then counts as
        // switched off.
        InputBinder.BindSwitch(keys.ToggleFireCross, () => _cameraPlugin is { inZoomState: true }, ToggleSight);
        InputBinder.BindSwitch(keys.XRay, () => _isXRay, ToggleXRay);
        // The condition decides between the two actions: it holds only while an attached camera is
        // zoomed in, and is false without a camera.
        InputBinder.BindChoice(keys.GunElevationReset, keys.XRay, () => _cameraPlugin is { IsAttached: true, inZoomState: true });
        InputBinder.BindPerformed(keys.FollowBullet, _ => ToggleFollowBullet());
        InputBinder.BindValueChanged(CompatibleInputManager.Instance.isTurretLocked, (_, isLocked) => ToggleTurretLockState(isLocked));
        // Kept apart from the handler that moves the lock: BindCameraRig applies the lock by
        // calling ToggleTurretLockState directly, and the crew does not announce it then.
        InputBinder.BindValueChanged(CompatibleInputManager.Instance.isTurretLocked, static (_, isLocked) => SayState(CrewVoiceManager.CrewVoiceType.TurretState, isLocked));
        InputBinder.BindVtrEvent<ClientVehicleActionClickEvent>(HandleClientVehicleActionClickEvent);
        InputBinder.BindVtrEvent<ClientTacticActionClickEvent>(HandleClientTacticActionClickEvent);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();

        // In commander mode, the player continues to command from above: friends keep their orders, and only followers are released.
        if (GameModeManager.HasActiveGameMode && GameModeManager.Instance.GetGameMode() is IRtsMinimapSource)
            _beCommandedVehicles.RemoveAll(static friend => friend.Exists() && friend.TryGetCommanderTask(out CommanderTask? order) &&
                order.CommanderTaskType.Get() != ECommanderTaskType.Follow);
        // Must follow the filter above, which takes friends with other orders off the list. For
        // example, of one friend who follows and one with a different task, only the follower is
        // still listed here.
        ReleaseFollowers();
        ReleaseHitSound();
        // The provider is created in BindCameraRig, so it is null if the camera never arrived.
        // Cleanup that does not depend on the camera must stand above this return.
        if (_targetProvider is null)
            return;

        foreach (TurretController turret in Parts.turretControllerList)
            turret.RemoveTargetProvider(_targetProvider);
    }

    /// <summary>
    /// The gun is free in every view except the binocular, where the vehicle's current profile
    /// decides. Without a camera the first test succeeds, so the gun counts as controllable.
    /// </summary>
    public bool CanUserControlGun() => _cameraPlugin is not { IsInBinocular: true } || Vehicle.CurPlayerStateParam.binocularProfile.isGunControllable;
    public bool IsAutoSubstituteCrew() => CommonDataManager.Instance.GetMiscSetting().isAutoSubstituteCrew_v2.ToBool();

    /// <summary>Always false: the player's own wreck is removed.</summary>
    public bool IsKeepWreckage() => false;

    public void Tick()
    {
        // Without an attached camera the whole tick is skipped, including firing, smoke and the
        // fire extinguisher.
        if (_cameraPlugin is not { IsAttached: true } camera)
            return;

        _fireAssist!.OnUpdated();
        PlaceGunnersEye(camera);
        FollowArrival(camera.ActiveMode, _weaponInput!.MainFireHeld || _weaponInput.SubFireHeld);
        if (_weaponInput.MainFireHeld)
            TryMainFire();
        if (_weaponInput.SubFireHeld)
            TrySubsFire();
        // These two keys are polled for the current frame only. A press during a skipped tick is
        // lost, not carried out later.
        if (InputActionManager.Instance.gameControl.Ground.Smoke.WasPerformedThisFrame)
            VehiclePawn!.CreateSmoke();
        if (InputActionManager.Instance.gameControl.Ground.FireExtinguisher.WasPerformedThisFrame)
            VehiclePawn!.UseFireExtinguisher();
        _fireLock!.Tick();
        TrySeparateFireShortkey();
    }

    public void FixedTick() { }

    public void OnDeadActionCalled(EDeadActionType deadActionType)
    {
        Crew.PlayVoice(CrewVoiceManager.CrewVoiceType.VehicleDestroyed);
        if (_cameraPlugin is not { IsAttached: true } camera)
            return;

        // Leave the zoom before the mode changes, so that the death camera does not start zoomed
        // in. The voice above plays even if no camera is attached.
        if (camera.inZoomState)
            camera.ToggleZoomState();
        camera.SetCameraMode(EPlayerCameraMode.Death, restart: false);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        // From here on Vehicle and Parts throw, so nothing below may use them.
        VehiclePawn = null;
        _cameraPlugin = null;
        _weaponInput = null;
        _fireAssist = null;
        _fireLock = null;
        _isXRay = false;
        PlayerLastBulletUid = 0;
        ResetFiring();
        ResetFeedback();
        ResetVoices();
        _beCommandedVehicles.Clear();
    }

    protected override void BindCameraRig(GameCameraRig<VehicleCameraPlugin> rig)
    {
        VehicleCameraPlugin camera = _cameraPlugin = rig.Plugin!;
        InputBinder.Bind(() => camera.OnZoomStateChanged += RefreshXRay, () => camera.OnZoomStateChanged -= RefreshXRay);
        InputBinder.Bind(() => camera.OnUserToggleThermalVision += SayThermalState, () => camera.OnUserToggleThermalVision -= SayThermalState);
        // Subscribing requires the zoom part to exist. Unsubscribing tolerates null, because the
        // part may be gone by the time the binding is released.
        InputBinder.Bind(() => camera.Zoom!.OnUserToggleCameraZoomType += SayViewState, () => camera.Zoom?.OnUserToggleCameraZoomType -= SayViewState);
        // The event reports only changes, so the present zoom state is applied once by hand.
        RefreshXRay(new CameraState(camera.inZoomState, camera.cameraZoomType));
        if (VehiclePawn!.HasThermalVision(ECameraZoomType.Sight) || VehiclePawn.HasThermalVision(ECameraZoomType.Binocular))
            ThermalVisionUtil.Prepare();

        // The key may have been released while the player looked elsewhere. On a touch screen the lock is a toggle, and stays.
        if (!InputActionManager.IsTouchScreen())
            ToggleTurretLockState(CompatibleInputManager.Instance.isTurretLocked.Get());
        // Created once and then reused: when the camera returns, Follow resumes the provider that
        // ReleaseCameraRig put on hold.
        _targetProvider ??= new TurretTransformTargetProvider(camera.cameraTarget, priority: 0);
        _targetProvider.Follow();
        foreach (TurretController turret in Parts.turretControllerList)
            turret.AddTargetProvider(_targetProvider);
    }

    protected override void ReleaseCameraRig()
    {
        // The provider is only held and stays registered with the turrets; OnDeactivate removes
        // it. It is null if no camera was ever bound.
        _targetProvider?.Hold();
        _cameraPlugin = null;
    }

    protected override void ShowDisplays()
    {
        base.ShowDisplays();
        UIManager.Instance.ShowUI(UIEnum.TANK_UI);
        if (Vehicle.GetRadarSystem() is { } radar)
            UDocUIManager.Instance.ShowGameComponentUI<GroundAARadarOverlayCtrl>(UDocUIEnum.GROUND_AA_RADAR_OVERLAY, screen => screen.Setup(radar));

        // Launchers without a component or a profile are left out. If none remain, the overlay is
        // not shown at all.
        List<VehicleApsAttachment> launchers = Parts.GetAttachments<VehicleApsAttachment>().FindAll(static aps => aps is { Component: not null, apsProfile: not null });
        if (launchers.Count > 0)
            UDocUIManager.Instance.ShowGameComponentUI<ApsOverlayCtrl>(UDocUIEnum.APS_OVERLAY, screen => screen.Setup(Vehicle, launchers));
    }
}
