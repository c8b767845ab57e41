/*
 * Drives the debug log overlay in a headless game and reads back what its view shows. The
 * constructor turns the debug log on and runs the game once. A test then sends clicks, drags or
 * log messages, lets the game run so that the overlay can take them in, and checks labels, lists
 * and visibility. Dispose puts the static logging switch back, as it outlives the game.
 */
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.DevTools;

public sealed class OverlayTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1);
    /// <summary>
    /// Field initializers run before the constructor's body, so this holds the switch as it was
    /// before SetDebugLog.
    /// </summary>
    private readonly bool _wasLogging = GameLog.Enabled;

    public OverlayTests()
    {
        GameLogOverlayCtrl.SetDebugLog(true);
        _game.Run(1);
    }

    private GameLogOverlay_ViewBinding View => _game.View<GameLogOverlay_ViewBinding>();

    public void Dispose()
    {
        GameLog.Enabled = _wasLogging;
        _game.Dispose();
    }

    [Fact]
    public void The_button_counts_errors_of_any_thread_until_the_panel_opens()
    {
        var worker = new Thread(static () => GameLog.Error("expected: from a worker"));
        worker.Start();
        worker.Join();
        _game.Run(0.1f);
        Assert.Equal("1", View.BadgeLabel.Text);

        // With the worker's error this makes 100, one more than the badge spells out, so it shows
        // 99+.
        for (int i = 0; i < 99; i++)
            GameLog.Error($"expected {i}");
        _game.Run(0.1f);
        Assert.Equal("99+", View.BadgeLabel.Text);

        _game.Click(View.FloatingButton);
        Assert.True(_game.IsSeen(View.PanelRoot));
        Assert.False(View.BadgeContainer.IsVisible);
        Assert.Equal(100, View.LogListView.ItemCount);
        _game.Run(0.2f);
        // The last of the 100 entries has a container once the list has scrolled down to it.
        Assert.NotNull(View.LogListView.ContainerFromIndex(99));
    }

    [Fact]
    public void An_unfolded_error_stays_so_while_others_come()
    {
        GameLog.Error("expected: look here");
        _game.Click(View.FloatingButton);
        // Entry looks up index 0, which must keep its container while new errors are added after
        // it.
        View.AutoScrollToggle.Value = false;
        _game.Run(0.2f);
        Control Entry() => View.LogListView.ContainerFromIndex(0)!.Part<Control>("gl-entry");
        // The first click unfolds the entry and the second folds it. In both rounds the state must
        // outlast another error.
        foreach (bool isUnfolded in (bool[])[true, false])
        {
            _game.Click(Entry().Part<TextBlock>("gl-entry-message"));
            GameLog.Error("expected: another");
            _game.Run(1);
            Assert.Equal(isUnfolded, Entry().Classes.Contains("gl-entry--expanded"));
        }
    }

    [Fact]
    public void A_dragged_button_snaps_to_an_edge_and_opens_nothing()
    {
        // A player who switches to another window while holding the button has released it.
        InputDevices devices = _game.Host.Service<InputDevices>();
        System.Numerics.Vector2 start = _game.MiddleOf(View.FloatingButton);
        devices.Queue(new InputEvent(InputEventKind.MouseMove) { Position = start });
        devices.Queue(new InputEvent(InputEventKind.MouseDown) { Position = start });
        devices.Queue(new InputEvent(InputEventKind.FocusLost));
        devices.Queue(new InputEvent(InputEventKind.MouseMove) { Position = new(900, 300) });
        _game.Run(0.1f);
        Assert.Equal(start, _game.MiddleOf(View.FloatingButton));

        // At 80 % of the width the drop is closer to the right side than to the left, so the
        // button should come to rest 15 from the right. A root 1000 wide and a button 50 wide
        // would give a left of 935.
        _game.Drag(_game.MiddleOf(View.FloatingButton), new System.Numerics.Vector2(_game.Display.PixelSize.X * 0.8f, _game.Display.PixelSize.Y * 0.5f));
        _game.Run(0.5f);
        // GetBaseValue leaves out a running animation and gives the place the button is bound for.
        Assert.Equal(View.root.Bounds.Width - View.FloatingButton.Bounds.Width - 15, View.FloatingButton.GetBaseValue(Canvas.LeftProperty).Value, 1.0);
        Assert.False(View.PanelRoot.IsVisible);
    }

    [Fact]
    public void The_button_stays_within_reach_when_the_window_changes_its_shape()
    {
        _game.Display.SetSize(new Int2(1440, 1080));
        _game.Run(0.5f);
        // 720 is half of 1440, so the button is dropped at the top centre. Widening the window to
        // 1920 must not leave it where a click can't reach it.
        _game.Drag(_game.MiddleOf(View.FloatingButton), new System.Numerics.Vector2(720, 10));
        _game.Run(0.5f);
        _game.Display.SetSize(new Int2(1920, 1080));
        _game.Run(0.5f);
        _game.Click(View.FloatingButton);
        Assert.True(_game.IsSeen(View.PanelRoot));
    }

    [Fact]
    public void The_console_runs_a_command_and_shows_what_came_of_it()
    {
        _game.Click(View.FloatingButton);
        _game.Click(View.ConsoleTabButton);
        View.CommandInput.Value = "no-such-command 1";
        _game.Click(View.ExecuteButton);
        Assert.True(View.LogTabContent.IsVisible);
        Assert.Contains(_game.Errors, static error => error == "Unknown command: 'no-such-command'");
        Assert.Equal("", View.CommandInput.Value);
    }

    [Fact]
    public void Components_are_looked_into_and_followed_until_their_entity_goes()
    {
        GameEntity entity = GameWorldRunner.World!.CreateEntity(Scene.Create("Looked at").Transform);
        Watched watched = entity.Add<Watched>();
        entity.Activate();

        _game.Click(View.FloatingButton);
        _game.Click(View.EntityTabButton);
        View.EntitySearchField.Value = "looked at";
        _game.Run(0.1f);
        _game.Click(View.EntityListView.ContainerFromIndex(0)!);
        _game.Run(0.1f);
        _game.Click(View.EntityComponentTree.ContainerFromIndex(0)!);
        Assert.Equal("1.500", ValueOf("Speed"));
        watched.Speed = 7;
        // Nothing is clicked here: the shown value follows the field by itself within 0.6 s.
        _game.Run(0.6f);
        Assert.Equal("7.000", ValueOf("Speed"));
        Assert.Equal("<hidden>", ValueOf("Token"));

        // An array opens into rows named by index, so "b" stands at [1].
        _game.Click(RowOf("Names"));
        Assert.Equal("b", ValueOf("[1]"));
        _game.Click((Control)((Panel)View.BreadcrumbBar.Children[0]).Children[1]);
        Assert.Equal("7.000", ValueOf("Speed"));

        // Out of offline mode the page lists no entities and drops the rows of the selected one.
        // The mode is set back below because the last steps look at the page of an offline battle
        // again.
        GameDataManager.OfflineMode.Set(false);
        _game.Run(0.6f);
        Assert.Equal(("Not in a battle online", 0), (View.EntityDetailHeader.Text, View.EntityListView.ItemCount));
        Assert.Empty(((Panel)View.EntityDetailContainer.Content!).Children);
        GameDataManager.OfflineMode.Set(true);

        GameWorldRunner.World!.DestroyEntity(entity);
        _game.Run(0.6f);
        Assert.Equal("Select an entity", View.EntityDetailHeader.Text);
        Assert.Empty(((Panel)View.EntityDetailContainer.Content!).Children);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Asset_figures_are_collected_only_while_they_are_seen()
    {
        _game.Click(View.FloatingButton);
        _game.Click(View.AssetsTabButton);
        Assert.True(Vantrel.Core.AssetSystem.AssetSys.Metrics!.Enabled);
        Assert.StartsWith("Bundles:", View.AssetSummaryBundlesLabel.Text);
        _game.Click(View.CloseButton);
        Assert.False(Vantrel.Core.AssetSystem.AssetSys.Metrics!.Enabled);
    }

    /// <summary>
    /// Searches the rows present at the time of the call, since clicks change them. Rows without a
    /// name label are passed over, and First throws if none matches.
    /// </summary>
    private Control RowOf(string name) => ((Panel)View.EntityDetailContainer.Content!).Children
        .First(row => UDocUIUtil.FindElement<TextBlock>(row, "gl-detail-field-name")?.Text == name);

    private string? ValueOf(string name) => RowOf(name).Part<TextBlock>("gl-detail-field-value").Text;

    private sealed class Watched : GameComponent
    {
        public float Speed = 1.5f;
        public string[] Names = ["a", "b"];

        [Hidden]
        public string Token = "secret";
    }
}
