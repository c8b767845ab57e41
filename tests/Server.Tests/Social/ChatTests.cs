/*
 * Tests the chat from the outside: a test server runs with fake people and a fake clock, and
 * ChatCaller sends it packets. xUnit creates the class anew for each test, so server, people and
 * clock are not shared between tests. JoinAsync logs a caller in and reads both greetings, after
 * which the packets read are those the test provokes, in order. One test instead drives a
 * ChatSocket directly over StalledWebSocket, and another starts its own server for a real client
 * program.
 */
using System.Net.WebSockets;
using System.Text;
using Microsoft.EntityFrameworkCore;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Options;
using Microsoft.Extensions.Time.Testing;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Tests the chat, mostly with plain packets on its socket.</summary>
public sealed class ChatTests : IAsyncLifetime
{
    /// <summary>
    /// The server and the test hold this same object, so friends, clans and bans can change while
    /// callers are connected.
    /// </summary>
    private readonly FakeChatPeople _people = new();
    /// <summary>
    /// 56 years after 1970 is the start of 2026, which the expected timestamps contain. The clock
    /// stands still until a test advances it.
    /// </summary>
    private readonly FakeTimeProvider _time = new(DateTimeOffset.UnixEpoch.AddYears(56));
    private TestServer _server = null!;

    public async ValueTask InitializeAsync() => _server = await TestServer.StartAsync(services =>
    {
        services.AddSingleton<IChatPeople>(_people);
        services.AddSingleton<TimeProvider>(_time);
    });

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    [Fact]
    public async Task Friends_read_each_others_lines_and_strangers_do_not()
    {
        _people.Friends.Add(("ann", "bob"));
        using ChatCaller ann = await JoinAsync("ann"), bob = await JoinAsync("bob"), eve = await JoinAsync("eve");

        // In 42/rt,3 the 4 is a message, the 2 an event, /rt the namespace and the last 3 the
        // request's number, which the answer 43/rt,3 repeats. The blanks around the text are
        // trimmed, but its quotes stay.
        await ann.SendAsync("""42/rt,3["chat:friend:send",{"peerId":"bob","text":" \"hi\" ","before":null}]""");
        const string line = """{"id":"1","senderId":"ann","senderName":"Nick ann","text":"\"hi\"","ts":"2026-01-01T00:00:00.0000000Z"}""";
        // The sender gets the line as an event too, ahead of the answer. Here peerId is bob and in
        // Bob's copy it is ann: it names the other side as seen by the receiver.
        Assert.Equal($$"""42/rt,["chat:friend:message",{"peerId":"bob","message":{{line}}}]""", await ann.NextAsync());
        Assert.Equal($$"""43/rt,3[{"data":{"message":{{line}}},"ok":true,"error":null}]""", await ann.NextAsync());
        Assert.Equal($$"""42/rt,["chat:friend:message",{"peerId":"ann","message":{{line}}}]""", await bob.NextAsync());

        await bob.SendAsync("""42/rt,0["chat:friend:history",{"peerId":"ann"}]""");
        Assert.Equal($$"""43/rt,0[{"data":{"messages":[{{line}}],"more":false},"ok":true,"error":null}]""", await bob.NextAsync());
        foreach (string request in new[] { "history", "send" })
        {
            // Eve has received nothing since joining, so her next packet is the refusal and not
            // Ann's line.
            await eve.SendAsync($$"""42/rt,1["chat:friend:{{request}}",{"peerId":"ann","text":"hi"}]""");
            Assert.Contains("NOT_FRIENDS", await eve.NextAsync());
        }
    }

