using System.Collections;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Input.Raw;
using Avalonia.VisualTree;
using AvaloniaVector = Avalonia.Vector;
using UiKey = Avalonia.Input.Key;

namespace Vantrel.Engine;

/// <summary>
/// Passes the player's input to the screens, and reports what is left for the game. A release belongs to the same side as its
/// press, so that nothing stays held.
/// </summary>
public sealed class UiInput : IDisposable
{
    /// <summary>Elements with this class keep presses from the game, as buttons do, and also turns of the wheel.</summary>
    public const string BlockCameraInputClass = "g-block-camera-input";

    /// <summary>In seconds. New content accepts clicks only after it has been visible for this long.</summary>
    private const double MinSeenSeconds = 0.5;

    /// <summary>In units of the interface. Content that is larger than its viewport by no more than this does not scroll.</summary>
    private const double ScrollEpsilon = 1;

    private static readonly RawInputModifiers[] ButtonFlags =
    [
        RawInputModifiers.LeftMouseButton, RawInputModifiers.RightMouseButton, RawInputModifiers.MiddleMouseButton,
        RawInputModifiers.XButton1MouseButton, RawInputModifiers.XButton2MouseButton
    ];

    private static readonly RawPointerEventType[] ButtonPresses =
    [
        RawPointerEventType.LeftButtonDown, RawPointerEventType.RightButtonDown, RawPointerEventType.MiddleButtonDown,
        RawPointerEventType.XButton1Down, RawPointerEventType.XButton2Down
    ];

    private readonly UiHost _ui;
    private readonly UiTopLevel _topLevel;
    private readonly MouseDevice _mouse = new();
    private readonly TouchDevice _touch = new();
    private readonly BitArray _takenKeys = new(512);
    private bool _isTextForGame;
    private readonly BitArray _takenPadButtons = new(32);
    private readonly HashSet<int> _takenFingers = [];
    private RawInputModifiers _heldButtons;
    private RawInputModifiers _takenButtons;
    private int _blockedFrames;

    /// <summary>New content, with the seconds for which it has been visible; negative before its first frame.</summary>
    private readonly List<(Visual Part, double Seen)> _newParts = [];

    internal UiInput(UiHost ui, UiTopLevel topLevel)
    {
        _ui = ui;
        _topLevel = topLevel;
    }

    /// <summary>Whether a text field has the focus, so that keys type instead of giving commands.</summary>
    public bool IsTyping => Focused is TextBox;

    /// <summary>Last position of the pointer, moved by the mouse or a gamepad. In pixels from the lower left.</summary>
    public Vector2 PointerPosition { get; private set; }

    /// <summary>
    /// True while some or all screens ignore presses: see <see cref="BlockOneFrame"/> and <see cref="IgnoreClicksUntilSeen"/>.
    /// </summary>
    public bool IsIgnoringClicks => _blockedFrames > 0 || _newParts.Count > 0;

    private IInputElement? Focused => _ui.Root.FocusManager?.GetFocusedElement();

    /// <summary>Begins the input of a frame.</summary>
    /// <param name="seconds">Time since the last frame began.</param>
    public void StartFrame(double seconds)
    {
        if (_blockedFrames > 0)
            _blockedFrames--;

        for (int i = _newParts.Count - 1; i >= 0; i--)
        {
            (Visual part, double seen) = _newParts[i];
            _newParts[i] = (part, seen < 0 ? 0 : seen + seconds);
            if (_newParts[i].Seen >= MinSeenSeconds || !part.IsEffectivelyVisible)
                _newParts.RemoveAt(i);
        }
    }

    /// <summary>
    /// Ignores presses on a part of a screen until the player has had time to see it. To be called when something appears there,
    /// or rows have moved up under the pointer: the click was meant for what was there before.
    /// </summary>
    public void IgnoreClicksUntilSeen(Visual part)
    {
        _newParts.RemoveAll(known => known.Part == part);
        _newParts.Add((part, -1));

        // Until the next layout the position of the new part is unknown, so ignore all presses.
        BlockOneFrame();
    }

