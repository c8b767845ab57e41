/*
 * Drives the garage of a headless game by clicks and keys, and checks what its vehicle lists then
 * show: collections, the card strip, the side list, the tech tree and settings kept for one
 * vehicle. A test reads controls through `Garage`, which asks the game for the panel again at each
 * use, and compares display names that `NameOf` looks up by guid. Game time passes only when a
 * test or a helper lets it run, so the short `Run` calls between a click and a check give the
 * lists time to rebuild.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;
using static Vantrel.Tests.Garage.GarageVisit;

namespace Vantrel.Tests.UI.Garage;

/// <summary>The lists of vehicles, and the player's settings for single vehicles.</summary>
public sealed class VehicleListTests : IDisposable
{
    /// <summary>
    /// Created before the constructor body runs, so it already exists when `Begin` starts the game.
    /// </summary>
    private readonly OwnHome _home = new();
    private readonly HeadlessGame _game;

    public VehicleListTests() => _game = Begin();

    private GaragePanel_ViewBinding Garage => _game.View<GaragePanel_ViewBinding>();
    private static List<ClientUserVehicleQueue> Collections => CommonDataManager.Instance.GetVehicleCollections();

    public void Dispose()
    {
        // The reverse of the order of creation: the game ends while `_home` still exists.
        _game.Dispose();
        _home.Dispose();
    }

    [Fact]
    public void A_collection_is_made_filled_renamed_and_deleted()
    {
        // With no collection yet, the first child of the bar is the one that asks for a new name.
        // The collection made here then follows it as `Children[1]`.
        _game.Click(Garage.CollectionBar.Children[0]);
        Answer("Cats");
        _game.Click(Garage.VehicleGrid.Part<Control>("gp-card-add"));
        Pick(_game, "panther_g", "tiger_e");
        _game.Run(0.3f);
        // The grid also holds the title of the collection, hence three names for two vehicles.
        // Both sides are sorted, so the order of the cards does not matter.
        Assert.Equal(new[] { "Cats", NameOf("panther_g"), NameOf("tiger_e") }.Order(), Names(Garage.VehicleGrid).Order());

        _game.Click(Garage.VehicleGrid.Part<Button>("rename-btn"));
        Answer("Big cats");
        Assert.Equal("Big cats (2)", Garage.CollectionBar.Children[1].FindDescendantOfType<TextBlock>()!.Text);

        _game.Click(Garage.VehicleGrid.Part<Button>("delete-btn"));
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
        _game.Run(0.3f);
        Assert.Empty(Collections);
        // Without the collection the grid lists the catalogue again. More than 20 names cannot be
        // confused with the three seen before.
        Assert.True(Names(Garage.VehicleGrid).Length > 20);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Before_a_battle_a_collection_is_a_tab_and_a_click_on_the_map_chooses_the_start()
    {
        // The guid "gone" has no vehicle. The tab must therefore count two, and the card list must
        // leave it out.
        CommonDataManager.Instance.CreateVehicleCollection("Cats").vehicleGuids = ["panther_g", "tiger_e", "gone"];
        Choose("nvn", ("FriendTankNum", 1), ("EnemyTankNum", 1));
        // Disables the maps other than winter-pass, so that the battle has one possible place.
        MapDataManager.Instance.GetMapList().ForEach(static map => MapDataManager.Instance.SetMapDisabled(map, map.GetGuid() != "winter-pass"));
        _game.OpenForm(new NvsNGameMode());
        _game.Confirm();
        _game.RunUntil(() => !IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 10);
        VehiclePickPanel_ViewBinding pick = _game.View<VehiclePickPanel_ViewBinding>();
        Assert.Equal(["Cats (2)"], Names(pick.VPCollectionBar, "tab-label"));
        _game.Click(pick.VPCollectionBar.Children[0]);
        _game.Run(0.3f);
        // Only the names found are sorted, so the expected ones must be written in sorted order.
        Assert.Equal([NameOf("panther_g"), NameOf("tiger_e")], Names(pick.VPCardList).Order());

        _game.Click(Labels(pick.VPCardList).First());
        // The last mark on the map is taken to be the last zone, `[^1]` below. This relies on the
        // map adding its marks in the order of the zones.
        _game.Click(pick.VPMap.GetVisualDescendants().OfType<Control>().Last(static part => part.Classes.Contains("mm-spawn")));
        Assert.True(PointManager.Instance.GetSpawnZones(GameDataManager.PlayerTeam, ESpawnPointType.OnGround).Length > 1, "nothing to choose from");
        SpawnZone zone = PointManager.Instance.GetSpawnZones(GameDataManager.PlayerTeam, ESpawnPointType.OnGround)[^1];
        Assert.Single(pick.VPMap.GetVisualDescendants(), static part => part.Classes.Contains("mm-spawn-selected"));
        _game.Deploy();
        _game.RunUntil(() => Player.IsAlive, atMostSeconds: 20);
        Assert.Contains(zone.Points, point => Vector3.Distance(point.Transform.Position, Player.Vehicle!.GetPosition()) < 5);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Another_rank_and_nation_move_the_card_in_strip_and_tree()
    {
        _game.Show("tiger_e");
        int before = Array.IndexOf(Names(Garage.VehicleGrid), NameOf("tiger_e"));
        _game.Click(Garage.VehicleOverrideButton);
        _game.Click(Garage.RankOverrideToggle);
        _game.Click(Garage.NationOverrideToggle);
        // The field counts from zero: `MaxRank - 1` stands for `MaxRank`, as the check of
        // `GetRank` below confirms.
        Garage.RankOverrideField.Value = VehicleInfoManager.MaxRank - 1;
        // The field's value is an index into the nations without NONE, so the same filtered list
        // is built here to find the place of the m26's nation.
        Garage.NationOverrideField.Value = Array.IndexOf(Enum.GetValues<NationType>().Where(static nation => nation != NationType.NONE).ToArray(), TestField.Info("m26").GetNationType());
        _game.Press(Key.Escape);
        // One press closes the dialog and must go no further, because Escape in the bare garage
        // asks whether to quit.
        Assert.False(Garage.OverrideDialog.IsVisible || IsShown(UDocUIEnum.GAME_DIALOG));
        Assert.NotEqual(before, Array.IndexOf(Names(Garage.VehicleGrid), NameOf("tiger_e")));

        // Other players see the vehicle with the rank that its author gave it.
        VehicleInfo tiger = TestField.Info("tiger_e");
        Assert.Equal((VehicleInfoManager.MaxRank, tiger.rank), (tiger.GetRank(), tiger.ToLobby(isDiy: false).Rank));

        // The tree opens on the nation of the vehicle on show.
        TechTreePanel_ViewBinding tree = _game.Open<TechTreePanel_ViewBinding>(Garage.TechTreeButton, UDocUIEnum.TECH_TREE_PANEL);
        Assert.Contains(NameOf("m5a1"), Names(tree.TreeList));
        // The tiger now has the highest rank, expected in the last row. Scrolling there brings the
        // controls of that row into the visual tree.
        tree.TreeList.ScrollIntoView(tree.TreeList.ItemsSource!.Cast<object>().Count() - 1);
        _game.Run(0.1f);
        // Climbs from the name to the nearest ancestor that also contains a rank label, which is
        // the row. `Single` fails if the tiger is listed twice, for example still at its old rank.
        Control row = Labels(tree.TreeList).Single(label => label.Text == NameOf("tiger_e")).GetVisualAncestors().OfType<Control>()
            .First(static part => UDocUIUtil.FindElement<TextBlock>(part, "tt-rank-label") is not null);
        // The leading space keeps a numeral from matching the end of a longer one, as V would
        // match IV.
        Assert.EndsWith(" " + VehicleInfoManager.MaxRank.ToRomanDisplay(), row.Text("tt-rank-label"));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Hundreds_of_vehicles_need_few_cards_and_the_list_at_the_side_picks_one()
    {
        _game.Click(Garage.VehicleListButton);
        _game.Run(0.1f);
        TextBlock other = Labels(Garage.VehicleListHost).Skip(1).First(label => label.Text != Garage.VehicleNameLabel.Text);
        string? name = other.Text;
        _game.ScrollAndClick(other);
        WaitForVehicle(_game);
        Assert.Equal(name, Garage.VehicleNameLabel.Text);

        // A double click pins a vehicle before the others in both lists, whichever list was clicked.
        Control[] lists = [Garage.VehicleListHost, Garage.VehicleGrid];
        foreach (Control list in lists)
        {
            TextBlock second = Labels(list).ElementAt(1);
            name = second.Text;
            _game.ScrollAndClick(second);
            // Clicks the same position again without letting time pass, which makes the pair a
            // double click.
            _game.Click(_game.MiddleOf(second));
            _game.Run(0.1f);
            // After the second round two vehicles can be pinned, so either of the first two places
            // will do.
            Assert.All(lists, place => Assert.Contains(name, Names(place)[..2]));
        }

        // The open list follows changes of the catalogue.
        FillCatalogue(600);
        _game.Run(0.1f);
        Assert.Matches(@"^6\d\d/6\d\d$", Garage.VehicleListHost.Text("total-count"));
        _game.Press(Key.Escape);
        _game.Run(0.3f);
        Assert.Empty(Garage.VehicleListHost.Children);
        Assert.Matches(@"^6\d\d/6\d\d$", Garage.VehicleListButton.FindDescendantOfType<TextBlock>()!.Text);
        // Over 600 vehicles, yet at most 70 names: cards exist only for a part of the strip.
        Assert.InRange(Names(Garage.VehicleGrid).Length, 10, 70);

        // The offset asked for lies beyond the end, and the scroll viewer limits it to the last
        // possible one.
        Garage.VehicleScroll.Offset = new Avalonia.Vector(Garage.VehicleScroll.Extent.Width, 0);
        _game.Run(0.1f);
        Assert.InRange(Labels(Garage.VehicleGrid).Max(label => _game.MiddleOf(label).X), _game.MiddleOf(Garage.VehicleScroll).X, 2 * _game.MiddleOf(Garage.VehicleScroll).X);
        _game.Press(Key.Escape);
        Assert.Equal(LocalizationManager.Get("QuitGameConfirm"), GameDialog.Question);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void The_data_sheet_gives_one_vehicle_the_common_wheels()
    {
        const float commonTravel = 0.15f;
        Assert.NotEqual(commonTravel, TravelOf("panther_g"));
        BattleConfig_ViewBinding sheet = _game.Open<BattleConfig_ViewBinding>("data", UDocUIEnum.BATTLE_CONFIG);
        _game.ScrollAndClick(sheet.ContentContainer.Part<Button>("next"));
        _game.Press(Key.Escape);
        // `TravelOf` puts its vehicle on show. Asking for the tiger first means that the panther
        // is shown anew afterwards, and must get its changed wheels back.
        Assert.NotEqual(commonTravel, TravelOf("tiger_e"));
        Assert.Equal(commonTravel, TravelOf("panther_g"));

        float TravelOf(string guid) => _game.Show(guid).Object.GetBelow<WheelCollider>()!.SuspensionDistance;
    }

    private static string NameOf(string guid) => TestField.Info(guid).GetDisplayName();

    /// <summary>
    /// Waits for the prompt before typing, and after Enter for the lists to take over the name.
    /// </summary>
    private void Answer(string text)
    {
        _game.Run(0.2f);
        _game.Type(text);
        _game.Press(Key.Enter);
        _game.Run(0.3f);
    }
}
