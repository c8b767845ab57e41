using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;

namespace Vantrel.Protocol;

public delegate void LinkReceived(LinkPeer peer, ReadOnlySpan<byte> message, KcpChannel channel);

/// <summary>
/// A UDP socket with a thread of its own. All events are raised on that thread, and only it may touch the peers: other threads use
/// <see cref="Post"/>. Attach to the events before <see cref="Start"/>.
/// </summary>
public abstract class UdpLink(string name) : IDisposable
{
    private const int SocketBuffer = 7 << 20;

    /// <summary>
    /// Maximum number of datagrams that are read in a cycle: a flood must not keep the link from its other work, such as disconnecting the
    /// sender.
    /// </summary>
    protected const int MaxPerPoll = 4096;

    /// <summary>Maximum time in milliseconds for posted actions in a cycle, before the peers have their turn again.</summary>
    private const double MaxPostedMs = 10;

    private readonly ConcurrentQueue<Action> _posted = new();
    private readonly ManualResetEventSlim _stop = new();
    private Thread? _thread;

    /// <summary>Raised when the handshake is complete, so that messages can be sent and received.</summary>
    public event Action<LinkPeer>? Connected;

    /// <summary>Raised when a connection has ended, or could not be established.</summary>
    public event Action<LinkPeer>? Disconnected;

    /// <summary>Raised for a received message, which is valid only during the call.</summary>
    public event LinkReceived? Received;

    /// <summary>Raised for a fault of a connection, before the disconnect that it may cause.</summary>
    public event Action<LinkPeer, LinkError, string>? Failed;

    /// <summary>Raised before each round of sending: usually every 10 ms or sooner on a server, every 50 ms in the game.</summary>
    public event Action? Cycle;

    /// <summary>Raised for an exception in a cycle. The link carries on.</summary>
    public event Action<Exception>? UnhandledException;

    /// <summary>Milliseconds since the link was started.</summary>
    public long Now { get; private set; }

    /// <summary>Shared buffers: the link's thread builds one message and datagram at a time.</summary>
    internal byte[] Message { get; } = new byte[LinkPeer.MaxReliableLength + 1];
    internal byte[] Datagram { get; } = new byte[LinkPeer.Mtu];

    protected byte[] Incoming { get; } = new byte[1 << 16];

    public void Start()
    {
        _thread = new Thread(Run) { Name = name, IsBackground = true };
        _thread.Start();
    }

    /// <summary>Runs the action on the link's thread, in the order of the calls.</summary>
    public void Post(Action action) => _posted.Enqueue(action);

    /// <summary>Disconnects all peers, and waits up to two seconds until that is sent.</summary>
    public virtual void Dispose()
    {
        _stop.Set();
        if (_thread is null)
            Close();
        else if (_thread != Thread.CurrentThread)
            _thread.Join(TimeSpan.FromSeconds(2));
        GC.SuppressFinalize(this);
    }

    internal abstract void Transmit(LinkPeer peer, ReadOnlySpan<byte> datagram);

    internal virtual void OnConnected(LinkPeer peer) => Connected?.Invoke(peer);

    internal virtual void OnClosed(LinkPeer peer) => Disconnected?.Invoke(peer);

    internal void OnReceived(LinkPeer peer, ReadOnlySpan<byte> message, KcpChannel channel) => Received?.Invoke(peer, message, channel);

    internal void OnFailed(LinkPeer peer, LinkError error, string text) => Failed?.Invoke(peer, error, text);

    /// <summary>Reads the socket, and lets the peers send.</summary>
    protected abstract void Poll();

    /// <summary>Waits for the next cycle. Returns soon after the link is stopped.</summary>
    protected abstract void WaitForNextRound(ManualResetEventSlim stop);

    protected abstract void Close();

    protected static Socket NewSocket(AddressFamily family, bool dualMode)
    {
        var socket = new Socket(family, SocketType.Dgram, ProtocolType.Udp) { Blocking = false };
        if (dualMode)
            socket.DualMode = true;

        // Ask for large buffers. The system may grant smaller ones.
        socket.ReceiveBufferSize = SocketBuffer;
        socket.SendBufferSize = SocketBuffer;

        // Without this option, Windows reports an unreachable peer as a failure of the next receive, even if that datagram is from another peer.
        const int reportUnreachable = unchecked((int)0x9800000C);
        if (OperatingSystem.IsWindows())
            socket.IOControl(reportUnreachable, [0], null);
        return socket;
    }

    private void Run()
    {
        long start = Stopwatch.GetTimestamp();
        while (!_stop.IsSet)
        {
            Now = (long)Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            Guard(RunPosted);
            Guard(Cycle);
            Guard(Poll);
            WaitForNextRound(_stop);
        }

        while (!_posted.IsEmpty)
            RunPosted();
        Guard(Close);
    }

    private void RunPosted()
    {
        long start = Stopwatch.GetTimestamp();
        while (Stopwatch.GetElapsedTime(start).TotalMilliseconds < MaxPostedMs && _posted.TryDequeue(out Action? action))
            Guard(action);
    }

    protected void OnBroke(Exception error) => UnhandledException?.Invoke(error);

    private void Guard(Action? action)
    {
        try
        {
            action?.Invoke();
        }
        catch (Exception e)
        {
            OnBroke(e);
        }
    }
}
