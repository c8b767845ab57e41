/*
 * Runs a client connection manager against a UDP listener on the loopback address that answers a
 * heartbeat with the same ClientTime. The game's start callback creates the Link, so the
 * constructor can set its address once the game has started. Answers pass through Handler, and the
 * two disconnect callbacks write to the same Heard list, so one list shows the order of messages
 * and closings. The tests start an attempt or send a beat, then advance the game with RunUntil
 * until the result shows.
 */
using System.Net;
using Frontend.Runtime;
using Frontend.Runtime.Impl.GameImpl.Message;
using Frontend.Runtime.KcpClientManager;
using Frontend.Runtime.Message;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Message.Recycle;
using Network.Common;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Protocol;
using Xunit;

namespace Vantrel.Tests;

/// <summary>The client's end of a connection.</summary>
public sealed class KcpClientManagerTests : IDisposable
{
    private readonly UdpListener _server = new("test server", 0, IPAddress.Loopback);
    private readonly HeadlessGame _game;
    private Link _link = null!;

    public KcpClientManagerTests()
    {
        // The request's ClientTime goes back unchanged, so an entry in Heard tells which beat was
        // answered.
        _server.Received += static (peer, message, _) =>
            peer.Send(MessageCodec.Pack(new RspHeartBeat { ClientTime = ((CmdHeartBeat)MessageCodec.Unpack(message)).ClientTime }), KcpChannel.Reliable);
        _server.Start();
        _game = HeadlessGame.Start(1, () => _link = Scene.Create("Links").Add<Link>(), isPaced: true);
        IService<LogService>.AddService(new ClientLogService());
        _link.ip = "127.0.0.1";
        // The listener was created with port 0, so the real port is read from it, after Start.
        _link.port = (ushort)_server.Port;
    }

    public void Dispose()
    {
        _game.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void Messages_come_back_and_each_connection_begins_with_empty_queues()
    {
        Connect();
        Beat(1);
        _game.RunUntil(() => _link.Heard.Count == 1, 5);
        Assert.Equal("1", _link.Heard[0]);

        // Send a heartbeat just before the disconnect: neither it nor its answer may count for the next connection.
        Beat(2);
        _link.DisConnect();
        Assert.False(_link.IsConnected);
        Connect();
        Beat(3);
        _game.RunUntil(() => _link.Heard.Count == 3, 5);
        // A late answer to beat 2 would make the list "1", "closed", "2" and fail here, although
        // the count of 3 is reached.
        Assert.Equal(["1", "closed", "3"], _link.Heard);

        // This time the server closes, so "lost" is expected instead of "closed". Single also
        // throws if the peer of the first connection is still listed.
        _server.Post(() => _server.Peers.Single().Close());
        _game.RunUntil(() => _link.Heard.Count == 4, 5);
        Assert.Equal("lost", _link.Heard[3]);
        Assert.Empty(_game.Errors);

        // Sending without a connection must report one error. The check for no errors just before
        // ties it to this beat.
        Beat(4);
        Assert.Single(_game.Errors);
    }

    /// <summary>A player who leaves a battle at once, or is kicked, must not read that the server does not answer.</summary>
    [Fact]
    public void A_link_that_has_ended_at_once_was_up()
    {
        // DisConnect runs as the attempt's callback, so the task must yield true although the link
        // is down again afterwards.
        Task<bool> attempt = _link.ImplAsyncConnectServer(_link.DisConnect);
        _game.RunUntil(() => attempt.IsCompleted, 6);
        Assert.True(Outcome(attempt));
        Assert.False(_link.IsConnected);
    }

    [Fact]
    public void Without_an_answer_the_attempt_ends()
    {
        // This listener gets neither a handler nor a Start call, so the attempt receives no
        // answer.
        using var silent = new UdpListener("silent", 0, IPAddress.Loopback);
        _link.port = (ushort)silent.Port;
        Task<bool> first = _link.ImplAsyncConnectServer();
        double start = _game.Host.RealNow;
        _game.RunUntil(() => first.IsCompleted, 20);
        // The lower bound shows that the attempt waited for an answer instead of giving up at
        // once.
        Assert.True(_game.Host.RealNow - start > 4.9);
        Assert.False(Outcome(first));

        _link.ip = "";
        Task<bool> second = _link.ImplAsyncConnectServer();
        _game.RunUntil(() => second.IsCompleted, 1);
        Assert.False(Outcome(second));
        Assert.Empty(_game.Errors);
    }

    private void Connect()
    {
        // Two attempts at once: the second one shares the result of the first.
        Task<bool> first = _link.ImplAsyncConnectServer(), second = _link.ImplAsyncConnectServer();
        _game.RunUntil(() => first.IsCompleted && second.IsCompleted, 6);
        Assert.True(Outcome(first) && Outcome(second));
    }

    private void Beat(double time)
    {
        CmdHeartBeat beat = RecycleMessageManager.Get<CmdHeartBeat>();
        beat.ClientTime = time;
        _link.SendRecycleMessage(beat);
    }

    /// <summary>
    /// Asserting success first turns a faulted or cancelled task into a failed assertion. The task
    /// is complete by then, so GetResult does not block.
    /// </summary>
    private static bool Outcome(Task<bool> task)
    {
        Assert.True(task.IsCompletedSuccessfully);
        return task.GetAwaiter().GetResult();
    }

    public sealed class Link : AbstractKcpClientManager<Link>
    {
        public List<string> Heard { get; } = [];

        protected override MainThreadMessageHandler GetMessageHandler() => new Handler(Heard);

        protected override void NormalDisconnectMainThreadCallback() => Heard.Add("closed");

        protected override void UnexpectedDisconnectMainThreadCallback() => Heard.Add("lost");
    }

    private sealed class Handler(List<string> heard) : MainThreadMessageImplGameHandler
    {
        /// <summary>
        /// Payloads are unpacked as RspHeartBeat, the one type the listener sends, which the cast
        /// in HandleMessageOnMainThread relies on.
        /// </summary>
        protected override object? UnpackMessageBodyOnThread(IMessagePayload payload) => GetRecycleBody<RspHeartBeat>(payload);

        protected override void HandleMessageOnMainThread(int connectionId, uint messageId, object message) => heard.Add($"{((RspHeartBeat)message).ClientTime}");
    }
}
