using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>
/// The local player's behaviour on an aircraft. The player aims, the camera follows, and the autopilot flies towards the aim. Controls
/// that the player uses by hand override the autopilot.
/// </summary>
public sealed partial class FlightPlayerBehavior()
    : BasePlayerBehavior<GameCameraRig<FlightCameraPlugin>>(UIEnum.FLIGHT_UI, UDocUIEnum.FLIGHT_EFFECT_OVERLAY, UDocUIEnum.FLIGHT_RADAR_OVERLAY), IFlightPawnBehavior
{
    private readonly List<FlightEngineSndxSoundModule> _soundModules = [];
    private FlightControlInputComponent? _controlInput;
    private FireLockComponent? _fireLock;
    private bool _isXRay;

    // Null while the player does not look out of the aircraft. Meanwhile, the player does not steer it.
    private FlightCameraPlugin? _cameraPlugin;
    private FlightAutopilot? _autopilot;

    /// <summary>While the player looks at something else: the pilot that stands in, and the player's last aim.</summary>
    private (StandInPilot Pilot, Vector3 Aim)? _standIn;

    public BattleFlightPawn? FlightPawn { get; set; }

    /// <summary>The point at which the player aims.</summary>
    public Vector3 MouseAimPos => _autopilot?.MouseAimPos ?? Vector3.Zero;
    public bool IsAimLocked => _autopilot is { isMouseAimFrozen: true };

    IPawn? IPawnBehavior.Pawn { set => FlightPawn = (BattleFlightPawn?)value; }
    protected override BaseInitSystem CameraRigOwner => Aircraft;
    private FlightInitSystem Aircraft => FlightPawn!.flightSystem!;
    private FlightComponents Parts => Aircraft.flightComponents;
    private FlightSimulation Simulation => Parts.flightSimulation!;

    public override void OnActivate()
    {
        base.OnActivate();
        _controlInput = Entity.Get<FlightControlInputComponent>();

        _fireLock = AddChild<FireLockComponent, FireLockComponentConfig>(new() { baseInitSystem = Aircraft });
        VehicleModuleDisplayManager display = RecycleClassManager.Get<VehicleModuleDisplayManager>();
        display.Init(Aircraft);
        AddChild(display);

        Crew.Initialize(Aircraft.flightTextData!.nationType, null, isForce: false);
        if (IsNewUnit)
            Crew.PlayVoice(CrewVoiceManager.CrewVoiceType.StartBattle, CrewVoiceParameters.AirBattle);
        AcquireCameraRig(Life).Forget("The pilot's camera");
    }

    public override void AddListeners()
    {
        base.AddListeners();
        RecordBattle();
        TakeOverRadar();
        Parts.fireSystems.ForEach(ListenToWeapon);
        Listen(FlightPawn!.OnDamaged, ShowAttacker);
        if (Aircraft.flightTextData!.hasThermalVision)
            ThermalVisionUtil.Prepare();
    }

    protected override void BindInput()
    {
        base.BindInput();
        GameControl keys = InputActionManager.Instance.gameControl;
        BindKey(keys.Aviation.Hover, ToggleHover);
        BindSwitch(keys.Aviation.Zoom, () => Parts.flightCamera?.isZoom.Get() == true, ToggleZoom);
        BindKey(keys.Aviation.ThermalVision, ToggleThermalVision);
        BindKey(keys.Aviation.FireTarget, ToggleFireLock);
        BindSwitch(keys.Aviation.XRay, () => _isXRay, ToggleXRay);
        InputBinder.BindStarted(keys.Aviation.LockDirection, _ => _autopilot?.LockAim());
        InputBinder.BindCanceled(keys.Aviation.LockDirection, _ => _autopilot?.UnlockAim());
        InputBinder.BindPerformed(keys.Ground.FollowBullet, _ => ToggleFollowMissile());

        void BindKey(InputAction key, Action action) => FlightControlInputComponent.BindKey(InputBinder, key, action);
        void BindSwitch(InputAction key, Func<bool> isOn, Action toggle) => InputBinder.BindSwitch(key, isOn, FlightControlInputComponent.ByKey(toggle));
    }

    public override void Suspend()
    {
        _autopilot!.UnlockAim();
        _standIn = (new StandInPilot(Simulation), _autopilot.mouseAimTransform!.Forward);
        base.Suspend();
    }

    public override void Resume()
    {
        // The player also returns when the aircraft is destroyed. Then there are no controls to restore.
        if (Aircraft.IsAlive)
            _standIn!.Value.Pilot.Leave();
        base.Resume();
        _standIn = null;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        FlightPawn = null;
        _controlInput = null;
        _fireLock = null;
        _standIn = null;
        _soundModules.Clear();
        _isXRay = false;
        _lastFollowableBulletUid = 0;
        _levellingSeconds = null;
    }

    public void ToggleEngine() => Simulation.ToggleEngine();
    public void ToggleGear() => Simulation.ToggleGear();
    public void ToggleFlap() => Simulation.ToggleFlap();

    /// <summary>
    /// Toggles height hold. When it is on, a flying helicopter gets full throttle, since it sinks with too little thrust: players need
    /// not know that to stop a descent.
    /// </summary>
    public void ToggleHover()
    {
        Simulation.ToggleHover();
        if (Simulation.isHovered.Get() && !Simulation.textData.causalData.isFighter && !Simulation.IsAnyColliderOnGround())
            SetThrottle(100);
    }

    public void ToggleZoom() => Parts.flightCamera?.ToggleZoom();

    public void ToggleThermalVision()
    {
        if (Aircraft.flightTextData!.hasThermalVision)
            Parts.flightCamera?.ToggleThermalVision();
    }

    public void ToggleLockAim()
    {
        if (IsAimLocked)
            _autopilot!.UnlockAim();
        else
            _autopilot?.LockAim();
    }

    public void OnCollisionEnter(Collision collision) { }

    public void OnDeadActionCalled(EDeadActionType deadActionType)
    {
        Crew.PlayVoice(CrewVoiceManager.CrewVoiceType.VehicleDestroyed);
        Parts.flightCamera?.ResetZoom();

        // The death camera starts from the current view. Leave the view of a missile first, which may be far from the aircraft.
        if (IsFollowMissileViewActive)
        {
            _cameraPlugin!.SetCameraMode(EPlayerCameraMode.FlightFollow);
            _cameraPlugin.EvaluateNow();
        }

        _cameraPlugin?.SetCameraMode(EPlayerCameraMode.Death);
    }

    /// <summary>Passes the shot that destroyed the aircraft to the killcam.</summary>
    public void SetDeathReplayInfo(InternalModuleDamageInfo damageInfo) => _cameraPlugin?.SetDeathReplayInfo(damageInfo);

    protected override void BindCameraRig(GameCameraRig<FlightCameraPlugin> rig)
    {
        _cameraPlugin = rig.Plugin!;
        FlightAutopilot autopilot = _autopilot = new FlightAutopilot(Simulation) { noseUpAngle = Aircraft.flightTextData!.causalData.noseUpAngle };
        autopilot.Initialize(Parts.mainCamera!.Transform);
        _cameraPlugin.ControlDirectionProvider = () => autopilot.mouseAimTransform!.Forward;
        Parts.flightCamera!.isZoom.OnValueChanged += OnZoomChanged;
        OnZoomChanged(false, Parts.flightCamera.isZoom.Get());
        _cameraPlugin.ToggleXRay(_isXRay);
        if (_standIn is var (_, aim))
            autopilot.mouseAimTransform!.Rotation = Turn.Look(aim);

        // Open a closed throttle in mid-air: no player expects it, unless he has closed it himself.
        SetThrottle(Simulation.throttle == 0 && !Simulation.isGearDown.Get() && _standIn is null ? 100 : Simulation.throttle);
    }

    protected override void ReleaseCameraRig()
    {
        Parts.flightCamera?.isZoom.OnValueChanged -= OnZoomChanged;
        (Parts.flightCamera, Parts.mainCamera) = (null, null);
        OnZoomChanged(true, false);
        _cameraPlugin?.ControlDirectionProvider = null;
        (_cameraPlugin, _autopilot) = (null, null);
    }

    protected override void ShowDisplays()
    {
        base.ShowDisplays();
        UIManager.Instance.ShowUI(UIEnum.FLIGHT_UI);
        FlightEffectOverlayCtrl.flightSimulation = Simulation;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.FLIGHT_EFFECT_OVERLAY);
        if (Parts.radarSystem is { } radar)
            UDocUIManager.Instance.ShowGameComponentUI<FlightRadarOverlayCtrl>(UDocUIEnum.FLIGHT_RADAR_OVERLAY, screen => screen.Setup(radar));
    }

    /// <summary>Releases the triggers, since a touch button that is removed reports no release.</summary>
    protected override void RemoveDisplays()
    {
        LetGoOfTriggers();
        FlightEffectOverlayCtrl.flightSimulation = null;
        base.RemoveDisplays();
    }

    private void ToggleXRay() => _cameraPlugin?.ToggleXRay(_isXRay = !_isXRay);

    /// <summary>Plays the engine as it sounds in the cockpit while the view is zoomed.</summary>
    private void OnZoomChanged(bool wasZoomed, bool isZoomed)
    {
        Entity.GetAll(_soundModules);
        foreach (FlightEngineSndxSoundModule sound in _soundModules)
            sound.SetInteriorMode(isZoomed);
    }
}
