using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using MouseButton = Vantrel.Engine.MouseButton;

namespace Vantrel.Core;

/// <summary>
/// Follows the one finger that holds an element, wherever it goes; the pointers of mouse and gamepad count as fingers. Every press
/// ends, also if the window loses the focus or the element is hidden under the finger.
/// </summary>
public sealed class PointerTracker
{
    private readonly Control _element;
    private IPointer? _pointer;
    private UiTimer? _watch;

    public PointerTracker(Control element)
    {
        _element = element;
        element.Classes.Add(UiInput.BlockCameraInputClass);
        element.PointerPressed += HandlePressed;
        element.PointerMoved += HandleMoved;
        element.PointerReleased += (_, e) => End(e.Pointer, isCancelled: false);
        element.PointerCaptureLost += (_, e) => End(e.Pointer, isCancelled: true);
        element.DetachedFromVisualTree += (_, _) => Cancel();
    }

    public event Action? Pressed;

    /// <summary>With the way since the last time.</summary>
    public event Action<Point>? Moved;

    /// <summary>In every frame in between.</summary>
    public event Action? Held;

    /// <summary>With true if it was not the player who let go.</summary>
    public event Action<bool>? Released;

    /// <summary>The element has this style class while it is held.</summary>
    public string PressedClass { get; init; } = "g-pressed";

    public bool IsDown => _pointer is not null;

    /// <summary>Where the finger is or was last, from the element's upper left corner.</summary>
    public Point Position { get; private set; }

    /// <summary>The same from the element's middle, to the right and upwards.</summary>
    public Vector2 Offset => new((float)(Position.X - _element.Bounds.Width / 2), (float)(_element.Bounds.Height / 2 - Position.Y));

    public void Cancel() => End(_pointer, isCancelled: true);

    private void HandlePressed(object? sender, PointerPressedEventArgs e)
    {
        if (IsDown || e.Handled || !e.GetCurrentPoint(_element).Properties.IsLeftButtonPressed)
            return;

        e.Pointer.Capture(_element);
        e.Handled = true;
        _pointer = e.Pointer;
        Position = e.GetPosition(_element);
        _element.Classes.Set(PressedClass, true);
        _watch = _element.Every(0, Watch);
        Pressed?.Invoke();
    }

    private void HandleMoved(object? sender, PointerEventArgs e)
    {
        if (e.Pointer != _pointer)
            return;

        Point before = Position;
        Position = e.GetPosition(_element);
        Moved?.Invoke(Position - before);
    }

    private void Watch()
    {
        InputDevices devices = SceneHost.Current.Service<InputDevices>();
        if (_element.IsEffectivelyVisible && (devices.Touch.IsTouched || devices.Mouse.IsDown(MouseButton.Left) || VirtualCursorComponent.Shown is { IsPressed: true }))
            Held?.Invoke();
        else
            Cancel();
    }

    private void End(IPointer? finger, bool isCancelled)
    {
        if (finger is null || finger != _pointer)
            return;

        _pointer = null;
        _watch!.Pause();
        _element.Classes.Set(PressedClass, false);
        Released?.Invoke(isCancelled);
    }
}
