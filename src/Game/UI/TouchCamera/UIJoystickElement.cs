using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Virtual joystick made of a round element and its knob. Has no dead zone; the knob returns at once.</summary>
public sealed class UIJoystickElement : IDisposable
{
    /// <summary>Maximum movement of the knob, as a fraction of the element's width.</summary>
    private const float TravelRatio = 0.45f;

    private readonly Control _background;
    private readonly TranslateTransform _knobTranslation = new();
    private readonly PointerTracker _tracker;

    public UIJoystickElement(Control background, Control handle)
    {
        _background = background;
        handle.IsHitTestVisible = false;
        handle.RenderTransform = _knobTranslation;
        _tracker = new PointerTracker(background);
        _tracker.Pressed += FollowFinger;
        _tracker.Moved += _ => FollowFinger();
        _tracker.Released += _ =>
        {
            MoveKnob(Vector2.Zero);
            onReleased?.Invoke();
        };
    }

    public event Action<Vector2>? onMoved;
    public event Action? onReleased;

    /// <summary>Position of the knob, as a fraction of its maximum movement. Right and up are positive.</summary>
    public Vector2 Direction { get; private set; }

    private float Radius => (float)_background.Bounds.Width * TravelRatio;

    public void Dispose()
    {
        onMoved = null;
        onReleased = null;
        _tracker.Cancel();
    }

    private void FollowFinger()
    {
        MoveKnob(_tracker.Offset / MathF.Max(Radius, _tracker.Offset.Length()));
        onMoved?.Invoke(Direction);
    }

    private void MoveKnob(Vector2 direction)
    {
        Direction = direction;
        (_knobTranslation.X, _knobTranslation.Y) = (direction.X * Radius, -direction.Y * Radius);
    }
}
