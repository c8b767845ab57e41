/*
 * Plays the part of a careless player by sending random mouse, keyboard, text, touch and gamepad
 * input to the game. Each call of Act draws one kind of input, sends it through the game's click
 * and drag helpers or straight into the device queue, and then lets the game run for a moment.
 * Keys, fingers and the gamepad can stay down or connected between calls; the fields keep track of
 * them until LetGoOfAll ends them. Inputs are noted before they are sent, so that a report can
 * name what led to an error.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Key = Vantrel.Engine.Key;
using MouseButton = Vantrel.Engine.MouseButton;

namespace Vantrel.Tests.LongRuns;

/// <summary>Sends random input of every device.</summary>
internal sealed class MonkeyInput(HeadlessGame game, Rand whim)
{
    /// <summary>
    /// Fingers are numbered 1 to 3 and the gamepad is 7; these numbers go out as the Device of
    /// their events.
    /// </summary>
    private const int Remembered = 12, Fingers = 3, Gamepad = 7;

    private static readonly Key[] Keys = [.. Enum.GetValues<Key>().Where(static key => key != Key.None)];
    private static readonly string[] Texts = ["a", "0", "-1", "99999999", "1e9", "{0}", "<b>", "../", " ", "é", "漢字", "😀", "'", "help"];

    private readonly InputDevices _devices = game.Host.Service<InputDevices>();
    private readonly Queue<string> _latest = new();
    /// <summary>
    /// Holds what was sent down and not yet up. Each change here has to go with its event, or later
    /// events would contradict what the game was told.
    /// </summary>
    private readonly HashSet<int> _held = [], _fingers = [];
    private bool _hasGamepad;

    /// <summary>The last inputs, for reports.</summary>
    public string Latest => string.Join("; ", _latest);

    /// <summary>The elements under the middle of the screen, for reports.</summary>
    public string OnTop => string.Join(" in ", (game.Ui().Root.InputHitTest(new Rect(game.Ui().Root.Bounds.Size).Center) as Visual)?.GetSelfAndVisualAncestors().OfType<Control>()
        .Select(static control => $"{control.GetType().Name} {control.Name}".TrimEnd()).Take(8) ?? []);

    /// <summary>All elements that a player could press now: those whose middle is not covered.</summary>
    public static List<Control> Offered(HeadlessGame game) =>
        [.. game.Ui().Root.GetVisualDescendants().OfType<Control>().Where(static control => control is Button or TextBox or SelectingItemsControl or ListBoxItem or GameSlider or SliderField).Where(control => IsWithinReach(game, control))];

    /// <summary>
    /// The topmost element at the control's middle must be the control itself or something inside
    /// it. Text within a button therefore counts as the button, while a dialog lying over it makes
    /// the result false. A control outside this visual tree has no translated point and is out of
    /// reach too.
    /// </summary>
    public static bool IsWithinReach(HeadlessGame game, Control control) =>
        control is { IsEffectivelyVisible: true, IsEffectivelyEnabled: true } &&
        control.TranslatePoint(new Point(control.Bounds.Width / 2, control.Bounds.Height / 2), game.Ui().Root) is { } middle &&
        game.Ui().Root.InputHitTest(middle) is Visual hit && (hit == control || control.IsVisualAncestorOf(hit));

    public void Act()
    {
        // The cases are tested in order, so "< 13" is left with 10 to 12. Of 16 equally likely
        // numbers, six click on an offered control, three press a key, and the other kinds get one
        // each.
        switch (whim.Range(0, 16))
        {
            case < 6:
                if (Offered(game) is { Count: > 0 } offered)
                    Click(whim.Pick(offered));
                break;
            case 6:
                Vector2 at = Anywhere();
                Note($"click at {at}");
                game.Click(at, whim.Pick(Enum.GetValues<MouseButton>()));
                break;
            case 7:
                Note("drag");
                game.Drag(Anywhere(), Anywhere());
                break;
            case 8:
                Note("wheel");
                Send(new InputEvent(InputEventKind.MouseWheel) { Position = Anywhere(), Delta = new Vector2(0, whim.Range(-5, 6)) });
                break;
            case 9:
                string text = whim.Pick(Texts);
                Note($"text {text}");
                Send(new InputEvent(InputEventKind.Text) { Text = text });
                break;
            case < 13:
                PressKey();
                break;
            case 13:
                Touch();
                break;
            case 14:
                PlayGamepad();
                break;
            // Mouse moves are not noted, so they do not appear in Latest.
            default:
                Send(new InputEvent(InputEventKind.MouseMove) { Position = Anywhere(), Delta = whim.InCircle() * 300 });
                break;
        }

        // Queued events take effect only while the game runs. Time passes even if no control was
        // on offer, so a caller that loops until a certain game time always gets there.
        game.Run(whim.Range(1, 10) * 0.02f);
    }

    public void Click(Control control)
    {
        Note($"click on {control.GetType().Name} {control.Name}");
        game.Click(game.MiddleOf(control));
    }

    public void Press(Key key)
    {
        Note($"{key}");
        game.Press(key);
    }

    /// <summary>Releases all keys, lifts all fingers, and disconnects the gamepad.</summary>
    public void LetGoOfAll()
    {
        // The events are sent before the sets are cleared, because the sets say what to release.
        // The short run at the end lets the game handle the releases before the caller goes on.
        foreach (int key in _held)
            Send(new InputEvent(InputEventKind.KeyUp) { Code = key });
        foreach (int finger in _fingers)
            Send(new InputEvent(InputEventKind.TouchUp) { Device = finger });
        if (_hasGamepad)
            Send(new InputEvent(InputEventKind.DeviceRemoved) { Code = (int)DeviceKind.Gamepad, Device = Gamepad });
        _held.Clear();
        _fingers.Clear();
        _hasGamepad = false;
        game.Run(0.1f);
    }

    private Vector2 Anywhere() => new(whim.Value() * game.Display.PixelSize.X, whim.Value() * game.Display.PixelSize.Y);

    private void Send(InputEvent input) => _devices.Queue(input);

    private void PressKey()
    {
        Key key = whim.Pick(Keys);
        // Add returns false for a key that is already held, and then this press becomes its
        // release.
        bool isDown = _held.Add((int)key);
        if (!isDown)
            _held.Remove((int)key);
        Note($"{key} {(isDown ? "down" : "up")}");
        Send(new InputEvent(isDown ? InputEventKind.KeyDown : InputEventKind.KeyUp) { Code = (int)key });
        // Most presses are short, with a run in between so that the game sees the key down. The
        // others stay held until the same key is drawn again or LetGoOfAll is called.
        if (isDown && whim.Chance(0.8f))
        {
            game.Run(0.04f);
            _held.Remove((int)key);
            Send(new InputEvent(InputEventKind.KeyUp) { Code = (int)key });
        }
    }

    private void Touch()
    {
        int finger = whim.Range(1, Fingers + 1);
        // A finger that is not down can only touch down; one that is down moves or lifts with
        // equal chance. Lifting takes it out of the set, so its next event is a touch down again.
        InputEventKind kind = _fingers.Add(finger) ? InputEventKind.TouchDown : whim.Chance(0.5f) ? InputEventKind.TouchMove : InputEventKind.TouchUp;
        if (kind == InputEventKind.TouchUp)
            _fingers.Remove(finger);
        Note($"{kind} {finger}");
        Send(new InputEvent(kind) { Device = finger, Position = Anywhere(), Value = 1 });
    }

    private void PlayGamepad()
    {
        if (!_hasGamepad)
            Send(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = Gamepad, Text = "Pad" });
        _hasGamepad = true;
        GamepadButton button = whim.Pick(Enum.GetValues<GamepadButton>());
        Note($"gamepad {button}");
        // The axis keeps this value after the call, since only the button is released below. It
        // changes when the same axis is drawn again.
        Send(new InputEvent(InputEventKind.GamepadAxis) { Device = Gamepad, Code = (int)whim.Pick(Enum.GetValues<GamepadAxis>()), Value = whim.Range(-1f, 1f) });
        Send(new InputEvent(InputEventKind.GamepadDown) { Device = Gamepad, Code = (int)button });
        game.Run(0.1f);
        Send(new InputEvent(InputEventKind.GamepadUp) { Device = Gamepad, Code = (int)button });
    }

    private void Note(string what)
    {
        _latest.Enqueue(what);
        // The thirteenth note pushes out the first, so Latest covers the last twelve.
        if (_latest.Count > Remembered)
            _latest.Dequeue();
    }
}
