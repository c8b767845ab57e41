namespace Vantrel.Core;

/// <summary>
/// Opens a <see cref="PieMenu"/> while a key or a virtual joystick is held. The joystick, mouse or gamepad selects an item, and releasing
/// the key or joystick picks it.
/// </summary>
public sealed class PieMenuJoystick
{
    /// <summary>Distance of the mouse from the screen's centre for full deflection, as a fraction of the screen's shorter side.</summary>
    private const float MouseRadiusFraction = 0.18f;

    private readonly PieMenu menu;
    private readonly InputAction inputAction;
    private readonly Joystick _stick;
    private int _selectIndex = -1;
    private bool _isKeyHeld;

    /// <summary>
    /// Position of the mouse when the menu opened. Until the mouse moves, it selects nothing, so that a tap on the key has no effect.
    /// </summary>
    private Vector2 _mouseAtRest;

    public PieMenuJoystick(PieMenu menu, InputAction inputAction, Joystick stick)
    {
        (this.menu, this.inputAction, _stick) = (menu, inputAction, stick);
        stick.OnStartJoystickMovement += (_, _) => Open();
        stick.OnJoystickMovement += (_, pointing) => Select(pointing);
        stick.OnEndJoystickMovement += _ => EndPicking(picks: !stick.WasCancelled);
    }

    private static InputDevices Devices => SceneHost.Current.Service<InputDevices>();

    /// <summary>Call this once a frame.</summary>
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

        // Picks only on a real release of the key, not when the battle is paused or the key turns out to be part of a shortcut.
        ReleaseKey();
        EndPicking(picks: isPlaying && inputAction.WasReleasedThisFrame);
    }

    /// <summary>Closes the menu without picking an item.</summary>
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