    [Fact]
    public async Task Each_chat_keeps_its_newest_lines()
    {
        // IOptions hands out one cached object, so this change reaches the running services that
        // read their settings from it.
        _server.App.Services.GetRequiredService<IOptions<ChatSettings>>().Value.Lines = 20;
        ChatLog log = _server.App.Services.GetRequiredService<ChatLog>();
        await WriteAsync("quiet", 1);
        await WriteAsync("loud", 299);
        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        IQueryable<ChatLine> lines = scope.ServiceProvider.GetRequiredService<ServerDb>().Set<ChatLine>();
        // Old lines may still be there when the writes have finished, so the test polls until 21
        // are left: 1 quiet and 20 loud. It waits by the system's clock, as the fake one does not
        // move.
        while (await lines.CountAsync(TestContext.Current.CancellationToken) > 21)
            await Task.Delay(TimeSpan.FromMilliseconds(20), TimeProvider.System, TestContext.Current.CancellationToken);
        // The loud lines are numbered 0 to 298, and the newest 20 begin at 279. The quiet line is
        // older than all of them and must survive, because the limit counts for each chat alone.
        Assert.Equal(["quiet 0", "loud 279"], await lines.OrderBy(static line => line.Id).Take(2).Select(static line => line.Text).ToListAsync(TestContext.Current.CancellationToken));

        // The writes all start without waiting for one another, yet their IDs must follow the
        // order of the calls, or the check for "loud 279" would fail.
        Task WriteAsync(string chat, int count) => Task.WhenAll(Enumerable.Range(0, count).Select(number =>
            log.WriteAsync(new ChatLine { Conversation = chat, SenderId = "ann", SenderName = "Ann", Text = $"{chat} {number}" })));
    }

    /// <summary>Strangers can join a clan, and could push out the lines of the others.</summary>
    [Fact]
    public async Task Whoever_floods_a_clan_pushes_out_their_own_lines()
    {
        // Room for 80 lines: the first two loops write 60, 30 by each of the two, so nothing has
        // to go yet.
        _server.App.Services.GetRequiredService<IOptions<ChatSettings>>().Value.Lines = 80;
        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        Chat chat = scope.ServiceProvider.GetRequiredService<Chat>();
        for (int i = 0; i < 20; i++)
            await WriteAsync("ann");

        // Eve now writes more than Ann, but loses no lines.
        for (int i = 0; i < 40; i++)
            await WriteAsync(i % 4 == 0 ? "ann" : "eve");
        // A page holds 50 lines. Of the 60 so far, the 10 left out are Ann's earliest, so all 30
        // of Eve's are in it.
        Assert.Equal(30, (await chat.ReadAsync("clan wolves", null)).messages!.Count(static line => line.senderId == "eve"));

        // Eve now has 170 lines and Ann 30, which is 120 too many. All of them must come out of
        // Eve's, leaving her 50.
        for (int i = 0; i < 140; i++)
            await WriteAsync("eve");

        IQueryable<ChatLine> lines = scope.ServiceProvider.GetRequiredService<ServerDb>().Set<ChatLine>();
        while (await lines.CountAsync(TestContext.Current.CancellationToken) > 80)
            await Task.Delay(TimeSpan.FromMilliseconds(20), TimeProvider.System, TestContext.Current.CancellationToken);
        Assert.Equal(30, await lines.CountAsync(static line => line.SenderId == "ann", TestContext.Current.CancellationToken));
        List<ChatMessage> seen = (await chat.ReadAsync("clan wolves", null)).messages!;
        // The newest 50 lines written are all Eve's, so a page cut by age alone would show none of
        // Ann's. It must still hold 10 of them.
        Assert.Equal((10, 40), (seen.Count(static line => line.senderId == "ann"), seen.Count(static line => line.senderId == "eve")));

        Task WriteAsync(string who) => chat.WriteAsync("clan wolves", new ChatPerson(who, who), "hi");
    }

