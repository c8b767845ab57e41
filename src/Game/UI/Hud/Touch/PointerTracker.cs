using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using MouseButton = Vantrel.Engine.MouseButton;

namespace Vantrel.Core;

/// <summary>
/// Tracks the one pointer that holds an element, wherever it moves: a finger, the mouse or a gamepad's pointer. Every press ends with
/// <see cref="Released"/>, even if the window loses focus or the element is hidden.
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

    /// <summary>Raised with the movement since the last event.</summary>
    public event Action<Point>? Moved;

    /// <summary>Raised in every frame while the element is held.</summary>
    public event Action? Held;

    /// <summary>Raised with true if the press was cancelled, not released by the player.</summary>
    public event Action<bool>? Released;

    /// <summary>The element has this style class while it is held.</summary>
    public string PressedClass { get; init; } = "g-pressed";

    public bool IsDown => _pointer is not null;

    /// <summary>Current or last position, from the element's upper left corner.</summary>
    public Point Position { get; private set; }

    /// <summary>Current or last position, from the element's centre, with right and up positive.</summary>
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
