namespace Vantrel.Core;

// Stick, rudder and throttle, by mouse, keys, gamepad, touch or tilt.
public sealed partial class FlightPlayerBehavior
{
    public const float MaxThrottle = 120;

    /// <summary>Units by which the mouse or a touch drag moves to turn the aim by one degree, at a sensitivity of 1.</summary>
    private const float MousePerDegree = 40, DragPerDegree = 20;

    /// <summary>Dead zone of the tilt in g, and the stick input for each g of a larger tilt.</summary>
    private const float TiltDeadZone = 0.1f, TiltGain = 2;

    /// <summary>
    /// An aeroplane takes this long to level off after the pilot has released the stick. At first, the nose goes on turning, so that the
    /// flight path may be level for a moment only. In a tight turn, a weak aeroplane sinks and never levels off.
    /// </summary>
    private const float MinLevellingSeconds = 1, MaxLevellingSeconds = 10;

    /// <summary>A flight path that is less steep counts as level.</summary>
    private const float LevelSlope = 0.035f;

    /// <summary>Time since the pilot released the stick. Null once the aeroplane has levelled off.</summary>
    private float? _levellingSeconds;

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
        if (stick.Y != 0)
        {
            Simulation.pitch = stick.Y;
            _levellingSeconds = 0;
        }

        FollowHeight();
    }

    /// <param name="delta">From the bars of the touch controls: X is the drag downwards, Y the one to the right.</param>
    public void OnMobileCameraDragged(Vector2 delta) => TurnAim(new Vector2(delta.Y, delta.X) / DragPerDegree);

    /// <summary>
    /// Players who climb or dive by hand in an aeroplane want to hold the new height. It is the one at which the aeroplane levels off:
    /// it cannot stop climbing at the moment when the stick is released.
    /// </summary>
    private void FollowHeight()
    {
        if (!Simulation.isHovered.Get() || !Simulation.textData.causalData.isFighter)
            _levellingSeconds = null;
        if (_levellingSeconds is not { } seconds)
            return;

        Simulation.HeldHeight = Simulation.GetAltitude();
        Vector3 velocity = Simulation.planeRig.Velocity;
        bool isLevel = MathF.Abs(velocity.Y) < LevelSlope * VectorMath.Horizontal(velocity).Length();
        _levellingSeconds = seconds > (isLevel ? MinLevellingSeconds : MaxLevellingSeconds) ? null : seconds + Physics.FixedStep;
    }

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