    /// <summary>Whether the element's content is too new for a click to be meant for it.</summary>
    public bool IsNew(Visual? element) => _newParts.Count > 0 && element is not null && _newParts.Exists(known => known.Part == element || known.Part.IsVisualAncestorOf(element));

    /// <summary>
    /// Makes the screens ignore presses, wheel and menu keys until the next frame is over. Call this after one screen has
    /// replaced another: a click that was meant for the old one must not hit the new one. Typing still works: letters follow the
    /// focus, not the position, and with a low frame rate whole words would be lost.
    /// </summary>
    public void BlockOneFrame() => _blockedFrames = 2;

    /// <summary>Offers an event to the screens. Returns true if it belongs to them; otherwise the game may have it.</summary>
    public bool TryHandle(in InputEvent e) => e.Kind switch
    {
        InputEventKind.MouseMove => HandleMouseMove(e),
        InputEventKind.MouseDown => HandleMouseDown(e),
        InputEventKind.MouseUp => HandleMouseUp(e),
        InputEventKind.MouseWheel => HandleWheel(e),
        InputEventKind.TouchDown => HandleTouchDown(e),
        InputEventKind.TouchMove => HandleTouchMove(e),
        InputEventKind.TouchUp => HandleTouchUp(e),
        InputEventKind.KeyDown => HandleKeyDown(e),
        InputEventKind.KeyUp => HandleKeyUp(e),
        InputEventKind.Text => HandleText(e),
        InputEventKind.Composition => HandleComposition(e),
        InputEventKind.GamepadDown or InputEventKind.GamepadUp => HandleGamepad(e),
        _ => false
    };

    /// <summary>Tells the screens that there is no pointer any more, because the game has locked the mouse.</summary>
    public void LeavePointer() => SendMouse(RawPointerEventType.LeaveWindow, default, default);

    /// <summary>
    /// The topmost element at a position, in pixels from the lower left. Includes disabled ones, because they cover what is
    /// below.
    /// </summary>
    public Visual? Pick(Vector2 pixel) => _ui.Root.InputHitTest(_ui.ToPanel(pixel), enabledElementsOnly: false) as Visual;

    /// <summary>Whether a press at this position belongs to the screens.</summary>
    public bool TakesPointer(Vector2 pixel)
    {
        Visual? picked = Pick(pixel);
        for (Visual? element = picked; element is not null; element = element.GetVisualParent())
        {
            if (element is Button or Slider or TextBox or ComboBox or ListBox or ScrollViewer or GameSlider or RangeSlider || BlocksCamera(element))
                return true;
            if (element == _ui.Documents)
                return false;
        }

        // Drop-downs are above the documents, with a layer below them that takes the click that closes them.
        return picked is not null && !picked.IsVisualAncestorOf(_ui.Documents);
    }

    /// <summary>Whether a turn of the wheel at this position belongs to the screens.</summary>
    public bool TakesWheel(Vector2 pixel)
    {
        for (Visual? element = Pick(pixel); element is not null; element = element.GetVisualParent())
        {
            if (element is ScrollViewer scroll && CanScroll(scroll) || BlocksCamera(element))
                return true;
        }

        return false;
    }

    /// <summary>Simulates a click on an element, whatever covers it. The mouse stays where it is.</summary>
    public void Click(Control element)
    {
        var middle = new Point(element.Bounds.Width / 2, element.Bounds.Height / 2);
        if (element.TranslatePoint(middle, _ui.Root) is not { } place)
            return;

        ulong now = (ulong)Environment.TickCount64;
        var pointer = new Pointer(Pointer.GetNextFreeId(), PointerType.Mouse, isPrimary: true);
        var pressed = new PointerPointProperties(RawInputModifiers.LeftMouseButton, PointerUpdateKind.LeftButtonPressed);
        var released = new PointerPointProperties(RawInputModifiers.None, PointerUpdateKind.LeftButtonReleased);
        element.RaiseEvent(new PointerPressedEventArgs(element, pointer, _ui.Root, place, now, pressed, Avalonia.Input.KeyModifiers.None));
        element.RaiseEvent(new PointerReleasedEventArgs(element, pointer, _ui.Root, place, now, released, Avalonia.Input.KeyModifiers.None, Avalonia.Input.MouseButton.Left));
        pointer.Capture(null);
    }

