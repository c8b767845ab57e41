namespace Vantrel.Engine;

/// <summary>
/// Drives the input actions that are switched on, event by event, with what the interface left over.
/// </summary>
public sealed class InputActions : SceneService
{
    private readonly List<ControlListener> _listeners = [];

    /// <summary>Sticks and triggers that were pushed when the focus went. They count again after a rest.</summary>
    private readonly HashSet<(int Gamepad, int Axis)> _spentAxes = [];
    private InputAction[] _enabled = [];

    /// <summary>After the interface, which takes its share first.</summary>
    public override int Order => 1000;

    public InputDevices Devices { get; private set; } = null!;

    /// <summary>Counts the times that input was taken in, also while the game is held.</summary>
    internal int Frame { get; private set; } = 1;

    /// <summary>
    /// Waits until the player presses a control, and returns its path, or null if they gave up with <paramref name="cancelPath"/>.
    /// Neither the interface nor the game sees that press.
    /// </summary>
    /// <param name="excluded">Paths that do not count, as in "&lt;Mouse&gt;/*".</param>
    public Task<string?> ListenForControl(string cancelPath, IEnumerable<string> excluded, CancellationToken token = default)
    {
        var listener = new ControlListener(cancelPath, excluded, token);
        _listeners.Add(listener);
        return listener.Answer;
    }

    internal void Add(InputAction action) => _enabled = [.. _enabled, action];

    internal void Remove(InputAction action) => _enabled = [.. _enabled.Where(other => other != action)];

    protected internal override void OnStart()
    {
        Devices = Host.Service<InputDevices>();
        Devices.Arrived += ServeListeners;
        Devices.Changed += (_, _) => FindControlsAgain();
    }

    protected internal override void OnIntake()
    {
        Frame++;
        foreach (InputDevice device in Devices.All)
        {
            if (device.ForgetMovement(device.ActionValues))
                Update(device, Host.RealNow, isCancelled: false);
        }

        for (int i = 0; i < Devices.Events.Length; i++)
        {
            InputEvent e = Devices.Events[i];
            if (Devices.DeviceOf(e) is not { } device || !IsForGame(e, Devices.IsClaimed(i)) || !device.Apply(e, device.ActionValues))
                continue;

            Update(device, e.Time, e.IsCancelled);
        }
    }

    public override void Dispose()
    {
        foreach (InputAction action in _enabled)
            action.Disable();
    }

    /// <summary>What has been held since before the window got the focus does not count, nor does what the interface claimed. Letting go always does.</summary>
    private bool IsForGame(in InputEvent e, bool isClaimed)
    {
        switch (e.Kind)
        {
            case InputEventKind.KeyUp or InputEventKind.MouseUp or InputEventKind.TouchUp or InputEventKind.GamepadUp:
                return true;
            case InputEventKind.GamepadAxis when e.IsCancelled:
                _spentAxes.Add((e.Device, e.Code));
                return true;
            case InputEventKind.GamepadAxis when Math.Abs(e.Value) < Gamepad.RestZone:
                _spentAxes.Remove((e.Device, e.Code));
                return true;
            case InputEventKind.GamepadAxis when _spentAxes.Contains((e.Device, e.Code)):
                return false;
            default:
                return !isClaimed && !e.IsRepeat;
        }
    }

    private void Update(InputDevice device, double time, bool isCancelled)
    {
        // Handlers switch actions on and off. Those switched on join at the next event.
        foreach (InputAction action in _enabled)
        {
            if (action.IsEnabled && action.DependsOn(device.Kind))
                action.Update(time, isCancelled);
        }
    }

    private void FindControlsAgain()
    {
        foreach (InputAction action in _enabled)
            action.Rebind();
    }

    private void ServeListeners()
    {
        _listeners.RemoveAll(listener => listener.Answer.IsCompleted);
        for (int i = 0; i < Devices.Events.Length && _listeners.Count > 0; i++)
        {
            InputEvent e = Devices.Events[i];
            if (Devices.DeviceOf(e) is { } device && _listeners[0].Hears(e, device))
            {
                Devices.Claim(i);
                _listeners.RemoveAt(0);
            }
        }
    }
}
