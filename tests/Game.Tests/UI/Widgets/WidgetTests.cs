/*
 * Drives single widgets in a running headless game with simulated input and checks where they end
 * up and what they report. The constructor waits for the game to load and opens an empty panel, to
 * which Show adds the widgets under test. Time passes only through the game's run calls, so layout
 * and animations need one before their results can be read. Positions from MiddleOf and Drag count
 * upwards from the lower edge of a 1920 by 1080 screen, while Bounds counts downwards from the
 * top.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.Delegate;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.UI.Framework;

/// <summary>The small controls that screens consist of.</summary>
public sealed class WidgetTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1, new Edition { IsSupervised = true });
    private readonly Panel _screen = new();

    public WidgetTests()
    {
        // Until the loading panel has gone, it could cover the widgets and take their clicks.
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded && !UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 20);
        _game.Ui().Open(_screen, UiBand.Screens, 5);
    }

    public void Dispose()
    {
        // The delegate is static, so a filter set by one test would reach the next.
        NetworkDelegateUtil.FilterCensorWordDelegate = null;
        _game.Dispose();
        // A test also fails if the game has logged an error on the way, even when its own
        // assertions held.
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_floating_panel_is_where_it_was_left_and_inside_a_smaller_screen()
    {
        Control panel = Float();
        // The middle goes to 300 above the lower edge, so the top is at 1080 - 300 - 50 = 730 and
        // the left side at 1500 - 100 = 1400.
        _game.Drag(_game.MiddleOf(panel), new Vector2(1500, 300));
        Assert.Equal(new Point(1400, 730), panel.Bounds.Position);
        // A second panel registered under the same name takes over the place of the first.
        Assert.Equal(new Point(1400, 730), Float().Bounds.Position);

        // Collapsed to its header, a panel can lie at the lower edge. It has to move up when it expands.
        panel = Float();
        panel.Height = 20;
        _game.Run(0.1f);
        _game.Drag(_game.MiddleOf(panel), new Vector2(1500, 0));
        // The panel keeps 30 units from the edge: 1080 - 30 - 20 = 1030. Expanded to 100, it has
        // to rise to 950.
        Assert.Equal(new Point(1400, 1030), panel.Bounds.Position);
        panel.Height = 100;
        _game.Run(0.1f);
        Assert.Equal(new Point(1400, 950), panel.Bounds.Position);

        (_screen.Width, _screen.Height) = (800, 600);
        // The remembered place lies outside 800 by 600, so the same margin of 30 gives 800 - 30 -
        // 200 = 570 and 600 - 30 - 100 = 470.
        Assert.Equal(new Point(570, 470), Float().Bounds.Position);

        Control Float()
        {
            var floating = new Border { Width = 200, Height = 100 };
            new FloatingPanelDragHelper("radar", floating, floating, _screen).Register();
            return Show(floating);
        }
    }

    [Fact]
    public void The_menu_of_a_text_field_speaks_the_players_language()
    {
        LocalizationManager.ChangeLanguage(ELangOption.de);
        _game.Click(Show(new TextBox { Width = 200, Height = 40 }), MouseButton.Right);
        _game.Run(0.1f);
        Assert.Equal(["Ausschneiden", "Kopieren", "Einfügen"], _game.Ui().Root.GetVisualDescendants().OfType<MenuItem>().Select(static item => item.Header));
    }

    [Fact]
    public void A_scalable_panel_keeps_its_middle_on_the_screen_and_remembers_it()
    {
        // A fresh name has no stored place, so the result does not depend on earlier runs.
        string name = Guid.NewGuid().ToString();
        DragScaleableUI panel = Show(new DragScaleableUI { buttonName = name, Width = 200, Height = 100 });
        _game.Drag(_game.MiddleOf(panel), new Vector2(1915, 400));
        for (int i = 0; i < 20; i++)
            panel.DeltaScale(1);
        _game.Run(0.1f);
        // The middle is held 50 units inside the right edge, at 1920 - 50 = 1870. The panel itself
        // may hang over: at a width of 800 it reaches to 2270.
        Assert.Equal((800, new Vector2(1870, 400)), (panel.Bounds.Width, _game.MiddleOf(panel)));
        Assert.Equal(new Vector2(1870, 400), _game.MiddleOf(Show(new DragScaleableUI { buttonName = name, Width = 200, Height = 100 })));

        // A stored place that cannot be read is ignored, and the panel appears in the middle of
        // the screen.
        KeyValueStore.Shared.Set($"Drag_{name}", "{ broken");
        Assert.Equal(new Vector2(960, 540), _game.MiddleOf(Show(new DragScaleableUI { buttonName = name, Width = 200, Height = 100 })));
    }

    [Fact]
    public void A_notice_has_its_own_time_and_a_question_left_by_the_back_key_has_no_answer()
    {
        PopMessageManager messages = PopMessageManager.Instance;
        messages.PushNotice("first", 1);
        _game.Run(0.8f);
        messages.PushNotice("second", 1);
        // At 1.6 seconds the first notice would be over, but the second lasts from 0.8 to 1.8. The
        // next wait passes that end.
        _game.Run(0.8f);
        Assert.True(messages.View.NoticeCanvas.IsVisible);
        _game.Run(0.3f);
        Assert.False(messages.View.NoticeCanvas.IsVisible);

        // Escape closes the question without calling back, so the list holds just the false from
        // the cancel button of the second one.
        List<bool> answers = [];
        messages.PushPopup("?", answers.Add, hasCancel: false);
        _game.Press(Key.Escape);
        Assert.False(messages.View.PopCanvas.IsVisible);
        messages.PushPopup("?", answers.Add, hasCancel: true);
        _game.Click(messages.View.PopCancel);
        Assert.Equal([false], answers);
    }

    [Fact]
    public void A_banner_pushes_elements_down_while_it_is_there()
    {
        var adverts = new Adverts();
        AdManager.RegisterProvider(adverts);
        Border bar = Show(new Border { Margin = new Thickness(16) });
        BannerComponent gap = Show(new BannerComponent());
        BannerOffsetHelper.Register(bar);
        AdManager.ShowBanner();
        _game.Run(0.3f);
        (double top, double height) = (bar.Margin.Top, gap.Height);
        BannerOffsetHelper.Unregister(bar);
        adverts.IsThere = false;
        AdManager.RegisterProvider(adverts);
        _game.Run(0.3f);
        Assert.Equal((136, 120, 16, 0), (top, height, bar.Margin.Top, gap.Height));
    }

    [Fact]
    public void A_circle_leaves_no_gap_for_a_hidden_child()
    {
        // The second mark is hidden. The third therefore stands 90 degrees after the first, not
        // 180, which would put it at (860, 540).
        Border[] marks = [.. Enumerable.Range(0, 3).Select(static i => new Border { Width = 10, Height = 10, IsVisible = i != 1 })];
        CircleLayoutGroup circle = Show(new CircleLayoutGroup { ItemSpacing = 90 });
        circle.Children.AddRange(marks);
        _game.Run(0.1f);
        Assert.Equal([new Vector2(1060, 540), new Vector2(960, 640)], [_game.MiddleOf(marks[0]), _game.MiddleOf(marks[2])]);
    }

    [Fact]
    public void A_batched_label_follows_its_place_hides_with_it_and_goes_with_it()
    {
        TextBatchRootComponent layer = Show(new TextBatchRootComponent());
        var label = new TextBlock { Text = "120" };
        TextBatchComponent home = Show(new TextBatchComponent { Child = label, HorizontalAlignment = HorizontalAlignment.Left, VerticalAlignment = VerticalAlignment.Top });
        home.Margin = new Thickness(300, 200, 0, 0);
        _game.Run(0.6f);
        // The label now has the layer as its parent, although it is still drawn at its home.
        // Visibility and removal are thus no longer inherited from home and have to be carried
        // over.
        Assert.Equal((layer, _game.MiddleOf(home)), (label.Parent, _game.MiddleOf(label)));
        home.IsVisible = false;
        _game.Run(0.3f);
        Assert.False(label.IsVisible);
        _screen.Children.Remove(home);
        // No time passes after the removal, so the label has to leave the layer at once.
        Assert.Empty(layer.Children);
    }

    [Fact]
    public void An_icon_stays_on_its_point_of_the_scene_and_is_parked_while_that_is_behind_the_camera()
    {
        Border icon = Show(new Border { Width = 20, Height = 20 });
        SceneObject eye = Scene.Create("Eye");
        eye.Add<IconScreenPositionCtrl>(follower => (follower.targetCamera, follower.worldPos, follower.Icon) = (eye.Add<Camera>(), new Vector3(0, 0, 10), icon));
        _game.Run(0.1f);
        Assert.Equal(new Vector2(960, 540), _game.MiddleOf(icon));
        // The point at z = 10 was in front of the camera at the origin. From z = 20 it lies 10
        // units behind.
        eye.Transform.Position = new Vector3(0, 0, 20);
        _game.Run(0.1f);
        Assert.Equal(CanvasMark.Parked, _game.MiddleOf(icon));
    }

    [Fact]
    public void A_fold_stays_as_the_player_left_it()
    {
        Button arrow = Show(new Button { HorizontalAlignment = HorizontalAlignment.Center });
        Border first = new(), second = new();
        _ = new ArrowToggleComponent("list", arrow, [first], isToggleOn: true);
        _game.Click(arrow);
        // The same key brings back the folded state, which wins over the isToggleOn passed here.
        _ = new ArrowToggleComponent("list", new Button(), [second], isToggleOn: true);
        Assert.False(first.IsVisible || second.IsVisible);
    }

    [Fact]
    public void A_touch_makes_a_ripple_that_ends()
    {
        Ripple ripple = MainLayer().touchRipple;
        // The touch goes through the input queue like a real one, and the ripple has to be centred
        // on it. It still runs after 0.2 seconds and is over by 0.7.
        _game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.TouchDown) { Position = new Vector2(300, 200) });
        _game.Run(0.2f);
        Assert.Equal((true, new Vector2(300, 200)), (ripple.IsRippling, _game.MiddleOf(ripple)));
        _game.Run(0.5f);
        Assert.False(ripple.IsRippling);
    }

    [Fact]
    public void Pooled_options_report_to_their_present_owner_only_and_banned_words_are_masked()
    {
        NetworkDelegateUtil.FilterCensorWordDelegate = static (string text, out bool isBad) => (isBad = text.Contains("bad")) ? text.Replace("bad", "***") : text;
        GameMainPanel_UIViewResource view = MainLayer();
        GameMainCustomOptionComponent panel = GameMainCustomOptionComponent.Instance!;
        List<string> heard = [];
        // The second round refills the same panel. Had a reused control kept its first callback,
        // an entry with "old" would be heard.
        foreach (string owner in (string[])["old", "new"])
        {
            panel.ToggleUI(true, null);
            panel._settingComponent.AddDropdown("side", "left", ["left", "right"], choice => heard.Add($"{owner} {choice}"));
            panel._settingComponent.AddSlider("number", 0, 0, 10, wholeNumbers: true, value => heard.Add($"{owner} {value}"));
            panel._settingComponent.AddInputField("name", "", text => heard.Add($"{owner} {text}"));
        }

        _game.Click(view.customOption.Part<Button>("button"));
        _game.Click(view.popOptionsBar.GetLogicalDescendants().OfType<Button>().Last(static option => option.Name is null));
        _game.Click(view.popOptionConfirm);
        Vector2 slider = _game.MiddleOf(view.customOption.FindLogicalDescendantOfType<CustomSlider>()!);
        // The drag ends far beyond the slider, which stops at its maximum of 10.
        _game.Drag(slider, slider + new Vector2(300, 0));
        _game.Click(view.customOption.FindLogicalDescendantOfType<TextField>()!);
        _game.Type("a bad name");
        Assert.Equal(["new right", "new 10", "new a *** name"], heard);
    }

    private GameMainPanel_UIViewResource MainLayer()
    {
        // The main layer may open some time after loading has ended, so it is awaited before its
        // view is fetched.
        _game.RunUntil(() => _game.IsOpen<GameMainUICtrl>(), atMostSeconds: 5);
        return (GameMainPanel_UIViewResource)_game.Screen<GameMainUICtrl>().ViewResource;
    }

    [Fact]
    public void A_strip_scrolls_an_item_to_its_left_edge_and_a_background_fits_its_text()
    {
        var strip = new StackPanel { Orientation = Orientation.Horizontal };
        strip.Children.AddRange(Enumerable.Range(0, 10).Select(static _ => new Border { Width = 100 }));
        ScrollViewer scroll = Show(new ScrollViewer { Width = 300, Content = strip, HorizontalScrollBarVisibility = Avalonia.Controls.Primitives.ScrollBarVisibility.Hidden });
        // Ten items of 100 in a window of 300 can scroll by 700 at most, so item 9 stops there and
        // not at 900. Item 1 comes last to check the way back.
        foreach ((int item, double offset) in ((int, double)[])[(4, 400), (9, 700), (1, 100)])
        {
            ScrollViewHelper.SnapTo(scroll, strip, strip.Children[item]);
            Assert.Equal(offset, scroll.Offset.X);
        }

        Assert.Equal(52, Show(new ContentFitSizeText { Child = new TextBlock { Height = 42 } }).Bounds.Height);
    }

    private T Show<T>(T element) where T : Control
    {
        _screen.Children.Add(element);
        // Bounds and positions are valid only after a layout pass, which this short run provides.
        _game.Run(0.1f);
        return element;
    }
}
