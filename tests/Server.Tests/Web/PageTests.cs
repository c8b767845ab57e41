/*
 * Drives the site as people do: a Browser opens pages and sends forms, and the tests look at its
 * Place, Status and Text. What a form has done is often checked from another side as well, through
 * the game's JSON endpoints, the database or the files on disk. InitializeAsync gives a test its
 * own server, so names can be reused and settings changed. A page with a form has to be opened
 * before a form is sent, since the form token comes from there.
 */
using System.Buffers.Binary;
using System.IO.Compression;
using System.Net;
using System.Net.Http.Headers;
using System.Text;
using Microsoft.AspNetCore.Http;
using Microsoft.EntityFrameworkCore;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Options;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class PageTests : IAsyncLifetime
{
    private TestServer _server = null!;

    public async ValueTask InitializeAsync() => _server = await TestServer.StartAsync();

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    [Fact]
    public async Task Who_registers_in_a_browser_can_play_and_change_the_password()
    {
        using var browser = new Browser(_server);
        await browser.RegisterAsync("Nina");
        Assert.Equal("/account", browser.Place);
        // This session of the game is opened before the password changes, because the change must
        // end it too.
        TokenPairContent game = (await _server.PostAsync<TokenPairContent>(WebPaths.Login, new LoginRequest { email = "Nina@example.org", password = TestServer.Password })).content!;

        Assert.Contains("not your current password", await browser.SendAsync("/account?handler=Password", ("old", "wrong"), ("password", "another horse")));
        await browser.SendAsync("/account?handler=Password", ("old", TestServer.Password), ("password", "another horse"));
        Assert.Equal("/account", browser.Place);
        Assert.Equal(WebCode.Unauthorized, (await _server.GetAsync<UserInfo>(WebPaths.UserInfo, game.accessToken)).code);

        using var other = new Browser(_server, "ru");
        // The old password is refused now, and the message comes in the language of this browser.
        await other.SignInAsync("nina@example.org");
        Assert.Contains("Неверная почта или пароль", other.Text);
        // "NINA" differs from the registered name only in its capitals. The other two are refused
        // although this test registers no such account, and the message is the same for all three.
        foreach (string taken in new[] { "NINA", "tarnhold", "Mr Kurwa" })
            Assert.Contains("Это имя недоступно", await RegisterAgainAsync(other, taken));
    }

    [Fact]
    public async Task The_game_opens_pages_signed_in_by_a_ticket_and_only_pages_of_this_site()
    {
        TestPlayer player = await _server.RegisterAsync("Player");
        // Gets a new ticket at each call, as one that was accepted cannot be used again.
        async Task<string> TicketAsync() => (await player.PostAsync<TicketContent>(WebPaths.PageTicket, new EmptyRequestBody())).content!.ticket;

        // The link may be a stranger's, and lead into the stranger's account, so the browser's owner is asked once.
        string way = $"/access?token={await TicketAsync()}&redirect=%2Faccount";
        using Browser browser = new(_server), onlooker = new(_server);
        Assert.Contains("as Player", await browser.OpenAsync(way));
        await onlooker.OpenAsync("/account");
        Assert.StartsWith("/login", onlooker.Place);
        await browser.SendAsync(way, ("accept", "true"));
        Assert.Equal("/account", browser.Place);
        // The browser is already signed in as this player, so it is not asked again.
        await browser.OpenAsync($"/access?token={await TicketAsync()}&redirect=%2Fclan");
        Assert.Equal("/clan", browser.Place);
        // This ticket was used up by the other browser, so it signs in nobody else.
        await onlooker.OpenAsync(way);
        Assert.StartsWith("/login", onlooker.Place);
        // A fresh ticket, so that only the answer "false" can be the reason why the onlooker stays
        // signed out.
        await onlooker.OpenAsync(way = $"/access?token={await TicketAsync()}&redirect=%2Faccount");
        await onlooker.SendAsync(way, ("accept", "false"));
        Assert.StartsWith("/login", onlooker.Place);

        // The second has no scheme but still names a host, and browsers read the backslash in the
        // third as a slash. All three would leave the site, so they end at "/".
        foreach (string place in new[] { "https://example.org/", "//example.org", "/\\example.org" })
        {
            await browser.OpenAsync($"/access?token={await TicketAsync()}&redirect={Uri.EscapeDataString(place)}");
            Assert.Equal("/", browser.Place);
        }
    }

    [Fact]
    public async Task Who_registers_on_the_way_to_a_page_gets_there_but_never_to_another_site()
    {
        // Each row has a name, the wanted address and the place reached. Only the first stays on
        // this site; the others fall back to /account. The address has to survive two steps, as
        // the login page hands it on in its link to the register page.
        foreach ((string name, string goal, string place) in new[] { ("Anna", "/clan", "/clan"), ("Boris", "//example.org", "/account"), ("Clara", "/\\example.org", "/account") })
        {
            using var browser = new Browser(_server);
            string query = $"?ReturnUrl={Uri.EscapeDataString(goal)}";
            Assert.Contains($"/register{query}", await browser.OpenAsync($"/login{query}"));
            await browser.SendAsync($"/register{query}", ("nickName", name), ("email", $"{name}@example.org"), ("password", TestServer.Password), ("agreed", "true"));
            Assert.Equal(place, browser.Place);
        }
    }

    [Fact]
    public async Task A_form_from_another_site_does_nothing()
    {
        using var browser = new Browser(_server);
        await browser.RegisterAsync("Victim");

        // The form comes with the victim's cookie, but without the victim's token.
        await browser.OpenAsync("/site.css");
        // Opening the stylesheet has replaced the last page with a form, so there is no form token
        // to send along.
        await browser.SendAsync("/clan?handler=Found", ("name", "Owned"), ("color", "#000000"));
        Assert.Equal(HttpStatusCode.BadRequest, browser.Status);
    }

    /// <summary>PostgreSQL would answer each text with this character with an error, and fill the log.</summary>
    [Fact]
    public async Task The_letter_0_is_refused_in_forms_and_addresses()
    {
        using var browser = new Browser(_server);
        // Opened for its form token; without one, the next request would get 400 for that reason
        // and prove nothing.
        await browser.OpenAsync("/login");
        await browser.SendAsync("/login", ("email", "a\0b"), ("password", TestServer.Password));
        Assert.Equal(HttpStatusCode.BadRequest, browser.Status);
        await browser.OpenAsync("/ForgetPass?email=a%00b");
        Assert.Equal(HttpStatusCode.BadRequest, browser.Status);
        // An endpoint for games reports the fault as a code in its JSON, where the pages use the
        // HTTP status.
        Assert.Contains($"\"code\":{WebCode.BadRequest},", await browser.OpenAsync($"/{WebPaths.SkinPacks}?keyword=a%00b"));
    }

    /// <summary>Anybody can send these, as often as they like.</summary>
    [Theory]
    [InlineData("login", "application/x-www-form-urlencoded; charset=utf-7", "a=b")]
    [InlineData("login", "multipart/form-data; boundary=x; charset=utf-7", "--x\r\nContent-Disposition: form-data; name=a\r\nContent-Type: text/plain; charset=utf-7\r\n\r\nb\r\n--x--")]
    [InlineData("login", "multipart/form-data; boundary=x", "--x\r\nContent-Disposition: form-data; name=a; filename*=UTF-7''b\r\n\r\nc\r\n--x--")]
    [InlineData("login", "multipart/form-data; boundary=x", "--x")]
    [InlineData(WebPaths.Login, "application/json; charset=utf-7", "{}")]
    [InlineData($"{WebPaths.QrPicture}?code=x", "", "", 2200)]
    public async Task Odd_requests_are_no_errors_of_the_server(string path, string type, string body, int hostLength = 1)
    {
        var request = new HttpRequestMessage(body.Length > 0 ? HttpMethod.Post : HttpMethod.Get, $"{_server.Address}/{path}");
        // Set without validation, so that the client passes on whatever length the case asks for.
        request.Headers.TryAddWithoutValidation("Host", new string('a', hostLength));
        // The text is sent as UTF-8, whatever charset the header names. .NET refuses UTF-7 by
        // default, so the server meets an encoding that it cannot get.
        if (body.Length > 0)
            request.Content = new StringContent(body, MediaTypeHeaderValue.Parse(type));
        Assert.InRange((await _server.SendTextAsync(request)).Status, 200, 499);
    }

    /// <summary>What is no file stays in memory while the form arrives.</summary>
    [Theory]
    [InlineData("--x\r\nHeader: ")]
    [InlineData("--x\r\nContent-Disposition: form-data; name=text\r\n\r\n")]
    [InlineData("--x\r\nContent-Disposition: form-data; name=file; filename=a\r\n\r\na\r\n--x ")]
    public async Task A_form_is_not_read_on_if_a_text_has_no_end(string start)
    {
        // The start is followed by 2 MiB of "a", which never end the header, the text or the
        // boundary line they stand in.
        IServiceProvider all = _server.App.Services;
        using var body = new Trickle(Encoding.UTF8.GetBytes(start + new string('a', 2 << 20)));
        await using var limited = new LimitedFormStream(body, 0, all.GetRequiredService<Uploads>(), all.GetRequiredService<DiskSpace>(), all.GetRequiredService<SubnetQuotas>());
        await Assert.ThrowsAsync<BadHttpRequestException>(() => MultipartForm.ReadAsync(limited, "x", new DefaultHttpContext().Response, TestContext.Current.CancellationToken));
        // The position tells how much was taken from the sender: at most 262,144 of more than
        // 2,097,152 bytes, so reading stopped at a limit and not at the end.
        Assert.InRange(body.Position, 0, 256 << 10);
    }

    /// <summary>Browsers send two characters for a line break and count one, so a full field is longer than its limit.</summary>
    [Fact]
    public async Task What_is_refused_still_stands_in_its_form_and_full_fields_are_taken()
    {
        using var browser = new Browser(_server);
        await browser.SignInAsync("nobody@example.org", "wrong password");
        Assert.Contains("value=\"nobody@example.org\"", browser.Text);
        Assert.DoesNotContain("wrong password", browser.Text);
        await browser.RegisterAsync("Writer");
        await browser.OpenAsync("/publish");
        // Sent without a name or an archive, so the form is refused and has to come back with its
        // texts.
        await browser.SendAsync("/publish", ("changelog", "<b>New</b> tracks"), ("tags", "tank, \"fast\""));
        Assert.Contains("><b>New</b> tracks</textarea>", browser.Text);
        Assert.Contains("value=\"tank, \"fast\"\"", browser.Text);
        await browser.OpenAsync("/forum/new");
        // The empty title is refused. The pattern cannot leave the tag, as [^>]* stops at its end,
        // so it is this option that must be selected.
        Assert.Matches("value=\"maps\"[^>]* selected", await browser.SendAsync("/forum/new", ("category", "maps"), ("title", ""), ("text", "Text")));

        await browser.SendAsync("/forum/new", ("category", "maps"), ("title", "Title"), ("text", "Text"));
        // 999 times "a" and a line break, then "bc": 2,999 characters as sent, but 999 × 2 + 2 =
        // 2,000 as a browser counts them. With the "d" it is 2,001 and refused, so the limit lies
        // exactly between the two comments below.
        string post = browser.Place, full = string.Concat(Enumerable.Repeat("a\r\n", 999)) + "bc";
        await browser.SendAsync($"{post}?handler=Comment", ("text", full + "d"));
        Assert.Contains("bcd</textarea>", browser.Text);
        await browser.SendAsync($"{post}?handler=Comment", ("text", full));
        Assert.Contains("bc</div>", browser.Text);
        await browser.SendAsync($"{post}?handler=Remove");
        // The post is gone, so another page has to give the form token. The 404 then comes from
        // the missing post; a missing token would give 400.
        await browser.OpenAsync("/forum/new");
        await browser.SendAsync($"{post}?handler=Comment", ("text", "Too late"));
        Assert.Equal(HttpStatusCode.NotFound, browser.Status);
    }

    [Fact]
    public async Task A_picture_and_a_package_are_published_and_reviewed()
    {
        using var author = new Browser(_server);
        await author.RegisterAsync("Author");
        await author.OpenAsync("/publish");
        await author.SendAsync("/publish", [("archive", "My map.zip", MapWithoutDescription()), ("pictures", "cover.png", Picture())], ("name", "Harbour"), ("description", ""), ("changelog", ""), ("tags", ""));
        string package = author.Place;
        Assert.StartsWith("/workshop-pack/", package);
        Assert.Contains("Harbour", author.Text);
        Assert.Contains("Harbour", await author.OpenAsync("/account"));
        // Back to the package, because the reader below goes to author.Place.
        await author.OpenAsync(package);

        using var reader = new Browser(_server);
        await reader.RegisterAsync("Reader");
        await reader.OpenAsync(author.Place);
        Assert.Contains("<b>good</b>", await reader.SendAsync($"{author.Place}?handler=Review", ("yes", "true"), ("text", "<b>good</b>")));
        JsonListFullRow row = Assert.Single((await _server.GetAsync<JsonListFullContent>(WebPaths.PackageListFull)).content!.rows);
        Assert.Equal(Picture(), await _server.DownloadAsync(Assert.Single(row.main!.imgUrls)));
        // One review, and it recommends the package: 1 of 1 gives 100.
        Assert.Equal(100f, (await _server.GetAsync<ModpackDetail>(WebPaths.At(WebPaths.PackageDetail, row.main.guid))).content!.reviewSummary!.recommendationRate);

        await author.OpenAsync("/publish");
        byte[] huge = Picture();
        // In a PNG, the width stands at byte 16 and the height at byte 20, after signature, chunk
        // length and chunk name (8 + 4 + 4), with the highest byte first. The header now claims
        // 6000 × 4000 = 24 million pixels, though the file is as small as before.
        BinaryPrimitives.WriteInt32BigEndian(huge.AsSpan(16), 6000);
        BinaryPrimitives.WriteInt32BigEndian(huge.AsSpan(20), 4000);
        foreach ((byte[] file, string fault) in new[] { (Encoding.UTF8.GetBytes("<script>"), "not a PNG or JPEG"), (huge, "million pixels") })
            Assert.Contains(fault, await author.SendAsync("/publish", [("archive", "x.zip", MapWithoutDescription()), ("pictures", "page.png", file)], ("name", "x")));
    }

    [Fact]
    public async Task A_forgotten_password_is_set_by_a_link_that_works_once()
    {
        await _server.RegisterAsync("Forgetful");
        OperatorCommands commands = _server.App.Services.GetRequiredService<OperatorCommands>();
        string link = new Uri(await commands.RunAsync(["reset", "forgetful"])).PathAndQuery;

        using var browser = new Browser(_server);
        // Five failed sign-ins come first, so that the reset and the sign-in at the end have to
        // work in spite of them.
        for (int guess = 0; guess < 5; guess++)
            await browser.SignInAsync("Forgetful@example.org", $"guess {guess}");
        Assert.Contains("sends no e-mails", await browser.OpenAsync("/ForgetPass"));
        // Takes the values by position, so the e-mail must come first in the link and the code
        // second: "?p=a%40b&q=c" gives "a@b" and "c".
        string[] values = [.. link[(link.IndexOf('?') + 1)..].Split('&').Select(static part => Uri.UnescapeDataString(part.Split('=')[1]))];
        // The first round changes the password and ends at the login page. The second sends the
        // same code again and stays on the form, since the code is spent.
        foreach (string expected in new[] { "/login", "/ForgetPass" })
        {
            await browser.OpenAsync(link);
            await browser.SendAsync("/ForgetPass", ("email", values[0]), ("code", values[1]), ("password", "remembered now"));
            Assert.StartsWith(expected, browser.Place);
        }

        await browser.SignInAsync("Forgetful@example.org", "remembered now");
        Assert.Equal("/account", browser.Place);
    }

    [Fact]
    public async Task The_account_page_names_the_titles_that_are_earned_or_begun()
    {
        TestPlayer player = await _server.RegisterAsync("Player");
        // A total of 0 makes a title without steps, which is earned at once. "Veteran" has 0 of 50
        // steps, so it is neither earned nor begun and must not appear.
        foreach ((string title, int steps, int total) in new[] { ("Veteran", 0, 50), ("Faithful", 3, 1000), ("Tank ace", 0, 0) })
            await player.PostAsync<object>(WebPaths.Achievement, new AchievementRequest { achievementId = title, title = title, steps = steps, totalSteps = total, isIncremental = total > 0 });

        using var browser = new Browser(_server);
        await browser.SignInAsync("Player@example.org");
        Assert.Contains("Faithful", browser.Text);
        Assert.Contains("3 / 1000", browser.Text);
        Assert.Contains("Tank ace", browser.Text);
        Assert.DoesNotContain("Veteran", browser.Text);
    }

    [Fact]
    public async Task A_deleted_account_takes_everything_along_and_leaves_its_clan_a_leader()
    {
        using var browser = new Browser(_server);
        await browser.RegisterAsync("Leaver");
        await browser.OpenAsync("/clan");
        await browser.SendAsync("/clan?handler=Found", ("name", "Old guard"), ("description", ""), ("color", "#ff0000"));
        TestPlayer heir = await _server.RegisterAsync("Heir");
        string clan = (await heir.GetAsync<ClanRecommendContent>(WebPaths.ClanRecommend)).content!.clans.Single().id;
        await heir.PostAsync<object>(WebPaths.ClanJoin, new ClanJoinRequest { clanId = clan });
        await browser.OpenAsync("/forum/new");
        await browser.SendAsync("/forum/new", [("cover", "c.png", Picture())], ("category", "general"), ("title", "Goodbye"), ("text", "Text"));
        Assert.StartsWith("/forum/post/", browser.Place);

        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
        string leaver = await db.Set<Account>().Where(static account => account.NickName == "Leaver").Select(static account => account.Id).SingleAsync(TestContext.Current.CancellationToken);
        // Two conversations of the heir, one with the leaver and one with somebody else, so that
        // the test notices if too much is deleted as well as too little.
        foreach (string peer in (string[])[leaver, "somebody"])
            db.Add(new ChatLine { Conversation = $"{Chat.Friends}{heir.Id} {peer}", SenderId = heir.Id, SenderName = "Heir", Text = $"to {peer}" });
        await db.SaveChangesAsync(TestContext.Current.CancellationToken);

        await browser.OpenAsync("/delete");
        await browser.SendAsync("/delete", ("password", TestServer.Password));
        Assert.Equal("/", browser.Place);
        // SingleAsync asks the database again and throws unless exactly one line is left, so lines
        // still tracked in this context do not count.
        Assert.Equal("to somebody", (await db.Set<ChatLine>().SingleAsync(TestContext.Current.CancellationToken)).Text);
        Assert.Equal(("leader", 1), ((await heir.GetAsync<MyClanContent>(WebPaths.MyClan)).content!.clan!.myRole, (await heir.GetAsync<MyClanContent>(WebPaths.MyClan)).content!.clan!.memberCount));
        Assert.Empty((await _server.PostAsync<ForumListV2Content>(WebPaths.ForumList, new ListForumPostsRequest())).content!.posts);
        Assert.Empty(Directory.GetFiles(Path.Combine(_server.Data, "files"), "*", SearchOption.AllDirectories));
        // An account that is gone gets the same code as a wrong password.
        Assert.Equal(WebCode.WrongPassword, (await _server.PostAsync<TokenPairContent>(WebPaths.Login, new LoginRequest { email = "Leaver@example.org", password = TestServer.Password })).code);
    }

    [Fact]
    public async Task A_post_takes_its_picture_along()
    {
        using var browser = new Browser(_server);
        await browser.RegisterAsync("Author");
        await browser.OpenAsync("/forum/new");
        await browser.SendAsync("/forum/new", [("cover", "c.png", Picture())], ("category", "general"), ("title", "Look"), ("text", "Text"));
        // Without this check, the last one would also pass if the cover had never been stored.
        Assert.Single(Directory.GetFiles(Path.Combine(_server.Data, "files"), "*", SearchOption.AllDirectories));
        await browser.SendAsync($"{browser.Place}?handler=Remove");
        Assert.Equal("/forum", browser.Place);
        Assert.Empty(Directory.GetFiles(Path.Combine(_server.Data, "files"), "*", SearchOption.AllDirectories));
    }

    [Fact]
    public async Task A_full_disk_ends_forms_with_large_files_but_no_others()
    {
        // The server keeps one instance of these options, so the change counts from now on. The
        // reserve is so large that the disk passes for full.
        _server.App.Services.GetRequiredService<IOptions<FileSettings>>().Value.RoomToLeave = int.MaxValue;
        using var browser = new Browser(_server);
        await browser.RegisterAsync("Author");
        await browser.OpenAsync("/forum/new");
        // A MiB of zeros is no picture, yet the answer is 507, so the lack of room is found before
        // the content is judged.
        await browser.SendAsync("/forum/new", [("cover", "c.png", new byte[1 << 20])], ("category", "general"), ("title", "Look"), ("text", "Text"));
        Assert.Equal(HttpStatusCode.InsufficientStorage, browser.Status);

        await browser.OpenAsync("/forum/new");
        await browser.SendAsync("/forum/new", ("category", "general"), ("title", "Look"), ("text", "Text"));
        Assert.StartsWith("/forum/post/", browser.Place);
    }

    /// <summary>
    /// Sends a complete form with an e-mail address that no account here has, so the name is the
    /// only reason left for a refusal. Returns the text of the answer.
    /// </summary>
    private static async Task<string> RegisterAgainAsync(Browser browser, string nickName)
    {
        await browser.OpenAsync("/register");
        return await browser.SendAsync("/register", ("nickName", nickName), ("email", "somebody.else@example.org"), ("password", TestServer.Password), ("agreed", "true"));
    }

    private static byte[] MapWithoutDescription()
    {
        var bytes = new MemoryStream();
        // The archive writes its list of entries when it is disposed, so ToArray has to wait for
        // the end of this block. It still works then, although the stream is closed.
        using (var zip = new ZipArchive(bytes, ZipArchiveMode.Create))
        {
            using Stream entry = zip.CreateEntry("harbour.usermap").Open();
            entry.Write("{}"u8);
        }

        return bytes.ToArray();
    }

    /// <summary>A single grey pixel.</summary>
    private static byte[] Picture() => Convert.FromBase64String("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg==");

    /// <summary>Arrives in small pieces, as from a sender who wants that.</summary>
    private sealed class Trickle(byte[] content) : MemoryStream(content)
    {
        /// <summary>
        /// At most 50 bytes come per read, however large the buffer, so a limit has to count over
        /// many reads. Position still moves by what was read, which the test relies on.
        /// </summary>
        public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken token = default) => base.ReadAsync(buffer[..Math.Min(buffer.Length, 50)], token);
    }
}