    [Fact]
    public async Task A_clan_hears_its_members_until_they_leave()
    {
        _people.Clans["ann"] = _people.Clans["bob"] = "wolves";
        _people.Clans["eve"] = "foxes";
        using ChatCaller ann = await JoinAsync("ann"), bob = await JoinAsync("bob"), eve = await JoinAsync("eve");

        // Bob gets the line without asking for it. Eve, in another clan, gets her own refusal as
        // her next packet.
        await ann.SendAsync("""42/rt,0["chat:clan:send",{"clanId":"wolves","text":"one"}]""");
        Assert.Contains("\"one\"", await bob.NextAsync());
        await eve.SendAsync("""42/rt,0["chat:clan:history",{"clanId":"wolves"}]""");
        Assert.Contains("NOT_CLAN_MEMBER", await eve.NextAsync());

        // Strangers can join, but earlier lines were for others.
        _time.Advance(TimeSpan.FromSeconds(1));
        (_people.Clans["new"], _people.Joined["new"]) = ("wolves", _time.GetUtcNow());
        using ChatCaller newcomer = await JoinAsync("new");
        // The newcomer joined the clan one second after the line was written, so the history is
        // empty for them, though they are a member.
        await newcomer.SendAsync("""42/rt,0["chat:clan:history",{"clanId":"wolves"}]""");
        Assert.Contains("\"messages\":[]", await newcomer.NextAsync());

        // Nobody tells the server that Bob has left. His connection stays open, and the refusal
        // shows that membership is looked up again for a request.
        _people.Clans.Remove("bob");
        await bob.SendAsync("""42/rt,0["chat:clan:history",{"clanId":"wolves"}]""");
        Assert.Contains("NOT_CLAN_MEMBER", await bob.NextAsync());
    }

    [Fact]
    public async Task History_comes_in_pages_oldest_line_first()
    {
        _people.Friends.Add(("ann", "bob"));
        // Writes through the service and not the socket, which would refuse so many requests in a
        // row. The name of the conversation has to be the one the server forms for this pair, or
        // Bob would find nothing.
        using (IServiceScope scope = _server.App.Services.CreateScope())
        {
            Chat chat = scope.ServiceProvider.GetRequiredService<Chat>();
            for (int i = 1; i <= Chat.HistoryLength + 2; i++)
                await chat.WriteAsync("friends ann bob", new ChatPerson("ann", "Ann"), $"line {i}");
        }

        using ChatCaller bob = await JoinAsync("bob");
        ChatHistoryAck newest = await AskAsync("null"), older = await AskAsync("\"3\"");
        Assert.True(newest.data!.more);
        Assert.Equal(("line 3", "line 52"), (newest.data.messages![0].text, newest.data.messages[^1].text));
        Assert.False(older.data!.more);
        Assert.Equal(["line 1", "line 2"], older.data.messages!.Select(static line => line.text));

        async Task<ChatHistoryAck> AskAsync(string before)
        {
            await bob.SendAsync($$"""42/rt,0["chat:friend:history",{"peerId":"ann","before":{{before}}}]""");
            // Cuts off the leading 4 of the outer protocol, since SocketPacket reads from the 3 of
            // the answer on.
            Assert.True(SocketPacket.TryRead((await bob.NextAsync())![1..], out SocketPacket answer));
            return WebJson.Read<ChatHistoryAck>(answer.ReadArray().First!)!;
        }
    }

    [Fact]
    public async Task Lines_of_many_arrive_at_once_and_bad_ones_harm_none()
    {
        _people.Friends.Add(("ann", "bob"));
        using ChatCaller ann = await JoinAsync("ann"), bob = await JoinAsync("bob");
        using (IServiceScope scope = _server.App.Services.CreateScope())
        {
            Chat chat = scope.ServiceProvider.GetRequiredService<Chat>();
            // The writes overlap on one Chat instance, and each must still get an ID of its own.
            ChatMessage[] lines = await Task.WhenAll(Enumerable.Range(0, 100).Select(i => chat.WriteAsync("friends ann bob", new ChatPerson("ann", "Ann"), $"{i}")));
            Assert.Equal(100, lines.Select(static line => line.id).Distinct().Count());
        }

        // Nothing, blanks only, a zero character and one character too many. The doubled backslash
        // leaves the escape in the JSON, so it is the server that turns it into the character. Ann
        // stays connected after each refusal.
        foreach (string text in new[] { "", "  ", "a\\u0000b", new string('x', Chat.MaxTextLength + 1) })
        {
            await ann.SendAsync($$"""42/rt,0["chat:friend:send",{"peerId":"bob","text":"{{text}}"}]""");
            Assert.Contains("BAD_TEXT", await ann.NextAsync());
        }
    }

