using System.Runtime.InteropServices;

namespace Vantrel.Engine;

public enum DeviceChange { Added, Removed }

/// <summary>
/// Keyboard, mouse, touchscreen and gamepads, with the events of this frame. The events are read at its start, and
/// <see cref="Arrived"/> is raised. Then the interface claims those that it has used, and the game's actions get the rest. The
/// devices themselves report all events, claimed or not.
/// </summary>
public sealed class InputDevices : SceneService
{
    /// <summary>
    /// Distance in pixels or mouse steps that the mouse must move to count while a gamepad is held: a knock against the table moves
    /// it less.
    /// </summary>
    private const float RealWay = 50;

    private readonly List<InputEvent> _incoming = [];
    private readonly List<InputEvent> _queued = [];
    private readonly List<InputEvent> _events = [];
    private readonly List<InputEvent> _releases = [];
    private readonly List<bool> _isClaimed = [];
    private readonly List<Gamepad> _gamepads = [];
    private readonly List<Gamepad> _pulledOut = [];
    private readonly List<InputDevice> _all = [];
    private readonly Gamepad _anyGamepad = new(-1, null);
    private IDisplay _display = null!;

    /// <summary>Distance that the mouse has moved while a gamepad was held still.</summary>
    private Vector2 _mouseWay;

    public InputDevices() => _all.AddRange([Keyboard, Mouse, Touch]);

    /// <summary>Raised when a device was connected or disconnected.</summary>
    public event Action<InputDevice, DeviceChange>? Changed;

    /// <summary>Raised each frame when the new events have been read, before they are processed.</summary>
    public event Action? Arrived;

    public override int Order => -1000;

    public Keyboard Keyboard { get; } = new() { IsConnected = true };
    public Mouse Mouse { get; } = new() { IsConnected = true };
    public Touchscreen Touch { get; } = new();
    public Accelerometer Accelerometer { get; } = new();
    public IReadOnlyList<Gamepad> Gamepads => _gamepads;

    /// <summary>The gamepad whose button was pressed last, or another one that is connected; null without any.</summary>
    public Gamepad? CurrentGamepad { get; private set; }

    /// <summary>Whether a gamepad is the active device, as it is until mouse or keyboard are used.</summary>
    public bool IsGamepadInHand { get; private set; } = true;

    /// <summary>Events of this frame, in order.</summary>
    public ReadOnlySpan<InputEvent> Events => CollectionsMarshal.AsSpan(_events);

    /// <summary>All devices; keyboard, mouse and touchscreen also while they are not connected.</summary>
    internal List<InputDevice> All => _all;

    /// <summary>
    /// Hides a press or a movement from the game's actions. The actions still get releases, or a key would stay held.
    /// </summary>
    public void MarkHandled(int index) => _isClaimed[index] = true;

    public bool IsClaimed(int index) => _isClaimed[index];

    /// <summary>Adds an event as if a device had reported it, for tests and tools.</summary>
    public void Queue(in InputEvent e) => _queued.Add(e.Time == 0 ? e with { Time = Host.RealNow } : e);

    /// <summary>The first connected control that matches a path, as in "&lt;Gamepad&gt;/leftStick/up" or "*/{Back}".</summary>
    public InputControl? Find(string path)
    {
        ControlPath wanted = ControlPath.Parse(path);
        return _all.Where(device => device.IsConnected).SelectMany(wanted.FindAll).FirstOrDefault();
    }

    /// <summary>
    /// Short label for the player: "W", "LMB", "LT". Works for devices that are not connected, too. Empty if no device has such a
    /// control.
    /// </summary>
    public string LabelOf(string path)
    {
        ControlPath wanted = ControlPath.Parse(path);
        InputControl? control = _all.Append(_anyGamepad).OrderByDescending(device => device.IsConnected).SelectMany(wanted.FindAll).FirstOrDefault();
        return control?.Label ?? "";
    }

    /// <summary>The device whose controls an event changes, or null for none.</summary>
    internal InputDevice? DeviceOf(in InputEvent e)
    {
        switch (e.Kind)
        {
            case InputEventKind.KeyDown or InputEventKind.KeyUp:
                return Keyboard;
            case InputEventKind.MouseMove or InputEventKind.MouseDown or InputEventKind.MouseUp or InputEventKind.MouseWheel:
                return Mouse;
            case InputEventKind.TouchDown or InputEventKind.TouchMove or InputEventKind.TouchUp:
                return Touch;
            case InputEventKind.GamepadDown or InputEventKind.GamepadUp or InputEventKind.GamepadAxis:
                return FindGamepad(_gamepads, e.Device) ?? FindGamepad(_pulledOut, e.Device);
            default:
                return null;
        }
    }

    protected internal override void OnStart()
    {
        _display = Host.Service<DisplayService>().Display;
        Keyboard.Hardware = Accelerometer.Hardware = _anyGamepad.Hardware = _display.InputHardware;
    }

    protected internal override void OnEvents()
    {
        _events.Clear();
        _isClaimed.Clear();
        _pulledOut.Clear();
        foreach (InputDevice device in _all)
            device.BeginFrame();

        _display.Pump(_incoming, Host.RealNow);
        _incoming.AddRange(_queued);
        _queued.Clear();
        int count = CountUntilNextClick();
        for (int i = 0; i < count; i++)
            Take(_incoming[i]);
        _incoming.RemoveRange(0, count);
        UpdateActiveDevice();

        foreach (Gamepad gamepad in _gamepads)
            gamepad.RunMotors(Host.RealNow);
        Arrived?.Invoke();
    }

