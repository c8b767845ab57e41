using Vantrel.Core.Interface;

namespace Vantrel.Core.FPS;

/// <summary>Connects a soldier to the local player's input, camera and displays while the player controls him.</summary>
public sealed partial class ArmyPlayerBehavior()
    : BasePlayerBehavior<GameCameraRig<ArmyCameraPlugin>>(UIEnum.ARMY_UI, UDocUIEnum.ARMY_PANEL), IArmyPawnBehavior
{
    /// <summary>Unless the soldier walks backwards, the body turns towards the direction of movement, up to this angle from the view.</summary>
    private const float MAX_YAW_OFFSET = 90;

    /// <summary>Distance from the camera of the point that the weapon aims at.</summary>
    private const float AimDistance = 20;

    /// <summary>Factor on the speed of the view while the player wants to aim.</summary>
    private const float ZoomLookShare = 0.25f;

    /// <summary>In seconds.</summary>
    private const float WeaponSwitchInterval = 0.1f;

    /// <summary>A wheel or a two-finger scroll changes the weapon once, until it has rested for this many seconds.</summary>
    private const float WheelRest = 0.2f;

    private ArmyInputComponent _input = null!;
    private ArmyCameraPlugin? _cameraPlugin;
    private float _lastToggleWeaponTime, _wheelRestsAt;
    private bool _hasDrawn;
    private bool _isXRay;

    /// <summary>Raised when a weapon is drawn, even if both slots hold weapons of the same kind.</summary>
    public event Action? OnWeaponSelected;

    public BattleArmyPawn? ArmyPawn { get; set; }
    public ArmyWeapon CurrentWeapon => Parts.driver.CurrentWeapon;

    /// <summary>The player's view; null while the soldier does not have the shared camera.</summary>
    public ArmyThirdPersonCamera? View => _cameraPlugin?.Driver;

    public float? BodyTargetYaw
    {
        get
        {
            Vector2 walk = _input.WalkInput;
            bool leadsTheWay = walk.Y >= 0 && walk.LengthSquared() > ArmyMovementFSM.DeadZone;
            return View?.Yaw + (leadsTheWay ? Math.Clamp(MathF.Atan2(walk.X, walk.Y) * Turn.ToDegrees, -MAX_YAW_OFFSET, MAX_YAW_OFFSET) : 0);
        }
    }

    public Vector3? AimTarget => View?.PointAhead(AimDistance);

    IPawn? IPawnBehavior.Pawn { set => ArmyPawn = (BattleArmyPawn?)value; }

    protected override BaseInitSystem CameraRigOwner => ArmyPawn!.ArmySystem;

    private ArmyComponentContainer Parts => ArmyPawn!.Container;
    private bool IsZooming => Parts.playerData.IsAimIntentHeld;

    public override void OnActivate()
    {
        base.OnActivate();
        _input = Entity.Get<ArmyInputComponent>()!;
        if (GameDataManager.IsModuleMode)
        {
            ArmyModuleDisplayManager display = RecycleClassManager.Get<ArmyModuleDisplayManager>();
            display.Init(CameraRigOwner);
            AddChild(display);
        }

        Greet();
        AcquireCameraRig(Life).Forget("The player's camera");
    }

    public override void AddListeners()
    {
        base.AddListeners();
        RecordBattle();
        Array.ForEach(Parts.weapons, ListenTo);
        Listen(ArmyPawn!.OnDamaged, ShowAttacker);
    }

    protected override void BindInput()
    {
        base.BindInput();
        InputBinder.BindValueChanged(CompatibleInputManager.Instance.isWeaponAim, (_, isHeld) => SetZoom(isHeld));
        if (GameDataManager.IsModuleMode)
            InputBinder.BindSwitch(InputActionManager.Instance.gameControl.Army.XRay, () => _isXRay, () => _cameraPlugin?.ToggleXRay(_isXRay = !_isXRay));
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();

        // A bot may take over, so the input is cleared.
        SetZoom(false);
        Parts.playerData.MoveInput.Set(Vector2.Zero);
        Parts.movementFSM.SetWantsRun(false);
    }

    public void Tick()
    {
        Vector2 look = _input.ConsumeLookDelta();
        if (_cameraPlugin is not null && !InputActionManager.IsTouchScreen())
            look = ReadKeys();
        if (_input.ConsumeFire() && !MouseLockManager.Instance.IsPointing)
            CurrentWeapon.Fire(true);
        Look(look);

        Parts.playerData.MoveInput.Set(_input.WalkInput);
        Parts.movementFSM.SetWantsRun(_input.WantsRun);
        if (_input.ConsumeCrouchToggle() && Parts.playerData.CanControl)
            Parts.movementFSM.ToggleCrouch();
        if (_input.ConsumeJump() && Parts.playerData.CanControl)
            Parts.movementFSM.RequestJump();
        Parts.driver.Tick(GameTime.Delta, this);
    }

    public void FixedTick() => Parts.driver.FixedTick(GameTime.Step);

    public void RequestReload() => CurrentWeapon.ForceReload();

    public void RequestToggleZoom() => SetZoom(!IsZooming);

    public void SelectWeapon(int id)
    {
        if (GameTime.Now - _lastToggleWeaponTime < WeaponSwitchInterval)
            return;

        _lastToggleWeaponTime = GameTime.Now;
        Draw(id);
    }

    /// <summary>Starts the killcam.</summary>
    public void SetDeathReplayInfo(InternalModuleDamageInfo damageInfo) => _cameraPlugin?.SetReplayInfo(damageInfo);

    public void OnDeadActionCalled(EDeadActionType deadActionType) => _cameraPlugin?.ShowDeath();

    public override void OnRecycled()
    {
        base.OnRecycled();
        (ArmyPawn, OnWeaponSelected, _input, _cameraPlugin) = (null, null, null!, null);
        (_lastToggleWeaponTime, _wheelRestsAt, _hasDrawn, _isXRay) = (0, 0, false, false);
    }

    protected override void BindCameraRig(GameCameraRig<ArmyCameraPlugin> rig)
    {
        _cameraPlugin = rig.Plugin!;
        foreach (ArmyWeapon weapon in Parts.weapons)
            weapon.playerCamera = rig.OutputCamera;
        _cameraPlugin.ToggleXRay(_isXRay);

        // A player who only looked away continues with the same weapon, even in the middle of a reload.
        if (!_hasDrawn)
            Draw(Parts.driver.CurrentWeaponId);
        _hasDrawn = true;

        // Aim only if the button is held now. On a touch screen, the button is a toggle, and cannot be held.
        if (!InputActionManager.IsTouchScreen())
            SetZoom(CompatibleInputManager.Instance.isWeaponAim.Get());
    }

    protected override void ReleaseCameraRig()
    {
        _cameraPlugin = null;
        Array.ForEach(Parts.weapons, static weapon => weapon.playerCamera = null);
    }

    protected override void ShowDisplays()
    {
        base.ShowDisplays();
        UIManager.Instance.ShowGameComponentUI<ArmyUICtrl>(UIEnum.ARMY_UI, screen => screen.InitComponents(ArmyPawn!));
        UDocUIManager.Instance.ShowGameComponentUI<ArmyXmlCtrl>(UDocUIEnum.ARMY_PANEL, screen => screen.InitComponents(ArmyPawn!));
    }

    private void Draw(int id)
    {
        Parts.driver.SwitchWeapon(id);
        View?.SetAimComponent(CurrentWeapon.AimComponent);
        OnWeaponSelected?.Invoke();
    }

    /// <summary>Reads the player's input. Returns how far the view is to turn.</summary>
    private Vector2 ReadKeys()
    {
        GameControl.ArmyActions keys = InputActionManager.Instance.gameControl.Army;
        _input.ReadDesktopInput();
        if (keys.Reload.WasPerformedThisFrame)
            RequestReload();

        if (MouseLockManager.Instance.IsPointing)
            return Vector2.Zero;

        CompatibleInputManager hand = CompatibleInputManager.Instance;
        bool hasRested = GameTime.RealNow >= _wheelRestsAt;
        if (hasRested && hand.armyScroll != 0)
            SelectWeapon(Parts.driver.CurrentWeaponId + Math.Sign(hand.armyScroll));

        // Only the wheel has to rest, not a button.
        bool isWheel = SceneHost.Current.Service<InputDevices>().Mouse.Scroll != Vector2.Zero;
        if (isWheel && (hand.armyScroll != 0 || !hasRested))
            _wheelRestsAt = GameTime.RealNow + WheelRest;
        return hand.armyMouseDelta;
    }

    private void Look(Vector2 delta)
    {
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        Vector2 look = delta * (IsZooming ? ZoomLookShare * settings.ArmyZoomSensitivity : settings.ArmyNormalSensitivity);
        Parts.playerData.LookInput.Set(look);
        if (View is not { } view)
            return;

        view.Tick(look);
        Parts.playerData.CameraYaw.Set(view.Yaw);
        CameraRigOwner.eyeTransform.SetPositionAndRotation(view.ViewPosition, view.ViewRotation);
    }

    private void SetZoom(bool isOn)
    {
        if (isOn == IsZooming)
            return;

        Parts.playerData.IsAimIntentHeld = isOn;
        CurrentWeapon.Aim(isOn);
    }
}
