/*
 * Reads the endpoints from the routing table of a running test server and calls them with made-up
 * values, so a new endpoint is covered without a test of its own. InitializeAsync starts a server
 * and registers two players before a test, as xUnit makes a new instance for each. Endpoints()
 * gives method and path, and AskAsync turns them into a request. A refusal comes as HTTP 200 with
 * a code in the JSON, so the guest test reads the reply and not only the status.
 */
using System.Text;
using Microsoft.AspNetCore.Mvc.RazorPages;
using Microsoft.AspNetCore.Routing;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>
/// Calls the endpoints for games as a guest, as a stranger and as the owner. A new endpoint for guests has to be added to the list.
/// </summary>
public sealed class EndpointTests : IAsyncLifetime
{
    /// <summary>Paths without the common check for a signed-in player.</summary>
    private static readonly HashSet<string> ForGuests =
    [
        WebPaths.Login, WebPaths.SafeLogin, WebPaths.AccessLogin, WebPaths.RefreshToken, WebPaths.Region, WebPaths.QrCreate, WebPaths.QrStatus, WebPaths.QrPicture, WebPaths.SupervisedUpgrade,
        WebPaths.GameStatus, WebPaths.MxGameStatus, WebPaths.ReleaseNote, WebPaths.PromoFeed, WebPaths.PromoClick, WebPaths.AnalyticsStatus, WebPaths.AnalyticsEvent,
        WebPaths.ForumList, WebPaths.TranslatePostTitle, WebPaths.ShopItems, WebPaths.Campaigns, WebPaths.CampaignDetail, WebPaths.ReviewScore,
        WebPaths.SearchDesign, WebPaths.SearchMap, WebPaths.NewestMaps, WebPaths.SearchMapsByName, WebPaths.Files, WebPaths.SkinPacks, WebPaths.UgcFile, WebPaths.UgcRemotePath,
        WebPaths.PackagesPreinstall, WebPaths.PackageDetail, WebPaths.PackageShowcases, WebPaths.PackagesFeatured, WebPaths.PackagesBlocked, WebPaths.PackageDownload,
        WebPaths.PackageListVersion, WebPaths.PackageListFull, "site.css",

        // These paths have their own rules for guests, see DesignShareTests; the chat refuses them itself.
        WebPaths.UgcUpload, WebPaths.UgcQuery, WebPaths.UgcVote, WebPaths.ChatSocket
    ];