    /// <summary>
    /// Number of events up to the next click. A long frame may bring several clicks, but what the first one opens can be hit only
    /// after it was painted, so the next one waits for the next frame.
    /// </summary>
    private int CountUntilNextClick()
    {
        int release = _incoming.FindIndex(static e => e.Kind is InputEventKind.MouseUp or InputEventKind.TouchUp or InputEventKind.GamepadUp);
        int press = release < 0 ? -1 : _incoming.FindIndex(release, static e => e.Kind is InputEventKind.MouseDown or InputEventKind.TouchDown or InputEventKind.GamepadDown);
        return press < 0 ? _incoming.Count : press;
    }

    /// <summary>
    /// Updates the active device. While a stick is held, a knock may move the mouse, which must not count. But a worn stick, or a
    /// gamepad that lies on its trigger, also looks held: real use of the mouse makes that active nevertheless.
    /// </summary>
    private void UpdateActiveDevice()
    {
        bool isHeld = false, isUsed = false, isOther = false;
        foreach (Gamepad gamepad in _gamepads)
        {
            isHeld |= gamepad.IsHeld;
            isUsed |= gamepad.HasMoved();
        }

        if (!isHeld)
            _mouseWay = Vector2.Zero;
        foreach (InputEvent e in _events)
        {
            isUsed |= e.Kind == InputEventKind.GamepadDown;
            isOther |= e.Kind is InputEventKind.KeyDown or InputEventKind.MouseDown or InputEventKind.MouseWheel;

            // The window itself centres the mouse when the camera releases it: that jump has no delta.
            if (e.Kind == InputEventKind.MouseMove)
                _mouseWay += e.Delta;
        }

        isOther |= _mouseWay.Length() > (isHeld ? RealWay : 0);
        if (isUsed || isOther)
            _mouseWay = Vector2.Zero;
        IsGamepadInHand = isUsed || IsGamepadInHand && !isOther;
    }

    private void Take(InputEvent e)
    {
        switch (e.Kind)
        {
            case InputEventKind.DeviceAdded:
                AddDevice(e);
                return;
            case InputEventKind.DeviceRemoved:
                RemoveDevice(e);
                return;
            case InputEventKind.FocusLost:
                foreach (InputDevice held in _all)
                    ReleaseHeld(held, e.Time);
                break;
        }

        if (e.Kind is InputEventKind.TouchDown or InputEventKind.TouchMove or InputEventKind.TouchUp && !Touch.Number(ref e))
            return;

        InputDevice? device = DeviceOf(e);
        if (device is null && e.Kind is InputEventKind.GamepadDown or InputEventKind.GamepadUp or InputEventKind.GamepadAxis)
            return;

        // Add the device now: some systems report a touchscreen only when it is touched.
        if (device is { IsConnected: false } and not Gamepad)
            AddDevice(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)device.Kind, Time = e.Time });
        if (device is { IsConnected: false } || device?.Take(e) == false)
            return;

        if (device is Gamepad gamepad && e.Kind == InputEventKind.GamepadDown)
            CurrentGamepad = gamepad;
        Pass(e);
    }

    private void Pass(in InputEvent e)
    {
        _events.Add(e);
        _isClaimed.Add(false);
    }

    private void ReleaseHeld(InputDevice device, double time)
    {
        _releases.Clear();
        device.CollectHeld(_releases, time);
        foreach (InputEvent release in _releases)
        {
            device.Take(release);
            Pass(release);
        }
    }

    private void AddDevice(in InputEvent e)
    {
        InputDevice device;
        if ((DeviceKind)e.Code == DeviceKind.Gamepad)
        {
            if (FindGamepad(_gamepads, e.Device) is not null)
                return;

            var gamepad = new Gamepad(e.Device, e.Text) { Hardware = _display.InputHardware };
            _gamepads.Add(gamepad);
            _all.Add(gamepad);
            CurrentGamepad ??= gamepad;
            device = gamepad;
        }
        else
        {
            device = _all[e.Code];
            if (device.IsConnected)
                return;
        }

        device.IsConnected = true;
        Pass(e);
        Changed?.Invoke(device, DeviceChange.Added);
    }

    private void RemoveDevice(in InputEvent e)
    {
        InputDevice? device = (DeviceKind)e.Code == DeviceKind.Gamepad ? FindGamepad(_gamepads, e.Device) : _all[e.Code];
        if (device is not { IsConnected: true })
            return;

        ReleaseHeld(device, e.Time);
        device.IsConnected = false;
        if (device is Gamepad gamepad)
        {
            _gamepads.Remove(gamepad);
            _pulledOut.Add(gamepad);
            _all.Remove(gamepad);
            if (CurrentGamepad == gamepad)
                CurrentGamepad = _gamepads.LastOrDefault();
        }

        Pass(e);
        Changed?.Invoke(device, DeviceChange.Removed);
    }

    private static Gamepad? FindGamepad(List<Gamepad> gamepads, int id)
    {
        foreach (Gamepad gamepad in gamepads)
        {
            if (gamepad.Id == id)
                return gamepad;
        }

        return null;
    }
}
