/*
 * Runs a fresh server with very small limits past each of them and checks where it starts to
 * refuse. The limits go in as command-line settings. Some tests go through the web as players or
 * with a browser and read the status; others call the server's services directly and first put an
 * HttpContext with a chosen address into the accessor, as that address decides whose allowance is
 * used. The expected answers follow from how sizes add up against limits, so both must change
 * together.
 */
using System.Net;
using System.Text;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>All accounts of a home share its quotas.</summary>
public sealed class SubnetQuotaTests
{
    [Fact]
    public async Task All_accounts_of_a_home_share_the_room_for_its_files()
    {
        await using TestServer server = await TestServer.StartAsync(null, "--Files:MostPerAddress", "1", "--Files:MostPerPlayer", "1");
        // The blanks behind the JSON keep it valid and bring each design to a little over 300,000
        // bytes. Against a limit of one mebibyte, three fit (about 900,000) and a fourth does not
        // (about 1,200,000), although no player alone comes near it.
        string design = Convert.ToBase64String(Encoding.UTF8.GetBytes("""{"guid":"m","definedName":"Map","rules":[{"ruleGuid":"a","itemGuid":"barn"}]}""" + new string(' ', 300_000)));
        var answers = new List<int>();
        foreach (string name in new[] { "One", "Two", "Three", "Four" })
        {
            TestPlayer player = await server.RegisterAsync(name);
            var upload = new StringContent(WebJson.Write(new Base64UploadRequest { base64 = design }), Encoding.UTF8, "application/json");
            answers.Add((await server.SendTextAsync(new HttpRequestMessage(HttpMethod.Post, $"{server.Address}/{WebPaths.UploadMap}") { Content = upload }, player.Tokens.accessToken)).Status);
        }

        Assert.Equal([200, 200, 200, 429], answers);
    }

    /// <summary>Unfinished uploads occupy the disk for as long as their sender takes.</summary>
    [Fact]
    public async Task Uploads_on_their_way_count_with_the_files_of_their_home()
    {
        await using TestServer server = await TestServer.StartAsync(null, "--Files:MostPerAddress", "5", "--Files:MostPerPlayer", "1");
        SubnetQuotas quotas = server.App.Services.GetRequiredService<SubnetQuotas>();
        // There is no request here, so the address that the reservations are charged to is set by
        // hand.
        server.App.Services.GetRequiredService<IHttpContextAccessor>().HttpContext = new DefaultHttpContext { Connection = { RemoteIpAddress = IPAddress.Loopback } };
        // 3 MiB fit under the home's limit of 5, another 3 would make 6. Free space is given as
        // unlimited, so that it cannot be the reason for the refusal.
        quotas.ReserveUpload(1, 3 << 20, free: long.MaxValue);
        Assert.Throws<QuotaExceededException>(() => quotas.ReserveUpload(1, 3 << 20, free: long.MaxValue));
        // The amount given back is that of both calls, the refused one included: 3 + 3 MiB.
        quotas.ReleaseUpload(1, 6 << 20);
        quotas.ReserveUpload(1, 3 << 20, free: 9 << 20);
        // With 9 MiB free, 3 MiB went through and a single byte more does not. Assert.Throws wants
        // the exact type, so this refusal is told apart from that of the home's quota, which still
        // has room.
        Assert.Throws<LimitException>(() => quotas.ReserveUpload(1, 1, free: 9 << 20));
    }

