using System.Numerics;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Layout;
using Avalonia.Media;
using Avalonia.Threading;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using KeyModifiers = Vantrel.Engine.KeyModifiers;

namespace Vantrel.Tests.UI.Toolkit;

public sealed class UiInputTests : IDisposable
{
    private const int KeyA = 4, KeyC = 6, KeyV = 25, Enter = 40, Space = 44, Down = 81;

    private readonly UiRig _ui = new();

    public void Dispose() => _ui.Dispose();

    [Fact]
    public void A_click_presses_the_button_and_never_reaches_the_game()
    {
        int clicks = 0;
        Button button = _ui.Show(new Button { Content = "Deploy", HorizontalAlignment = HorizontalAlignment.Right });
        button.Click += (_, _) => clicks++;

        Assert.True(_ui.Click(button));
        Assert.Equal(1, clicks);
        Assert.False(_ui.Click(new Vector2(500, 500)), "a click beside the button belongs to the game");

        button.IsEnabled = false;
        _ui.Frame();
        Assert.True(_ui.Click(button), "a button that cannot be pressed now still covers the scene");
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Keys_are_commands_until_the_player_types()
    {
        TextBox field = _ui.Show(new TextBox { Width = 300, VerticalAlignment = VerticalAlignment.Top });
        Assert.False(_ui.Press(KeyA, 'a'));

        _ui.Click(field);
        Assert.True(_ui.Input.IsTyping);
        Assert.True(_ui.Press(KeyA, 'a'));
        _ui.Type("Танк 坦克");
        Assert.Equal("Танк 坦克", field.Text);

        // The unfinished text of an input method is visible, and becomes part of the text only when it is finished.
        _ui.Send(new InputEvent(InputEventKind.Composition) { Text = "pao", Code = 3 });
        Assert.Equal("Танк 坦克", field.Text);
        _ui.Type("炮");
        Assert.Equal("Танк 坦克炮", field.Text);
    }

    [Fact]
    public void A_key_that_is_held_for_the_game_types_nothing()
    {
        TextBox field = _ui.Show(new TextBox { Width = 300, VerticalAlignment = VerticalAlignment.Top });
        var press = new InputEvent(InputEventKind.KeyDown) { Code = KeyA, Symbol = 'a' };
        Assert.False(_ui.Send(press));
        _ui.Click(field);
        Assert.False(_ui.Send(press with { IsRepeat = true }));
        _ui.Type("a");
        _ui.Send(press with { Kind = InputEventKind.KeyUp });

        // With an input method, no single keys are reported.
        _ui.Type("炮");
        Assert.True(_ui.Send(press));
        _ui.Type("a");
        Assert.True(_ui.Send(press with { IsRepeat = true }));
        _ui.Type("a");
        Assert.Equal("炮aa", field.Text);
    }

    [Fact]
    public void Copying_follows_the_letters_on_the_keys()
    {
        TextBox field = _ui.Show(new TextBox { Text = "abc", Width = 300 });
        _ui.Click(field);

        // Shortcuts follow the symbol: on a French keyboard "a" lies where others have "q"; a Russian one has no Latin letters at all.
        _ui.Press(20, 'a', KeyModifiers.Control);
        _ui.Press(KeyC, 'с', KeyModifiers.Control);
        Assert.Equal("abc", _ui.Display.Clipboard);

        _ui.Display.Clipboard = "坦克";
        _ui.Press(KeyV, 'v', KeyModifiers.Control);
        _ui.Frame();
        Assert.Equal("坦克", field.Text);
    }

    [Fact]
    public void Space_does_not_press_the_button_that_was_clicked_last()
    {
        int clicks = 0;
        Button button = _ui.Show(new Button { Content = "Fire" });
        button.Click += (_, _) => clicks++;
        _ui.Click(button);

        Assert.False(_ui.Press(Space, ' '));
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Menus_can_be_walked_with_arrows_and_gamepad()
    {
        var menu = new StackPanel();
        XYFocus.SetNavigationModes(menu, XYFocusNavigationModes.Enabled);
        int pressed = 0;
        Button first = new() { Content = "one", Focusable = true }, second = new() { Content = "two", Focusable = true };
        second.Click += (_, _) => pressed++;
        menu.Children.AddRange([first, second]);
        _ui.Show(menu);
        first.Focus();

        Assert.True(_ui.Press(Down));
        Assert.True(second.IsFocused);
        Assert.True(_ui.Send(new InputEvent(InputEventKind.GamepadDown) { Code = 0 }));
        Assert.True(_ui.Send(new InputEvent(InputEventKind.GamepadUp) { Code = 0 }));
        Assert.Equal(1, pressed);
        _ui.Press(Enter);
        Assert.Equal(2, pressed);
    }

    [Fact]
    public void A_choice_closes_its_list_and_so_does_a_click_beside_it()
    {
        ComboBox shells = _ui.Show(new ComboBox { ItemsSource = new[] { "AP", "HEAT", "HE" }, SelectedIndex = 0, VerticalAlignment = VerticalAlignment.Top });

        _ui.Click(shells);
        Assert.True(shells.IsDropDownOpen);
        _ui.Click(shells.ContainerFromIndex(2)!);
        Assert.Equal(2, shells.SelectedIndex);
        Assert.False(shells.IsDropDownOpen);

        _ui.Click(shells);
        Assert.True(_ui.Click(new Vector2(900, 100)), "the click that closes the list must not fire the gun");
        Assert.False(shells.IsDropDownOpen);
        Assert.False(_ui.Click(new Vector2(900, 100)));
    }

    [Fact]
    public void A_screen_that_just_opened_ignores_the_click_meant_for_the_old_one()
    {
        int clicks = 0;
        Button button = _ui.Show(new Button { Content = "Next" });
        button.Click += (_, _) => clicks++;

        _ui.Input.BlockOneFrame();
        _ui.Frame();
        Assert.True(_ui.Click(button), "the click is nobody's, also not the game's");
        Assert.Equal(0, clicks);
        _ui.Click(button);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void What_has_just_come_up_takes_no_click_that_was_meant_for_something_else()
    {
        int answers = 0, others = 0;
        var question = new Button { Content = "Confirm", VerticalAlignment = VerticalAlignment.Top };
        var other = new Button { Content = "Other", VerticalAlignment = VerticalAlignment.Bottom };
        question.Click += (_, _) => answers++;
        other.Click += (_, _) => others++;
        _ui.Show(new Panel { Children = { question, other } });

        _ui.Input.IgnoreClicksUntilSeen(question);
        _ui.Frame(25);
        Assert.True(_ui.Click(question) && _ui.Click(other));
        Assert.Equal((0, 1), (answers, others));
        _ui.Frame(10);
        _ui.Click(question);
        Assert.Equal((1, false), (answers, _ui.Input.IsIgnoringClicks));
    }

    /// <summary>Rows that have just moved up ignore clicks, except in live lists: these change all the time, and would never accept one.</summary>
    [Theory, InlineData(false, 0), InlineData(true, 1)]
    public void Rows_that_have_closed_up_take_no_click_that_was_meant_for_another(bool isLive, int expected)
    {
        int clicks = 0;
        VirtualizedList list = _ui.Show(new VirtualizedList { IsLive = isLive, VerticalAlignment = VerticalAlignment.Top, MakeRow = MakeRow });
        list.ShowRows(3);
        _ui.Frame(3);
        list.ShowRows(2);
        _ui.Frame(3);
        _ui.Click((Control)((ListBoxItem)list.ContainerFromIndex(1)!).Content!);
        Assert.Equal(expected, clicks);

        Control MakeRow()
        {
            var delete = new Button { Content = "Delete" };
            delete.Click += (_, _) => clicks++;
            return delete;
        }
    }

    [Fact]
    public void The_wheel_is_the_cameras_unless_something_scrolls()
    {
        ScrollViewer list = _ui.Show(new ScrollViewer { Width = 200, Height = 200, Content = new Border { Height = 100, Background = Brushes.Gray } });
        var turn = new InputEvent(InputEventKind.MouseWheel) { Position = _ui.MiddleOf(list), Delta = new Vector2(0, -1) };
        Assert.False(_ui.Send(turn));

        ((Border)list.Content!).Height = 1000;
        _ui.Frame();
        Assert.True(_ui.Send(turn));
        _ui.Frame();
        Assert.True(list.Offset.Y > 0);
    }

    [Fact]
    public void Turning_to_another_window_ends_a_drag_and_presses_nothing()
    {
        int clicks = 0;
        bool hasEnded = false;
        Button button = _ui.Show(new Button { Content = "Drag", Width = 100, Height = 100 });
        button.Click += (_, _) => clicks++;
        button.PointerCaptureLost += (_, _) => hasEnded = true;

        _ui.Send(new InputEvent(InputEventKind.MouseDown) { Position = _ui.MiddleOf(button) });
        _ui.Send(new InputEvent(InputEventKind.MouseUp) { Position = _ui.MiddleOf(button), IsCancelled = true });
        Assert.True(hasEnded);
        Assert.Equal(0, clicks);
    }

    [Fact]
    public void Fingers_tap_buttons()
    {
        int taps = 0;
        Button button = _ui.Show(new Button { Content = "Tap" });
        button.Click += (_, _) => taps++;
        var finger = new InputEvent(InputEventKind.TouchDown) { Device = 7, Position = _ui.MiddleOf(button) };

        Assert.True(_ui.Send(finger));
        Assert.True(_ui.Send(finger with { Kind = InputEventKind.TouchUp }));
        Assert.Equal(1, taps);
    }

    [Fact]
    public void A_failing_handler_is_reported_and_the_rest_goes_on()
    {
        int clicks = 0;
        Button broken = new() { Content = "a" }, fine = new() { Content = "b" };
        broken.Click += (_, _) => throw new InvalidOperationException("at once");
        broken.Click += (_, _) => clicks++;
        fine.Click += (_, _) => clicks++;
        _ui.Show(new StackPanel { Children = { broken, fine } });

        _ui.Click(broken);
        Dispatcher.UIThread.Post(() => throw new InvalidOperationException("a frame later"));
        _ui.Click(fine);
        Assert.Equal(1, clicks);
        Assert.Collection(_ui.Errors, e => Assert.Contains("at once", e), e => Assert.Contains("a frame later", e));
    }
}
