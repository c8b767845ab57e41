namespace Vantrel.Engine;

/// <summary>
/// Updates the enabled input actions, event by event, with the input that the interface has left. Once a shortcut has begun,
/// bindings without a modifier ignore its keys until they are pressed again.
/// </summary>
public sealed class InputActions : SceneService
{
    /// <summary>Seconds after which a held modifier without another key counts as pressed for its own function.</summary>
    private const double ShortcutPatience = 0.25;

    private readonly List<ControlListener> _listeners = [];

    /// <summary>
    /// Events that bindings without a modifier get later: presses of modifiers that may still begin a shortcut, and the ends of
    /// short taps on them.
    /// </summary>
    private readonly List<(InputDevice Device, InputEvent Event, double Due)> _heldBack = [];

    /// <summary>Sticks and triggers deflected when the focus or the gamepad was lost. Ignored until they have been at rest.</summary>
    private readonly HashSet<(int Gamepad, int Axis)> _spentAxes = [];

    /// <summary>Actions with a shortcut come first, so that they see a press first.</summary>
    private InputAction[] _enabled = [];
    private bool _hasShortcutBegun;

    /// <summary>Runs after the interface, which uses input first.</summary>
    public override int Order => 1000;

    public InputDevices Devices { get; private set; } = null!;

    /// <summary>Counts the frames in which input was read, even while the game is paused.</summary>
    internal int Frame { get; private set; } = 1;

    /// <summary>
    /// Waits until the player presses a control, and returns its path, or null if the player pressed
    /// <paramref name="cancelPath"/>. That press is marked as handled.
    /// </summary>
    /// <param name="excluded">Paths of controls that are ignored, as in "&lt;Mouse&gt;/*".</param>
    public Task<string?> ListenForControl(string cancelPath, IEnumerable<string> excluded, CancellationToken token = default)
    {
        var listener = new ControlListener(cancelPath, excluded, token);
        _listeners.Add(listener);
        return listener.Answer;
    }

    internal void Add(InputAction action) => _enabled = action.HasShortcut ? [action, .. _enabled] : [.. _enabled, action];

    internal void Remove(InputAction action) => _enabled = [.. _enabled.Where(other => other != action)];

    /// <summary>Makes the shortcut's keys count as released for bindings without a modifier, until they are pressed again.</summary>
    internal void TakeForShortcut(ResolvedBinding shortcut)
    {
        foreach (InputControl control in shortcut.Controls)
            control.LetGo(control.Device.PlainValues);
        _heldBack.RemoveAll(static held => IsButtonDown(held.Event));
        _hasShortcutBegun = true;
    }

    protected internal override void OnStart()
    {
        Devices = Host.Service<InputDevices>();
        Devices.Arrived += ServeListeners;
        Devices.Changed += (_, _) => FindControlsAgain();
    }

    protected internal override void OnEvents()
    {
        Frame++;
        foreach (InputDevice device in Devices.All)
        {
            if (device.ResetDeltas(device.ActionValues) | device.ResetDeltas(device.PlainValues))
                Update(device, Host.RealNow, isCancelled: false);
        }

        for (int i = 0; i < _heldBack.Count; i++)
        {
            if (_heldBack[i].Due < Host.RealNow)
                TellPlainBindings(i--);
        }

        for (int i = 0; i < Devices.Events.Length; i++)
        {
            InputEvent e = Devices.Events[i];
            if (e.Kind == InputEventKind.LayoutChanged)
                FindControlsAgain();
            if (Devices.DeviceOf(e) is not { } device || !IsForGame(e, Devices.IsClaimed(i)) || !device.Apply(e, device.ActionValues))
                continue;

            if (MayBeginShortcut(e))
                _heldBack.Add((device, e, e.Time + ShortcutPatience));
            else if (!EndsTap(device, e))
                device.Apply(e, device.PlainValues);
            Update(device, e.Time, e.IsCancelled);
        }
    }

    public override void Dispose()
    {
        foreach (InputAction action in _enabled)
            action.Disable();
    }

    /// <summary>
    /// Ignores controls held since before the window got the focus, and input that the interface has used. Releases always count.
    /// </summary>
    private bool IsForGame(in InputEvent e, bool isClaimed)
    {
        switch (e.Kind)
        {
            case InputEventKind.KeyUp or InputEventKind.MouseUp or InputEventKind.TouchUp or InputEventKind.GamepadUp:
                return true;
            case InputEventKind.GamepadAxis when e.IsCancelled:
                _spentAxes.Add((e.Device, e.Code));
                return true;
            case InputEventKind.GamepadAxis when Math.Abs(e.Value) < Gamepad.DeadZone:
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
        // Handlers enable and disable actions. Newly enabled ones join at the next event.
        _hasShortcutBegun = false;
        foreach (InputAction action in _enabled)
        {
            if (action.IsEnabled && action.DependsOn(device.Kind))
                action.Update(time, isCancelled || _hasShortcutBegun);
        }
    }

    private bool MayBeginShortcut(in InputEvent e)
    {
        if (!IsButtonDown(e))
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

    /// <summary>Whether this event ends a press that was held back. Unless it was cancelled, the press is delivered now, with its original duration.</summary>
    private bool EndsTap(InputDevice device, InputEvent e)
    {
        if (e.Kind is not (InputEventKind.KeyUp or InputEventKind.GamepadUp))
            return false;

        int press = _heldBack.FindIndex(held => held.Device == device && held.Event.Code == e.Code && IsButtonDown(held.Event));
        if (press < 0)
            return false;

        if (e.IsCancelled)
        {
            _heldBack.RemoveAt(press);
            return true;
        }

        double length = e.Time - _heldBack[press].Event.Time;
        TellPlainBindings(press);
        _heldBack.Add((device, e, e.Time + length));
        return true;
    }

    private void TellPlainBindings(int heldBack)
    {
        (InputDevice device, InputEvent e, _) = _heldBack[heldBack];
        _heldBack.RemoveAt(heldBack);
        device.Apply(e, device.PlainValues);
        Update(device, e.Time, isCancelled: false);
    }

    private static bool IsButtonDown(in InputEvent e) => e.Kind is InputEventKind.KeyDown or InputEventKind.GamepadDown;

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
                Devices.MarkHandled(i);
                _listeners.RemoveAt(0);
            }
        }
    }
}