    /// <param name="settings">Settings that allow one post for each subnet.</param>
    [Theory, InlineData("--Web:TextPerDay", "1"), InlineData("--Web:EntriesPerDay", "1")]
    public async Task Whatever_a_home_has_written_down_is_counted_together(params string[] settings)
    {
        var time = new TestClock(DateTimeOffset.UnixEpoch.AddYears(56));
        await using TestServer server = await TestServer.StartAsync(services => services.AddSingleton<TimeProvider>(time), settings);
        await WriteAsync("10.0.0.1");
        await Assert.ThrowsAsync<QuotaExceededException>(() => WriteAsync("10.0.0.1"));
        // A neighbouring IPv4 address has an allowance of its own.
        await WriteAsync("10.0.0.2");

        // Changes without a request have no limit.
        await WriteAsync(null);
        await WriteAsync(null);

        // A day is over after a day, even on a machine whose date was wrong.
        time.Correction = TimeSpan.FromHours(-1);
        time.Advance(TimeSpan.FromDays(1));
        await WriteAsync("10.0.0.1");

        async Task WriteAsync(string? address)
        {
            // The accessor keeps its context per asynchronous flow, so it is set in the same
            // method that saves.
            server.App.Services.GetRequiredService<IHttpContextAccessor>().HttpContext = address is null ? null : new DefaultHttpContext { Connection = { RemoteIpAddress = IPAddress.Parse(address) } };
            await using AsyncServiceScope scope = server.App.Services.CreateAsyncScope();
            ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
            // Two posts of 600,000 letters come to 1,200,000, so a limit of 1 lets the first
            // through and stops the second, be it counted in text or in entries. Nothing here asks
            // for a quota: the refusal comes out of saving.
            db.Add(new ForumPost { Category = "general", Texts = { ["en-US"] = new string('x', 600_000) } });
            await db.SaveChangesAsync(TestContext.Current.CancellationToken);
        }
    }

    [Fact]
    public async Task A_registration_that_is_refused_leaves_its_place_to_the_next()
    {
        await using TestServer server = await TestServer.StartAsync(null, "--Web:AccountsPerDay", "1");
        using var browser = new Browser(server);
        // A refused form comes back with status 200. Had either try used up the one account
        // allowed, the registration below would fail.
        for (int i = 0; i < 2; i++)
        {
            await browser.OpenAsync("/register");
            await browser.SendAsync("/register", ("nickName", "New"), ("email", "new@example.org"), ("password", "short"), ("agreed", "true"));
            Assert.Equal(HttpStatusCode.OK, browser.Status);
        }

        await browser.RegisterAsync("New");
        Assert.Equal("/account", browser.Place);
    }

    [Fact]
    public async Task A_text_that_is_too_much_for_today_still_stands_in_its_form()
    {
        await using TestServer server = await TestServer.StartAsync(null, "--Web:CommentsPerDay", "1");
        using var browser = new Browser(server);
        await browser.RegisterAsync("Talker");
        await browser.OpenAsync("/forum/new");
        await browser.SendAsync("/forum/new", ("category", "general"), ("title", "Title"), ("text", "Text"));
        string post = browser.Place;
        await browser.SendAsync($"{post}?handler=Comment", ("text", "First"));
        await browser.SendAsync($"{post}?handler=Comment", ("text", "Second"));
        Assert.Equal(HttpStatusCode.TooManyRequests, browser.Status);
        Assert.Contains(">First</div>", browser.Text);
        Assert.Contains(">Second</textarea>", browser.Text);
    }

    [Fact]
    public async Task The_form_for_a_new_password_tries_no_more_than_the_sign_in()
    {
        await using TestServer server = await TestServer.StartAsync(null, "--Web:LoginsPerMinute", "3");
        using var browser = new Browser(server);
        await browser.RegisterAsync("Guesser");
        var answers = new List<HttpStatusCode>();
        // Wrong guesses at the old password are answered with the page, until the limit for
        // signing in ends them with 429 on the third.
        for (int i = 0; i < 3; i++)
        {
            await browser.OpenAsync("/account");
            await browser.SendAsync("/account?handler=Password", ("old", "a guess"), ("password", "something else"));
            answers.Add(browser.Status);
        }

        Assert.Equal([HttpStatusCode.OK, HttpStatusCode.OK, HttpStatusCode.TooManyRequests], answers);
    }
}
