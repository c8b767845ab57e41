using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Frontend.Runtime.Impl.WorkshopImpl.Manager;
using Frontend.Runtime.Impl.WorkshopImpl.Query;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.Time.Testing;
using Vantrel.Core;
using Vantrel.Core.Delegate;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Xunit;

namespace Vantrel.Tests.Services;

/// <summary>Requests of the game against a server with arbitrary answers.</summary>
public sealed class WebRequestTests : IDisposable
{
    private const string Expired = """{"state":false,"code":1012}""";

    public void Dispose()
    {
        TokenStorage.ClearAll();
        Servers.Configure([]);
    }

    [Fact]
    public void Three_requests_that_find_the_token_expired_renew_it_once()
    {
        int refreshes = 0;
        using var server = new ScriptedServer(async request =>
        {
            if (request.Request.Path.Value!.Contains("RefreshToken"))
            {
                Interlocked.Increment(ref refreshes);
                await Task.Delay(100);
                await request.Response.WriteAsync("""{"state":true,"content":{"accessToken":"new","refreshToken":"next"}}""");
                return;
            }

            // The slowest request receives its refusal only after the others have renewed the session.
            if (request.Request.Headers.Authorization != "Bearer new")
                await Task.Delay(request.Request.Path == "/slow" ? 400 : 0);
            await request.Response.WriteAsync(request.Request.Headers.Authorization == "Bearer new" ? """{"state":true,"content":{"version":7}}""" : Expired);
        });
        using HeadlessGame game = Begin(server.Address);
        TokenStorage.SetTokens("old", "refresh");

        Task<long?>[] asked = [.. new[] { "a", "b", "slow" }.Select(Ask)];
        Assert.Equal([7L, 7L, 7L], game.ResultOf(Task.WhenAll(asked)));
        Assert.Equal(1, refreshes);
        Assert.Equal(("new", "next"), (TokenStorage.AccessToken, TokenStorage.RefreshToken));
        Assert.Empty(game.Errors);
    }

    /// <summary>Only a refusal by the server shows that the session has ended: after any other error, it may still be valid.</summary>
    [Theory]
    [InlineData("""{"state":false,"code":1012}""", 200, false)]
    [InlineData("""{"state":false,"code":1004}""", 200, false)]
    [InlineData("", 200, true)]
    [InlineData("<html>Please sign in to the hotel</html>", 200, true)]
    [InlineData("""{"state":true,"content":null}""", 200, true)]
    [InlineData("""{"_enc":"bm90IG91cnM="}""", 200, true)]
    [InlineData("busy", 503, true)]
    public void A_session_lasts_until_it_is_refused(string answer, int status, bool stays)
    {
        using var server = new ScriptedServer(async request =>
        {
            request.Response.StatusCode = status;
            await request.Response.WriteAsync(answer);
        });
        using HeadlessGame game = Begin(server.Address);
        TokenStorage.SetTokens("old", "refresh");
        Assert.False(game.ResultOf(AccountManager.Instance.RefreshAccessTokenAsync()));
        Assert.Equal(stays, TokenStorage.HasRefreshToken);
    }

    [Fact]
    public void Whatever_comes_back_a_request_ends_and_the_log_keeps_no_secret()
    {
        string answer = "";
        int status = 200;
        using var server = new ScriptedServer(async request =>
        {
            request.Response.StatusCode = status;
            await request.Response.WriteAsync(answer);
        });
        using HeadlessGame game = Begin(server.Address);
        AccountManager accounts = AccountManager.Instance;
        foreach ((int code, string text) in new[] { (200, "[]"), (200, "{"), (404, "{}"), (200, """{"state":false,"code":5,"message":"no"}"""), (200, "") })
        {
            (status, answer) = (code, text);
            Assert.Null(game.ResultOf(accounts.GetAsync<UserInfo>("x")));
            Assert.False(game.ResultOf(accounts.PostAsync("x", new EmptyRequestBody())));
            Assert.False(game.ResultOf(accounts.PostBinaryAsync("x", [1])));
            Assert.Equal(text.Contains("\"code\":5") ? 5 : -1, game.ResultOf(accounts.PostWithCodeAsync<EmptyRequestBody, UserInfo>("x", new EmptyRequestBody())).code);
        }

        // A player without a clan gets an answer that says so, which must differ from a lost answer.
        (status, answer) = (200, """{"state":true}""");
        Assert.Null(game.ResultOf(accounts.GetMyClan())!.clan);

        status = 500;
        Assert.Null(game.ResultOf(accounts.GetMyClan()));
        Assert.Null(game.ResultOf(accounts.GetRawAsync($"{server.Address}/auth/qr/status?token=hush", isSigned: false)));
        Assert.Contains(game.Errors, static line => line.Contains("auth/qr/status error"));
        Assert.DoesNotContain(game.Errors, static line => line.Contains("hush"));
    }

