/*
 * Translates the touch controls into steering, throttle and brake for the vehicle's
 * MultiInputWrapperManageComponent. OnActivate picks the layout from the vehicle and the kind of
 * steering from the settings, and AddListeners connects the controls of all layouts, as hidden
 * ones send nothing. Update watches the cruise step, which can also change by key. OnDeactivate
 * returns the controls to rest before it drops the wrapper.
 */
namespace Vantrel.Core;

/// <summary>
/// Driving controls on a touch screen: a stick, four buttons with cruise control, or wheel and pedals. With a keyboard, only the cruise
/// steps are shown.
/// </summary>
public sealed class TankUIMobileInputComponent : TankUIComponent, IUpdatable
{
    private MultiInputWrapperManageComponent? _inputMapping;
    /// <summary>
    /// Arrow for the direction of the stick. Null unless the touch stick is in use and the setting
    /// is on.
    /// </summary>
    private RotationIndicatorReference? _arrow;
    /// <summary>
    /// Cruise step last shown; null until the first Update, which is how that one is told apart
    /// from a real change.
    /// </summary>
    private int? _shownGear;

    public override void OnActivate()
    {
        base.OnActivate();
        _inputMapping = VehicleComponents.multiInputWrapper;
        MobileControllerType layout = vehicleInitSystem.vehicleTextData!.GetControlType();
        view.moveJoystick.IsVisible = layout == MobileControllerType.JoyStick;
        view.keyBoardBar.IsVisible = layout == MobileControllerType.Key;
        view.carControllerBar.IsVisible = layout == MobileControllerType.SteerWheel;
        view.handbrake.IsVisible = VehicleComponents.vehicleController is { hasBrake: true };

        MobileCarControllerType steering = CommonDataManager.Instance.GetControlSetting().MobileCarControlType;
        view.turn.IsVisible = steering == MobileCarControllerType.KeyTurn;
        // Relies on the order of the enum: the values below KeyTurn are kinds of steering wheel. A
        // value added above KeyTurn would show neither the wheel nor the turn buttons.
        view.steerWheel.IsVisible = steering < MobileCarControllerType.KeyTurn;
        view.steerWheel.SetTurnRadius(steering);

        if (IsMobile && view.moveJoystick.IsVisible && CommonDataManager.Instance.GetMiscSetting().isRotationIndicator.ToBool())
            AddArrow();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.moveJoystick.OnStartJoystickMovement += (_, stick) => OnJoystickMove(stick);
        view.moveJoystick.OnJoystickMovement += (_, stick) => OnJoystickMove(stick);
        // Letting go counts as a centred stick; without this the last direction would stay in
        // force.
        view.moveJoystick.OnEndJoystickMovement += _ => OnJoystickMove(Vector2.Zero);

        view.turn.OnPress += (_, value) => _inputMapping?.SetMobileSteerG(value);
        view.steerWheel.OnSteerWheelMoved += (_, value) => _inputMapping?.SetMobileSteerG(value);
        view.powerBrake.OnPress += (_, value) => _inputMapping?.SetMobileAccelG(value);
        view.handbrake.OnPressUI += (_, isPressed) => _inputMapping?.OnSpacePressChanged(isPressed);

        BindKeys(view.keyForward, view.keyBack, value => _inputMapping?.SetMobileAccelG(value));
        BindKeys(view.keyRight, view.keyLeft, value => _inputMapping?.SetMobileSteerG(value));
        OnClick(view.addRPM, () => _inputMapping?.AddRPM());
        OnClick(view.downRPM, () => _inputMapping?.DownRPM());
    }

    public void Update(float dt)
    {
        int gear = _inputMapping?.gearState ?? 0;
        if (gear == _shownGear)
            return;

        string step = LocalizationManager.Format("CruiseGear", gear);
        // The first Update fills the label without a note. If it starts at 0 and the player then
        // selects 1, the note shows step 1; back at 0 the note says "Deactivated", while the label
        // shows step 0.
        if (!IsMobile && _shownGear is not null)
            InformationUtil.SendNote(LocalizationManager.Get("Key_Ground_Gear"), InputActionManager.Instance.gameControl.Ground.Gear, gear == 0 ? LocalizationManager.Get("Deactivated") : step);
        view.gearState.Text = step;
        _shownGear = gear;
    }

    /// <summary>Resets the controls: the vehicle may stay on the map, and must not drive on with the last input.</summary>
    public override void OnDeactivate()
    {
        // Skipped if the wrapper no longer belongs to an entity, since there is then nothing to
        // stop.
        if (_inputMapping?.Entity is not null)
        {
            _inputMapping.HandleJoystick(Vector2.Zero);
            _inputMapping.OnSpacePressChanged(false);
        }

        // The arrow hangs on the vehicle and not on the HUD, so it has to be destroyed separately.
        if (_arrow.Exists())
            _arrow.Object.Destroy();
        (_arrow, _inputMapping, _shownGear) = (null, null, null);
        base.OnDeactivate();
    }

    /// <summary>Connects two opposing buttons. If both are held, only the one pressed last counts, until it is released.</summary>
    private static void BindKeys(PressUIController positive, PressUIController negative, Action<float> set)
    {
        // Forward held gives 1. Pressing back as well gives -1, and releasing back gives 1 again,
        // as forward is still down. Releasing forward first leaves -1. With both released the
        // value is 0.
        positive.OnPressUI += (_, isPressed) => set(isPressed ? 1 : negative.IsPressed ? -1 : 0);
        negative.OnPressUI += (_, isPressed) => set(isPressed ? -1 : positive.IsPressed ? 1 : 0);
    }

    private void AddArrow()
    {
        SceneObject holder = Scene.Create("Rotation indicator", vehicleInitSystem.GetRigidbody()!.Transform);
        // Attached to the transform of the vehicle's rigid body. BowDistance comes from the
        // hitbox, so it suits vehicles of different length.
        _arrow = holder.Add<RotationIndicatorReference>(arrow => arrow.BowDistance = vehicleInitSystem.hitboxBounds.Extents.Z);
    }

    private void OnJoystickMove(Vector2 stick)
    {
        if (_inputMapping is null)
            return;

        _inputMapping.HandleJoystick(stick);
        // Comes after HandleJoystick, so that the arrow shows the steering and throttle held by
        // the wrapper and not the raw stick.
        _arrow?.UpdateDirection(_inputMapping.mobileSteerG, _inputMapping.mobileAccelG);
    }
}
