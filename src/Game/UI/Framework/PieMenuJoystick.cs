namespace Vantrel.Core;

/// <summary>Keeps a <see cref="PieMenu"/> open while a key is held, lets the mouse or the right stick point, and picks when the key is let go.</summary>
public sealed class PieMenuJoystick(PieMenu menu, InputAction inputAction)
{
    /// <summary>So far from the middle, in heights of the screen, the mouse points as far as a stick can.</summary>
    private const float MouseReach = 0.18f;

    private int _selectIndex = -1;

    /// <summary>Where the mouse was when the menu opened. Until it moves it points at nothing, so that a tap on the key is harmless.</summary>
    private Vector2 _mouseAtRest;

    private static InputDevices Devices => SceneHost.Current.Service<InputDevices>();

    /// <summary>Once a frame.</summary>
    public void Tick()
    {
        bool isPlaying = inputAction.IsEnabled && GameTime.Scale > 0;
        if (isPlaying && !menu.IsVisible && inputAction.WasPressedThisFrame)
            Open();
        if (!menu.IsVisible)
            return;

        if (isPlaying && inputAction.IsPressed)
        {
            Vector2 pointing = ReadPointing();
            menu.SelectItem(_selectIndex = menu.ConvertInputToIndex(pointing.X, pointing.Y));
            return;
        }

        // Whoever pauses the battle has not chosen yet.
        Close();
        if (isPlaying && _selectIndex >= 0)
            menu.PickItem(_selectIndex);
    }

    /// <summary>Picks nothing.</summary>
    public void Close()
    {
        menu.IsVisible = false;
        if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
    }

    private void Open()
    {
        _selectIndex = -1;
        _mouseAtRest = Devices.Mouse.Position;
        MouseLockManager.Instance.AddUnLock(this);
        menu.BeginSelectItem();
        menu.IsVisible = true;
    }

    private Vector2 ReadPointing()
    {
        if (Devices.CurrentGamepad is { RightStick: var stick } && stick.Length() > Gamepad.RestZone)
            return stick;
        if (Devices.Mouse.Position == _mouseAtRest)
            return Vector2.Zero;

        Int2 screen = SceneHost.Current.Service<DisplayService>().Display.PixelSize;
        return (Devices.Mouse.Position - new Vector2(screen.X, screen.Y) / 2) / (Math.Min(screen.X, screen.Y) * MouseReach);
    }
}
