/*
 * Checks what the back key closes, and in which order. Each test starts a headless game and sends
 * key or button events; most then compare the names gathered in _closed. Two kinds of things write
 * there: sheets from Open, whose button carries BackKey.AnswerClass and gets clicked, and
 * listeners from Panel, which have no screen and are called through ExitEvent. ExitEvent is
 * reached through a static instance, so listeners must be removed again before a test ends.
 */
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.UI.Framework;

public sealed class BackKeyTests : IDisposable
{
    private readonly HeadlessGame _game = SampleScreens.Start();
    private readonly List<string> _closed = [];

    public void Dispose() => _game.Dispose();

    [Fact]
    public void What_lies_on_top_for_the_eye_goes_first_whatever_was_opened_last()
    {
        // This listener has no screen, so it must come last although it was there first. The
        // garage opens after the settings but lies below them, because its order is 0 and theirs
        // 99.
        Action<ExitContext> mode = Panel("mode");
        ExitEvent.Instance.AddListener(mode);
        Open("question", UiBand.Top, 0);
        Panel settings = Open("settings", UiBand.Screens, 99);
        Open("garage", UiBand.Screens, 0);
        var choice = new Dropdown { ItemsSource = (string[])["low", "high"] };
        settings.Children.Add(choice);
        _game.Run(0.1f);
        // An open list counts as the topmost thing: the first Escape shuts it and leaves the
        // sheets alone.
        choice.IsDropDownOpen = true;
        _game.Run(0.1f);

        _game.Press(Key.Escape);
        Assert.False(choice.IsDropDownOpen);
        Assert.Empty(_closed);
        // One press for each of the three sheets and the listener.
        for (int i = 0; i < 4; i++)
            _game.Press(Key.Escape);
        Assert.Equal(["question", "settings", "garage", "mode"], _closed);

        // A panel with this class, such as the loading screen, blocks the back key.
        _game.Ui().Open(new Panel { Classes = { BackKey.AnswerClass } }, UiBand.Top, 0);
        // The listener "mode" is still registered and would add a fifth name if the press got
        // through, so a count of 4 proves that the panel stopped it.
        _game.Press(Key.Escape);
        Assert.Equal(4, _closed.Count);
        ExitEvent.Instance.RemoveListener(mode);
    }

    [Fact]
    public void Of_those_without_a_screen_the_newest_is_asked_first_and_only_that()
    {
        // The listener "hidden" does not call TryUse, so the press passes on to "settings", which
        // uses it. That is why "garage" has to wait for the second press.
        Action<ExitContext> garage = Panel("garage"), settings = Panel("settings"), hidden = _ => { };
        ExitEvent.Instance.AddListener(garage);
        ExitEvent.Instance.AddListener(settings);
        ExitEvent.Instance.AddListener(hidden);
        _game.Press(Key.Escape);
        Assert.Equal(["settings"], _closed);

        ExitEvent.Instance.RemoveListener(settings);
        _game.Press(Key.Escape);
        Assert.Equal(["settings", "garage"], _closed);
        ExitEvent.Instance.RemoveListener(garage);
        ExitEvent.Instance.RemoveListener(hidden);
    }

