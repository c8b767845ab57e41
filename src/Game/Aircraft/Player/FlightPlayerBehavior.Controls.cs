namespace Vantrel.Core;

// Stick, rudder and throttle, by mouse, keys, gamepad, touch or tilt.
public sealed partial class FlightPlayerBehavior
{
    public const float MaxThrottle = 120;

    /// <summary>Units by which the mouse or a touch drag moves to turn the aim by one degree, at a sensitivity of 1.</summary>
    private const float MousePerDegree = 40, DragPerDegree = 20;

    /// <summary>Dead zone of the tilt in g, and the stick input for each g of a larger tilt.</summary>
    private const float TiltDeadZone = 0.1f, TiltGain = 2;

    private static ControlSetting Settings => CommonDataManager.Instance.GetControlSetting();

    private float AimSensitivity => (Aircraft.flightTextData!.causalData.isFighter, Parts.flightCamera!.isZoom.Get()) switch
    {
        (true, false) => Settings.FighterNormalSensitivity,
        (true, true) => Settings.FighterZoomSensitivity,
        (false, false) => Settings.HelicopterNormalSensitivity,
        (false, true) => Settings.HelicopterZoomSensitivity
    };

    public void Tick()
    {
        if (_autopilot is null)
            return;

        CompatibleInputManager pointer = CompatibleInputManager.Instance;
        GameControl.AviationActions keys = InputActionManager.Instance.gameControl.Aviation;
        FollowArrival(_cameraPlugin!.CameraMode, pointer.isMainGunPressed.Get() || keys.BombFire.IsPressed || keys.RocketFire.IsPressed);
        if (InputActionManager.IsTouchScreen())
            return;

        // While the player uses the mouse pointer, no trigger may stay held.
        if (MouseLockManager.Instance.IsPointing)
        {
            LetGoOfTriggers();
            Simulation.isBrake = false;
            return;
        }

        _controlInput!.ReadDesktopInput();
        Simulation.isBrake = _controlInput.IsGearBrake;
        SetFirePressed(pointer.isMainGunPressed.Get(), keys.BombFire.WasPerformedThisFrame, keys.RocketFire.WasPerformedThisFrame);
        SetThrottle(Simulation.throttle + pointer.flightScroll);
        TurnAim(pointer.flightMouseDelta / MousePerDegree);
    }

    public void FixedTick()
    {
        _standIn?.Pilot.Fly();
        if (_autopilot is null)
            return;

        FlightControlInputComponent hands = _controlInput!;
        (float yaw, Vector2 stick) = (hands.Yaw, new Vector2(hands.Roll, hands.Pitch));
        if (InputActionManager.IsTouchScreen())
        {
            SetThrottle(hands.MobileThrottle);
            Simulation.isBrake = Simulation.throttle == 0;
            (yaw, stick) = (hands.MobileYawInput, TouchStick(hands));
        }

        _autopilot.isHovering = Simulation.isHovered.Get();
        _autopilot.FlyTowards(IsFollowMissileViewActive ? _autopilot.LevelFlightPos : _autopilot.MouseAimPos);
        if (yaw != 0)
            Simulation.yaw = yaw;
        if (stick.X != 0)
            Simulation.roll = stick.X;
        if (stick.Y == 0)
            return;

        Simulation.pitch = stick.Y;

        // Players who climb or dive by hand in an aeroplane want to hold the new height.
        if (Simulation.textData.causalData.isFighter)
            Simulation.HeldHeight = Simulation.GetAltitude();
    }

    /// <param name="delta">From the bars of the touch controls: X is the drag downwards, Y the one to the right.</param>
    public void OnMobileCameraDragged(Vector2 delta) => TurnAim(new Vector2(delta.Y, delta.X) / DragPerDegree);

    private void LetGoOfTriggers()
    {
        SetFirePressed(mainFired: false, bombFired: false, rocketFired: false);
        _controlInput!.ResetIntent();
    }

    private static Vector2 TouchStick(FlightControlInputComponent hands)
    {
        Vector2 stick = hands.MobileJoystickInput;
        if (Settings.GravityAssist_v2.ToBool())
            stick = new Vector2(Tilted(stick.X, hands.MobileAccelerometer.X), Tilted(stick.Y, hands.MobileAccelerometer.Y));
        return Settings.PitchReverse.ToBool() ? stick with { Y = -stick.Y } : stick;

        static float Tilted(float input, float tilt) => MathF.Abs(tilt) > TiltDeadZone ? Math.Clamp(input + TiltGain * tilt, -1, 1) : input;
    }

    private void SetThrottle(float percent) => Simulation.throttle = _controlInput!.MobileThrottle = Math.Clamp(percent, 0, MaxThrottle);

    private void TurnAim(Vector2 degrees)
    {
        if (_autopilot is not null && !IsFollowMissileViewActive)
            _autopilot.InputAutopilot(degrees.X * AimSensitivity, degrees.Y * AimSensitivity);
    }
}
