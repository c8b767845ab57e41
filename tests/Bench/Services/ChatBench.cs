/*
 * Starts a server and connects 500 sockets in pairs of friends, in which the even number sends and
 * the odd one receives. Each message carries the sender's clock reading as its text, and the
 * receiver subtracts it from its own reading; this works because both run in one process and share
 * one clock. Join starts a background listener per socket, and the listeners put the delays into
 * one list. Talk sends at a steady pace and watches the length of that list to learn when the
 * messages have arrived.
 */
using System.Diagnostics;
using System.Globalization;
using System.Net.WebSockets;
using System.Text;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Server;
using Vantrel.Tests;

namespace Vantrel.Bench.Services;

/// <summary>Measures the latency of chat messages to a friend while many players chat. The server stores all messages in its database.</summary>
internal sealed class ChatBench : Benchmark
{
    private const int Sockets = 500, LinesPerSecond = 200;

    public override string Name => "chat";
    public override string Summary => $"{Sockets} players talk, {LinesPerSecond} lines a second (--seconds 10)";

    public override void Run(Options options) => SignedInGame.RunSync(async () =>
    {
        await Measure((int)options.Number("--seconds", 10));
        return true;
    });

    private async Task Measure(int seconds)
    {
        var people = new FakeChatPeople();
        // Makes the pairs 0 and 1, 2 and 3, and so on. Sockets must stay even, or the last player
        // would get a friend who never connects.
        for (int i = 0; i < Sockets; i += 2)
            people.Friends.Add(($"{i}", $"{i + 1}"));
        await using TestServer server = await TestServer.StartAsync(services => services.AddSingleton<IChatPeople>(people));
        var delays = new List<double>();
        // WhenAll keeps the order of its tasks, so players[i] is the player with the number i, on
        // which the choice of the sender relies.
        ClientWebSocket[] players = await Task.WhenAll(Enumerable.Range(0, Sockets).Select(i => Join(server, i, delays)));

        // The very first messages wait until code is compiled and the database is open, which happens once in a server's life.
        await Talk(players, delays, 1);
        delays.Clear();
        await Talk(players, delays, seconds);
        var metrics = new BenchMetrics(Name);
        // For 10 seconds 2000 delays are expected; with 1990 in the list, 10 messages are counted
        // as lost.
        metrics.Add("lost", seconds * LinesPerSecond - delays.Count, "");
        lock (delays)
            metrics.AddSpread("delivery", delays, "ms");
        foreach (ClientWebSocket player in players)
            player.Abort();
    }

    /// <summary>Returns when all messages have arrived, or after a timeout.</summary>
    private static async Task Talk(ClientWebSocket[] players, List<double> delays, int seconds)
    {
        long start = Stopwatch.GetTimestamp();
        for (int line = 0; line < seconds * LinesPerSecond; line++)
        {
            TimeSpan early = TimeSpan.FromSeconds((double)line / LinesPerSecond) - Stopwatch.GetElapsedTime(start);
            if (early > TimeSpan.Zero)
                await Task.Delay(early);
            int sender = line * 2 % Sockets;
            string now = Stopwatch.GetTimestamp().ToString(CultureInfo.InvariantCulture);
            await Send(players[sender], SocketPacket.ForEvent(ChatProtocol.Namespace, null, ChatProtocol.FriendSend, WebJson.Write(new FriendPayload { peerId = $"{sender + 1}", text = now })).ToString());
        }

        // Ends early once the list is full. The limit counts from the start of sending, so lost
        // messages hold it up for about 10 seconds beyond the planned time.
        while (delays.Count < seconds * LinesPerSecond && Stopwatch.GetElapsedTime(start).TotalSeconds < seconds + 10)
            await Task.Delay(100);
    }

    /// <summary>Connects a player to the chat. Players with an odd number measure the delays.</summary>
    private static async Task<ClientWebSocket> Join(TestServer server, int number, List<double> delays)
    {
        var socket = new ClientWebSocket();
        await socket.ConnectAsync(new Uri(SocketIOManager.BuildUrl(server.Address)), CancellationToken.None);
        var reader = new SocketReader(socket, 1 << 20);
        // The order of the handshake matters: one message is read before the token is sent and two
        // after it. They are consumed here so that the listener, which takes over the same reader,
        // starts after them.
        await reader.NextAsync(CancellationToken.None);
        await Send(socket, $$"""40/rt,{"token":"token-{{number}}"}""");
        await reader.NextAsync(CancellationToken.None);
        await reader.NextAsync(CancellationToken.None);
        _ = Listen();
        return socket;

        async Task Listen()
        {
            while (await reader.NextAsync(CancellationToken.None) is { } message)
            {
                // Even players read on as well but drop what they get, so their incoming messages
                // don't pile up. For odd ones, anything that isn't an event with a payload is
                // passed over.
                if (number % 2 == 0 || message[0] != SocketPacket.Message || !SocketPacket.TryRead(message[1..], out SocketPacket packet) || packet.ReadArray().Second is not { } push)
                    continue;

                long sent = long.Parse(WebJson.Read<FriendMessagePush>(push)!.message!.text!, CultureInfo.InvariantCulture);
                // Many listeners add to this list at the same time, and List doesn't support that
                // without a lock.
                lock (delays)
                    delays.Add(Stopwatch.GetElapsedTime(sent).TotalMilliseconds);
            }
        }
    }

    private static Task Send(ClientWebSocket socket, string message) => socket.SendAsync(Encoding.UTF8.GetBytes(message), WebSocketMessageType.Text, true, CancellationToken.None);
}
