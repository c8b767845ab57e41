/*
 * Tests how the two screen managers open, show, hide, keep and remove screens, and how input
 * reaches the documents. Each test gets its own game from SampleScreens.Start, acts through the
 * managers and compares the recorded events, the callbacks, the logged errors or the number of
 * documents in the tree. Preloaded markup opens within the call, while markup from a bundle needs
 * frames, so those tests run the game before they check. The order of the calls before such a run
 * is what several of them are about.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;
using static Vantrel.Tests.UI.Framework.SampleScreens;

namespace Vantrel.Tests.UI.Framework;

public sealed class ScreenManagerTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so each one starts with a
    /// fresh game and an empty event list.
    /// </summary>
    private readonly HeadlessGame _game = Start();

    private static UDocUIManager Documents => UDocUIManager.Instance;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void A_screen_and_its_parts_live_from_opening_to_closing()
    {
        CancellationToken alive = default;
        DeepPart deep = null!;
        Documents.ShowGameComponentUI<PreloadedScreen>(Preloaded, screen =>
        {
            // The callback comes after the parts have been created, but before the screen is
            // shown. The part and its token are kept here to be examined after the closing.
            Assert.False(screen.IsShown);
            deep = screen.Entity.Get<DeepPart>()!;
            alive = deep.AliveToken;
            Assert.Same(screen, deep.RootUI);
        });
        // No frame has run since the call, so this also checks that preloaded markup opens at
        // once.
        Assert.Equal(["begin", "texts", "shown"], Events);
        Assert.True(Documents.IsUIShown(Preloaded));

        // Opening an open screen once more only shows it again.
        Documents.ShowGameComponentUI(Preloaded);
        LocalizationManagerLoads();
        // The fourth entry comes from the second opening, the fifth from the change of language. A
        // second "begin" would mean that the screen had been built twice.
        Assert.Equal(["begin", "texts", "shown", "shown", "texts"], Events);
        Assert.Single(Documents.LoadedDocuments);

        Events.Clear();
        Documents.RemoveUI(Preloaded);
        _game.Run(0.1f);
        Assert.Equal(["end"], Events);
        // The token taken while the part was alive and the one it returns after its end must both
        // be cancelled, so work started at either time stops.
        Assert.True(alive.IsCancellationRequested && deep.AliveToken.IsCancellationRequested && !deep.IsAlive && !deep.RootUI.IsShown);
        Assert.Empty(_game.Ui().Documents.Children);
        Assert.Empty(Documents.LoadedDocuments);
        // A closed screen must not react to a change of language any more, so no "texts" may
        // follow "end".
        LocalizationManagerLoads();
        Assert.Equal(["end"], Events);
    }

    [Fact]
    public void Of_several_opens_while_the_markup_loads_the_one_that_was_not_taken_back_counts()
    {
        List<string> calls = [];
        // The removal takes back the first opening, the second counts, and the third finds one
        // already under way. So of three callbacks just "wanted" runs.
        Documents.ShowGameComponentUI(Loaded, _ => calls.Add("closed again"));
        Documents.RemoveUI(Loaded);
        Documents.ShowGameComponentUI(Loaded, _ => calls.Add("wanted"));
        Documents.ShowGameComponentUI(Loaded, _ => calls.Add("too many"));
        // Loading has not finished within these calls, which is what makes their order matter.
        Assert.Empty(calls);
        _game.RunUntil(() => Documents.IsUIShown(Loaded), atMostSeconds: 1);
        // The extra time gives a late callback or a second document the chance to appear before
        // the check.
        _game.Run(0.5f);
        Assert.Equal(["wanted"], calls);
        Assert.Single(Documents.LoadedDocuments);

        // This screen is kept when it is closed, with its state.
        Documents.RemoveUI(Loaded);
        Assert.False(Documents.IsUIShown(Loaded));
        Documents.ShowGameComponentUI(Loaded);
        // Closing added "hidden" instead of "end", and reopening added "shown" without "begin" or
        // "texts", so the same parts are still in use.
        Assert.Equal(["begin", "texts", "shown", "hidden", "shown"], Events);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void What_cannot_be_opened_is_named_and_can_be_tried_again()
    {
        // The failed opening must not leave the key marked as loading, or the second attempt would
        // be ignored and one error instead of two be counted.
        for (int i = 0; i < 2; i++)
        {
            Documents.ShowGameComponentUI(Broken);
            _game.Run(0.5f);
        }

        // These keys have no type, so the errors are logged within the calls and are the last two
        // in the list.
        Documents.ShowGameComponentUI(UDocUIEnum.UGC_PANEL);
        UIManager.Instance.ShowUI(UIEnum.MOD_HUB_UI);
        Assert.Equal(2, _game.Errors.Count(error => error == "Failed to load UDOC Asset at nowhere.udoc"));
        Assert.Equal(["No Controller Type registered for UGC_PANEL", "No Controller Type registered for MOD_HUB_UI"], _game.Errors.TakeLast(2));
        Assert.False(Documents.IsUIShown(Broken));
        Assert.Equal(LocalizationManager.Get("ScreenLoadFailed"), _game.View<GameDialog_ViewBinding>().MessageLabel.Text);

        // The markup is registered, but cannot be built.
        Documents.PreloadedAssets["preloaded.udoc"] = new UiMarkup("avares://Game.Tests/Nowhere.axaml");
        // Counted before the attempts, so that a half-built document left in the tree by a failure
        // would be noticed.
        int built = _game.Ui().Documents.Children.Count;
        for (int i = 0; i < 2; i++)
            Documents.ShowGameComponentUI(Preloaded);
        Assert.Equal(2, _game.Errors.Count(error => error == "Failed to load UDOC Asset at preloaded.udoc"));
        Assert.Equal(built, _game.Ui().Documents.Children.Count);
    }

    [Fact]
    public void Canvas_screens_follow_the_last_open_too_and_only_the_lasting_ones_survive_a_battle()
    {
        UIManager canvases = UIManager.Instance;
        List<CanvasGameComponent> opened = [];
        canvases.ShowGameComponentUI(UIEnum.TANK_UI, _ => Assert.Fail("closed before it came"));
        canvases.RemoveUI(UIEnum.TANK_UI);
        canvases.ShowGameComponentUI(UIEnum.TANK_UI, opened.Add);
        canvases.ShowGameComponentUI(UIEnum.GAME_MAIN_UI, opened.Add);
        _game.Run(0.5f);
        Assert.Equal(2, opened.Count);
        // LastingScreen derives from CanvasScreen, so a test for CanvasScreen would match both and
        // Single would throw.
        CanvasGameComponent tank = opened.Single(screen => screen is not LastingScreen);
        Assert.Equal("@Deploy", "@" + ((CanvasView)tank.ViewResource).deploy.Content);

        canvases.HideUI(UIEnum.TANK_UI);
        // Neither may be true: the component's own state and the visibility of its element have to
        // change together.
        Assert.False(tank.IsShown || tank.Canvas.Root.IsVisible);
        canvases.ShowUI(UIEnum.TANK_UI);
        Assert.True(tank.IsShown && tank.Canvas.Root.IsVisible);

        canvases.RemoveAllNonPersistentUIs();
        _game.Run(0.1f);
        // Two canvas screens were open, and the one left is the persistent one.
        Assert.Single(_game.Ui().Documents.Children);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_click_for_the_old_screen_does_not_hit_the_new_one_in_its_place()
    {
        int clicks = 0;
        Documents.ShowGameComponentUI(Preloaded);
        View view = _game.View<View>();
        view.DeployButton.Click += (_, _) => clicks++;
        _game.Click(view.DeployButton);
        Assert.Equal(1, clicks);

        // Click in the very next frame, before a player can have seen the new screen. The tests' usual clicks wait for that.
        Documents.ShowGameComponentUI(Preloaded);
        // Press and release are queued together, so both arrive in the first frames after the
        // screen has been shown again.
        InputDevices devices = _game.Host.Service<InputDevices>();
        devices.Queue(new InputEvent(InputEventKind.MouseDown) { Position = _game.MiddleOf(view.DeployButton) });
        devices.Queue(new InputEvent(InputEventKind.MouseUp) { Position = _game.MiddleOf(view.DeployButton) });
        _game.Run(0.02f);
        // The count stays at 1 because the click came too early for the renewed screen. The usual
        // click afterwards raises it to 2, so the button itself still works.
        Assert.Equal(1, clicks);
        _game.Click(view.DeployButton);
        Assert.Equal(2, clicks);
    }

    [Theory]
    [InlineData("elsewhere")]
    [InlineData("Return")]
    [InlineData("Escape")]
    [InlineData("bare ground")]
    public void Typing_ends_with(string how)
    {
        Documents.ShowGameComponentUI(Preloaded);
        View view = _game.View<View>();
        _game.Click(view.Chat);
        // The second click goes to a box that already has the focus, and must leave it there.
        _game.Click(view.Chat);
        Assert.True(Documents.IsTextInputFocused());
        _game.Type("hello");

        if (how == "elsewhere")
            _game.Click(view.DeployButton);
        else if (how == "bare ground")
            _game.Click(new System.Numerics.Vector2(1000, 20));
        else
            _game.Press(how == "Return" ? Key.Enter : Key.Escape);
        _game.Run(0.1f);
        Assert.False(Documents.IsTextInputFocused());
        // The text has to survive all four ways of ending, Escape included, which therefore must
        // not undo the input.
        Assert.Equal("hello", view.Chat.Text);
        Assert.Empty(_game.Errors);
    }

    /// <summary>A change of language, which updates the texts of open screens.</summary>
    private static void LocalizationManagerLoads() => Scene.Create("Texts").Add<LocalizationManager>().Initialize(ELangOption.en);
}
