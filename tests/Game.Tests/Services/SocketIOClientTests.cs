using System.Globalization;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>The chat's client against a third-party server.</summary>
public sealed class SocketIOClientTests : IDisposable
{
    // The server starts first: if it is missing the test is skipped, and must not leave a game running.
    private readonly ReferencePeer _server = ReferencePeer.Start("socketio/server.js");
    private readonly HeadlessGame _game = HeadlessGame.Start(1, static () => { }, isPaced: true);
    private readonly List<(string Name, string? Payload)> _events = [];
    private readonly string _address;
    private int _closed;

    public SocketIOClientTests() => _address = $"ws://127.0.0.1:{int.Parse(_server.Says.ReadLine()!, CultureInfo.InvariantCulture)}/socket.io/?EIO=4&transport=websocket";

    public void Dispose()
    {
        _server.Dispose();
        _game.Dispose();
    }

    [Fact]
    public void Events_and_answers_pass_both_ways_and_the_connection_outlives_its_pings()
    {
        SocketIOClient client = Connect();
        _game.RunUntil(() => _events.Count == 1, 10);
        Assert.Equal("sys:hello", _events[0].Name);
        Assert.Equal("Änn 💬", WebJson.Read<SocketHello>(_events[0].Payload!)!.user!.nickName);

        string text = new('ß', 20_000);
        Task<string?> first = client.EmitAckAsync("echo", new FriendPayload { text = text }), second = client.EmitAckAsync("echo", new FriendPayload { text = "two" });
        Assert.Equal(text, WebJson.Read<FriendPayload>(Await(first)!)!.text);
        Assert.Equal("two", WebJson.Read<FriendPayload>(Await(second)!)!.text);

        // The server sends a ping each 0.3 s, and disconnects clients that do not answer within 2 s.
        _game.Run(3);
        client.EmitForget("again", null);
        _game.RunUntil(() => _events.Count == 2, 10);
        Assert.Equal(("again", null), _events[1]);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void An_end_answers_everybody_who_waits_and_is_told_once()
    {
        SocketIOClient client = Connect();
        Task<string?> never = client.EmitAckAsync("silence", null);
        client.EmitForget("leave", null);
        Assert.Null(Await(never));
        client.Abort();
        Assert.Equal((1, false), (_closed, client.IsConnected));
        Assert.Null(Await(client.EmitAckAsync("echo", null)));
        Assert.IsType<InvalidOperationException>(client.ConnectAsync(_address, "good").Exception!.InnerException);
    }

    [Fact]
    public void A_refusal_tells_why()
    {
        var client = new SocketIOClient();
        Task connecting = client.ConnectAsync(_address, "stolen", "/rt");
        _game.RunUntil(() => connecting.IsCompleted, 10);
        Assert.Equal("""Socket.IO connect refused: {"message":"UNAUTHORIZED"}""", connecting.Exception!.InnerException!.Message);
        Assert.False(client.IsConnected);
    }

    [Fact]
    public void An_answer_that_does_not_come_is_given_up()
    {
        SocketIOClient client = Connect();
        Task<string?> never = client.EmitAckAsync("silence", null, timeoutMs: 50);
        Assert.Null(Await(never));
        Assert.Equal(["Socket.IO ack timeout for 'silence'"], _game.Errors);
    }

    [Fact]
    public void A_flood_of_events_does_not_stop_the_frames()
    {
        SocketIOClient client = Connect();
        _game.RunUntil(() => _events.Count == 1, 10);
        client.EmitForget("flood", 50);
        int known = 1, mostInFrame = 0;
        _game.RunUntil(() =>
        {
            mostInFrame = Math.Max(mostInFrame, _events.Count - known);
            known = _events.Count;
            return known == 51;
        }, 10);
        Assert.Equal(1, mostInFrame);
    }

    private SocketIOClient Connect()
    {
        var client = new SocketIOClient();
        client.EventReceived += (name, payload) => _events.Add((name, payload));
        client.Closed += () => _closed++;
        Task connecting = client.ConnectAsync(_address, "good", "/rt");
        _game.RunUntil(() => connecting.IsCompleted, 10);
        Assert.True(client.IsConnected);
        return client;
    }

    private T Await<T>(Task<T> task)
    {
        _game.RunUntil(() => task.IsCompleted, 10);
        return task.GetAwaiter().GetResult();
    }
}
