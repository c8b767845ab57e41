/*
 * Tests the overlay shown during play: the notice about a vehicle that is loading, and the bars
 * for saving and loading. The constructor registers and opens the overlay; the tests then switch
 * the bars through the static visibilities of GameMainLoadSaveUIComponent and act through the
 * view. Loadouts plays the part of the screen that owns the saves, and the component calls it with
 * names or with positions in the filtered list.
 */
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.Interface;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Frontend;

public sealed class MainOverlayTests : IDisposable
{
    private readonly HeadlessGame _game = SampleScreens.Start();

    public MainOverlayTests()
    {
        // The type and the markup have to be registered before the overlay is shown, because the
        // sample game is started without them here.
        UDocUIManager.Instance.TypeMapping.Add(UDocUIEnum.GAME_MAIN_OVERLAY, typeof(GameMainOverlayXmlCtrl));
        UDocUIManager.Instance.PreloadedAssets.Add("gamemainoverlay_ui.udoc", new UiMarkup("avares://Vantrel.Game/UI/Documents/gamemainoverlay_ui.axaml"));
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GAME_MAIN_OVERLAY);
    }

    private GameMainOverlay_ViewBinding View => _game.View<GameMainOverlay_ViewBinding>();

    public void Dispose()
    {
        // These visibilities are static and outlive the game, so a bar left open would carry over
        // into the next test.
        GameMainLoadSaveUIComponent.LoadVisibility.Set(false);
        GameMainLoadSaveUIComponent.SaveVisibility.Set(false);
        _game.Dispose();
    }

    [Fact]
    public void A_vehicle_that_takes_long_is_spoken_of()
    {
        Load("Panzer IV", isLoading: true);
        // The warning is due after five seconds: 4.9 seconds are still too few, and the next 0.2
        // bring the total to 5.1.
        _game.Run(4.9f);
        Assert.Equal(("Panzer IV", true, false), (View.LoadingLabel.Text, _game.IsSeen(View.LoadingMask), _game.IsSeen(View.LoadingWarning)));
        _game.Run(0.2f);
        Assert.True(_game.IsSeen(View.LoadingWarning));

        // The next loading has a timeout of five seconds of its own.
        Load("Tiger", isLoading: true);
        // Had the time of the first vehicle gone on counting, the warning would still be visible
        // now. Three seconds are well within the new timeout.
        _game.Run(3);
        Assert.False(_game.IsSeen(View.LoadingWarning));
        Load("", isLoading: false);
        Assert.False(_game.IsSeen(View.LoadingMask));

        static void Load(string name, bool isLoading)
        {
            VtrEventManager.DispatchEvent(new GameModeLoadingVehicleEvent { VehicleName = name, IsLoading = isLoading });
        }
    }

    [Fact]
    public void A_screen_saves_finds_loads_and_deletes_what_is_its_own()
    {
        var loadouts = new Loadouts { Saves = { "Winter", "Ambush tab", "My AB save" } };
        GameMainLoadSaveUIComponent.Instance!.SetLoadSaveUICom(loadouts);
        GameMainLoadSaveUIComponent.SaveVisibility.Set(true);
        Assert.Equal("Loadout 1", View.SaveNameField.Value);
        // The added space must not reach the handler: "Loadout 1 " has to be saved as "Loadout 1".
        View.SaveNameField.Value += " ";
        _game.Click(View.SaveButton);
        Assert.Equal("Loadout 1", loadouts.Saves[^1]);
        Assert.False(_game.IsSeen(View.SaveBar));

        GameMainLoadSaveUIComponent.LoadVisibility.Set(true);
        _game.Run(0.1f);
        Assert.Equal(4, Rows().Length);
        // The filter ignores case and looks inside words, so "ab" finds the "tab" in "Ambush tab"
        // and the "AB" in "My AB save", but neither "Winter" nor "Loadout 1".
        View.FilterLoadField.Value = "ab";
        _game.Run(0.1f);
        Assert.Equal(["Ambush tab", "My AB save"], Rows().Select(row => row.Part<TextBlock>("gmo-load-item-name").Text));

        // Row 0 of the filtered list is entry 1 of Saves. Deleting "Winter" here would mean that
        // the index had been applied to the unfiltered list.
        _game.Click(Rows()[0].Part<Button>("gmo-load-item-delete"));
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
        Assert.Equal(["Winter", "My AB save", "Loadout 1"], loadouts.Saves);
        _game.Run(0.1f);
        // The filter still holds after the deletion, so just one row is left.
        _game.Click(Assert.Single(Rows()).Part<Button>("gmo-load-item-load"));
        Assert.Equal("My AB save", loadouts.Loaded);
        Assert.False(_game.IsSeen(View.LoadBar));

        GameMainLoadSaveUIComponent.SaveVisibility.Set(true);
        Assert.True(View.SaveNameField.IsFocused);
        _game.Press(Key.Enter);
        Assert.False(_game.IsSeen(View.SaveBar));
        // Three saves were left after the deletion, and Enter adds a second "Loadout 1"; this
        // handler accepts duplicate names.
        Assert.Equal(4, loadouts.Saves.Count);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void The_last_save_leaves_the_list_as_well()
    {
        var loadouts = new Loadouts { Saves = { "Winter" } };
        GameMainLoadSaveUIComponent.Instance!.SetLoadSaveUICom(loadouts);
        GameMainLoadSaveUIComponent.LoadVisibility.Set(true);
        _game.Run(0.1f);
        _game.Click(Assert.Single(Rows()).Part<Button>("gmo-load-item-delete"));
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
        _game.Run(0.1f);
        Assert.Empty(loadouts.Saves);
        // Row controls may remain in the visual tree after the list has become empty, so what
        // counts is that none of them is seen.
        Assert.DoesNotContain(Rows(), _game.IsSeen);
    }

    [Fact]
    public void Escape_closes_the_list_and_not_the_screen_below()
    {
        int closed = 0;
        // Counts only those exits that no one has used before. The first Escape has to be used up
        // by the load bar, so the count stays 0; the second one gets through and makes it 1.
        Action<ExitContext> below = context => closed += context.TryUse() ? 1 : 0;
        ExitEvent.Instance.AddListener(below);
        GameMainLoadSaveUIComponent.LoadVisibility.Set(true);
        _game.Press(Key.Escape);
        Assert.Equal((false, 0), (_game.IsSeen(View.LoadBar), closed));
        _game.Press(Key.Escape);
        Assert.Equal(1, closed);
        ExitEvent.Instance.RemoveListener(below);
    }

    /// <summary>
    /// Collects the content of the list items that exist in the visual tree, which is why the tests
    /// run the game briefly after a change before they ask for rows.
    /// </summary>
    private Control[] Rows() => [.. View.LoadList.GetVisualDescendants().OfType<ListBoxItem>().Select(item => (Control)item.Content!)];

    private sealed class Loadouts : ILoadSaveHandler
    {
        public List<string> Saves { get; } = [];
        public string? Loaded { get; private set; }
        public List<string> FilterLoadNames { get; } = [];

        /// <summary>
        /// The index refers to FilterLoadNames as last refreshed, so it is turned into a name
        /// first. Of equal names, the first in Saves is removed.
        /// </summary>
        public void HandleDelete(int index) => Saves.Remove(FilterLoadNames[index]);
        public void HandleLoad(int index) => Loaded = FilterLoadNames[index];
        public void HandleSave(string name) => Saves.Add(name);
        public void HandleOnSaveVisibilityChanged(bool visible) { }
        public void HandleOnLoadVisibilityChanged(bool visible) { }
        public string GetDefaultSaveName() => "Loadout 1";

        public void RefreshLoadList(FilterLoadName filter)
        {
            FilterLoadNames.Clear();
            FilterLoadNames.AddRange(Saves.Where(name => filter(name)));
        }
    }
}