    /// <summary>Screens make a row for each record of a list. Its texts are those of players, who may write braces.</summary>
    [Theory]
    [InlineData(500, 0, true)]
    [InlineData(60_000, 0, false)]
    [InlineData(1, 600_000, true)]
    public void A_list_is_refused_for_too_many_records_but_not_for_what_its_texts_say(int friends, int braces, bool isRead)
    {
        string list = string.Join(',', Enumerable.Repeat($"{{\"id\":\"{new string('{', braces)}\"}}", friends));
        using var server = new ScriptedServer(request => request.Response.WriteAsync("{\"state\":true,\"content\":{\"friends\":[" + list + "]}}"));
        using HeadlessGame game = Begin(server.Address);
        Assert.Equal(isRead, game.ResultOf(AccountManager.Instance.ListFriends()) is not null);
        Assert.Equal(isRead, game.ResultOf(WorkshopBackendApi.GetJsonAsync<FriendListContent>("list")).Ok);
        Assert.True(game.ResultOf(WorkshopBackendApi.GetJsonAsync<FriendListContent>("whole-list", isWholeList: true)).Ok);
    }

    [Fact]
    public void No_reply_leads_the_game_to_strangers_and_no_sign_in_goes_along_to_a_mirror()
    {
        using var stranger = new ScriptedServer(static request => request.Response.WriteAsync("mine"));
        using var mirror = new ScriptedServer(static request => request.Response.WriteAsync("""{"state":true,"content":{"version":7}}"""));
        using var server = new ScriptedServer(request =>
        {
            request.Response.Redirect(request.Request.Path == "/file" ? mirror.Address : stranger.Address);
            return Task.CompletedTask;
        });
        using HeadlessGame game = Begin(server.Address);
        Servers.Current!.mirrors.Add(mirror.Address);
        TokenStorage.SetTokens("secret", "refresh");

        Assert.Equal(7, game.ResultOf(Ask("file")));
        Assert.Equal(["GET /"], mirror.Requests);
        Assert.Null(game.ResultOf(Ask("elsewhere")));
        Assert.Null(game.ResultOf(AccountManager.Instance.GetExternalAsync(stranger.Address)));
        Assert.Empty(stranger.Requests);
        Assert.False(Servers.IsKnown(new Uri(server.Address.Replace("127.0.0.1", "192.0.2.1"))));
    }

    [Fact]
    public void Only_the_certificate_with_the_known_fingerprint_hears_the_password()
    {
        using X509Certificate2 certificate = MakeCertificate();
        using var server = new ScriptedServer(static request => request.Response.WriteAsync("""{"state":true}"""), certificate);
        string print = certificate.GetCertHashString(HashAlgorithmName.SHA256).ToLowerInvariant();

        using HeadlessGame game = Begin($"{server.Address}#sha256={print.Replace(print[0], print[0] == '0' ? '1' : '0')}");
        Assert.Equal(ELoginResult.NetworkError, game.ResultOf(AccountManager.Instance.Login("me@home", "secret")));
        Assert.True(AccountManager.HasUntrustedCertificate);
        Assert.Empty(server.Requests);

        // Packages of the server's former address count as its own as soon as it has proved its identity.
        Servers.Configure(["--server", $"{server.Address}#sha256={print}"]);
        var package = new WorkshopSubscribeInfo { server = $"https://before.example#sha256={print}" };
        Assert.False(WorkshopSubscriptionStore.IsOfThisServer(package));
        Assert.Equal(ELoginResult.Success, game.ResultOf(AccountManager.Instance.Login("me@home", "secret")));
        Assert.True(WorkshopSubscriptionStore.IsOfThisServer(package));
    }