    public void Dispose()
    {
        _mouse.Dispose();
        _touch.Dispose();
    }

    private static bool BlocksCamera(Visual element) => element.Classes.Contains(BlockCameraInputClass);

    private static bool CanScroll(ScrollViewer scroll) =>
        scroll.Extent.Height > scroll.Viewport.Height + ScrollEpsilon || scroll.Extent.Width > scroll.Viewport.Width + ScrollEpsilon;

    private static ulong Milliseconds(in InputEvent e) => (ulong)(e.Time * 1000);

    private static RawInputModifiers Modifiers(in InputEvent e) =>
        (e.Modifiers.HasFlag(KeyModifiers.Shift) ? RawInputModifiers.Shift : 0)
        | (e.Modifiers.HasFlag(KeyModifiers.Control) ? RawInputModifiers.Control : 0)
        | (e.Modifiers.HasFlag(KeyModifiers.Alt) ? RawInputModifiers.Alt : 0)
        | (e.Modifiers.HasFlag(KeyModifiers.Meta) ? RawInputModifiers.Meta : 0);

    private bool HearsPress(in InputEvent e) => _blockedFrames == 0 && (_newParts.Count == 0 || !IsNew(Pick(e.Position)));

    private bool HandleMouseMove(in InputEvent e)
    {
        PointerPosition = e.Position;
        SendMouse(RawPointerEventType.Move, e, Modifiers(e));
        return false;
    }

    private bool HandleMouseDown(in InputEvent e)
    {
        if (e.Code >= ButtonFlags.Length)
            return false;

        RawInputModifiers button = ButtonFlags[e.Code];
        bool isTaken = TakesPointer(e.Position);
        _heldButtons |= button;
        _takenButtons = isTaken ? _takenButtons | button : _takenButtons & ~button;

        // A press outside of all elements is sent too: it closes drop-downs and ends typing.
        if (HearsPress(e))
            SendMouse(ButtonPresses[e.Code], e, Modifiers(e));
        return isTaken;
    }

    private bool HandleMouseUp(in InputEvent e)
    {
        if (e.Code >= ButtonFlags.Length)
            return false;

        // Keep the release from the screens if the press was never offered to them, as while the mouse is locked: a release would reach whatever
        // is at that position.
        RawInputModifiers button = ButtonFlags[e.Code];
        if ((_heldButtons & button) == 0)
            return false;

        _heldButtons &= ~button;
        // Switching to another window must not count as a click: the drag ends, and the button is not pressed. Otherwise, the value for the
        // release is the one after that for the press.
        SendMouse(e.IsCancelled ? RawPointerEventType.CancelCapture : ButtonPresses[e.Code] + 1, e, Modifiers(e));
        return (_takenButtons & button) != 0;
    }

    private bool HandleWheel(in InputEvent e)
    {
        bool isTaken = TakesWheel(e.Position);
        if (isTaken && _blockedFrames == 0)
        {
            // For the toolkit, left is positive.
            var delta = new AvaloniaVector(-e.Delta.X, e.Delta.Y);
            Send(new RawMouseWheelEventArgs(_mouse, Milliseconds(e), _topLevel.InputRoot, _ui.ToPanel(e.Position), delta, Modifiers(e) | _heldButtons));
        }

        return isTaken;
    }

    private bool HandleTouchDown(in InputEvent e)
    {
        bool isTaken = TakesPointer(e.Position);
        if (isTaken)
            _takenFingers.Add(e.Device);
        if (HearsPress(e))
            SendTouch(RawPointerEventType.TouchBegin, e);
        return isTaken;
    }

    private bool HandleTouchMove(in InputEvent e)
    {
        SendTouch(RawPointerEventType.TouchUpdate, e);
        return _takenFingers.Contains(e.Device);
    }

    private bool HandleTouchUp(in InputEvent e)
    {
        SendTouch(e.IsCancelled ? RawPointerEventType.TouchCancel : RawPointerEventType.TouchEnd, e);
        return _takenFingers.Remove(e.Device);
    }

