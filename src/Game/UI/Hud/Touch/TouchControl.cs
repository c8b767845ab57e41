using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Base of controls for one finger. Styled like a <see cref="Border"/>, by its classes.</summary>
public abstract class TouchControl : Border
{
    static TouchControl() => BackgroundProperty.OverrideDefaultValue<TouchControl>(Brushes.Transparent);

    protected TouchControl()
    {
        Finger = new PointerTracker(this);
        Finger.Pressed += OnFingerDown;
        Finger.Moved += OnFingerMoved;
        Finger.Held += OnFingerHeld;
        Finger.Released += OnFingerUp;
    }

    public bool IsPressed => Finger.IsDown;

    protected PointerTracker Finger { get; }
    protected override Type StyleKeyOverride => typeof(Border);

    /// <summary>Number of pixels for one unit of the screen's layout.</summary>
    protected float PixelsPerUnit => UiHost.Of(this)?.Scale ?? 1;

    protected virtual void OnFingerDown() { }

    protected virtual void OnFingerMoved(Point delta) { }

    protected virtual void OnFingerHeld() { }

    protected virtual void OnFingerUp(bool isCancelled) { }
}

/// <summary>A button that can be held.</summary>
public sealed class PressUIController : TouchControl
{
    private bool _hasPendingPress;

    public event Action<PressUIController, bool>? OnPressUI;

    /// <summary>Raised when the player releases the button, not when the press is cancelled.</summary>
    public event Action? OnLifted;

    /// <summary>For polling once a frame: true if the button is held, or was tapped since the last call.</summary>
    public bool ReadPress()
    {
        bool isPressed = IsPressed || _hasPendingPress;
        _hasPendingPress = false;
        return isPressed;
    }

    protected override void OnFingerDown()
    {
        _hasPendingPress = true;
        OnPressUI?.Invoke(this, true);
    }

    protected override void OnFingerUp(bool isCancelled)
    {
        OnPressUI?.Invoke(this, false);
        if (!isCancelled)
            OnLifted?.Invoke();
    }
}

/// <summary>Button that changes a value while it is held, and faster after some seconds. Reports the rate in every frame.</summary>
public sealed class UserSightBar : TouchControl
{
    private const float Acceleration = 0.25f, MaxRate = 15;

    private float pressTime;

    public event Action<float>? OnValueChanged;

    protected override void OnFingerDown() => pressTime = 0;

    protected override void OnFingerHeld()
    {
        pressTime += GameTime.Delta;
        OnValueChanged?.Invoke(Math.Clamp(pressTime * Acceleration, 1, MaxRate));
    }
}

/// <summary>A strip along which a finger raises or lowers a gun.</summary>
public sealed class SPGSlider : TouchControl
{
    /// <summary>Raised with the movement in pixels, positive upwards.</summary>
    public event Action<float>? ElevationChanged;

    protected override void OnFingerMoved(Point delta) => ElevationChanged?.Invoke((float)-delta.Y * PixelsPerUnit);
}

/// <summary>A trigger that fires at its own rate while it is held.</summary>
public sealed class MobileFlightWeapon : TouchControl
{
    private float lastTriggerTime = float.NegativeInfinity;

    public bool isWheelBrake { get; set; }

    /// <summary>In seconds.</summary>
    public float triggerInterval { get; set; }

    public bool IsTriggered() => IsPressed;

    /// <summary>True if it is time to fire. The caller must then fire, as the interval starts again.</summary>
    public bool IsFireReady()
    {
        if (!IsPressed || GameTime.Now - lastTriggerTime < triggerInterval)
            return false;

        lastTriggerTime = GameTime.Now;
        return true;
    }
}

/// <summary>Notices two taps in quick succession.</summary>
public sealed class DoubleClickHandler : TouchControl
{
    private const float DoubleTapInterval = 0.3f;

    private float lastPointerDownTime = float.NegativeInfinity;

    public event Action? OnDoubleClicked;

    protected override void OnFingerDown()
    {
        if (GameTime.RealNow - lastPointerDownTime <= DoubleTapInterval)
            OnDoubleClicked?.Invoke();
        lastPointerDownTime = GameTime.RealNow;
    }
}

/// <summary>Button for areas where fingers also drag: a finger that has moved too far does not click.</summary>
public sealed class RangeClickHandler : TouchControl
{
    /// <summary>In pixels.</summary>
    private const float Range = 15;

    private Vector2 pointerDownPos;

    public event Action? Click;

    protected override void OnFingerDown() => pointerDownPos = Finger.Offset;

    protected override void OnFingerUp(bool isCancelled)
    {
        if (!isCancelled && new Rect(Bounds.Size).Contains(Finger.Position) && Vector2.Distance(pointerDownPos, Finger.Offset) * PixelsPerUnit < Range)
            Click?.Invoke();
    }
}

/// <summary>Area that reports the events of one finger to its owner.</summary>
public sealed class CommonTouchBar : TouchControl
{
    /// <summary>Limits of a click, in seconds and pixels.</summary>
    private const float MaxClickSeconds = 0.2f, MaxClickDistance = 2;

    private Vector2 _pressedPosition;
    private float _pressedTime;

    public Action? onPointerDown { get; set; }
    public Action? onPointerUp { get; set; }
    public Action? onClicked { get; set; }

    /// <summary>Called with the finger's movement in pixels. Right and up are positive.</summary>
    public Action<Vector2>? onDrag { get; set; }

    protected override void OnFingerDown()
    {
        (_pressedPosition, _pressedTime) = (Finger.Offset, GameTime.RealNow);
        onPointerDown?.Invoke();
    }

    protected override void OnFingerMoved(Point delta) => onDrag?.Invoke(new Vector2((float)delta.X, (float)-delta.Y) * PixelsPerUnit);

    protected override void OnFingerUp(bool isCancelled)
    {
        onPointerUp?.Invoke();
        if (!isCancelled && GameTime.RealNow - _pressedTime < MaxClickSeconds && Vector2.Distance(_pressedPosition, Finger.Offset) * PixelsPerUnit < MaxClickDistance)
            onClicked?.Invoke();
    }
}
