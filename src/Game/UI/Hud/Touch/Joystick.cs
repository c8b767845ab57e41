using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Virtual joystick. Its knob, the child element "handle", follows the finger and glides back when released.</summary>
public sealed class Joystick : TouchControl
{
    /// <summary>Rate of the exponential decay that returns the knob, per second.</summary>
    private const float autoReturnSpeed = 12;

    private readonly TranslateTransform _knobTranslation = new();
    private Vector2 _knob;
    private UiTimer? _return;

    public event Action<Joystick, Vector2>? OnStartJoystickMovement;
    public event Action<Joystick, Vector2>? OnJoystickMovement;
    public event Action<Joystick>? OnEndJoystickMovement;

    /// <summary>Maximum distance of the knob from the centre.</summary>
    public float radius { get; set; } = 40;

    /// <summary>Position of the knob, from -1 to 1 on each axis. Right and up are positive, and the length is at most 1.</summary>
    public Vector2 Coordinates => _knob / radius;

    /// <summary>Whether the last movement ended without the player's release, such as by a loss of focus.</summary>
    public bool WasCancelled { get; private set; }

    protected override void OnFingerDown()
    {
        _return?.Pause();
        UDocUIUtil.FindElement<Control>(this, "handle")?.RenderTransform = _knobTranslation;
        FollowFinger();
        OnStartJoystickMovement?.Invoke(this, Coordinates);
    }

    protected override void OnFingerMoved(Point delta)
    {
        FollowFinger();
        OnJoystickMovement?.Invoke(this, Coordinates);
    }

    protected override void OnFingerUp(bool isCancelled)
    {
        WasCancelled = isCancelled;
        _return = this.Every(0, GlideBack);
        OnEndJoystickMovement?.Invoke(this);
    }

    private void FollowFinger() => MoveKnob(Finger.Offset * (radius / MathF.Max(radius, Finger.Offset.Length())));

    private void GlideBack()
    {
        MoveKnob(_knob.Length() < 1 ? Vector2.Zero : _knob * MathF.Exp(-autoReturnSpeed * GameTime.RealDelta));
        if (_knob == Vector2.Zero)
            _return!.Pause();
    }

    private void MoveKnob(Vector2 position)
    {
        _knob = position;
        (_knobTranslation.X, _knobTranslation.Y) = (position.X, -position.Y);
    }
}