    /// <summary>
    /// An answer of null means that the connection ends without a word. The cases are a wrong, a
    /// missing and an absent token, the wrong namespace, a request before login, broken JSON, a
    /// namespace without its comma, and the packet that closes the connection.
    /// </summary>
    [Theory]
    [InlineData("""40/rt,{"token":"stolen"}""", """44/rt,{"message":"UNAUTHORIZED"}""")]
    [InlineData("40/rt,{}", """44/rt,{"message":"UNAUTHORIZED"}""")]
    [InlineData("40/rt,", """44/rt,{"message":"UNAUTHORIZED"}""")]
    [InlineData("""40{"token":"token-ann"}""", """44{"message":"Invalid namespace"}""")]
    [InlineData("""42/rt,0["chat:friend:history",{"peerId":"ann"}]""", null)]
    [InlineData("40/rt,[", null)]
    [InlineData("40/rt", null)]
    [InlineData("1", null)]
    public async Task Without_a_good_token_the_connection_ends(string packet, string? answer)
    {
        using var caller = new ChatCaller(_server);
        await caller.ConnectAsync();
        await caller.SendAsync(packet);
        if (answer is not null)
            Assert.Equal(answer, await caller.NextAsync());
        // A refusal alone is not enough: the connection must end after it as well.
        Assert.Null(await caller.NextAsync());
    }

    [Fact]
    public async Task A_ban_ends_the_connection_and_keeps_the_next_one_out()
    {
        using ChatCaller ann = await JoinAsync("ann");
        // The ban comes before the drop, so that a client which reconnects at once is already
        // refused. Drop ends the open connection, and the ban turns away a token that worked
        // before.
        _people.Banned.Add("ann");
        _server.App.Services.GetRequiredService<ChatSockets>().Drop("ann");
        Assert.Null(await ann.NextAsync());

        using var again = new ChatCaller(_server);
        await again.ConnectAsync();
        await again.SendAsync("""40/rt,{"token":"token-ann"}""");
        Assert.Contains("UNAUTHORIZED", await again.NextAsync());
    }

    [Fact]
    public async Task Who_answers_no_ping_is_gone_after_a_while_and_who_does_stays()
    {
        using ChatCaller ann = await JoinAsync("ann"), bob = await JoinAsync("bob");
        for (int i = 0; i < 3; i++)
        {
            // Each step of 25 seconds brings one ping, the packet "2", which Ann answers with "3".
            // Bob reads and sends nothing meanwhile.
            _time.Advance(TimeSpan.FromSeconds(25));
            Assert.Equal("2", await ann.NextAsync());
            await ann.SendAsync("3");

            // The pong has arrived once a later request has an answer.
            await ann.SendAsync("""42/rt,0["nothing"]""");
            Assert.Contains("UNKNOWN_EVENT", await ann.NextAsync());
        }

        // Bob's unread pings come first. The loop ends only with the null that tells of a closed
        // connection, so a server that kept him would leave the test waiting.
        while (await bob.NextAsync() is { } message)
            Assert.Equal("2", message);
    }

