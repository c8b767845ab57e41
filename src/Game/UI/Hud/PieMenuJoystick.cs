namespace Vantrel.Core;

/// <summary>
/// Keeps a <see cref="PieMenu"/> open while a key or a stick on the screen is held, lets that stick, the mouse or the gamepad
/// point, and picks when it is let go.
/// </summary>
public sealed class PieMenuJoystick
{
    /// <summary>So far from the middle, in heights of the screen, the mouse points as far as a stick can.</summary>
    private const float MouseRadiusFraction = 0.18f;

    private readonly PieMenu menu;
    private readonly InputAction inputAction;
    private readonly Joystick _stick;
    private int _selectIndex = -1;
    private bool _isKeyHeld;

    /// <summary>Where the mouse was when the menu opened. Until it moves it points at nothing, so that a tap on the key is harmless.</summary>
    private Vector2 _mouseAtRest;

    public PieMenuJoystick(PieMenu menu, InputAction inputAction, Joystick stick)
    {
        (this.menu, this.inputAction, _stick) = (menu, inputAction, stick);
        stick.OnStartJoystickMovement += (_, _) => Open();
        stick.OnJoystickMovement += (_, pointing) => Select(pointing);
        stick.OnEndJoystickMovement += _ => EndPicking(picks: !stick.WasCancelled);
    }

    private static InputDevices Devices => SceneHost.Current.Service<InputDevices>();

    /// <summary>Once a frame.</summary>
    public void Tick()
    {
        bool isPlaying = inputAction.IsEnabled && GameTime.Scale > 0;
        if (isPlaying && !_isKeyHeld && inputAction.WasPressedThisFrame)
        {
            _isKeyHeld = true;
            _mouseAtRest = Devices.Mouse.Position;
            MouseLockManager.Instance.AddUnLock(this);
            Open();
        }

        if (!_isKeyHeld)
            return;

        if (isPlaying && inputAction.IsPressed)
        {
            if (!_stick.IsPressed)
                Select(ReadPointing());
            return;
        }

        // Whoever pauses the battle has not chosen yet, nor has whoever meant a short cut with this key.
        ReleaseKey();
        EndPicking(picks: isPlaying && inputAction.WasReleasedThisFrame);
    }

    /// <summary>Picks nothing.</summary>
    public void Close()
    {
        ReleaseKey();
        menu.IsVisible = false;
    }

    private void Open()
    {
        if (menu.IsVisible)
            return;

        menu.BeginSelectItem();
        Select(Vector2.Zero);
        menu.IsVisible = true;
    }

    private void Select(Vector2 pointing) => menu.SelectItem(_selectIndex = menu.ConvertInputToIndex(pointing.X, pointing.Y));

    private void EndPicking(bool picks)
    {
        if (!menu.IsVisible || _isKeyHeld || _stick.IsPressed)
            return;

        menu.IsVisible = false;
        if (picks && _selectIndex >= 0)
            menu.PickItem(_selectIndex);
    }

    private void ReleaseKey()
    {
        _isKeyHeld = false;
        if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
    }

    private Vector2 ReadPointing()
    {
        if (InputActionManager.Instance.IsGamePadConnected() && Devices.CurrentGamepad is { RightStick: var stick } && stick.Length() > Gamepad.DeadZone)
            return stick;
        if (Devices.Mouse.Position == _mouseAtRest)
            return Vector2.Zero;

        Int2 screen = SceneHost.Current.Service<DisplayService>().Display.PixelSize;
        return (Devices.Mouse.Position - new Vector2(screen.X, screen.Y) / 2) / (Math.Min(screen.X, screen.Y) * MouseRadiusFraction);
    }
}
