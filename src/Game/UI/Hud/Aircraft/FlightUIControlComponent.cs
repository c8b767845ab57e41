using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>Buttons of an aircraft: thermal view and target lock on every device; stick, rudder, throttle and switches on touch screens.</summary>
public sealed class FlightUIControlComponent : FlightUIComponent, IUpdatable
{
    private const float NoteMs = 1000;

    private FlightControlInputComponent? _input;

    /// <summary>Rotates the measured gravity, so that the device counts as lying flat when the player holds it as at the calibration.</summary>
    private Quaternion _calibration = Quaternion.Identity;

    private static Vector3 Acceleration => SceneHost.Current.Service<InputDevices>().Accelerometer.Value;

    public override void OnActivate()
    {
        GameControl.AviationActions keys = InputActionManager.Instance.gameControl.Aviation;
        view.mobileBar.IsVisible = IsMobile;
        view.thermalVision.IsVisible = GameDataManager.isRPN && FlightSystem.flightTextData!.hasThermalVision;
        KeyHint.Show(view.thermalVisionShortKey, keys.ThermalVision, "FlightThermal");
        KeyHint.Show(view.fireLockShortKey, keys.FireTarget, "RadarTargetLabel");
        OnClick(view.thermalVision, static pilot => pilot.ToggleThermalVision());
        OnClick(view.fireLock, static pilot => pilot.ToggleFireLock());
        if (IsMobile && FlightSystem.TryGetGameComponent(out _input))
        {
            SetupMobileInitialState();
            AddMobileListeners(_input);
        }
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<ShowGameNoteEvent>(static note => GameDialog.ShowToast(note.content, NoteMs));
        FlightSimulation flight = FlightComponents.flightSimulation!;
        GameControl.AviationActions keys = InputActionManager.Instance.gameControl.Aviation;
        BindSwitch(flight.isHovered, view.hover, "Key_Aviation_Hover", keys.Hover);
        BindSwitch(flight.isEngineRunning, view.ignition, "FlightIgnition", keys.Ignition);
        BindSwitch(flight.isGearDown, view.gear, "Key_Aviation_GearWheel", keys.GearWheel);
        BindSwitch(flight.flapType, view.flap, "FlightFlap", keys.Flap);
    }

    public void Update(float dt)
    {
        if (_input is null)
            return;

        _input.MobileAccelerometer = Vector3.Transform(Acceleration, _calibration);
        if (!view.throttle.IsHeld)
            view.throttle.SetQuietly(_input.MobileThrottle);
    }

    /// <summary>Makes the device's current attitude neutral.</summary>
    public void CalibrateAcceleration() => _calibration = Turn.FromTo(Acceleration, -Vector3.UnitZ);

    /// <summary>
    /// Shows the state of one of the aircraft's switches. On a touch screen, its button lights up; with keys, a message tells of a
    /// change.
    /// </summary>
    private void BindSwitch<T>(PropValue<T> lever, Button button, string textKey, InputAction key) where T : struct
    {
        BindValue(lever, state => ((TextBlock)button.Content!).Foreground = IsOn(state) ? HudColors.Good : HudColors.Plain);
        if (!IsMobile)
            Listen(lever, (_, state) => Tell(IsOn(state)));

        void Tell(bool isOn)
        {
            // Send no message for a destroyed helicopter: it stops hovering, and the message would look like the cause of its fall.
            if (!FlightPawn.isDestroyed)
                InformationUtil.SendNote(LocalizationManager.Get(textKey), key, LocalizationManager.Get(isOn ? "Activated" : "Deactivated"));
        }

        static bool IsOn(T state) => !state.Equals(default(T));
    }

    private void SetupMobileInitialState()
    {
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        view.turretLockActive.IsVisible = Pilot is { IsAimLocked: true };
        view.hover.IsVisible = !FlightSystem.flightTextData!.causalData.isFighter;
        view.flap.IsVisible = FlightComponents.referenceManager!.dynamicReferenceManager!.WingCenterControls.Length > 0;
        view.calibrate.IsVisible = settings.GravityAssist_v2.ToBool();
        view.joystick.IsVisible = settings.CasualJoystick_v2.ToBool();
        CalibrateAcceleration();
    }

    private void AddMobileListeners(FlightControlInputComponent input)
    {
        foreach (MobileCameraBar bar in view.mobileBar.GetLogicalDescendants().OfType<MobileCameraBar>())
            bar.OnFlightCameraDragged += delta => Pilot?.OnMobileCameraDragged(delta);
        view.joystick.OnStartJoystickMovement += (_, stick) => input.MobileJoystickInput = stick;
        view.joystick.OnJoystickMovement += (_, stick) => input.MobileJoystickInput = stick;
        view.joystick.OnEndJoystickMovement += _ => input.MobileJoystickInput = Vector2.Zero;

        // If both buttons are held, the one pressed last applies. When it is released, the other one applies again.
        view.turnLeft.OnPressUI += (_, isPressed) => input.MobileYawInput = isPressed ? -1 : view.turnRight.IsPressed ? 1 : 0;
        view.turnRight.OnPressUI += (_, isPressed) => input.MobileYawInput = isPressed ? 1 : view.turnLeft.IsPressed ? -1 : 0;
        view.throttle.Changed += percent => input.MobileThrottle = percent;
        view.calibrate.Click += (_, _) => CalibrateAcceleration();
        OnClick(view.hover, static pilot => pilot.ToggleHover());
        OnClick(view.zoom, static pilot => pilot.ToggleZoom());
        OnClick(view.ignition, static pilot => pilot.ToggleEngine());
        OnClick(view.flap, static pilot => pilot.ToggleFlap());
        OnClick(view.gear, static pilot => pilot.ToggleGear());
        OnClick(view.turretLock, pilot =>
        {
            pilot.ToggleLockAim();
            view.turretLockActive.IsVisible = pilot.IsAimLocked;
        });
    }
}
