using System.IO.Compression;
using System.Net;
using System.Net.Sockets;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Builder;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class OperatorTests
{
    [Fact]
    public async Task Commands_reach_the_running_server()
    {
        await using TestServer server = await TestServer.StartAsync();
        TestPlayer player = await server.RegisterAsync("Loud One");
        Assert.Contains("is banned", await OperatorPipe.AskAsync(server.Data, ["ban", "loud one", "7"]));
        Assert.Equal(WebCode.Unauthorized, (await player.GetAsync<UserInfo>(WebPaths.UserInfo)).code);
        Assert.Contains("may come back", await OperatorPipe.AskAsync(server.Data, ["unban", player.Email]));
        Assert.True((await server.PostAsync<TokenPairContent>(WebPaths.Login, new LoginRequest { email = player.Email, password = TestServer.Password })).state);
        foreach ((string command, string reason) in new[] { ("ban nobody", "no player"), ("ban loud 7d", "not a number"), ("moderator loud one", "quotation marks"), ("block x off", "quotation marks"), ("block x", "no package"), ("pin x", "no post"), ("nonsense", "moderator PLAYER") })
            Assert.Contains(reason, (await Assert.ThrowsAsync<BadDataException>(() => OperatorPipe.AskAsync(server.Data, command.Split(' ')))).Message);
        Assert.Null(await OperatorPipe.AskAsync(server.Data + "-other", ["help"]));

        // The command ends the player's session, since the lobby only learns a role at the login.
        var ended = new List<string>();
        server.App.Services.GetRequiredService<AccountSessions>().Ended += (id, _) => ended.Add(id);
        Assert.Equal("Loud One is a player.", await OperatorPipe.AskAsync(server.Data, ["moderator", "loud one", "no"]));
        Assert.Equal([player.Id], ended);
    }

    [Theory]
    [InlineData("ban Ann 7 --Data here")]
    [InlineData("--Data here ban Ann 7")]
    [InlineData("ban --Data here Ann 7")]
    public void Settings_may_stand_before_a_command_and_behind_it(string line)
    {
        (string[] words, string[] settings) = OperatorCommands.Split(line.Split(' '));
        Assert.Equal(["ban", "Ann", "7"], words);
        Assert.Equal(["--Data", "here"], settings);
    }

    [Fact]
    public async Task A_server_starts_when_the_last_command_has_let_go_of_its_folder()
    {
        string data = Directory.CreateTempSubdirectory("tarnhold-server").FullName;
        Task<TestServer> start;
        await using (WebApplication command = await ServerHost.CreateAsync(["--Data", data]))
            start = TestServer.StartInAsync(data);
        await using (TestServer server = await start)
            Assert.NotNull(await OperatorPipe.AskAsync(data, ["help"]));
        Directory.Delete(data, recursive: true);
    }

    [Fact]
    public async Task A_file_brings_shop_campaign_and_news_and_a_judged_link_its_reward()
    {
        await using TestServer server = await TestServer.StartAsync(null, "--Rewards:TokensPerCheckIn", "2", "--Rewards:MostTokens", "2");
        string file = Path.Combine(server.Data, "news.json");
        await File.WriteAllTextAsync(file, """
            {"shop":[{"_id":"tank","name":"Tank","modPackUid":"timed","tokenCost":0.75,"mostInAll":2,"expireDurationInHours":24},{"_id":"gone","modPackUid":"gone","tokenCost":0.25},
               {"_id":"ship","modPackUid":"kept","tokenCost":0.25}],
             "campaigns":[{"slug":"show it","title":"Show it","maxRewards":1,"rewardPack":{"packName":"A tank","workshopPackGuids":["reward"]}}],
             "promotions":[{"id":"x","weight":1,"title":{"en-US":"Look"},"clickUrl":{"en-US":"https://example.org/x"}}],
             "posts":[{"key":"hi","title":{"en-US":"Hello","de-DE":"Hallo"},"text":{"en-US":"Text"}}],"release":{"appVersion":"2","resVersion":60}}
            """, TestContext.Current.CancellationToken);
        string loaded = (await OperatorPipe.AskAsync(server.Data, ["load", file]))!;
        Assert.StartsWith("Loaded: 1 campaigns", loaded);
        Assert.EndsWith(": timed, gone, kept, reward", loaded);
        Assert.Contains("cannot be loaded", (await Assert.ThrowsAsync<BadDataException>(() => OperatorPipe.AskAsync(server.Data, ["load", file + "x"]))).Message);

        // Two exchanges of 0.75 fit into 2 tokens, however many are requested at once. The second day is added to the first.
        TestPlayer player = await server.RegisterAsync("Buyer");
        foreach (string package in new[] { "timed", "kept" })
            await PublishAsync(server, package);
        await player.PostAsync<CheckInResult>(WebPaths.CheckIn, new EmptyRequestBody());
        ServerResponse<TokenExchangeResult>[] bought = await Task.WhenAll(Enumerable.Range(0, 8).Select(_ => player.PostAsync<TokenExchangeResult>(WebPaths.ShopExchange, new TokenExchangeRequest { itemId = "tank" })));
        Assert.Equal(2, bought.Count(static reply => reply.state));
        Assert.Equal(0.5f, (await player.GetAsync<CheckInStatus>(WebPaths.CheckInStatus)).content!.todayTokens!.netTokens);
        using var browser = new Browser(server, "de");
        await browser.SignInAsync(player.Email);
        Assert.Contains(SitePage.Date(TimeProvider.System.GetUtcNow().AddDays(2).ToUnixTimeMilliseconds()), browser.Text);

        // Packages that nobody can get are not sold, and permanent ones are paid only once.
        foreach ((string item, int code, float left) in new[] { ("gone", TokenErrorCode.ExchangeItemInactive, 0.5f), ("ship", 0, 0.25f), ("ship", 0, 0.25f) })
        {
            Assert.Equal(code, (await player.PostAsync<TokenExchangeResult>(WebPaths.ShopExchange, new TokenExchangeRequest { itemId = item })).code);
            Assert.Equal(left, (await player.GetAsync<CheckInStatus>(WebPaths.CheckInStatus)).content!.todayTokens!.netTokens);
        }

        await browser.OpenAsync("/events/show%20it");
        await browser.SendAsync("/events/show%20it?handler=Join");
        await browser.SendAsync("/events/show%20it?handler=Link", ("url", "https://example.org/my-battle"));
        Match link = Regex.Match(await OperatorPipe.AskAsync(server.Data, ["links"]) ?? "", "^(\\d+)  show it  Buyer  https://example.org/my-battle$");
        Assert.Contains("players cannot get", (await Assert.ThrowsAsync<BadDataException>(() => OperatorPipe.AskAsync(server.Data, ["approve", link.Groups[1].Value]))).Message);
        await PublishAsync(server, "reward");
        using var late = new Browser(server);
        await late.SignInAsync((await server.RegisterAsync("Late")).Email);
        await late.OpenAsync("/events/show%20it");
        await late.SendAsync("/events/show%20it?handler=Join");
        Assert.Equal("Done.", await OperatorPipe.AskAsync(server.Data, ["approve", link.Groups[1].Value]));

        // The only reward is gone, but the other player still had the form open.
        await late.SendAsync("/events/show%20it?handler=Link", ("url", "https://example.org/too-late"));
        Assert.Contains("do not earn this reward", late.Text);
        string second = (await OperatorPipe.AskAsync(server.Data, ["links"]))!.Split(' ')[0];
        Assert.EndsWith($"run approve {second} again.", await OperatorPipe.AskAsync(server.Data, ["approve", second]));
        SnsMyState state = (await player.GetAsync<SnsCampaignDetail>(WebPaths.CampaignDetail.Replace("{slug}", "show+it"))).content!.myState!;
        Assert.Equal((true, 1, true), (state.agreed, state.approvedCount, state.rewardGranted));
        Assert.Contains("A tank", await browser.OpenAsync("/account"));

        Assert.Equal("Hallo", (await server.PostAsync<ForumListV2Content>(WebPaths.ForumList, new ListForumPostsRequest { locale = "de-AT" })).content!.stickies[0].displayTitle);
        Assert.Equal("Look", (await server.GetAsync<PromoFeedContent>(WebPaths.PromoFeed)).content!.promotion!.title["en-US"]);
        using HttpResponseMessage click = await server.SendAsync(new HttpRequestMessage(HttpMethod.Get, $"{server.Address}/go/x?lc=en-US"));
        Assert.Equal("https://example.org/x", click.Headers.Location!.ToString());
        Assert.Contains("<res-ver>60</res-ver>", (await server.SendTextAsync(new HttpRequestMessage(HttpMethod.Get, $"{server.Address}/{WebPaths.At(WebPaths.ReleaseNote, "zh-CN")}"))).Text);
    }

    /// <summary>An event with a time that the server cannot read would never end.</summary>
    [Theory]
    [InlineData("31.12.2026", false)]
    [InlineData("05.06.2027", false)]
    [InlineData("18:00", false)]
    [InlineData("2027-06-31", false)]
    [InlineData("2027-06-30", true)]
    [InlineData("2027-06-30T18:00+02:00", true)]
    [InlineData("", true)]
    public void Campaigns_end_at_unambiguous_times(string time, bool isGood) => Assert.Equal(isGood, Campaigns.IsTimeOrEmpty(time));

    [Fact]
    public async Task News_that_is_loaded_again_keeps_its_pictures_once_and_what_it_no_longer_names_gives_way()
    {
        await using TestServer server = await TestServer.StartAsync();
        string file = Path.Combine(server.Data, "news.json");
        await File.WriteAllBytesAsync(Path.Combine(server.Data, "cover.png"), Convert.FromBase64String("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg=="), TestContext.Current.CancellationToken);
        foreach (string keys in new[] { "old,kept", "kept,new" })
        {
            IEnumerable<string> posts = keys.Split(',').Select(static key => $$"""{"key":"{{key}}","cover":"cover.png","title":{"en-US":"{{key}}"} }""");
            await File.WriteAllTextAsync(file, $$"""{"posts":[{{string.Join(',', posts)}}]}""", TestContext.Current.CancellationToken);
            await OperatorPipe.AskAsync(server.Data, ["load", file]);
        }

        ForumListV2Content forum = (await server.PostAsync<ForumListV2Content>(WebPaths.ForumList, new ListForumPostsRequest())).content!;
        Assert.Equal(["kept", "new"], forum.stickies.Select(static post => post.displayTitle).Order(StringComparer.Ordinal));
        Assert.Equal("old", Assert.Single(forum.posts).displayTitle);
        Assert.Single(Directory.GetFiles(Path.Combine(server.Data, "files"), "*", SearchOption.AllDirectories));
    }

    [Fact]
    public async Task The_link_for_a_new_password_goes_out_by_mail()
    {
        using var mailbox = new TcpListener(IPAddress.Loopback, 0);
        mailbox.Start();
        Task<string> letter = ReceiveAsync(mailbox);
        await using TestServer server = await TestServer.StartAsync(null, "--Mail:Host", "127.0.0.1", "--Mail:Port", $"{((IPEndPoint)mailbox.LocalEndpoint).Port}", "--Mail:From", "server@example.org");
        TestPlayer player = await server.RegisterAsync("Absent");

        // The sender of the request must not choose where the link in somebody else's e-mail leads.
        using var browser = new Browser(server, host: "thief.example.org");
        await browser.OpenAsync("/ForgetPass");
        await browser.SendAsync("/ForgetPass", ("email", player.Email));

        // Long lines are broken in an e-mail, each break marked by a sign (quoted-printable).
        string text = (await letter).Replace("=\r\n", "").Replace("=3D", "=");
        string link = Regex.Match(text, "http://\\S+").Value;
        Assert.StartsWith(server.Address, link);
        await browser.OpenAsync(new Uri(link).PathAndQuery);
        Assert.Contains("name=\"code\"", browser.Text);
        Assert.Contains("To: Absent@example.org", text);
    }

    private static async Task PublishAsync(TestServer server, string guid)
    {
        string archive = Path.Combine(server.Data, $"{guid}.zip");
        using (ZipArchive zip = ZipFile.Open(archive, ZipArchiveMode.Create))
        {
            using var description = new StreamWriter(zip.CreateEntry("package.json").Open());
            description.Write($$"""{"guid":"{{guid}}","modVersion":1,"buildTarget":"Universal"}""");
        }

        await using AsyncServiceScope scope = server.App.Services.CreateAsyncScope();
        await scope.ServiceProvider.GetRequiredService<Publisher>().PublishAsync(null, archive, guid, new PublishForm());
    }

    /// <summary>Mail server for a single e-mail.</summary>
    private static async Task<string> ReceiveAsync(TcpListener mailbox)
    {
        using TcpClient client = await mailbox.AcceptTcpClientAsync();
        using var reader = new StreamReader(client.GetStream());
        await using var writer = new StreamWriter(client.GetStream()) { AutoFlush = true, NewLine = "\r\n" };
        await writer.WriteLineAsync("220 here");
        var letter = new System.Text.StringBuilder();
        bool isLetter = false;
        while (await reader.ReadLineAsync() is { } line)
        {
            if (isLetter && line != ".")
            {
                letter.Append(line).Append("\r\n");
                continue;
            }

            isLetter = line == "DATA";
            await writer.WriteLineAsync(isLetter ? "354 go on" : line == "QUIT" ? "221 bye" : "250 fine");
            if (line == "QUIT")
                break;
        }

        return letter.ToString();
    }
}