    [Fact]
    public void A_screen_that_closes_takes_the_handlers_of_its_parts_along()
    {
        // The listener "screen" starts as null so that its own lambda can refer to it.
        Action<ExitContext> below = Panel("below"), part = _ => _closed.Add("gone"), screen = null!;
        // As the newest, this listener is called first. It removes itself and "part" while the
        // press is still being handed on, and does not use the press. "part" must then be skipped,
        // or "gone" would be recorded, and "below" gets its turn.
        screen = context =>
        {
            ExitEvent.Instance.RemoveListener(part);
            ExitEvent.Instance.RemoveListener(screen);
        };
        ExitEvent.Instance.AddListener(below);
        ExitEvent.Instance.AddListener(part);
        ExitEvent.Instance.AddListener(screen);
        _game.Press(Key.Escape);
        Assert.Equal(["below"], _closed);
        ExitEvent.Instance.RemoveListener(below);
        // Changing the listeners in the middle of a press must not raise an error either.
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void When_nothing_is_left_to_close_the_game_asks_whether_to_quit()
    {
        int closes = 0;
        _game.Host.Service<DisplayService>().Display.CloseRequested += () => closes++;
        _game.Press(Key.Escape);
        GameDialog_ViewBinding dialog = _game.View<GameDialog_ViewBinding>();
        Assert.True(_game.IsSeen(dialog.ConfirmButton));

        // The back key must cancel the dialog like any other screen.
        _game.Press(Key.Escape);
        Assert.False(_game.IsSeen(dialog.ConfirmButton));
        Assert.Equal(0, closes);

        // Escape brings the question up once more, and now the confirm button leads to exactly one
        // request to close.
        _game.Press(Key.Escape);
        _game.Click(dialog.ConfirmButton);
        Assert.Equal(1, closes);
    }

    [Fact]
    public void Back_buttons_of_mice_and_gamepads_do_not_close_menus_but_Start_does()
    {
        Action<ExitContext> panel = Panel("panel");
        ExitEvent.Instance.AddListener(panel);
        InputDevices devices = _game.Host.Service<InputDevices>();
        // The button events below carry the same device number, 7, so they belong to this gamepad.
        devices.Queue(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = 7, Text = "Pad" });
        devices.Queue(new InputEvent(InputEventKind.MouseDown) { Code = (int)MouseButton.Back });
        devices.Queue(new InputEvent(InputEventKind.GamepadDown) { Device = 7, Code = (int)GamepadButton.East });
        _game.Run(0.1f);
        // The panel is still registered, so an empty list means that neither button reached it.
        Assert.Empty(_closed);

        devices.Queue(new InputEvent(InputEventKind.GamepadDown) { Device = 7, Code = (int)GamepadButton.Start });
        _game.Run(0.1f);
        Assert.Equal(["panel"], _closed);
        ExitEvent.Instance.RemoveListener(panel);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Escape_that_comes_along_with_Start_is_the_same_press(bool isFirst)
    {
        Action<ExitContext> panel = Panel("panel");
        ExitEvent.Instance.AddListener(panel);
        _game.PlugInGamepad();
        // Each round sends Escape and Start in the order that isFirst picks, and may add just one
        // name: the count is 1, 2 and 3 after the three rounds.
        for (int presses = 1; presses < 4; presses++)
        {
            if (isFirst)
                _game.Press(Key.Escape);
            _game.Press(GamepadButton.Start);
            if (!isFirst)
                _game.Press(Key.Escape);
            Assert.Equal(presses, _closed.Count);
            // The pause sets this pair apart from the next one.
            _game.Run(0.1f);
        }

        // Two quick presses of the same button both count.
        _game.Press(Key.Escape);
        _game.Press(Key.Escape);
        // Three from the rounds and two from the quick presses.
        Assert.Equal(5, _closed.Count);
        ExitEvent.Instance.RemoveListener(panel);
    }

    /// <summary>
    /// Opens a sheet that can be closed by its button. The click hides the sheet as well as
    /// recording the name, so that the next press finds the one beneath it.
    /// </summary>
    private Panel Open(string name, UiBand band, int order)
    {
        var close = new Button { Classes = { BackKey.AnswerClass } };
        var sheet = new Panel { Children = { close } };
        close.Click += (_, _) =>
        {
            _closed.Add(name);
            sheet.IsVisible = false;
        };
        _game.Ui().Open(sheet, band, order);
        return sheet;
    }

    /// <summary>
    /// Makes a listener that records its name only if TryUse grants it the press.
    /// </summary>
    private Action<ExitContext> Panel(string name) => context =>
    {
        if (context.TryUse())
            _closed.Add(name);
    };
}