    [Fact]
    public async Task Too_many_requests_are_refused_and_too_long_ones_end_the_connection()
    {
        using ChatCaller ann = await JoinAsync("ann");
        // The fake clock stands still, so all of these requests fall in the same instant. Fifty
        // pass, and the next is refused with an answer while the connection stays open.
        for (int i = 0; i < 50; i++)
        {
            await ann.SendAsync("""42/rt,0["nothing"]""");
            Assert.Contains("UNKNOWN_EVENT", await ann.NextAsync());
        }

        await ann.SendAsync("""42/rt,0["nothing"]""");
        Assert.Contains("TOO_FAST", await ann.NextAsync());
        // One message of 70,000 characters is over the limit and ends the connection without an
        // answer.
        await ann.SendAsync(new string('x', 70_000));
        Assert.Null(await ann.NextAsync());
    }

    [Fact]
    public async Task An_account_has_only_its_newest_connections()
    {
        var callers = new List<ChatCaller>();
        for (int i = 0; i < 8; i++)
            callers.Add(await JoinAsync("ann"));
        // Of eight connections, the first five must have been closed by the later ones. The last
        // three have to be usable still, so each gets a request below.
        foreach (ChatCaller old in callers.SkipLast(3))
            Assert.Null(await old.NextAsync());
        foreach (ChatCaller one in callers.TakeLast(3))
        {
            await one.SendAsync("""42/rt,0["nothing"]""");
            Assert.Contains("UNKNOWN_EVENT", await one.NextAsync());
        }

        callers.ForEach(static caller => caller.Dispose());
    }

    /// <summary>Histories are long: a few accounts could fill the server's memory with answers.</summary>
    [Fact]
    public async Task Who_reads_no_answer_gets_no_further_one()
    {
        using var line = new StalledWebSocket();
        var time = new FakeTimeProvider();
        int answers = 0;
        var socket = new ChatSocket(line, new ChatSettings(), time);
        // The first function logs the caller in and sends the welcome, and the second answers a
        // request. The line never runs out of requests, so answers would keep growing if the
        // socket did not wait for its sends.
        Task run = socket.RunAsync(_ =>
        {
            socket.Welcome();
            return Task.FromResult<ChatPerson?>(new ChatPerson("ann", "Ann"));
        }, (_, _) =>
        {
            answers++;
            return Task.FromResult<RtAck?>(new RtAck { ok = true });
        }, TestContext.Current.CancellationToken);
        await line.IsStuck.WaitAsync(TestContext.Current.CancellationToken);
        // Being stuck means that the first answer is on its way. This real pause gives the socket
        // time to take up a second request, which it must not do.
        await Task.Delay(TimeSpan.FromMilliseconds(100), TimeProvider.System, TestContext.Current.CancellationToken);
        Assert.Equal(1, answers);

        // Repeated calls do not extend the deadline.
        for (int i = 0; i < 4; i++)
        {
            // The deadline has to pass within these four fake seconds. If each call set it anew,
            // it would keep moving ahead of the clock and the run would not end.
            socket.Drop();
            time.Advance(TimeSpan.FromSeconds(1));
        }

        // Turns a run that hangs into a failure after ten real seconds.
        await run.WaitAsync(TimeSpan.FromSeconds(10), TestContext.Current.CancellationToken);
    }

    [Fact]
    public async Task The_usual_client_understands_us()
    {
        // This server keeps the real clock, because the client is a separate process with timers
        // of its own. The short interval brings the ping that the client reports last without a
        // long wait.
        await using TestServer server = await TestServer.StartAsync(services =>
        {
            services.AddSingleton<IChatPeople>(_people);
            services.Configure<ChatSettings>(static chat => chat.PingInterval = TimeSpan.FromMilliseconds(200));
        });
        _people.Friends.Add(("ann", "bob"));
        using (ReferencePeer stranger = ReferencePeer.Start("socketio/client.js", server.Address, "stolen", "bob"))
            Assert.Equal("refused UNAUTHORIZED", await stranger.Says.ReadLineAsync(TestContext.Current.CancellationToken));

        using ReferencePeer ann = ReferencePeer.Start("socketio/client.js", server.Address, "token-ann", "bob");
        // The client goes through its whole script by itself, and its lines must come in this
        // order. The umlaut and the emoji show that text beyond ASCII survives both ways.
        foreach (string line in new[] { "hello Nick ann", "message bob Grüße 💬", "sent true ann", "history Grüße 💬", "clan false NOT_CLAN_MEMBER", "ping" })
            Assert.Equal(line, await ann.Says.ReadLineAsync(TestContext.Current.CancellationToken));
        server.App.Services.GetRequiredService<ChatSockets>().Drop("ann");
        Assert.StartsWith("disconnected", await ann.Says.ReadLineAsync(TestContext.Current.CancellationToken));
    }

