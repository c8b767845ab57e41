namespace Vantrel.Engine;

/// <summary>
/// Drives the input actions that are switched on, event by event, with what the interface left over. One press does one thing: a
/// key that follows its modifier belongs to that short cut alone, and the modifier too until it is let go.
/// </summary>
public sealed class InputActions : SceneService
{
    /// <summary>A modifier that no other key has followed for so long, in seconds, was pressed for what it does by itself.</summary>
    private const double ShortcutPatience = 0.25;

    private readonly List<ControlListener> _listeners = [];

    /// <summary>Modifiers of short cuts that may still be coming. Bindings without a modifier do not know of them yet.</summary>
    private readonly List<(InputDevice Device, InputEvent Press)> _undecided = [];

    /// <summary>Sticks and triggers that were pushed when the focus went. They count again after a rest.</summary>
    private readonly HashSet<(int Gamepad, int Axis)> _spentAxes = [];

    /// <summary>Those with a short cut are the first to hear of a press.</summary>
    private InputAction[] _enabled = [];
    private bool _hasShortcutBegun;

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

    internal void Add(InputAction action) => _enabled = action.HasShortcut ? [action, .. _enabled] : [.. _enabled, action];

    internal void Remove(InputAction action) => _enabled = [.. _enabled.Where(other => other != action)];

    /// <summary>From now on all other bindings take its keys for let go, until they are pressed again.</summary>
    internal void TakeForShortcut(BindingReader shortcut)
    {
        foreach (InputControl control in shortcut.Controls)
            control.LetGo(control.Device.PlainValues);
        _undecided.Clear();
        _hasShortcutBegun = true;
    }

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
            if (device.ForgetMovement(device.ActionValues) | device.ForgetMovement(device.PlainValues))
                Update(device, Host.RealNow, isCancelled: false);
        }

        while (_undecided is [var (_, press), ..] && press.Time < Host.RealNow - ShortcutPatience)
            TellPlainBindings(0);

        for (int i = 0; i < Devices.Events.Length; i++)
        {
            InputEvent e = Devices.Events[i];
            if (e.Kind == InputEventKind.LayoutChanged)
                FindControlsAgain();
            if (Devices.DeviceOf(e) is not { } device || !IsForGame(e, Devices.IsClaimed(i)) || !device.Apply(e, device.ActionValues))
                continue;

            if (MayBeginShortcut(e))
            {
                _undecided.Add((device, e));
            }
            else
            {
                // A tap on a modifier is over before anybody knew of it.
                int tapped = _undecided.FindIndex(other => other.Device == device && other.Press.Code == e.Code);
                if (tapped >= 0 && !e.IsCancelled)
                    TellPlainBindings(tapped);
                else if (tapped >= 0)
                    _undecided.RemoveAt(tapped);
                device.Apply(e, device.PlainValues);
            }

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
        _hasShortcutBegun = false;
        foreach (InputAction action in _enabled)
        {
            if (action.IsEnabled && action.DependsOn(device.Kind))
                action.Update(time, isCancelled || _hasShortcutBegun);
        }
    }

    private bool MayBeginShortcut(in InputEvent e)
    {
        if (e.Kind is not (InputEventKind.KeyDown or InputEventKind.GamepadDown))
            return false;

        foreach (InputAction action in _enabled)
        {
            if (!action.HasShortcut)
                return false;
            if (action.IsHeard && action.IsModifier(e))
                return true;
        }

        return false;
    }

    /// <summary>The modifier at this place was pressed for itself.</summary>
    private void TellPlainBindings(int undecided)
    {
        (InputDevice device, InputEvent press) = _undecided[undecided];
        _undecided.RemoveAt(undecided);
        device.Apply(press, device.PlainValues);
        Update(device, press.Time, isCancelled: false);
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