    private bool HandleKeyDown(in InputEvent e)
    {
        // A key that went down for the game stays the game's when the player begins to type, and so do its letters.
        bool isHeldForGame = e.IsRepeat && e.Code < _takenKeys.Length && !_takenKeys[e.Code];
        bool isTaken = !isHeldForGame && TakesKeys(KeyDeviceType.Keyboard);
        _isTextForGame = isHeldForGame;
        if (e.Code < _takenKeys.Length)
            _takenKeys[e.Code] = isTaken;
        if (isTaken && (_blockedFrames == 0 || IsTyping))
            SendKey(RawKeyEventType.KeyDown, e);
        return isTaken;
    }

    private bool HandleKeyUp(in InputEvent e)
    {
        // Reset this, since the text of an input method or an emoji panel arrives without a key.
        _isTextForGame = false;
        if (e.Code >= _takenKeys.Length || !_takenKeys[e.Code])
            return false;

        _takenKeys[e.Code] = false;
        SendKey(RawKeyEventType.KeyUp, e);
        return true;
    }

    private bool HandleText(in InputEvent e)
    {
        if (!_ui.TextInput.IsOn || _isTextForGame || e.Text is null)
            return false;

        _ui.TextInput.ShowComposition("", 0);
        Send(new RawTextInputEventArgs(UiToolkit.Keyboard, Milliseconds(e), _topLevel.InputRoot, e.Text));
        return true;
    }

    private bool HandleComposition(in InputEvent e)
    {
        if (!_ui.TextInput.IsOn)
            return false;

        _ui.TextInput.ShowComposition(e.Text ?? "", e.Code);
        return true;
    }

    private bool HandleGamepad(in InputEvent e)
    {
        UiKey key = UiKeys.FromGamepad(e.Code);
        if (key == UiKey.None)
            return false;

        bool isPress = e.Kind == InputEventKind.GamepadDown;
        bool isTaken = isPress ? TakesKeys(KeyDeviceType.Gamepad) : _takenPadButtons[e.Code];
        _takenPadButtons[e.Code] = isPress && isTaken;
        if (isTaken && !(isPress && _blockedFrames > 0))
        {
            RawKeyEventType type = isPress ? RawKeyEventType.KeyDown : RawKeyEventType.KeyUp;
            Send(new RawKeyEventArgs(UiToolkit.Keyboard, Milliseconds(e), _topLevel.InputRoot, type, key, default, PhysicalKey.None, null, KeyDeviceType.Gamepad));
        }

        return isTaken;
    }

    /// <summary>
    /// Keys belong to the game unless the player types, chooses from a drop-down, or navigates a menu that is made for keys.
    /// Otherwise Space would press the button that was clicked last.
    /// </summary>
    private bool TakesKeys(KeyDeviceType device)
    {
        if (Focused is not InputElement focused)
            return false;

        return focused is TextBox && device == KeyDeviceType.Keyboard
            || focused.FindAncestorOfType<ComboBox>(includeSelf: true) is { IsDropDownOpen: true }
            || focused is ComboBoxItem
            || XYFocus.GetNavigationModes(focused) == XYFocusNavigationModes.Enabled;
    }

    private void SendMouse(RawPointerEventType type, in InputEvent e, RawInputModifiers modifiers) =>
        Send(new RawPointerEventArgs(_mouse, Milliseconds(e), _topLevel.InputRoot, type, _ui.ToPanel(e.Position), modifiers | _heldButtons));

    private void SendTouch(RawPointerEventType type, in InputEvent e) =>
        Send(new RawTouchEventArgs(_touch, Milliseconds(e), _topLevel.InputRoot, type, _ui.ToPanel(e.Position), default, e.Device));

    private void SendKey(RawKeyEventType type, in InputEvent e)
    {
        PhysicalKey physical = UiKeys.Physical(e.Code);
        UiKey key = UiKeys.Printed(e.Symbol, physical);
        Send(new RawKeyEventArgs(UiToolkit.Keyboard, Milliseconds(e), _topLevel.InputRoot, type, key, Modifiers(e), physical, null));
    }

    private void Send(RawInputEventArgs e)
    {
        try
        {
            _topLevel.Input?.Invoke(e);
        }
        catch (Exception x)
        {
            UiToolkit.ReportFailure(x);
        }
    }
}
