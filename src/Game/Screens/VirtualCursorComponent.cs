using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Shows a cursor for the gamepad while the gamepad is in use and the mouse is not locked.</summary>
public sealed class VirtualCursorComponent : SceneComponent
{
    /// <summary>Speed of the cursor in pixels a second on a screen of the reference width, and that width in pixels.</summary>
    private const int DefaultSpeed = 1200, ReferenceWidth = 1920;
    private const double Size = 32;

    private readonly TranslateTransform _translation = new();
    private Control _cursor = null!;
    private InputDevices _devices = null!;
    private IDisplay _display = null!;
    private UiHost _ui = null!;

    /// <summary>The gamepad's pointer; null while it is hidden.</summary>
    public static VirtualMouse? Shown { get; private set; }

    public VirtualMouse Mouse { get; private set; } = null!;
    public bool IsShown => _cursor.IsVisible;

    /// <summary>True if the cursor is visible and this control moves it.</summary>
    public static bool IsMovedBy(InputControl control) => Shown is not null && VirtualMouse.IsMovedBy(control);

    protected override void OnCreated()
    {
        _devices = SceneHost.Current.Service<InputDevices>();
        _display = SceneHost.Current.Service<DisplayService>().Display;
        _ui = SceneHost.Current.Service<UiService>().Ui;
        Mouse = new VirtualMouse(_devices, _ui.Input) { Position = new Vector2(_display.PixelSize.X, _display.PixelSize.Y) / 2 };
        _cursor = new Icon
        {
            Data = (Geometry)Application.Current!.FindResource("IconCursor")!,
            Edge = true,
            Width = Size,
            Height = Size,
            RenderTransform = _translation,
            IsVisible = false
        };
        _ui.PointerLayer.Children.Add(_cursor);
        _devices.Arrived += Move;
    }

    protected override void OnRemoved()
    {
        _devices.Arrived -= Move;
        Shown = null;
        _display.HideSystemCursor = false;
        _ui.PointerLayer.Children.Remove(_cursor);
    }

    /// <summary>
    /// Shows or hides the cursor. Called in each frame, even in a pause: the pause menu needs the cursor. While
    /// the mouse is locked in battle, the cursor is hidden, as the button that clicks has another function then.
    /// </summary>
    private void Check()
    {
        // Keep the cursor while the player changes the input device with it, or there would be
        // no way back. A hidden cursor reappears when the gamepad's Start button is pressed.
        bool isWanted = InputActionManager.IsValid && (InputActionManager.Instance.IsGamePadConnected()
            || _devices.CurrentGamepad is { } gamepad && (IsShown && !_devices.Touch.IsTouched || gamepad.IsDown(GamepadButton.Start)));
        bool isShown = isWanted && _devices.IsGamepadInHand && !(MouseLockManager.IsValid && MouseLockManager.Instance.GetIsLock());
        if (isShown == IsShown)
            return;

        _cursor.IsVisible = _display.HideSystemCursor = isShown;
        Shown = isShown ? Mouse : null;
        if (!isShown)
            Mouse.LetGo();
    }

    private void Move()
    {
        Check();
        if (!IsShown)
            return;

        Mouse.Speed = _display.PixelSize.X * DefaultSpeed / ReferenceWidth;
        Mouse.Step(GameTime.RealDelta, _display.PixelSize);
        (_translation.X, _translation.Y) = _ui.ToPanel(Mouse.Position);
    }
}
