using System.Globalization;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>The chat's client against a server that others have written.</summary>
public sealed class SocketIOClientTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1, static () => { });
    private readonly Judge _server = Judge.Start("socketio/server.js");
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
        Wait(() => _events.Count == 1);
        Assert.Equal("sys:hello", _events[0].Name);
        Assert.Equal("Änn 💬", WebJson.Read<SocketHello>(_events[0].Payload!)!.user!.nickName);

        string text = new('ß', 20_000);
        Task<string?> first = client.EmitAckAsync("echo", new FriendPayload { text = text }), second = client.EmitAckAsync("echo", new FriendPayload { text = "two" });
        Wait(() => first.IsCompleted && second.IsCompleted);
        Assert.Equal(text, WebJson.Read<FriendPayload>(first.GetAwaiter().GetResult()!)!.text);
        Assert.Equal("two", WebJson.Read<FriendPayload>(second.GetAwaiter().GetResult()!)!.text);

        // The server sends a ping each 0.3 s and ends the connection of whoever does not answer within 0.2 s.
        System.Diagnostics.Stopwatch watch = System.Diagnostics.Stopwatch.StartNew();
        Wait(() => watch.ElapsedMilliseconds > 1200);
        client.EmitForget("again", null);
        Wait(() => _events.Count == 2);
        Assert.Equal(("again", null), _events[1]);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void An_end_answers_everybody_who_waits_and_is_told_once()
    {
        SocketIOClient client = Connect();
        Task<string?> never = client.EmitAckAsync("silence", null);
        client.EmitForget("leave", null);
        Wait(() => never.IsCompleted);
        Assert.Null(never.GetAwaiter().GetResult());
        client.Abort();
        Assert.Equal((1, false), (_closed, client.IsConnected));
        Assert.Null(client.EmitAckAsync("echo", null).GetAwaiter().GetResult());
        Assert.Throws<InvalidOperationException>(() => client.ConnectAsync(_address, "good").GetAwaiter().GetResult());
    }

    [Fact]
    public void A_refusal_tells_why()
    {
        var client = new SocketIOClient();
        Task connecting = client.ConnectAsync(_address, "stolen", "/rt");
        Wait(() => connecting.IsCompleted);
        Assert.Equal("""Socket.IO connect refused: {"message":"UNAUTHORIZED"}""", connecting.Exception!.InnerException!.Message);
        Assert.False(client.IsConnected);
    }

    [Fact]
    public void An_answer_that_does_not_come_is_given_up()
    {
        SocketIOClient client = Connect();
        Task<string?> never = client.EmitAckAsync("silence", null, timeoutMs: 50);
        Wait(() => never.IsCompleted);
        Assert.Equal(["Socket.IO ack timeout for 'silence'"], _game.Errors);
    }

    private SocketIOClient Connect()
    {
        var client = new SocketIOClient();
        client.EventReceived += (name, payload) => _events.Add((name, payload));
        client.Closed += () => _closed++;
        Task connecting = client.ConnectAsync(_address, "good", "/rt");
        Wait(() => connecting.IsCompleted);
        connecting.GetAwaiter().GetResult();
        Assert.True(client.IsConnected);
        return client;
    }

    /// <summary>Frames at the pace of the wall clock, as the server lives by that.</summary>
    private void Wait(Func<bool> condition)
    {
        for (int i = 0; !condition() && i < 2000; i++)
        {
            _game.Host.StepFrame(0.005f);
            new ManualResetEventSlim().Wait(5);
        }

        Assert.True(condition());
    }
}
