/*
 * Tests what the garage shows when its online services answer, and what stays hidden in the
 * restricted edition. A test starts its own headless game through GarageVisit.Begin, then acts by
 * clicks, keys or dispatched events and reads the view bindings. Online data arrives in two ways:
 * through static delegates on NetworkDelegateUtil, which ReopenWithServices fills before it builds
 * the panel anew, and through a ScriptedServer that answers HTTP requests. Because the delegates
 * are static, they outlive a game, and Dispose has to clear them.
 */
using Avalonia.Controls;
using Avalonia.VisualTree;
using Microsoft.AspNetCore.Http;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Delegate;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Services;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Garage;

/// <summary>Parts of the garage that need a service, and parts that the restricted edition hides.</summary>
public sealed class GarageOnlineTests : IDisposable
{
    private readonly OwnHome _home = new();

    /// <summary>
    /// The delegates go back to null here because the first test asserts that banner and player
    /// count are hidden before any service is set.
    /// </summary>
    public void Dispose()
    {
        (NetworkDelegateUtil.GetLobbyPlayerCountDelegate, NetworkDelegateUtil.QueryFeaturedModPackagesDelegate) = (null, null);
        _home.Dispose();
    }

    [Fact]
    public void Banner_players_and_statistics_come_from_those_who_know()
    {
        using HeadlessGame game = GarageVisit.Begin();
        GaragePanel_ViewBinding garage = game.View<GaragePanel_ViewBinding>();
        // With both delegates null, neither part shows. This makes the later values a result of
        // the services alone.
        Assert.False(garage.ModBanner.IsVisible || garage.OnlineStatus.IsVisible);

        // The panel is shown anew, so the old binding must be replaced by the returned one.
        garage = ReopenWithServices(game);
        Assert.Equal("1,234", garage.OnlineCountLabel.Text);
        Assert.Equal(["One", "Two"], GarageVisit.Names(garage.ModBannerTrack, "banner-name"));
        // The rate of 87.6 is rounded to 88%. Package "Two" sets neither rate nor reviews, and the
        // single expected entry means that it gets no rate label.
        Assert.Equal(["88%"], GarageVisit.Names(garage.ModBannerTrack, "banner-rate"));
        // Time passes until the banner has moved on from its first package, so the dot with index
        // 1 is the active one.
        game.Run(5);
        Assert.Contains("gp-mod-banner-dot-active", garage.ModBannerDots.Children[1].Classes);

        // Sign-in and server address are both in place before the sheet opens, so that it finds
        // them when it asks for the statistics.
        AccountManager.Instance.IsAuthenticated.Set(true);
        using var server = new ScriptedServer(static request => request.Response.WriteAsync("""{"state":true,"content":{"summary":{"kills":471}}}"""));
        using var address = server.ForTheGame();
        BattleConfig_ViewBinding sheet = game.Open<BattleConfig_ViewBinding>("data", UDocUIEnum.BATTLE_CONFIG);
        // The answer comes over HTTP after an unknown number of frames, so the test looks for the
        // text again and again instead of running for a fixed time.
        game.RunUntil(() => sheet.ContentContainer.GetVisualDescendants().OfType<TextBlock>().Any(static label => label.Text == "471"), atMostSeconds: 600);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void News_opened_again_before_a_slow_server_answers_tell_of_the_newest_version_once()
    {
        using HeadlessGame game = GarageVisit.Begin();
        Button news = game.View<GaragePanel_ViewBinding>().NewsButton;
        // Holds back the server's answers until the sheet has been opened twice. SetResult then
        // releases the waiting requests together, and a request that comes later passes without a
        // wait.
        var thinking = new TaskCompletionSource();
        using var server = new ScriptedServer(async request =>
        {
            await thinking.Task;
            await request.Response.WriteAsync("<release><app-ver>9.1</app-ver><res-ver>1</res-ver><lib-ver>1</lib-ver></release>");
        });
        using var address = server.ForTheGame();
        game.Open<BattleConfig_ViewBinding>(news, UDocUIEnum.BATTLE_CONFIG);
        game.Press(Key.Escape);
        game.Open<BattleConfig_ViewBinding>(news, UDocUIEnum.BATTLE_CONFIG);
        thinking.SetResult();
        game.RunUntil(() => Told() > 0, atMostSeconds: 600);
        // The loop above ends at the first line found. This extra second gives a second, unwanted
        // line time to appear; without it the count could be taken too early.
        game.Run(1);
        Assert.Equal(1, Told());

        // Asks for the view at each call, so it counts in the sheet that is open now. A text block
        // may have null as its text, and the comparison with true leaves it out.
        int Told() => game.View<BattleConfig_ViewBinding>().ContentContainer.GetVisualDescendants().OfType<TextBlock>().Count(static line => line.Text?.Contains("9.1") == true);
    }

    [Fact]
    public void A_newer_game_and_a_package_on_its_way_are_announced()
    {
        using HeadlessGame game = GarageVisit.Begin();
        var main = (GameMainPanel_UIViewResource)game.Screen<GameMainUICtrl>().ViewResource;
        Assert.False(main.upgradeBar.IsVisible);
        // The upgrade bar follows the last event: a download shows the fill and its progress text,
        // and the version event below swaps them for the version number.
        VtrEventManager.DispatchEvent(new GameMainDownloadStateEvent { UpgradeState = EUpgradeState.Downloading });
        VtrEventManager.DispatchEvent(new GameMainDownloadProgressEvent { Info = "3 of 4", Progress = 0.75f });
        Assert.Equal((true, false, "3 of 4"), (game.IsSeen(main.upgradeFill), game.IsSeen(main.upgradeVersion), main.upgradeProgress.Text));
        VtrEventManager.DispatchEvent(new GameMainCheckVersionEvent { Version = "9.1" });
        Assert.Equal((false, true, "9.1"), (game.IsSeen(main.upgradeFill), game.IsSeen(main.upgradeVersion), main.upgradeVersion.Text));
        game.Click(main.dismissUpgrade);
        Assert.False(main.upgradeBar.IsVisible);

        // The notice appears once per package in a process, so this one must be unknown to other tests.
        var package = new LoadedBundleInfo { guid = Guid.NewGuid().ToString(), name = "Late" };
        // Another vehicle stands in the garage while the panther gets its package and the pending
        // stage, so showing the panther afterwards is a real change that can raise the notice.
        game.Show("tiger_e");
        TestField.Info("panther_g").SetLoadedBundleInfo(package);
        CommonDataManager.Instance.CreateOrUpdateWorkshopSubscribeInfo(package.guid, 1, null, null).subscriptionStage = WorkshopSubscriptionStage.PendingInstall;
        game.Show("panther_g");
        GameDialog_ViewBinding dialog = game.View<GameDialog_ViewBinding>();
        Assert.Contains("Late", dialog.MessageLabel.Text);
        game.Click(dialog.ConfirmButton);
        // Leaving the panther and coming back gives the notice a second chance to appear. It must
        // not, as this package has been announced.
        game.Show("tiger_e");
        game.Show("panther_g");
        Assert.False(game.IsSeen(dialog.ConfirmButton));
    }

    [Fact]
    public void The_restricted_edition_has_no_tree_no_banner_and_no_nations()
    {
        using HeadlessGame game = GarageVisit.Begin(new Edition { IsSupervised = true });
        // The services are supplied here too, so a missing banner is due to the edition and not to
        // a lack of data.
        GaragePanel_ViewBinding garage = ReopenWithServices(game);
        // Assert.All goes through the whole list before it fails, and the name given to each check
        // tells which part was seen.
        Assert.All([garage.TechTreeButton, garage.ModBanner, garage.VehicleNationIcon, garage.ProfileButton, garage.root.Part<Control>("gen_NationTabBar")],
            (Control part) => Assert.False(game.IsSeen(part), part.Name));

        game.Click(garage.VehicleListButton);
        Assert.False(game.IsSeen(garage.VehicleListHost.Part<Button>("filter-btn")));
        game.Press(Key.Escape);
        BattleConfig_ViewBinding sheet = game.Open<BattleConfig_ViewBinding>("data", UDocUIEnum.BATTLE_CONFIG);
        string?[] texts = [.. sheet.ContentContainer.GetVisualDescendants().OfType<TextBlock>().Select(static label => label.Text)];
        Assert.DoesNotContain(LocalizationManager.Get("BattleStats"), texts);   // there is no server to ask
        Assert.DoesNotContain(LocalizationManager.Get("WheelColliderDescription"), texts);
        Assert.Empty(game.Errors);
    }

    /// <summary>
    /// Fills both delegates, then closes and reopens the garage panel so that the new one starts
    /// with them in place. Both answer at once, without a server. Bindings taken before this call
    /// belong to the removed panel.
    /// </summary>
    private static GaragePanel_ViewBinding ReopenWithServices(HeadlessGame game)
    {
        NetworkDelegateUtil.GetLobbyPlayerCountDelegate = static () => 1234;
        NetworkDelegateUtil.QueryFeaturedModPackagesDelegate = static _ => Task.FromResult<List<FeaturedModPackageInfo>>(
            [new() { DisplayName = "One", RecommendationRate = 87.6f, TotalReviews = 3 }, new() { DisplayName = "Two" }]);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.GARAGE_PANEL);
        // Frames run between removal and reopening, so that the old panel is gone before the new
        // one is asked for.
        game.Run(0.1f);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GARAGE_PANEL);
        game.Run(0.5f);
        return game.View<GaragePanel_ViewBinding>();
    }
}