    /// <summary>
    /// Takes both greetings off the line, the namespace's answer and the welcome with the user, so
    /// that a test's first read does not find them. The name must not be banned, as the login would
    /// then be refused.
    /// </summary>
    private async Task<ChatCaller> JoinAsync(string name)
    {
        var caller = new ChatCaller(_server);
        await caller.ConnectAsync();
        await caller.SendAsync($$"""40/rt,{"token":"token-{{name}}"}""");
        Assert.StartsWith("40/rt,{\"sid\"", await caller.NextAsync());
        Assert.Contains($"\"user\":{{\"id\":\"{name}\",\"nickName\":\"Nick {name}\"}}", await caller.NextAsync());
        return caller;
    }

    /// <summary>A game that sends requests all the time, and reads no answer after the welcome.</summary>
    private sealed class StalledWebSocket : WebSocket
    {
        private readonly TaskCompletionSource _stuck = new();
        private bool _hasJoined;

        public Task IsStuck => _stuck.Task;
        public override WebSocketCloseStatus? CloseStatus => null;
        public override string? CloseStatusDescription => null;
        public override string? SubProtocol => null;
        public override WebSocketState State => WebSocketState.Open;

        public override async Task<WebSocketReceiveResult> ReceiveAsync(ArraySegment<byte> buffer, CancellationToken cancellationToken)
        {
            // Makes the receive finish later. Otherwise it would complete at once each time, and a
            // loop over it could keep the caller's thread to itself.
            await Task.Yield();
            cancellationToken.ThrowIfCancellationRequested();
            // The login goes out once, then the same request without end. The buffer must have
            // room for the whole packet, or GetBytes throws.
            int length = Encoding.UTF8.GetBytes(_hasJoined ? """42/rt,0["history"]""" : """40/rt,{"token":"ann"}""", buffer);
            _hasJoined = true;
            return new WebSocketReceiveResult(length, WebSocketMessageType.Text, endOfMessage: true);
        }

        public override Task SendAsync(ArraySegment<byte> buffer, WebSocketMessageType messageType, bool endOfMessage, CancellationToken cancellationToken)
        {
            // Packets other than answers go through, so that login and welcome work. The first
            // answer, which begins with 43, stays stuck until its token is cancelled.
            if (!Encoding.UTF8.GetString(buffer).StartsWith("43"))
                return Task.CompletedTask;
            // Try, because a second answer would find the result already set and must not throw
            // here.
            _stuck.TrySetResult();
            return Task.Delay(Timeout.InfiniteTimeSpan, TimeProvider.System, cancellationToken);
        }

        public override Task CloseAsync(WebSocketCloseStatus closeStatus, string? statusDescription, CancellationToken cancellationToken) => Task.CompletedTask;
        public override Task CloseOutputAsync(WebSocketCloseStatus closeStatus, string? statusDescription, CancellationToken cancellationToken) => Task.CompletedTask;
        /// <summary>
        /// Aborting frees neither a waiting send nor the receive loop, and State stays Open, so
        /// only a cancelled token can end them.
        /// </summary>
        public override void Abort() { }
        public override void Dispose() { }
    }
}
