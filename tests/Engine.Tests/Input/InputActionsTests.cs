/*
 * Plays made-up device events into a SceneHost and checks what the input actions make of them. The
 * constructor parses Description, attaches Note to the events of the actions, enables the set and
 * plugs in a gamepad. A test then calls Play, which turns words into events for Frame; Frame
 * queues them and steps the host once, and the actions raise events that Note writes to _log. The
 * tests compare that log or ask the actions directly. The log keeps growing, so tests with several
 * steps clear it in between.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class InputActionsTests : IDisposable
{
    /// <summary>
    /// Some controls are shared on purpose. R alone is Gear but with Ctrl it is Lock, Ctrl is also
    /// the negative side of Throttle, and the left Shift key serves both Scope and Throttle. The
    /// order of bindings matters too, because the tests replace them by number.
    /// </summary>
    private const string Description = """
        set Controls
        scheme Keyboard: <Keyboard>, <Mouse>
        scheme GamePad: <Gamepad>

        map Ground 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a01
        Move 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a02 Button
            Keyboard: vector "2D Vector" (up <Keyboard>/w, down <Keyboard>/s, left <Keyboard>/a, right <Keyboard>/d)
            GamePad: vector "2D Vector" (up <Gamepad>/leftStick/up, down <Gamepad>/leftStick/down, left <Gamepad>/leftStick/left, right <Gamepad>/leftStick/right)
        Fire 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a03 Button
            Keyboard: <Mouse>/leftButton
            GamePad: <Gamepad>/rightTrigger
        Scope 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a04 Button
            Keyboard: <Keyboard>/e
            Keyboard: <Keyboard>/leftShift
            GamePad: <Gamepad>/leftTrigger pressRelease(0.1)
        Look 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a05 Button invertY
            Keyboard: <Mouse>/delta scale(5, 5)
            GamePad: <Gamepad>/rightStick deadzone scale(12, 12)
        Throttle 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a06 Button
            Keyboard: axis "Keyboard" (positive <Keyboard>/shift, negative <Keyboard>/ctrl)
            Keyboard: <Mouse>/scroll/y scale(0.05)
            : axis "1D Axis" ()
        Lock 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a07 Button
            Keyboard: modifier "OneModifier" (modifier <Keyboard>/ctrl, binding <Keyboard>/r)
        Heat 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a08 Button Button
            : none
        Switch 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a09 Value Axis check
            Keyboard: <Keyboard>/x
        Gear 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a0a Button
            Keyboard: <Keyboard>/r
        Undo 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a0b Button
            Keyboard: <Keyboard>/'z'

        map Menu 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6b01
        Exit 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6b02 Button
            : */{Back}
        Point 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6b03 PassThrough Vector2 check
            Keyboard&Mouse;Touch: <Mouse>/position
        """;

    private readonly SceneHost _host = new(new StepClock());
    private readonly InputDevices _devices;
    private readonly InputActionAsset _controls = InputActionAsset.Parse(Description);
    private readonly List<string> _log = [];

    /// <summary>
    /// xUnit creates a new instance for each case, so neither held keys nor log entries carry over.
    /// Note is attached before a test adds its own handlers and therefore runs ahead of them.
    /// </summary>
    public InputActionsTests()
    {
        _devices = _host.Service<InputDevices>();
        foreach (InputAction action in _controls)
        {
            action.Started += Note;
            action.Performed += Note;
            action.Canceled += Note;
        }

        _controls.Enable();
        // Gamepad events in Play carry device number 1, so this pad must be connected before the
        // first of them.
        Frame(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = 1 });
    }

    public void Dispose() => _host.Dispose();

    /// <summary>
    /// The words of a case share one frame, and the value is read after it. Opposite keys cancel
    /// out, and W with D is shortened to length 1. Between keyboard and stick the stronger wins
    /// instead of being added: S with a half-raised stick stays at -1. The mouse moves by (3, -4),
    /// which scale 5 and the inverted y turn into (15, 20). Lock needs Ctrl to go down before R and
    /// to stay down.
    /// </summary>
    [Theory]
    [InlineData("Move", "+W", "0,1")]
    [InlineData("Move", "+W +S", "0,0")]
    [InlineData("Move", "+W +D", "0.7071,0.7071")]
    [InlineData("Move", "+W +D -W", "1,0")]
    [InlineData("Move", "LeftY=0.525", "0,0.5")]
    [InlineData("Move", "+S LeftY=0.525", "0,-1")]
    [InlineData("Throttle", "+RightShift", "1,0")]
    [InlineData("Throttle", "wheel", "6,0")]
    [InlineData("Look", "move", "15,20")]
    [InlineData("Lock", "+R", "0,0")]
    [InlineData("Lock", "+LeftCtrl +R", "1,0")]
    [InlineData("Lock", "+R +RightCtrl", "0,0")]
    [InlineData("Lock", "+RightCtrl +R -RightCtrl", "0,0")]
    public void Controls_make_a_value(string action, string input, string expected)
    {
        Play(input);
        // Actions with a single value report it in X and leave Y at 0.
        float[] numbers = [.. expected.Split(',').Select(float.Parse)];
        Vector2 value = _controls.FindAction(action, true)!.Vector;
        Assert.Equal(numbers[0], value.X, 0.001f);
        Assert.Equal(numbers[1], value.Y, 0.001f);
    }

    /// <summary>
    /// Scope stays pressed until both of its keys are up. Its trigger has pressRelease(0.1), so
    /// 0.05 does nothing, 0.2 starts it, and letting go performs it once more before it is
    /// canceled. Fire holds on at 0.4 but lets go at 0.3, and 0.4 is then too little to press it
    /// again. After a loss of focus, a trigger that is still held must return to 0 before it counts
    /// as a press. Repeated key events start nothing.
    /// </summary>
    [Theory]
    [InlineData("+E", "Scope Started 1|Scope Performed 1")]
    [InlineData("+E -E", "Scope Started 1|Scope Performed 1|Scope Canceled 0")]
    [InlineData("+E +LeftShift -E -LeftShift", "Scope Started 1|Scope Performed 1|Throttle Started 1|Throttle Performed 1|Scope Canceled 0|Throttle Canceled 0")]
    [InlineData("LeftTrigger=0.05 LeftTrigger=0.2 LeftTrigger=0.9 LeftTrigger=0", "Scope Started 0.2|Scope Performed 0.2|Scope Performed 0|Scope Canceled 0")]
    [InlineData("RightTrigger=0.6 RightTrigger=0.4 RightTrigger=0.45 RightTrigger=0.3 RightTrigger=0.4", "Fire Started 0.6|Fire Performed 0.6|Fire Canceled 0.3")]
    [InlineData("+X -X", "Switch Started 1|Switch Performed 1|Switch Canceled 0")]
    [InlineData("LeftTrigger=1 focus", "Scope Started 1|Scope Performed 1|Scope Canceled 0 lost")]
    [InlineData("+E focus", "Scope Started 1|Scope Performed 1|Scope Canceled 0 lost")]
    [InlineData("LeftTrigger=1 / unplug", "Scope Started 1|Scope Performed 1|Scope Canceled 0 lost")]
    [InlineData("RightTrigger=1 focus RightTrigger=0.9", "Fire Started 1|Fire Performed 1|Fire Canceled 0 lost")]
    [InlineData("RightTrigger=1 focus RightTrigger=0.9 RightTrigger=0 RightTrigger=1", "Fire Started 1|Fire Performed 1|Fire Canceled 0 lost|Fire Started 1|Fire Performed 1")]
    [InlineData("~E", "")]
    // Ctrl+R triggers neither R nor Ctrl. Ctrl alone triggers a moment later, if no key of a shortcut follows. Bindings without Ctrl are not
    // delayed.
    [InlineData("+LeftCtrl +R -R -LeftCtrl", "Lock Started 1|Lock Performed 1|Lock Canceled 0")]
    [InlineData("+LeftCtrl / wait / +R -LeftCtrl -R", "Throttle Started -1|Throttle Performed -1|Lock Started 1|Lock Performed 1|Throttle Canceled 0 lost|Lock Canceled 0")]
    [InlineData("+R +LeftCtrl / wait / -R +R", "Gear Started 1|Gear Performed 1|Throttle Started -1|Throttle Performed -1|Gear Canceled 0|Lock Started 1|Lock Performed 1|Throttle Canceled 0 lost")]
    // A tap of Ctrl is reported with a delay, but with its full length. After Ctrl has been held alone for a while, it no longer begins a shortcut.
    [InlineData("+LeftCtrl / brief / -LeftCtrl / +W / wait", "Throttle Started -1|Throttle Performed -1|Move Started 0|Move Performed 0|Throttle Canceled 0")]
    [InlineData("+LeftCtrl / wait / wait / wait / wait / +R", "Throttle Started -1|Throttle Performed -1|Gear Started 1|Gear Performed 1")]
    [InlineData("+LeftCtrl +R -R / wait / wait / wait / wait / +R", "Lock Started 1|Lock Performed 1|Lock Canceled 0|Lock Started 1|Lock Performed 1")]
    [InlineData("+LeftCtrl +E", "Scope Started 1|Scope Performed 1")]
    [InlineData("+LeftCtrl focus / wait", "")]
    public void Phases_follow_the_controls(string input, string expected)
    {
        // A slash separates frames. The words wait and brief let 0.3 and 0.1 seconds pass without
        // input, which matters to the delayed Ctrl; other frames last 0.02 seconds.
        foreach (string frame in input.Split(" / "))
        {
            if (frame is "wait" or "brief")
                _host.StepFrame(frame == "wait" ? 0.3f : 0.1f);
            else
                Play(frame);
        }

        Assert.Equal(expected, string.Join('|', _log));
    }

    [Fact]
    public void A_tap_is_seen_by_those_who_ask_once_a_frame()
    {
        InputAction scope = _controls.FindAction("Scope")!;
        Play("+E -E");
        // Press and release fall into one frame, yet IsPressed is still true after it, so code
        // that polls once a frame does not miss the tap. The next frame clears all four.
        Assert.True(scope is { WasPressedThisFrame: true, WasPerformedThisFrame: true, WasReleasedThisFrame: true, IsPressed: true });

        Frame();
        Assert.False(scope.IsPressed || scope.WasPressedThisFrame || scope.WasPerformedThisFrame || scope.WasReleasedThisFrame);
    }

    [Fact]
    public void What_the_interface_claims_stays_unseen_until_it_is_pressed_again()
    {
        // The interface sees the events after the devices and before the actions.
        var screen = _host.AddService(new GreedyInterface(_devices) { IsOpen = true });
        // The press is claimed, so the release that follows has nothing to end, although the
        // interface is closed by then.
        Play("+E");
        screen.IsOpen = false;
        Play("-E");
        Assert.Empty(_log);

        // Here the action has seen the press. Its release gets through even though the open
        // interface claims it, or Scope would stay pressed.
        Play("+E");
        screen.IsOpen = true;
        Play("-E");
        Assert.Equal(["Scope Started 1", "Scope Performed 1", "Scope Canceled 0"], _log);
    }

    [Fact]
    public void Switching_a_set_off_ends_what_is_held_and_on_again_waits_for_a_new_press()
    {
        Play("+E +X LeftTrigger=1");
        _log.Clear();

        // Disable and Enable raise their events before they return, so no frame is needed between
        // the call and the check.
        _controls.Disable();
        Assert.Equal(["Scope Canceled 0 lost", "Switch Canceled 0 lost"], _log);
        // Being switched off counts as a loss, not as a release by the player.
        Assert.False(_controls.FindAction("Scope")!.WasReleasedThisFrame);
        _log.Clear();

        // Only the action that checks the initial state treats the held key as newly pressed.
        _controls.Enable();
        Assert.Equal(["Switch Started 1", "Switch Performed 1"], _log);
        _log.Clear();

        // The trigger has been held since before the set was switched off, so a mere change of its
        // value is no new press. E counts again once it has been let go.
        Play("LeftTrigger=0.8");
        Assert.Empty(_log);
        Play("-E +E");
        Assert.Equal(["Scope Started 1", "Scope Performed 1"], _log);
    }

    [Fact]
    public void A_handler_may_switch_its_own_set_off()
    {
        InputActionMap ground = _controls.FindMap("Ground", true)!;
        bool isAiming = false;
        // Disabling the map here must not raise Canceled until the other Started handlers have
        // run. Otherwise the next handler would set isAiming after the last one had cleared it,
        // and it would stay true.
        ground["Scope"].Started += _ => ground.Disable();
        ground["Scope"].Started += _ => isAiming = true;
        ground["Scope"].Canceled += _ => isAiming = false;
        // X and the release of E come later in the same frame, but the map is already off and
        // ignores them. Performed does not follow either.
        Play("+E +X -E");
        Assert.Equal(["Scope Started 1", "Scope Canceled 0 lost"], _log);
        Assert.False(isAiming);
        Assert.True(_controls.FindAction("Exit")!.IsEnabled);
    }

    /// <summary>
    /// With Note attached, the same keys start Lock and nothing else. Once Lock has no handlers
    /// left, Ctrl and R act for themselves, and Ctrl does so without its usual delay.
    /// </summary>
    [Fact]
    public void A_short_cut_that_nobody_waits_for_takes_nothing_away()
    {
        InputAction shortcut = _controls.FindAction("Lock")!;
        shortcut.Started -= Note;
        shortcut.Performed -= Note;
        shortcut.Canceled -= Note;
        Play("+LeftCtrl +R");
        Assert.Equal(["Throttle Started -1", "Throttle Performed -1", "Gear Started 1", "Gear Performed 1"], _log);
    }

    [Fact]
    public void A_button_with_two_meanings_does_the_one_that_is_meant_when_it_is_pressed()
    {
        InputAction gear = _controls.FindAction("Gear")!, scope = _controls.FindAction("Scope")!;
        bool isScopeMeant = true;
        // The conditions are opposites, so exactly one of the two actions gives way at a time.
        gear.GiveWayTo(scope, () => isScopeMeant);
        scope.GiveWayTo(gear, () => !isScopeMeant);
        // Scope does not use R, so Gear has no rival for the key and acts although Scope is meant.
        Play("+R -R");
        Assert.Equal(["Gear Started 1", "Gear Performed 1", "Gear Canceled 0"], _log);
        _log.Clear();

        // Now both actions sit on E. The condition is looked at when the key goes down: Scope,
        // already held, keeps E after the switch and through the press of W, and Gear gets the
        // next press.
        gear.OverrideBinding(0, "<Keyboard>/e");
        Play("+E");
        isScopeMeant = false;
        Play("+W -E +E");
        Assert.Equal(["Scope Started 1", "Scope Performed 1", "Move Started 0", "Move Performed 0", "Scope Canceled 0", "Gear Started 1", "Gear Performed 1"], _log);
    }

    [Fact]
    public void One_failing_handler_does_not_stop_the_others()
    {
        InputAction fire = _controls.FindAction("Fire")!;
        int calls = 0;
        // The exception must neither skip the handler after it nor escape from the frame that Play
        // runs.
        fire.Started += _ => throw new InvalidOperationException("broken");
        fire.Started += _ => calls++;
        Play("RightTrigger=1");
        Assert.Equal(1, calls);
    }

    [Fact]
    public void Exit_tells_which_device_it_came_from()
    {
        var devices = new List<InputDevice?>();
        _controls.FindAction("Exit")!.Performed += context => devices.Add(context.Control?.Device);
        Play("+Escape -Escape");
        Frame(new(InputEventKind.GamepadDown) { Device = 1, Code = (int)GamepadButton.East }, new(InputEventKind.GamepadUp) { Device = 1, Code = (int)GamepadButton.East });
        Assert.Equal([_devices.Keyboard, _devices.Gamepads[0]], devices);
    }

    /// <summary>
    /// Bindings are joined with a bar and the parts of a composite with a slash. Parts appear in a
    /// fixed reading order, not as written: Move lists up, down, left, right but reads W/A/S/D, and
    /// Throttle names its negative key first. Four directions of one stick shrink to LS. Without a
    /// group, the bindings of all groups are shown.
    /// </summary>
    [Theory]
    [InlineData("Move", "Keyboard", "W/A/S/D")]
    [InlineData("Move", "GamePad", "LS")]
    [InlineData("Fire", null, "LMB | RT")]
    [InlineData("Scope", "Keyboard", "E | Left Shift")]
    [InlineData("Throttle", "Keyboard", "Ctrl/Shift | Scroll")]
    [InlineData("Lock", "Keyboard", "Ctrl+R")]
    [InlineData("Heat", null, "")]
    public void Hints_name_the_keys(string action, string? group, string expected) =>
        Assert.Equal(expected, _controls.FindAction(action)!.DisplayText(group));

    /// <summary>
    /// Keys are named by what an American keyboard prints on them. The first value lists the letters that the player's keyboard has on the keys Z,
    /// Y and W.
    /// </summary>
    [Theory]
    [InlineData("zyw", Key.Z)]
    [InlineData("yzw", Key.Y)]
    [InlineData("wyz", Key.W)]
    [InlineData("ζυς", Key.Z)]
    public void A_printed_letter_is_found_where_the_player_reads_it(string printedOnZyw, Key expected)
    {
        // The event tells the keyboard that its letters have changed. For the Greek layout none of
        // the three keys prints a z, and the binding falls back to Key.Z.
        _devices.Keyboard.Hardware = new Layout(printedOnZyw);
        Frame(new InputEvent(InputEventKind.LayoutChanged));
        InputAction undo = _controls.FindAction("Undo")!;
        // Tries the keys one at a time and releases each before the next, so that a match belongs
        // to one key.
        Key[] found = [.. new[] { Key.Z, Key.Y, Key.W }.Where(key =>
        {
            Play($"+{key}");
            bool isFound = undo.IsPressed;
            Play($"-{key}");
            Frame();
            return isFound;
        })];
        Assert.Equal([expected], found);
    }

    [Fact]
    public void Bindings_can_be_replaced_by_their_place_and_brought_back()
    {
        // An action can be found by its id as well as by its name.
        InputAction move = _controls.FindAction("0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a02", true)!;
        Play("+W");
        _log.Clear();

        // The first binding is the composite, the second its "up" part.
        move.OverrideBinding(1, "<Keyboard>/i");
        // Replacing the binding of a held key ends the press at once, without waiting for a frame.
        Assert.Equal(["Move Canceled 0 lost"], _log);
        Play("+I");
        Assert.Equal(Vector2.UnitY, move.Vector);
        Assert.Equal(("I/A/S/D", "I"), (move.DisplayText("Keyboard"), move.PartText("up")));

        move.RemoveOverrides();
        Assert.Equal("W/A/S/D", move.DisplayText("Keyboard"));
        // Move has ten bindings, two composites with four parts each, so 9 is the last valid
        // number. Number 0 is a composite and has no path of its own to replace. Assert.Throws
        // wants the exact exception type, so the first two cases cannot stand in for each other.
        Assert.Throws<ArgumentOutOfRangeException>(() => move.OverrideBinding(10, "<Keyboard>/i"));
        Assert.Throws<ArgumentException>(() => move.OverrideBinding(0, "<Keyboard>/i"));
        Assert.Throws<FormatException>(() => move.OverrideBinding(1, "<Keyboard"));
    }

    [Fact]
    public async Task The_player_chooses_a_control_by_pressing_it()
    {
        InputActions actions = _host.Service<InputActions>();
        // The first path gives up the choice, the list names controls that are passed over, and
        // the result is the path of the control that was pressed.
        Task<string?> choice = actions.ListenForControl("<Keyboard>/escape", ["<Mouse>/*"], TestContext.Current.CancellationToken);
        // The click is on the excluded mouse, so the task keeps waiting. The log is cleared
        // afterwards, as the click may have reached the actions.
        Frame(new(InputEventKind.MouseDown), new(InputEventKind.MouseUp));
        Assert.False(choice.IsCompleted);
        _log.Clear();

        Play("+E -E");
        Assert.Equal("<Keyboard>/e", await choice);
        // The key that was chosen must not also trigger Scope, which is bound to it.
        Assert.Empty(_log);

        choice = actions.ListenForControl("<Keyboard>/escape", [], TestContext.Current.CancellationToken);
        // A stick is reported with the direction it was pushed in, not as a whole.
        Play("LeftY=-0.9");
        Assert.Equal("<Gamepad>/leftStick/down", await choice);

        choice = actions.ListenForControl("<Keyboard>/escape", [], TestContext.Current.CancellationToken);
        Play("+Escape -Escape");
        // Escape ends the choice with null. It is also bound to Exit, which must not hear of it.
        Assert.Null(await choice);
        Assert.Empty(_log);
    }

    [Fact]
    public void A_button_outside_any_set_works_by_itself()
    {
        // An action made on its own starts out disabled, so the first F12 is not counted.
        // Disabling the set does not touch it, so the second one is.
        var screenshot = new InputAction("ScreenShot", "<Keyboard>/f12");
        int taken = 0;
        screenshot.Performed += _ => taken++;
        Play("+F12 -F12");
        screenshot.Enable();
        _controls.Disable();
        Play("+F12 -F12");
        Assert.Equal(1, taken);
    }

    [Fact]
    public void A_mask_or_a_list_of_devices_narrows_the_set()
    {
        _controls.BindingMask = new BindingMask(Group: "GamePad");
        // E stays down while the mask is lifted, so the last step releases it before pressing it
        // again.
        Play("+E");
        Assert.Empty(_log);
        _controls.BindingMask = null;
        _controls.Devices = [_devices.Keyboard];
        // The trigger would start Fire if the set still listened to the gamepad.
        Play("RightTrigger=1 -E +E");
        Assert.Equal(["Scope Started 1", "Scope Performed 1"], _log);
    }

    [Theory]
    [InlineData("map Ground", "line 2")]
    [InlineData("Move 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a02 Button", "needs a map")]
    [InlineData("map Ground 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a01\nMove 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a02 Button\n  Keyboard: <Keyboard>/w wobble", "'wobble'")]
    [InlineData("map Ground 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a01\nMove 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a02 Button\n  Keyboard: axis \"A\" (up <Keyboard>/w)", "'up <Keyboard>/w'")]
    [InlineData("map Ground 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a01\nMove 0b7f5a52-4b0f-4d0c-8f55-0d8a1f1d6a02 Button\n  Keyboard: w", "'w' does not name a control")]
    public void A_faulty_description_is_refused_with_its_line(string text, string expected) =>
        Assert.Contains(expected, Assert.Throws<FormatException>(() => InputActionAsset.Parse("set Faulty\n" + text)).Message);

    /// <summary>Plays a row of inputs in one frame: +Key, -Key, ~Key (repeats), Axis=value, wheel, move, focus (lost), unplug.</summary>
    private void Play(string input) => Frame([.. input.Split(' ').Select(word => word switch
    {
        "wheel" => new InputEvent(InputEventKind.MouseWheel) { Delta = new Vector2(0, 1) },
        "move" => new InputEvent(InputEventKind.MouseMove) { Delta = new Vector2(3, -4) },
        "focus" => new InputEvent(InputEventKind.FocusLost),
        "unplug" => new InputEvent(InputEventKind.DeviceRemoved) { Code = (int)DeviceKind.Gamepad, Device = 1 },
        ['+', .. var key] => new InputEvent(InputEventKind.KeyDown) { Code = (int)Enum.Parse<Key>(key) },
        ['~', .. var key] => new InputEvent(InputEventKind.KeyDown) { Code = (int)Enum.Parse<Key>(key), IsRepeat = true },
        ['-', .. var key] => new InputEvent(InputEventKind.KeyUp) { Code = (int)Enum.Parse<Key>(key) },
        _ => new InputEvent(InputEventKind.GamepadAxis)
        {
            Device = 1, Code = (int)Enum.Parse<GamepadAxis>(word.Split('=')[0]), Value = float.Parse(word.Split('=')[1])
        }
    })]);

    /// <summary>
    /// Events are queued in order and handled together in one short frame. Without arguments it is
    /// an empty frame, which lets per-frame states run out.
    /// </summary>
    private void Frame(params InputEvent[] events)
    {
        foreach (InputEvent e in events)
            _devices.Queue(e);
        _host.StepFrame(0.02f);
    }

    /// <summary>
    /// Writes action, phase and a single number with at most two decimals, so Move shows 0 for W,
    /// whose vector is (0, 1). The word lost marks an end that did not come from letting go.
    /// </summary>
    private void Note(InputActionContext context) =>
        _log.Add($"{context.Action.Name} {context.Phase} {context.Value:0.##}{(context.IsCancelled ? " lost" : "")}");

    private sealed class Layout(string printedOnZyw) : IInputHardware
    {
        /// <summary>
        /// Keys other than these three report no letter.
        /// </summary>
        public int SymbolOf(Key key) => key switch { Key.Z => printedOnZyw[0], Key.Y => printedOnZyw[1], Key.W => printedOnZyw[2], _ => 0 };
        public string? LabelOf(int gamepad, GamepadButton button) => null;
        public void Rumble(int gamepad, float low, float high, float seconds) { }
        public Vector3? ReadAcceleration() => null;
    }

    /// <summary>
    /// Stands in for an open menu: while IsOpen is set, it marks all events of the frame as handled
    /// before the actions see them.
    /// </summary>
    private sealed class GreedyInterface(InputDevices devices) : SceneService
    {
        public bool IsOpen { get; set; }

        protected internal override void OnEvents()
        {
            for (int i = 0; IsOpen && i < devices.Events.Length; i++)
                devices.MarkHandled(i);
        }
    }
}
