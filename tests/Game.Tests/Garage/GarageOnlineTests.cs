using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.Delegate;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Garage;

/// <summary>What the garage shows only while a service answers, and what the restricted edition leaves out.</summary>
public sealed class GarageOnlineTests : IDisposable
{
    public void Dispose() => (NetworkDelegateUtil.GetLobbyPlayerCountDelegate, NetworkDelegateUtil.QueryFeaturedModPackagesDelegate) = (null, null);

    [Fact]
    public void Banner_players_and_statistics_come_from_those_who_know()
    {
        using HeadlessGame game = GarageVisit.Begin();
        GaragePanel_ViewBinding garage = game.View<GaragePanel_ViewBinding>();
        Assert.False(garage.ModBanner.IsVisible || garage.OnlineStatus.IsVisible);

        garage = ReopenWithServices(game);
        Assert.Equal("1,234", garage.OnlineCountLabel.Text);
        Assert.Equal(["One", "Two"], GarageVisit.Names(garage.ModBannerTrack, "banner-name"));
        Assert.Equal(["88%"], GarageVisit.Names(garage.ModBannerTrack, "banner-rate"));
        game.Run(5);
        Assert.Contains("gp-mod-banner-dot-active", garage.ModBannerDots.Children[1].Classes);

        AccountManager.Instance.IsAuthenticated.Set(true);
        AccountManager.Instance.VehicleDetailSource = static _ => Task.FromResult<VehicleDetailContent?>(new() { summary = new() { kills = 471 } });
        BattleConfig_ViewBinding sheet = game.Open<BattleConfig_ViewBinding>("data", UDocUIEnum.BATTLE_CONFIG);
        Assert.Contains(sheet.ContentContainer.GetVisualDescendants().OfType<TextBlock>(), static label => label.Text == "471");
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void The_restricted_edition_has_no_tree_no_banner_and_no_nations()
    {
        using HeadlessGame game = GarageVisit.Begin(new Edition { IsSupervised = true });
        GaragePanel_ViewBinding garage = ReopenWithServices(game);
        Assert.False(game.IsSeen(garage.TechTreeButton) || game.IsSeen(garage.ModBanner) || game.IsSeen(garage.VehicleNationIcon));
        Assert.Empty(game.Errors);
    }

    private static GaragePanel_ViewBinding ReopenWithServices(HeadlessGame game)
    {
        NetworkDelegateUtil.GetLobbyPlayerCountDelegate = static () => 1234;
        NetworkDelegateUtil.QueryFeaturedModPackagesDelegate = static _ => Task.FromResult<List<FeaturedModPackageInfo>>(
            [new() { DisplayName = "One", RecommendationRate = 87.6f, TotalReviews = 3 }, new() { DisplayName = "Two" }]);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.GARAGE_PANEL);
        game.Run(0.1f);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GARAGE_PANEL);
        game.Run(0.5f);
        return game.View<GaragePanel_ViewBinding>();
    }
}