    [Theory]
    [InlineData("https://example.org:443#sha256=ab", "ab", DefaultPorts.Lobby, DefaultPorts.Workshop)]
    [InlineData("https://example.org#sha256=ab,lobby=56564,workshop=53784", "ab", 56564, 53784)]
    [InlineData("https://example.org/#lobby=7", "", 7, DefaultPorts.Workshop)]
    [InlineData("https://example.org#lobby=70000,x", "", DefaultPorts.Lobby, DefaultPorts.Workshop)]
    public void An_address_for_friends_brings_the_ports_that_are_not_the_usual_ones(string address, string print, int lobby, int workshop)
    {
        Assert.True(ServerEntry.TryParse(address, out ServerEntry? server));
        Assert.Equal(("https://example.org", print, lobby, workshop), (server.web.Replace(":443", ""), server.fingerprint, server.lobbyPort, server.workshopPort));
    }

    /// <summary>Only the proxy can resolve the server's name, so no request can bypass the proxy.</summary>
    [Fact]
    public void The_player_s_proxy_leads_to_the_server_and_sees_no_more_than_its_name()
    {
        using X509Certificate2 certificate = MakeCertificate();
        using var server = new ScriptedServer(static request => request.Response.WriteAsync("""{"state":true,"content":{"version":7}}"""), certificate);
        using var proxy = new TunnelProxy(new Uri(server.Address).Port);
        using HeadlessGame game = Begin($"https://server.invalid#sha256={certificate.GetCertHashString(HashAlgorithmName.SHA256)}");
        Assert.Null(game.ResultOf(Ask("x")));

        try
        {
            ServerHttpHandler.ApplyProxy(new MiscSetting { httpProxyEnable = EToggleOption.opened, httpProxyUrl = $"http://me:pass%20word@127.0.0.1:{proxy.Port}" });
            TokenStorage.SetTokens("secret", "refresh");
            Assert.Equal(7, game.ResultOf(Ask("x")));
            Assert.Equal(["GET /x Bearer secret"], server.Requests);
            Assert.Equal(["CONNECT server.invalid:443 me:pass word"], proxy.Requests);
        }
        finally
        {
            ServerHttpHandler.ApplyProxy(new MiscSetting());
        }
    }

    [Theory]
    [InlineData("proxy.firm.local:3128", "http://proxy.firm.local:3128/")]
    [InlineData("127.0.0.1:8080", "http://127.0.0.1:8080/")]
    [InlineData("me:word@proxy:1", "http://me:word@proxy:1/")]
    [InlineData("socks5://proxy:1080", "socks5://proxy:1080/")]
    [InlineData("ftp://proxy", null)]
    [InlineData("my proxy", null)]
    public void A_proxy_is_written_as_browsers_and_systems_do(string typed, string? address) =>
        Assert.Equal(address, ServerHttpHandler.ParseProxy(typed)?.AbsoluteUri);

    [Fact]
    public void What_is_stored_for_one_server_is_no_other_s_and_no_other_user_s()
    {
        Servers.Configure(["--server", "https://one.example"]);
        TokenStorage.SetTokens("access", "refresh");
        TokenStorage.Password = "pass word";
        TokenStorage.TokenOwnerEmail = "me@home";

        Servers.Configure(["--server", "https://two.example"]);
        Assert.Equal((null, null, null), (TokenStorage.AccessToken, TokenStorage.Password, TokenStorage.TokenOwnerEmail));
        Servers.Configure(["--server", "https://one.example"]);
        Assert.Equal(("access", "pass word", "me@home"), (TokenStorage.AccessToken, TokenStorage.Password, TokenStorage.TokenOwnerEmail));

        string file = Path.Combine(GamePaths.User, "values.json");
        Assert.DoesNotContain("pass word", File.ReadAllText(file));
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(file));

