/*
 * Turns a finger's circling around the wheel's centre into steering. Each move adds the change of
 * the finger's angle to the angle in _turn, which is at once the control's state and the rotation
 * drawn on its child. Drags, the glide back and cancellation all go through TurnTo, so listeners
 * hear of each step.
 */
using Avalonia;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Steering wheel for a finger. Returns to its centre when released.</summary>
public sealed class SteerWheelUIController : TouchControl
{
    /// <summary>In degrees a second.</summary>
    private const float ReturnSpeed = 2000;

    /// <summary>Radius of the hub, where a finger has no direction.</summary>
    private const float steeringWheelCenterDeadZoneRadius = 5;

    private readonly RotateTransform _turn = new();
    private float steeringWheelMaximumsteerAngle = 270;
    private float _fingerAngle;
    private UiTimer? _return;

    /// <summary>Raised with the steering from -1 to 1, positive to the right.</summary>
    public event Action<SteerWheelUIController, float>? OnSteerWheelMoved;

    public float input => MathF.Round(steeringWheelAngle / steeringWheelMaximumsteerAngle, 2);

    /// <summary>In degrees, clockwise.</summary>
    private float steeringWheelAngle => (float)_turn.Angle;

    /// <summary>
    /// X comes first in Atan2 so that 0 is straight up and angles grow clockwise: a finger to the
    /// right of the centre gives 90.
    /// </summary>
    private float FingerAngle => MathF.Atan2(Finger.Offset.X, Finger.Offset.Y) * Turn.ToDegrees;

    public void SetTurnRadius(MobileCarControllerType type) => steeringWheelMaximumsteerAngle = type switch
    {
        MobileCarControllerType.SteerWheelTurn270 => 270,
        MobileCarControllerType.SteerWheelTurn90 => 90,
        _ => steeringWheelMaximumsteerAngle
    };

    protected override void OnFingerDown()
    {
        _return?.Pause();
        Child?.RenderTransform = _turn;
        // Only later changes count, so touching the rim does not turn the wheel by itself.
        _fingerAngle = FingerAngle;
    }

    protected override void OnFingerMoved(Point delta)
    {
        if (Finger.Offset.Length() > steeringWheelCenterDeadZoneRadius)
            TurnTo(Math.Clamp(steeringWheelAngle + Turn.Delta(_fingerAngle, FingerAngle), -steeringWheelMaximumsteerAngle, steeringWheelMaximumsteerAngle));
        // Stored even inside the hub or at the limit, so the wheel does not jump when the finger
        // leaves the hub, and turns back as soon as the finger reverses.
        _fingerAngle = FingerAngle;
    }

    protected override void OnFingerUp(bool isCancelled)
    {
        if (isCancelled)
            TurnTo(0);
        else
            _return = this.Every(0, SpringBack);
    }

    private void SpringBack()
    {
        // Max stops the wheel at exactly 0, which the test below needs to end the timer. At 0.01 s
        // a frame the step is 20 degrees, so 30 becomes 10, then 0.
        TurnTo(MathF.CopySign(MathF.Max(MathF.Abs(steeringWheelAngle) - ReturnSpeed * GameTime.RealDelta, 0), steeringWheelAngle));
        if (steeringWheelAngle == 0)
            _return!.Pause();
    }

    private void TurnTo(float degrees)
    {
        _turn.Angle = degrees;
        OnSteerWheelMoved?.Invoke(this, input);
    }
}
