/*
 * Checks the profile's list of workshop subscriptions and the order in which download hosts are
 * tried. Both tests work on the running game's own profile, and the second also replaces the
 * static server list for a while.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Data.Profile;

public sealed class WorkshopProfileTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.StartAsPlayer(1);

    private static CommonDataManager Profile => CommonDataManager.Instance;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void An_update_keeps_what_it_does_not_name()
    {
        Profile.CreateOrUpdateWorkshopSubscribeInfo("a", 1, "folder", "Tank").subscriptionStage = WorkshopSubscriptionStage.Installed;
        Profile.CreateOrUpdateWorkshopSubscribeInfo("b", 1, "", "").subscriptionStage = WorkshopSubscriptionStage.PendingInstall;
        Profile.CreateOrUpdateWorkshopSubscribeInfo("c", 1, "", "");
        // An empty folder and a null name mean "not given", so "folder" and "Tank" stay while the
        // version rises from 1 to 2.
        Profile.CreateOrUpdateWorkshopSubscribeInfo("a", 2, "", null);

        Assert.True(Profile.TryGetWorkshopSubscribeInfoFromFolder("folder", out WorkshopSubscribeInfo? tank));
        Assert.Equal((2, "Tank"), (tank.version, tank.packageName));
        // A new subscription counts as not downloaded until its stage is set, which was done for
        // "a" and "b" only.
        Assert.Equal("c", Assert.Single(Profile.GetNotDownloadedSubscribeInfos()).guid);
        Profile.RemoveWorkshopSubscription("a");
        Assert.Empty(Profile.GetInstalledSubscribeInfos());
    }

    [Fact]
    public void After_a_failure_the_next_host_is_tried_and_links_without_an_address_stay_hidden()
    {
        File.WriteAllText(Path.Combine(GamePaths.User, Servers.FileName), """{ "servers": [{ "web": "https://a.example/", "mirrors": ["https://b.example", "https://c.example/"] }] }""");
        try
        {
            Servers.Configure([]);
            Profile.GetMiscSetting().downloadSource = EDownloadSource.Cloudflare;
            // Both lists follow the same circle a, c, b and differ only in where they enter it.
            // Slashes at the end are removed.
            Assert.Equal(["https://b.example", "https://a.example", "https://c.example"], DownloadSourceConfig.GetWorkshopHosts(3));
            Assert.Equal(["https://a.example", "https://c.example", "https://b.example"], DownloadSourceConfig.GetWorkshopHosts(1));
        }
        finally
        {
            // The file must go before the servers are configured again, or the example hosts would
            // be read once more and stay for later tests.
            File.Delete(Path.Combine(GamePaths.User, Servers.FileName));
            Servers.Configure([]);
        }

        Assert.Empty(DownloadSourceConfig.GetWorkshopHosts(0));
        Assert.All(UrlConst.GetSocialLinks(), link => Assert.StartsWith("http", link.url));
    }
}
