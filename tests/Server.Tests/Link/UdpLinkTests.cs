/*
 * Runs a real UDP server and client on the loopback address and checks connecting, closing,
 * message lengths, changes of address and fairness between clients. The event handlers write what
 * happens into one queue of text lines, and Expect waits for lines from it. The server echoes what
 * it receives, so one message sent with Say proves both directions. Tests that must break the
 * protocol use a plain UdpClient and the raw handshake from Hello instead, and NatProxy stands
 * between both sides where the address has to change.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using Xunit;

namespace Vantrel.Tests;

public sealed class UdpLinkTests : IDisposable
{
    private readonly UdpListener _server = new("test server", 0, IPAddress.Loopback);
    private readonly UdpClientLink _client = new("test client", pollInterval: 5);
    /// <summary>
    /// Filled by the events of both links and emptied by Expect. A line that a test leaves here is
    /// the first one its next Expect sees, so unexpected events make that call fail.
    /// </summary>
    private readonly BlockingCollection<string> _heard = [];

    public UdpLinkTests()
    {
        _server.Connected += peer => _heard.Add("server: connected");
        // The suffix tells which side ended the connection: exactly the side that closed it
        // reports "here".
        _server.Disconnected += peer => _heard.Add($"server: disconnected{(peer.IsClosedHere ? " here" : "")}");
        _server.Received += (peer, message, channel) => peer.Send(message, channel);
        _client.Connected += peer => _heard.Add("client: connected");
        _client.Disconnected += peer => _heard.Add($"client: disconnected{(peer.IsClosedHere ? " here" : "")}");
        // Channel, length and first byte in hexadecimal, so [1] on the reliable channel gives
        // "Reliable 1 01".
        _client.Received += (peer, message, channel) => _heard.Add($"{channel} {message.Length} {Convert.ToHexString(message[..1])}");
        _client.Failed += (peer, error, text) => _heard.Add($"{error}");
        // An exception in a callback becomes a line as well, so that Expect fails with its text
        // instead of only running out of time.
        _client.UnhandledException += error => _heard.Add(error.ToString());
    }

    public void Dispose()
    {
        _client.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void Messages_come_back_on_both_channels_up_to_the_greatest_length()
    {
        Connect();
        Say([1], KcpChannel.Reliable);
        Expect("Reliable 1 01");
        Say([2], KcpChannel.Unreliable);
        Expect("Unreliable 1 02");
        // The greatest unreliable message has 1194 bytes. The array holds only zeros, hence the
        // "00".
        Say(new byte[LinkPeer.MaxUnreliableLength], KcpChannel.Unreliable);
        Expect("Unreliable 1194 00");
        Say(new byte[148_716], KcpChannel.Reliable);
        Expect("Reliable 148716 00");
        // One byte more than the greatest reliable length is reported to the sender and does not
        // come back.
        Say(new byte[148_717], KcpChannel.Reliable);
        Expect("InvalidSend");
        // The refused message must not have harmed the connection.
        Say([3], KcpChannel.Reliable);
        Expect("Reliable 1 03");
    }

    /// <summary>
    /// An IPv4 address counts whole, also when it is written as IPv6. Of an IPv6 address only the
    /// front counts: 200 and 2ff in the fourth group are the same household, 300 is another.
    /// </summary>
    [Theory]
    [InlineData("192.0.2.1", "::ffff:192.0.2.1", true)]
    [InlineData("192.0.2.1", "192.0.2.2", false)]
    [InlineData("2001:db8:1:200::1", "2001:db8:1:2ff:ffff::9", true)]
    [InlineData("2001:db8:1:200::1", "2001:db8:1:300::1", false)]
    public void A_household_counts_as_one_whatever_address_it_takes(string one, string other, bool isSame) =>
        Assert.Equal(isSame, ClientSubnet.Of(IPAddress.Parse(one)) == ClientSubnet.Of(IPAddress.Parse(other)));

    [Fact]
    public void Either_side_ends_it_and_the_next_connection_works()
    {
        Connect();
        _client.Disconnect();
        // Holds at once, before the event has been read from the queue.
        Assert.False(_client.IsConnected);
        Expect("client: disconnected here", "server: disconnected");

        Connect();
        // Connections are numbered from 1, so the second one of this test is 2.
        _server.Post(() => _server.Find(2)!.Close());
        Expect("client: disconnected", "server: disconnected here");
        Assert.False(_client.IsConnected);

        Connect();
        Say([9], KcpChannel.Reliable);
        Expect("Reliable 1 09");
    }

    [Fact]
    public void A_last_word_is_heard_before_the_server_closes()
    {
        Connect();
        _server.Post(() =>
        {
            LinkPeer peer = _server.Find(1)!;
            peer.Send([7], KcpChannel.Reliable);
            // Closing is put off, so that the message sent just before can still be delivered.
            peer.CloseAfter(3000);   // a busy machine may leave the client without a turn for a second
        });
        // Two calls, because the order counts here: the message must be heard before either side
        // reports the end.
        Expect("Reliable 1 07");
        Expect("client: disconnected", "server: disconnected here");
    }

    /// <summary>A handshake that costs the sender nothing must cost the server nothing, and open nothing in another's name.</summary>
    [Fact]
    public async Task Who_does_not_bring_the_number_back_is_no_peer()
    {
        // Only the server is started, since a plain socket plays the client. Its port is known
        // from here on, as it was created with port 0.
        _server.Start();
        using var stranger = new UdpClient("127.0.0.1", _server.Port);
        byte[] hello = Hello();
        for (int i = 0; i < 50; i++)
            await stranger.SendAsync(hello, TestContext.Current.CancellationToken);

        // The answer to a greeting without a cookie carries one in bytes 1 to 4. The server must
        // not count the sender as a peer yet, even after 50 greetings.
        byte[] answer = (await stranger.ReceiveAsync(TestContext.Current.CancellationToken)).Buffer;
        Assert.Equal(1, answer[0]);
        Assert.NotEqual(0u, BitConverter.ToUInt32(answer, 1));
        Assert.Equal(0, await PeersAsync());

        // Invalid datagrams: with another cookie, cut off, empty, and for an unknown channel.
        hello[1] = 77;
        foreach (byte[] datagram in new[] { hello, hello[..20], [], [9, 0, 0, 0, 0, 0, 0] })
            await stranger.SendAsync(datagram, TestContext.Current.CancellationToken);
        Assert.Equal(0, await PeersAsync());

        // With the server's own cookie in the same place, the otherwise unchanged greeting opens
        // the connection. This also shows that the invalid datagrams have not spoiled it.
        answer.AsSpan(1, 4).CopyTo(hello.AsSpan(1));
        await stranger.SendAsync(hello, TestContext.Current.CancellationToken);
        Expect("server: connected");
    }

    /// <summary>On most computers "localhost" has two addresses, of which this server listens only at one.</summary>
    [Fact]
    public void A_server_is_found_at_whichever_of_its_addresses_it_answers()
    {
        Connect(_server.Port, "localhost");
        Say([1], KcpChannel.Reliable);
        Expect("Reliable 1 01");
    }

    /// <summary>A new socket loses what was sent to the old one. On some connections, an answer takes seconds.</summary>
    [Fact]
    public void A_game_stays_where_it_is_while_it_waits_for_the_only_address()
    {
        // Receives but does not answer. The timeout turns a client that has stopped trying into an
        // error instead of an endless wait.
        using var silent = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp) { ReceiveTimeout = 10_000 };
        silent.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        _client.Start();
        _client.Connect("127.0.0.1", ((IPEndPoint)silent.LocalEndPoint!).Port);
        // A client that opened a new socket would send from another port and so add a second
        // entry.
        var places = new HashSet<EndPoint>();
        for (long start = Environment.TickCount64; Environment.TickCount64 - start < 4_000;)
        {
            EndPoint from = new IPEndPoint(IPAddress.Any, 0);
            silent.ReceiveFrom(new byte[LinkPeer.MaxUnreliableLength], ref from);
            places.Add(from);
        }

        Assert.Single(places);
    }

    /// <summary>The game's router gets another address, or its computer changes networks.</summary>
    [Fact]
    public async Task A_game_goes_on_from_another_address_and_nobody_else_does_in_its_place()
    {
        // The client only knows the proxy's port, while the server sees the address of the proxy's
        // outer socket.
        using var way = new NatProxy(_server.Port);
        Connect(way.Port);
        Say([1], KcpChannel.Reliable);
        Expect("Reliable 1 01");

        // Another sender who knows the cookie is ignored as long as the game plays. On a busy machine it may fall silent for a moment.
        using var other = new UdpClient("127.0.0.1", _server.Port);
        await Pretend(seconds: 2);
        // Up to 100 bytes are tolerated, in case the game fell silent for a moment on a busy
        // machine.
        Assert.InRange(await AskedAsync(), 0, 100);

        // Once the game is silent, the other sender gets some challenges, but cannot take the connection over without answering them.
        way.Close();
        await Pretend(seconds: 3);
        // At least one challenge must come, or a game that really has moved could not prove
        // itself. The upper bound keeps the answers to 150 datagrams small.
        Assert.InRange(await AskedAsync(), 1, 2_000);
        way.Reopen();
        Say([2], KcpChannel.Reliable);
        // The echo must be the next line, so neither side may have reported a disconnection in
        // between.
        Expect("Reliable 1 02");
        // Still one peer: the old connection has moved, and no second one was opened beside it.
        Assert.Equal(1, await PeersAsync());

        async Task<int> AskedAsync()
        {
            // Takes only what has already arrived, so each call counts the bytes since the one
            // before.
            int bytes = 0;
            while (other.Available > 0)
                bytes += (await other.ReceiveAsync(TestContext.Current.CancellationToken)).Buffer.Length;
            return bytes;
        }

        async Task Pretend(int seconds)
        {
            // Repeats the game's latest reliable datagram from the other address, about 50 times a
            // second.
            for (int i = 0; i < seconds * 50; i++)
            {
                await other.SendAsync(way.Last, TestContext.Current.CancellationToken);
                await Task.Delay(20, TestContext.Current.CancellationToken);
            }
        }
    }

    /// <summary>Nobody can take all connections of a server with one computer.</summary>
    [Fact]
    public async Task An_address_has_only_so_many_places()
    {
        _server.MostPerAddress = 1;
        Connect();
        using var second = new UdpClient("127.0.0.1", _server.Port);
        await second.SendAsync(Hello(), TestContext.Current.CancellationToken);
        // The greeting was sent before this message, so by the time the echo is back the server
        // has had its chance to answer. Without this round trip, an empty socket would prove
        // nothing.
        Say([1], KcpChannel.Reliable);
        Expect("Reliable 1 01");
        Assert.Equal(0, second.Available);

        _client.Disconnect();
        Expect("client: disconnected here", "server: disconnected");
        // The place is free again once the server has reported the disconnection, so the same
        // greeting now gets an answer.
        await second.SendAsync(Hello(), TestContext.Current.CancellationToken);
        Assert.NotEmpty((await second.ReceiveAsync(TestContext.Current.CancellationToken)).Buffer);
    }

    [Fact]
    public async Task Who_asks_for_much_that_takes_long_keeps_nobody_waiting()
    {
        const int requests = 30;
        using var other = new UdpClientLink("other client", pollInterval: 1);
        using ManualResetEventSlim hasSpoken = new(), work = new();
        var before = new TaskCompletionSource<int>(TaskCreationOptions.RunContinuationsAsynchronously);
        int handled = 0;
        // Added to the echo handler from the constructor. It counts the slow requests and notes
        // how many were handled when the other client's message got its turn.
        _server.Received += (_, message, _) =>
        {
            if (message[0] == 2)
            {
                before.SetResult(handled);
                return;
            }

            // Handle the first request until the other client's message has arrived at the server.
            if (++handled == 1)
            {
                other.Post(() => other.Peer!.Send([2], KcpChannel.Unreliable));
                // Posted after the message, so the first request goes on only once that message
                // has been sent.
                other.Post(hasSpoken.Set);
                hasSpoken.Wait(TimeSpan.FromSeconds(10));
            }

            // The event is not set anywhere, so this simply takes 5 ms for each request.
            work.Wait(millisecondsTimeout: 5);
        };
        Connect();
        other.Start();
        other.Connect("127.0.0.1", _server.Port);
        Expect("server: connected");
        // The other client writes no lines of its own, so its state is polled. Its Peer must exist
        // before the handler uses it.
        Assert.True(SpinWait.SpinUntil(() => other.IsConnected, TimeSpan.FromSeconds(10)));
        // Sent in one go, so that the requests pile up at the server.
        _client.Post(() =>
        {
            for (int i = 0; i < requests; i++)
                _client.Peer!.Send([1], KcpChannel.Reliable);
        });
        // At least 1, because the first request triggers the other message. At most 15 of the 30
        // may come before it, or one client could hold up another.
        Assert.InRange(await before.Task, 1, requests / 2);
    }

    /// <summary>
    /// A greeting of 30 bytes whose bytes 1 to 4, the cookie, are still zero.
    /// </summary>
    private static byte[] Hello() => Convert.FromHexString("01" + "00000000" + "00000000" + "51" + "00" + "8000" + "05000000" + "00000000" + "00000000" + "01000000" + "01");

    private void Connect() => Connect(_server.Port);

    /// <summary>
    /// Starts both links at the first call only, so a test can connect again after a disconnection.
    /// Returns once both sides have reported the connection. The port may be that of a proxy.
    /// </summary>
    private void Connect(int port, string host = "127.0.0.1")
    {
        if (!_isStarted)
        {
            _server.Start();
            _client.Start();
            _isStarted = true;
        }

        _client.Connect(host, port);
        Expect("client: connected", "server: connected");
        Assert.True(_client.IsConnected);
    }

    private bool _isStarted;

    private async Task<int> PeersAsync()
    {
        // Ask twice, as the datagrams may still be in the socket at first.
        int count = 0;
        for (int i = 0; i < 2; i++)
        {
            var done = new TaskCompletionSource<int>(TaskCreationOptions.RunContinuationsAsynchronously);
            _server.Post(() => done.SetResult(_server.Peers.Count));
            count = await done.Task;
        }

        return count;
    }

    /// <summary>
    /// Only queues the message and needs a connected client; a send that fails shows up as a line
    /// from Failed.
    /// </summary>
    private void Say(byte[] message, KcpChannel channel) => _client.Post(() => _client.Peer!.Send(message, channel));

    /// <summary>Waits for the given lines, in any order.</summary>
    private void Expect(params string[] lines)
    {
        // Takes exactly as many lines as were given and compares them sorted. Order therefore
        // counts only between calls, not within one. Each line may take 10 seconds.
        var next = new List<string>();
        while (next.Count < lines.Length)
        {
            Assert.True(_heard.TryTake(out string? line, TimeSpan.FromSeconds(10)), $"nothing more after: {string.Join(", ", next)}");
            next.Add(line);
        }

        Assert.Equal(lines.Order(), next.Order());
    }
}