    private TestServer _server = null!;
    private TestPlayer _owner = null!, _stranger = null!;
    /// <summary>
    /// Goes into {clanId} in AskAsync. It must be set before the first request that should reach a
    /// real clan; until then the paths lead to no clan of the owner.
    /// </summary>
    private string _clan = "x";

    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.StartAsync();
        _owner = await _server.RegisterAsync("Owner");
        _stranger = await _server.RegisterAsync("Stranger");
    }

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    [Fact]
    public async Task Guests_get_what_is_for_everybody_and_a_refusal_for_the_rest()
    {
        // Collected instead of asserted one by one, so a single run names all endpoints that
        // answer wrongly.
        var wrong = new List<string>();
        foreach ((string method, string path) in Endpoints())
        {
            foreach (string? token in new[] { null, "ended" })
            {
                // A player with an old token must be told, or the game would show them the campaign as a guest.
                bool isOpen = ForGuests.Contains(path) && (token is null || path != WebPaths.CampaignDetail);
                (int status, string reply) = await AskAsync(method, path, "{}", token);
                // The comma ends the number, so a longer code with the same first digits does not
                // count.
                bool isRefused = reply.Contains($"\"code\":{WebCode.Unauthorized},", StringComparison.Ordinal) && status == 200;
                // Equal values mean a fault: an open path that refuses (true, true) or a closed
                // one that answers (false, false). The two paths named here may do either.
                if (isRefused == isOpen && path is not (WebPaths.AccessLogin or WebPaths.RefreshToken))
                    wrong.Add($"{method} {path} with token '{token}': {status} {reply}");
            }
        }

        Assert.Empty(wrong);
        // If a path is renamed, the list has to follow: each entry must equal the pattern of a
        // route, placeholders included.
        Assert.Empty(ForGuests.Except(Endpoints().Select(static endpoint => endpoint.Path)));
    }

    /// <summary>
    /// Takes the constants of WebPaths by reflection; a public field that is no constant would
    /// throw here. Routes() still contains the pages, so an address may also lead to a page.
    /// </summary>
    [Fact]
    public void Every_address_that_games_know_leads_somewhere() => Assert.Empty(typeof(WebPaths).GetFields().Select(static path => ((string)path.GetRawConstantValue()!).Trim('/'))
        .Except(Routes().Select(static route => route.RoutePattern.RawText!.Trim('/'))));

    [Fact]
    public async Task Strangers_neither_learn_nor_change_what_is_the_owners()
    {
        _clan = await ClanSetup.FoundAsync(_server, _owner, "Owners");
        await _owner.PostAsync<object>(WebPaths.ReportBattle, new ReportBattleRequest { vehicleGuid = "secret-tank", damage = 987_654 });
        await _owner.PostAsync<object>(WebPaths.CheckIn, new EmptyRequestBody());
        await _owner.PostAsync<object>(WebPaths.OnlinePing, new OnlinePingRequest { roomId = 4711 });
        await _owner.PostAsync<object>(WebPaths.Achievement, new AchievementRequest { achievementId = "first", title = "First" });
        string before = await LookAsync();

        // All fields that can name a player refer to the owner.
        string body = $$"""
            {"userId":"{{_owner.Id}}","targetId":"{{_owner.Id}}","requesterId":"{{_owner.Id}}","userIds":["{{_owner.Id}}"],"clanId":"{{_clan}}","email":"{{_owner.Email}}","keyword":"Owner",
             "achievementId":"first","steps":5,"vehicleGuid":"secret-tank","online":false,"qrToken":"x","itemId":"x","base64":""}
            """;
        // Joining is left out because a stranger may do it, and it changes the clan that the owner
        // sees.
        foreach ((string method, string path) in Endpoints().Where(static endpoint => endpoint.Path != WebPaths.ClanJoin))
        {
            (_, string reply) = await AskAsync(method, path, body, _stranger.Tokens.accessToken);
            Assert.DoesNotContain("987654", reply);
            Assert.DoesNotContain("4711", reply);
            Assert.DoesNotContain(_owner.Email, reply, StringComparison.OrdinalIgnoreCase);
        }

        Assert.Equal(before, await LookAsync());
        // Without these two checks, the test would also pass if the owner's data had never been
        // stored or shown.
        Assert.Contains("987654", before);
        Assert.Contains("4711", before);
    }

    /// <summary>Reads what the owner can see of their own data.</summary>
    private async Task<string> LookAsync()
    {
        // Each reply follows its path, so a difference shows where it arose. The texts of two
        // calls are compared, so a GET reply that changes by itself would fail the test. The
        // online status is a POST, so the loop does not reach it.
        var all = new StringBuilder();
        foreach ((string method, string path) in Endpoints().Where(static endpoint => endpoint.Method == "GET" && !ForGuests.Contains(endpoint.Path) && endpoint.Path != WebPaths.FriendsPending && endpoint.Path != WebPaths.StatsWeekly))
            all.AppendLine(path).AppendLine((await AskAsync(method, path, "", _owner.Tokens.accessToken, _owner.Id)).Reply);
        all.Append((await AskAsync("POST", WebPaths.OnlineStatus, $$"""{"userIds":["{{_owner.Id}}"]}""", _owner.Tokens.accessToken)).Reply);
        return all.ToString();
    }

    private IEnumerable<RouteEndpoint> Routes() => _server.App.Services.GetRequiredService<EndpointDataSource>().Endpoints.OfType<RouteEndpoint>();

    /// <summary>
    /// Pages are recognised by their PageActionDescriptor and left out. Only the first method of a
    /// route is asked, and GET is assumed if none is given. The leading slash goes, so that paths
    /// compare with the constants in WebPaths.
    /// </summary>
    private List<(string Method, string Path)> Endpoints() =>
    [
        .. Routes().Where(static endpoint => endpoint.Metadata.GetMetadata<PageActionDescriptor>() is null)
            .Select(static endpoint => (endpoint.Metadata.GetMetadata<IHttpMethodMetadata>()?.HttpMethods[0] ?? "GET", endpoint.RoutePattern.RawText!.TrimStart('/')))
    ];

    private async Task<(int Status, string Reply)> AskAsync(string method, string path, string body, string? token, string? userId = null)
    {
        // Fill in numbers where they are needed, the owner's data where they are asked for, and "x" for the rest.
        string filled = path.Replace("{version}", "1").Replace("{platform}", "1").Replace("{userId}", userId ?? _owner.Id).Replace("{clanId}", _clan).Replace("{vehicleGuid}", "secret-tank");
        int open;
        // Each round replaces the first placeholder that is left: "a/{b}/{c}" becomes "a/x/{c}",
        // then "a/x/x".
        while ((open = filled.IndexOf('{')) >= 0)
            filled = filled[..open] + "x" + filled[(filled.IndexOf('}') + 1)..];
        var request = new HttpRequestMessage(new HttpMethod(method), $"{_server.Address}/{filled}{(path is WebPaths.QrStatus ? "?token=x" : path is WebPaths.QrPicture ? "?code=x" : "")}");
        if (method == "POST")
            request.Content = new StringContent(body, Encoding.UTF8, "application/json");
        return await _server.SendTextAsync(request, token);
    }
}
