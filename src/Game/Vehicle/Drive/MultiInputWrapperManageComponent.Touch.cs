namespace Vantrel.Core;

// State of the touch controls. It is kept here, so that a thumb on the stick still counts when the vehicle begins to swim.
public sealed partial class MultiInputWrapperManageComponent
{
    private const float StickDeadZone = 0.5f;

    /// <summary>In degrees from the horizontal: below the first the stick only steers, above the second it only sets the throttle.</summary>
    private const float TurnSector = 20, StraightSector = 70;

    private const float MinSteering = 0.2f;

    public float mobileSteerG { get; private set; }
    public float mobileAccelG { get; private set; }

    public void SetMobileSteerG(float value) => mobileSteerG = value;

    /// <summary>Sets the throttle. Any value but 0 ends the cruise control.</summary>
    public void SetMobileAccelG(float value)
    {
        mobileAccelG = value;
        if (value != 0)
            inputWrapper?.EndCruise();
    }

    /// <summary>Converts the stick to full throttle or none, since a thumb is not precise. Steering is gentle near the top.</summary>
    /// <param name="stick">To the right and upwards, at most 1 long.</param>
    public void HandleJoystick(Vector2 stick)
    {
        float angle = MathF.Atan2(MathF.Abs(stick.Y), MathF.Abs(stick.X)) * Turn.ToDegrees;
        float throttle = stick.Y >= 0 ? 1 : -1;
        (mobileSteerG, float accel) = angle switch
        {
            _ when MathF.Abs(stick.X) < StickDeadZone && MathF.Abs(stick.Y) < StickDeadZone => (0, 0),
            < TurnSector => (stick.X, 0),
            < StraightSector => (MathF.CopySign(float.Lerp(MinSteering, 1, (StraightSector - angle) / (StraightSector - TurnSector)), stick.X), throttle),
            _ => (0, throttle)
        };
        SetMobileAccelG(accel);
    }

    public void AddRPM() => inputWrapper?.AddRPM();

    public void DownRPM() => inputWrapper?.DownRPM();

    public void OnSpacePressChanged(bool isPressed) => vehicleController?.OnSpacePressChanged(isPressed);
}
