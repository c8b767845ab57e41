/*
 * Tests how players get into their accounts and what keeps others out, against a running server
 * that is asked over HTTP, TLS and the lobby's connection. A test typically registers a player,
 * takes tokens or tickets and checks the answers: a refusal is a code in the body, but too many
 * tries give the HTTP status 429. Expiry, lockouts and bans are tested by moving a clock that the
 * server shares, not by waiting. Tests that need special settings or a restart start servers of
 * their own, without this clock.
 */
using System.Diagnostics;
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;
using GServerSharedLibs.Lib;
using Microsoft.AspNetCore.Identity;
using Microsoft.EntityFrameworkCore;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Options;
using Network.Common;
using Network.Lobby;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class LoginTests : IAsyncLifetime
{
    private readonly TestClock _time = new(DateTimeOffset.FromUnixTimeSeconds(1_800_000_000));
    private TestServer _server = null!;

    /// <summary>
    /// xUnit makes a new object for each case, each row of data included, so every case has its own
    /// server and clock.
    /// </summary>
    public async ValueTask InitializeAsync() => _server = await TestServer.StartAsync(services => services.AddSingleton<TimeProvider>(_time));

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    /// <summary>
    /// Sends the same digest to both paths: SafeLogin opens the account, Login takes it for a wrong
    /// password. The address in capitals shows that case does not count. An unknown address gets
    /// the same code as a wrong password, so the answer does not tell who has an account.
    /// </summary>
    [Fact]
    public async Task A_password_opens_the_account_as_it_is_and_as_a_digest()
    {
        TestPlayer player = await _server.RegisterAsync("Жук 7");
        Assert.Equal("Жук 7", player.Info.nickName);

        var login = new LoginRequest { email = player.Email.ToUpperInvariant(), password = DigestPasswordHasher.Digest(TestServer.Password) };
        Assert.True((await _server.PostAsync<TokenPairContent>(WebPaths.SafeLogin, login)).state);
        Assert.Equal(WebCode.WrongPassword, (await _server.PostAsync<TokenPairContent>(WebPaths.Login, login)).code);
        Assert.Equal(WebCode.WrongPassword, (await _server.PostAsync<TokenPairContent>(WebPaths.Login, new LoginRequest { email = "nobody@example.org", password = "x" })).code);
        Assert.True((await _server.PostAsync<TokenPairContent>(WebPaths.AccessLogin, new AccessLoginRequest { accessToken = player.Tokens.accessToken })).state);
    }

    [Theory]
    [InlineData("Жук-7 bis", true)]
    [InlineData("T\u0430rnhold", false)]
    [InlineData("\u3164\u3164", false)]
    [InlineData("O  Neill", false)]
    [InlineData("Ｏ neill", false)]
    [InlineData("TarnhoId", false)]
    [InlineData("T\u0251rnhold", false)]
    public async Task No_name_passes_for_another(string name, bool isFree)
    {
        await _server.RegisterAsync("O Neill");
        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        Assert.Equal(isFree, (await scope.ServiceProvider.GetRequiredService<SignInService>().RegisterAsync("new@example.org", name, TestServer.Password)).Succeeded);
    }

    /// <summary>With other spellings of an address, one person could be sent many times the letters that the limit allows.</summary>
    [Theory]
    [InlineData("ann.o'neill+game@müller.de", true)]
    [InlineData("a<victim@x.org>", false)]
    [InlineData("(b)victim@x.org", false)]
    [InlineData("\"v\\ictim\"@x.org", false)]
    [InlineData("victim\t@x.org", false)]
    [InlineData("victim@x.org.", false)]
    [InlineData("victim@x\u00AD.org", false)]
    [InlineData("victim@ｘ.org", false)]
    public async Task An_address_is_accepted_in_one_spelling(string email, bool isAccepted)
    {
        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        // Name and password are the same in each row, so the address alone decides. Quotes,
        // comments in brackets, a tab, a final dot, a soft hyphen and a full-width letter are
        // refused; apostrophe, plus sign and umlaut are not.
        Assert.Equal(isAccepted, (await scope.ServiceProvider.GetRequiredService<SignInService>().RegisterAsync(email, "Player", TestServer.Password)).Succeeded);
    }

    /// <summary>The Vietnamese keyboard of Windows types diacritics as separate characters; on phones, the letters are composed.</summary>
    [Fact]
    public async Task Names_and_passwords_are_the_same_from_every_keyboard()
    {
        // Both show the same text, but the first has 12 characters and the second 10: an e with
        // two combining marks is a single letter there.
        const string typed = "Nguye\u0302\u0303n 123", whole = "Nguy\u1EC5n 123";
        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        Assert.True((await scope.ServiceProvider.GetRequiredService<SignInService>().RegisterAsync("new@example.org", typed, typed)).Succeeded);
        // There is one account on this server, so Single finds it. The context of this scope
        // tracks it, and saves the new hash below.
        Account account = await scope.ServiceProvider.GetRequiredService<ServerDb>().Set<Account>().SingleAsync(TestContext.Current.CancellationToken);
        Assert.Equal(whole, account.NickName);
        Assert.True(await OpensAsync(typed) && await OpensAsync(whole));

        // An older server hashed the password as typed.
        account.PasswordHash = new PasswordHasher<Account>().HashPassword(account, DigestPasswordHasher.Digest(typed));
        await scope.ServiceProvider.GetRequiredService<ServerDb>().SaveChangesAsync(TestContext.Current.CancellationToken);
        // The stored hash now belongs to the digest of the uncomposed text, so the server has to
        // try the password as typed too, not only its composed form.
        Assert.True(await OpensAsync(typed));

        async Task<bool> OpensAsync(string password) => (await _server.PostAsync<TokenPairContent>(WebPaths.Login, new LoginRequest { email = "new@example.org", password = password })).state;
    }

    /// <summary>
    /// With 16 at once, all guesses are sent together, and the count must hold even if requests
    /// overlap.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(16)]
    public async Task Guessing_stops_after_some_tries_even_for_the_right_password(int atOnce)
    {
        TestPlayer player = await _server.RegisterAsync("Patient");
        async Task<int> TryAsync(string password) => (await _server.PostAsync<TokenPairContent>(WebPaths.Login, new LoginRequest { email = player.Email, password = password })).code;

        var answers = new List<int>();
        // The numbers go on from the answers so far, so no guess is repeated. One at a time takes
        // 16 rounds, 16 at once a single round; both end with exactly 16 answers, 5 of them judged
        // and 11 locked out.
        while (answers.Count < 16)
            answers.AddRange(await Task.WhenAll(Enumerable.Range(answers.Count, atOnce).Select(static number => $"guess {number}").Select(TryAsync)));
        Assert.Equal((5, 11), (answers.Count(static code => code == WebCode.WrongPassword), answers.Count(static code => code == WebCode.LockedOut)));
        Assert.Equal(WebCode.LockedOut, await TryAsync(TestServer.Password));

        _time.Advance(TimeSpan.FromMinutes(6));
        Assert.Equal(WebCode.Ok, await TryAsync(TestServer.Password));
    }

    [Fact]
    public async Task A_stranger_who_guesses_does_not_lock_the_player_out()
    {
        TestPlayer player = await _server.RegisterAsync("Target");
        using HttpClient stranger = From("127.0.0.2");
        foreach (string email in new[] { player.Email, "nobody@example.org" })   // the sender must not learn who has an account
        {
            // The first five guesses are judged, the sixth is locked out. The second address
            // begins again with five although the sender is the same, so tries are counted for
            // each account name, and one without an account behaves alike.
            for (int i = 0; i < 6; i++)
                Assert.Equal(i < 5 ? WebCode.WrongPassword : WebCode.LockedOut, await TryAsync(stranger, email, "a guess"));
        }

        using HttpClient home = From("127.0.0.1");
        // The clock has not moved since the stranger was locked out; the player gets in because
        // this request comes from another address.
        Assert.Equal(WebCode.Ok, await TryAsync(home, player.Email, TestServer.Password));

        async Task<int> TryAsync(HttpClient http, string email, string password)
        {
            using HttpResponseMessage response = await http.PostAsync($"{_server.Address}/{WebPaths.Login}",
                new StringContent(WebJson.Write(new LoginRequest { email = email, password = password }), Encoding.UTF8, "application/json"), TestContext.Current.CancellationToken);
            return WebJson.Read<ServerResponse<TokenPairContent>>(await response.Content.ReadAsStringAsync(TestContext.Current.CancellationToken))!.code;
        }
    }

    [Fact]
    public async Task Whoever_tries_many_passwords_has_to_wait_but_downloads_do_not()
    {
        await using TestServer server = await TestServer.StartAsync(null, "--Web:LoginsPerMinute", "3", "--Web:RequestsPerSecond", "1");
        // An empty object is enough: a failed login still has status 200, so the status tells only
        // whether the limit let the request through.
        async Task<int> StatusAsync(HttpMethod method, string path) =>
            (await server.SendTextAsync(new HttpRequestMessage(method, $"{server.Address}/{path}") { Content = method == HttpMethod.Post ? new StringContent("{}", Encoding.UTF8, "application/json") : null })).Status;

        for (int i = 0; i < 4; i++)
            Assert.Equal(200, await StatusAsync(HttpMethod.Get, "login"));
        for (int i = 0; i < 3; i++)
            Assert.Equal(200, await StatusAsync(HttpMethod.Post, WebPaths.Login));
        Assert.Equal(429, await StatusAsync(HttpMethod.Post, WebPaths.Login));
        // Far more requests than either limit allows: a 404 each time, and not 429, shows that
        // this path is not held back.
        for (int i = 0; i < 50; i++)
            Assert.Equal(404, await StatusAsync(HttpMethod.Get, "gcs/none"));
    }

    /// <summary>If the server trusted the X-Forwarded-For header of every sender, anybody could claim a new address with each try.</summary>
    [Theory]
    [InlineData("127.0.0.1", "", 200)]
    [InlineData("127.0.0.2", "", 429)]
    [InlineData("127.0.0.2", "10.0.0.7, 127.0.0.0/30", 200)]
    public async Task Only_a_known_proxy_says_who_tries(string sender, string proxies, int status)
    {
        // One login a minute is allowed, and each of three tries claims another address. If the
        // sender is believed, each try counts alone and the last gets 200; otherwise all three
        // count for the sender, and the last gets 429. The first two rows differ only in the
        // sender. In the third, the /30 range covers the four addresses that end in 0 to 3, and so
        // the sender that ends in 2.
        await using TestServer server = await TestServer.StartAsync(null, "--ForwardedHeaders_Enabled", "true", "--Web:LoginsPerMinute", "1", "--Web:Proxies", proxies);
        using HttpClient http = From(sender);
        int last = 0;
        for (int i = 1; i <= 3; i++)
        {
            using HttpResponseMessage response = await http.SendAsync(new HttpRequestMessage(HttpMethod.Post, $"{server.Address}/{WebPaths.Login}")
            {
                Headers = { { "X-Forwarded-For", $"10.1.1.{i}" } },
                Content = new StringContent("{}", Encoding.UTF8, "application/json")
            }, TestContext.Current.CancellationToken);
            last = (int)response.StatusCode;
        }

        Assert.Equal(status, last);
    }

    [Fact]
    public async Task An_old_token_is_refused_with_status_200_and_a_refresh_helps_until_a_ban()
    {
        TestPlayer player = await _server.RegisterAsync("Steady");
        // Two hours outlast the access token but not the refresh token.
        _time.Advance(TimeSpan.FromHours(2));
        Assert.Equal(WebCode.Unauthorized, (await player.GetAsync<UserInfo>(WebPaths.UserInfo)).code);
        Assert.Equal(WebCode.Unauthorized, (await _server.GetAsync<UserInfo>(WebPaths.UserInfo, "nonsense")).code);

        var refresh = new RefreshTokenRequest { refreshToken = player.Tokens.refreshToken };
        TokenPairContent fresh = (await _server.PostAsync<TokenPairContent>(WebPaths.RefreshToken, refresh)).content!;
        Assert.Equal(player.Id, (await _server.GetAsync<UserInfo>(WebPaths.UserInfo, fresh.accessToken)).content!.id);

        // Neither kind of token can replace the other.
        Assert.Equal(WebCode.Unauthorized, (await _server.GetAsync<UserInfo>(WebPaths.UserInfo, fresh.refreshToken)).code);
        Assert.Equal(WebCode.Unauthorized, (await _server.PostAsync<TokenPairContent>(WebPaths.RefreshToken, new RefreshTokenRequest { refreshToken = fresh.accessToken })).code);

        // This scope has loaded the account before, and must notice the ban all the same.
        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        IChatPeople people = scope.ServiceProvider.GetRequiredService<IChatPeople>();
        Assert.NotNull(await people.WhoIsAsync(fresh.accessToken));
        await _server.App.Services.GetRequiredService<IAccounts>().BanAsync(player.Id, _time.GetUtcNow().AddDays(7));
        Assert.Null(await people.WhoIsAsync(fresh.accessToken));
        // During the ban, the access token is merely refused, while refresh and login name the ban
        // as the reason. The refresh token has been used before, and still the ban decides its
        // answer.
        Assert.Equal(WebCode.Unauthorized, (await _server.GetAsync<UserInfo>(WebPaths.UserInfo, fresh.accessToken)).code);
        Assert.Equal(WebCode.AccountBanned, (await _server.PostAsync<TokenPairContent>(WebPaths.RefreshToken, refresh)).code);
        var login = new LoginRequest { email = player.Email, password = TestServer.Password };
        Assert.Equal(WebCode.AccountBanned, (await _server.PostAsync<TokenPairContent>(WebPaths.Login, login)).code);

        _time.Advance(TimeSpan.FromDays(8));
        Assert.True((await _server.PostAsync<TokenPairContent>(WebPaths.Login, login)).state);
    }

    /// <param name="correction">Change of the machine's date meanwhile, in hours.</param>
    [Theory, InlineData(0), InlineData(-1)]
    public async Task A_login_ticket_opens_the_lobby_once_and_within_a_minute(int correction)
    {
        IAccounts accounts = _server.App.Services.GetRequiredService<IAccounts>();
        TestPlayer player = await _server.RegisterAsync("Traveller");
        async Task<string> TicketAsync(string path) => (await player.PostAsync<TicketContent>(path, new EmptyRequestBody())).content!.ticket;

        string ticket = await TicketAsync(WebPaths.LobbyTicket);
        Assert.Equal(new LoginCheck(ErrorCode.ErrorCodeSuccess, player.Id, "Traveller", UserRole.Player) { Since = _time.GetUtcNow() }, await accounts.CheckLoginAsync(ticket));
        // The first check has used up the ticket. A ticket for pages and an access token do not
        // open the lobby either, though both are fresh.
        Assert.Equal(ErrorCode.ErrorCodeInvalidAuthTicket, (await accounts.CheckLoginAsync(ticket)).Refusal);
        Assert.Equal(ErrorCode.ErrorCodeInvalidAuthTicket, (await accounts.CheckLoginAsync(await TicketAsync(WebPaths.PageTicket))).Refusal);
        Assert.Equal(ErrorCode.ErrorCodeInvalidAuthTicket, (await accounts.CheckLoginAsync(player.Tokens.accessToken)).Refusal);

        ticket = await TicketAsync(WebPaths.LobbyTicket);
        // The second row sets the date back an hour before the minute passes. By the date, the
        // ticket would then come from 59 minutes in the future, but it must be refused all the
        // same, so its age cannot hang on the date. Exactly 60 seconds are already too many.
        _time.Correction = TimeSpan.FromHours(correction);
        _time.Advance(TimeSpan.FromSeconds(60));
        Assert.Equal(ErrorCode.ErrorCodeInvalidAuthTicket, (await accounts.CheckLoginAsync(ticket)).Refusal);
    }

    [Fact]
    public async Task Whoever_is_banned_does_not_come_back_as_a_guest()
    {
        IAccounts accounts = _server.App.Services.GetRequiredService<IAccounts>();
        ReportStore book = _server.App.Services.GetRequiredService<ReportStore>();
        TestPlayer player = await _server.RegisterAsync("Rowdy");
        // This login ties the device to the account; without it, the ban could not reach guests on
        // that device.
        await accounts.CheckLoginAsync((await player.PostAsync<TicketContent>(WebPaths.LobbyTicket, new EmptyRequestBody())).content!.ticket, "his pc");
        async Task<string> RefusedAsync()
        {
            var refused = new List<string>();
            foreach (string device in new[] { "his pc", "another" })
            {
                if (await book.IsBannedAsync(new LobbyUser("guest:" + device, "Guest", UserRole.Guest) { Device = device }))
                    refused.Add(device);
            }

            return string.Join(',', refused);
        }

        Assert.Equal("", await RefusedAsync());
        await accounts.BanAsync(player.Id, _time.GetUtcNow().AddDays(7));
        Assert.Equal("his pc", await RefusedAsync());

        // Others who play on that device are not banned.
        Assert.False(await book.IsBannedAsync(new LobbyUser(LobbyUser.AccountPrefix + "brother", "Brother", UserRole.Player) { Device = "his pc" }));
        _time.Advance(TimeSpan.FromDays(8));
        Assert.Equal("", await RefusedAsync());
    }

    [Fact]
    public async Task A_new_password_ends_tickets_too()
    {
        TestPlayer player = await _server.RegisterAsync("Robbed");
        async Task<string> TicketAsync(string path) => (await player.PostAsync<TicketContent>(path, new EmptyRequestBody())).content!.ticket;
        string[] pages = [await TicketAsync(WebPaths.PageTicket), await TicketAsync(WebPaths.PageTicket)];

        // Players may take their time for the question, even if the game has opened another page meanwhile.
        using Browser owner = new(_server), thief = new(_server);
        await owner.OpenAsync($"/access?token={pages[0]}&redirect=/account");
        _time.Advance(TimeSpan.FromSeconds(50));
        await thief.OpenAsync($"/access?token={pages[1]}&redirect=/account");
        // The owner answers 5 minutes and 50 seconds after the ticket was issued, and is let in.
        // The page was opened at once, so the answer may come much later than the opening.
        _time.Advance(TimeSpan.FromMinutes(5));
        await owner.SendAsync($"/access?token={pages[0]}&redirect=/account", ("accept", "true"));
        Assert.Equal("/account", owner.Place);

        // The clock does not move from here on, so the refusal of this ticket below comes from the
        // new password and not from its age.
        string lobby = await TicketAsync(WebPaths.LobbyTicket);
        await owner.SendAsync("/account?handler=Password", ("old", TestServer.Password), ("password", "another horse"));
        // The thief's page has waited no longer than the owner's, which was accepted, so here too
        // the new password is the cause.
        Assert.Contains("has expired", await thief.SendAsync($"/access?token={pages[1]}&redirect=/account", ("accept", "true")));
        Assert.StartsWith("/login", thief.Place);
        Assert.Equal(ErrorCode.ErrorCodeInvalidAuthTicket, (await _server.App.Services.GetRequiredService<IAccounts>().CheckLoginAsync(lobby)).Refusal);
    }

    [Fact]
    public async Task A_ban_also_ends_what_is_open_in_the_lobby()
    {
        TestPlayer player = await _server.RegisterAsync("Talker");
        using TestLink lobby = await TestLink.OpenAsync(_server.App.Services.GetRequiredService<LobbyHost>().Port, MessageCodec.Unpack);
        lobby.Send(new CmdLogIn
        {
            AppVerInfo = new AppVerInfo { BattleLibVersion = LibVersion.BattleVersion, LobbyLibVersion = LibVersion.LobbyVersion, AuthVersion = LibVersion.AuthVersion, AppVersion = "1" },
            LoginLogInAccount = new LogInAccount { AccessToken = (await player.PostAsync<TicketContent>(WebPaths.LobbyTicket, new EmptyRequestBody())).content!.ticket }
        });
        // Waits until the login is done, since the ban has to meet an open connection.
        Assert.Equal("Talker", lobby.Next<RspLogIn>().UserProfile!.NickName);

        await _server.App.Services.GetRequiredService<OperatorCommands>().RunAsync(["ban", "talker"]);
        // Nothing was sent over this connection in between: the server gives a second answer to
        // the login on its own.
        Assert.Equal(ErrorCode.ErrorCodeBanUser, lobby.Next<RspLogIn>().ErrorCode);
    }

    [Fact]
    public async Task Wrapped_requests_get_wrapped_replies()
    {
        TestPlayer player = await _server.RegisterAsync("Wrapped");
        var envelope = new WebEnvelope(WebEnvelope.DefaultKey, WebEnvelope.DefaultIv);
        var request = new HttpRequestMessage(HttpMethod.Post, $"{_server.Address}/{WebPaths.Login}")
        {
            Headers = { { WebEnvelope.Header, WebEnvelope.HeaderValue } },
            Content = new StringContent(envelope.WrapJson(WebJson.Write(new LoginRequest { email = player.Email, password = TestServer.Password })), Encoding.UTF8, "application/json")
        };
        (_, string reply) = await _server.SendTextAsync(request);
        Assert.True(WebEnvelope.IsEnvelope(reply, out string? content));
        Assert.NotEmpty(WebJson.Read<ServerResponse<TokenPairContent>>(envelope.DecryptFromBase64(content))!.content!.accessToken);
    }

    /// <summary>
    /// Builds and opens the envelope with outside tools, so a mistake that WebEnvelope made alike
    /// in wrapping and unwrapping would show here.
    /// </summary>
    [Fact]
    public async Task Curl_and_openssl_sign_in_through_the_envelope()
    {
        Assert.SkipUnless(File.Exists("/usr/bin/openssl") && File.Exists("/usr/bin/curl"), "openssl or curl is not installed.");
        TestPlayer player = await _server.RegisterAsync("Outsider");
        string key = Convert.ToHexString(Encoding.UTF8.GetBytes(WebEnvelope.DefaultKey)), iv = Convert.ToHexString(Encoding.UTF8.GetBytes(WebEnvelope.DefaultIv));
        string cipher = $"openssl enc -aes-256-cbc -K {key} -iv {iv}";
        // Encrypts the login, encodes it as one line of base64 and posts it; sed then takes the
        // inner text out of the reply, which goes back through base64 and the same cipher with -d.
        // The two dollar signs let single braces stand for themselves, as the JSON needs them.
        string script = $$"""
            sealed=$(printf '%s' '{"email":"{{player.Email}}","password":"{{TestServer.Password}}"}' | {{cipher}} | base64 -w 0)
            curl -s -H 'X-Web-Encrypted: 1' -H 'Content-Type: application/json' -d "{\"_enc\":\"$sealed\"}" {{_server.Address}}/{{WebPaths.Login}} | sed 's/^{"_enc":"\(.*\)"}$/\1/' | base64 -d | {{cipher}} -d
            """;
        using Process shell = Process.Start(new ProcessStartInfo("sh", ["-c", script]) { RedirectStandardOutput = true })!;
        string reply = await shell.StandardOutput.ReadToEndAsync(TestContext.Current.CancellationToken);
        Assert.NotEmpty(WebJson.Read<ServerResponse<TokenPairContent>>(reply)!.content!.accessToken);
    }

    /// <summary>
    /// All rows are sent with the header of an envelope, but only the last has the shape of one.
    /// Each must get a wrapped reply with status 200; which code it holds is not checked.
    /// </summary>
    [Theory]
    [InlineData("{")]
    [InlineData("[]")]
    [InlineData("null")]
    [InlineData("""{"_enc":"bm9uc2Vuc2U="}""")]
    public async Task Nonsense_is_refused_with_an_answer(string body)
    {
        var request = new HttpRequestMessage(HttpMethod.Post, $"{_server.Address}/{WebPaths.Login}")
        {
            Headers = { { WebEnvelope.Header, WebEnvelope.HeaderValue } },
            Content = new StringContent(body, Encoding.UTF8, "application/json")
        };
        (int status, string reply) = await _server.SendTextAsync(request);
        Assert.Equal(200, status);
        Assert.True(WebEnvelope.IsEnvelope(reply, out _));
    }

    [Fact]
    public async Task After_a_restart_tokens_and_certificate_are_the_same()
    {
        string data = Directory.CreateTempSubdirectory("tarnhold-server").FullName;
        // Port 0 lets the system choose, so the ports may change between the two starts, and only
        // the part of the address after # is compared.
        string[] withTls = ["--Web:Port", "0", "--Web:LocalPort", "0"];
        string address;
        TestPlayer player;
        // The block closes the first server before the second opens the same folder.
        await using (TestServer first = await TestServer.StartInAsync(data, null, withTls))
        {
            player = await first.RegisterAsync("Loyal");
            address = first.ForFriends;
            Assert.Equal(await FingerprintAsync(first), address.Split("#sha256=")[1]);
        }

        await using (TestServer second = await TestServer.StartInAsync(data, null, withTls))
        {
            Assert.Equal("Loyal", (await second.GetAsync<UserInfo>(WebPaths.UserInfo, player.Tokens.accessToken)).content!.nickName);
            Assert.Equal(address.Split('#')[1], second.ForFriends.Split('#')[1]);
            // Only the owner may read and write the certificate's file. Windows has no such modes.
            if (!OperatingSystem.IsWindows())
                Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(Path.Combine(data, "certificate.pfx")));
        }

        Directory.Delete(data, recursive: true);
    }

    [Fact]
    public void The_address_for_friends_names_unusual_ports_also_without_a_certificate()
    {
        IServiceProvider services = _server.App.Services;
        // The two settings are given here and the other parameters come from the server, so the
        // ports 7 and 8 get into the address although nothing has to listen on them.
        var address = ActivatorUtilities.CreateInstance<ServerAddress>(services, Options.Create(new LobbySettings { Port = 7 }), Options.Create(new WorkshopSettings { Port = 8 }));
        Assert.Equal($"{_server.Address}#lobby=7,workshop=8", address.ForFriends);
    }

    /// <summary>
    /// A missing scheme and http both become https, and a port is kept; only the row with localhost
    /// keeps http. Null is taken without an exception.
    /// </summary>
    [Theory]
    [InlineData("example.org:10911", "https://example.org:10911")]
    [InlineData("http://example.org", "https://example.org")]
    [InlineData("https://example.org", "https://example.org")]
    [InlineData("http://localhost:10912", "http://localhost:10912")]
    [InlineData("", "")]
    [InlineData(null, "")]
    public void The_operators_address_becomes_one_that_games_accept(string? set, string completed) =>
        Assert.Equal(completed, new WebSettings { Address = set! }.Address);

    /// <summary>
    /// Ports and address are the same in both rows, so the flag alone decides. Behind a proxy,
    /// friends are shown its certificate, which the fingerprint of this server's own would not
    /// match.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Behind_a_proxy_the_address_for_friends_names_no_certificate_since_they_see_the_proxys(bool hasProxy)
    {
        await using TestServer server = await TestServer.StartAsync(null, "--Web:Port", "0", "--Web:LocalPort", "0", "--Web:Address", "https://example.org/", "--ForwardedHeaders_Enabled", $"{hasProxy}");
        Assert.Equal(!hasProxy, server.ForFriends.Contains("sha256=", StringComparison.Ordinal));
    }

    /// <summary>
    /// Lets a TLS handshake run and notes the certificate shown in it. The callback accepts any
    /// certificate, since it is there to be seen and not to be judged. It runs before GetAsync
    /// returns, so the fingerprint is filled in by then.
    /// </summary>
    private static async Task<string> FingerprintAsync(TestServer server)
    {
        string seen = "";
        using var http = new HttpClient(new SocketsHttpHandler
        {
            SslOptions = new SslClientAuthenticationOptions
            {
                RemoteCertificateValidationCallback = (_, certificate, _, _) =>
                {
                    seen = Convert.ToHexStringLower(SHA256.HashData(certificate!.GetRawCertData()));
                    return true;
                }
            }
        });
        // Takes only the port from the server's https address. Its host may be the wildcard [::],
        // which is no place to connect to, so the request goes to the local machine.
        await http.GetAsync($"https://127.0.0.1:{new Uri(server.App.Urls.First(static url => url.StartsWith("https:", StringComparison.Ordinal)).Replace("[::]", "127.0.0.1")).Port}/");
        return seen;
    }

    /// <summary>
    /// Gives a client whose connections start from the given local address, so that one machine can
    /// play several senders.
    /// </summary>
    private static HttpClient From(string address) => new(new SocketsHttpHandler
    {
        ConnectCallback = async (context, cancel) =>
        {
            var socket = new Socket(SocketType.Stream, ProtocolType.Tcp);
            // Has to come before the connection, for which the system would otherwise choose the
            // sender's address. Port 0 leaves only the port to it.
            socket.Bind(new IPEndPoint(IPAddress.Parse(address), 0));
            await socket.ConnectAsync(context.DnsEndPoint, cancel);
            return new NetworkStream(socket, ownsSocket: true);
        }
    });
}
