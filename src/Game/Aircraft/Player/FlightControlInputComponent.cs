namespace Vantrel.Core;

public struct FlightControlInputComponentConfig
{
    public FlightInitSystem? flightInitSystem;
}

/// <summary>The player's control input for an aircraft, by keys, gamepad or touch.</summary>
public sealed class FlightControlInputComponent : GameComponent<FlightControlInputComponentConfig>, IPawnInputBinding
{
    /// <summary>Above this speed, the wheels count as rolling.</summary>
    private const float RollingKnots = 1;

    public bool IsGearBrake { get; private set; }

    /// <summary>Input by keys and gamepad, from -1 to 1.</summary>
    public float Yaw { get; private set; }
    public float Pitch { get; private set; }
    public float Roll { get; private set; }

    // For the touch controls.
    public Vector2 MobileJoystickInput { get; set; }
    public float MobileYawInput { get; set; }

    /// <summary>In percent.</summary>
    public float MobileThrottle { get; set; }

    /// <summary>Direction of gravity, in g; (0, 0, -1) while the device is held as it was calibrated.</summary>
    public Vector3 MobileAccelerometer { get; set; }

    private static GameControl.AviationActions Keys => InputActionManager.Instance.gameControl.Aviation;

    /// <summary>
    /// Runs the action for a key, except while touch controls are on. The
    /// player may switch them in flight, so this is checked at each press.
    /// </summary>
    internal static Action ByKey(Action action) => () =>
    {
        if (!InputActionManager.IsTouchScreen())
            action();
    };

    internal static void BindKey(PlayerInputBinder binder, InputAction key, Action action) => binder.BindPerformed(key, _ => ByKey(action)());

    public void BindPlayerInput(PlayerInputBinder binder)
    {
        FlightSimulation simulation = Config.flightInitSystem!.flightComponents.flightSimulation!;
        binder.Bind(ResetIntent, ResetIntent);
        binder.BindPerformed(Keys.Ignition, press => ByKey(() =>
        {
            // On a gamepad, this button lies under the stick that steers: a firm push in a tight turn must not stop the engine.
            if (press.Control?.Device is not Gamepad || !simulation.isEngineRunning.Get() || simulation.IsAnyColliderOnGround())
                simulation.ToggleEngine();
        })());
        BindKey(binder, Keys.Flap, simulation.ToggleFlap);
        BindKey(binder, Keys.GearWheel, simulation.ToggleGear);
        binder.BindStarted(Keys.GearWheelBrake, _ => IsGearBrake = true);
        binder.BindCanceled(Keys.GearWheelBrake, _ => IsGearBrake = false);
        binder.BindChoice(Keys.GearWheelBrake, Keys.Flap, () => simulation.GetAirspeedKnots() > RollingKnots && simulation.IsAnyColliderOnGround());
    }

    /// <summary>Reads the keys and the gamepad. Call once a frame.</summary>
    public void ReadDesktopInput() => (Yaw, Pitch, Roll) = (Keys.Yaw.Value, Keys.Pitch.Value, Keys.Roll.Value);

    /// <summary>Resets everything but the throttle.</summary>
    public void ResetIntent()
    {
        IsGearBrake = false;
        Yaw = Pitch = Roll = MobileYawInput = 0;
        MobileJoystickInput = Vector2.Zero;
        MobileAccelerometer = Vector3.Zero;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        ResetIntent();
        MobileThrottle = 0;
    }
}