        Servers.Configure(["--server", "https://two.example"]);
        TokenStorage.AccessToken = "other";
        Servers.Configure(["--server", "https://one.example"]);
        Assert.Null(TokenStorage.Password);
    }

    /// <summary>Two laptops have the same address at their hotspots, and an attacker can combine a friend's digest with his own address.</summary>
    [Theory]
    [InlineData("https://192.168.137.1#sha256=aa", "https://192.168.137.1#sha256=AA", true, true)]
    [InlineData("https://192.168.137.1#sha256=aa", "https://192.168.137.1#sha256=bb", false, false)]
    [InlineData("https://192.168.137.1#sha256=aa", "https://10.0.0.1#sha256=aa", false, true)]
    [InlineData("https://192.168.137.1", "https://192.168.137.1#sha256=aa", true, false)]
    [InlineData("https://192.168.137.1#sha256=aa", "https://192.168.137.1", true, false)]
    [InlineData("192.168.137.1", "192.168.137.1", true, false)]
    [InlineData("", "https://192.168.137.1", false, false)]
    public void What_is_kept_for_a_server_goes_by_address_and_certificate(string kept, string address, bool isIts, bool isItsCertificate)
    {
        Assert.True(ServerEntry.TryParse(address, out ServerEntry? server));
        kept = ServerEntry.TryParse(kept, out ServerEntry? before) ? before.Id : kept;
        Assert.Equal((isIts, isItsCertificate), (server.MatchesId(kept), server.HasCertificateOf(kept)));

        // From now on the package belongs to this server, and a known digest is not lost.
        Assert.True(server.MatchesId(server.ResolveId(kept)));
        Assert.Equal(isIts ? kept.Contains('#') || address.Contains('#') : address.Contains('#'), server.ResolveId(kept).Contains('#'));
    }

    [Fact]
    public async Task A_reply_may_come_slowly_as_long_as_it_comes()
    {
        Assert.Equal(5, (await AskAsync(secondsForEach: 9)).Length);
        await Assert.ThrowsAsync<TimeoutException>(() => AskAsync(secondsForEach: 11));

        static async Task<byte[]> AskAsync(int secondsForEach)
        {
            var time = new FakeTimeProvider();
            using var http = new HttpClient(new SlowLine(time, TimeSpan.FromSeconds(secondsForEach))) { Timeout = Timeout.InfiniteTimeSpan, MaxResponseContentBufferSize = 5 };
            using var request = new HttpRequestMessage(HttpMethod.Get, "http://127.0.0.1/");
            return await http.SendWithIdleTimeoutAsync(request, seconds: 10, TestContext.Current.CancellationToken, time);
        }
    }

    private static async Task<long?> Ask(string path) => (await AccountManager.Instance.GetAsync<JsonListVersionContent>(path))?.version;

    /// <summary>Sends five bytes, one after the other.</summary>
    private sealed class SlowLine(FakeTimeProvider time, TimeSpan forEach) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            Task.FromResult(new HttpResponseMessage { Content = new StreamContent(new Bytes(time, forEach)) });

        private sealed class Bytes(FakeTimeProvider time, TimeSpan forEach) : MemoryStream(new byte[5])
        {
            public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancel = default)
            {
                time.Advance(forEach);
                return base.ReadAsync(buffer[..1], cancel);
            }
        }
    }

    private static X509Certificate2 MakeCertificate()
    {
        using RSA key = RSA.Create(2048);
        return new CertificateRequest("CN=home", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1).CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(-1), DateTimeOffset.UtcNow.AddDays(1));
    }

    private static HeadlessGame Begin(string address)
    {
        Servers.Configure(["--server", address]);
        return HeadlessGame.Start(1, static () => Scene.Create("root").Add<AccountManager>(), isPaced: true);
    }
}
