using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;

namespace Vantrel.Protocol;

public delegate void LinkReceived(LinkPeer peer, ReadOnlySpan<byte> message, KcpChannel channel);

/// <summary>
/// A UDP socket with a thread of its own. All events are raised there, and peers may be touched only there: whoever stands elsewhere
/// uses <see cref="Post"/>. Attach to the events before <see cref="Start"/>.
/// </summary>
public abstract class UdpLink(string name) : IDisposable
{
    private const int SocketBuffer = 7 << 20;

    /// <summary>Datagrams in a round: whoever sends without end must not keep the link from its other work, such as ending the line.</summary>
    protected const int MaxPerPoll = 4096;

    /// <summary>Milliseconds for what was posted, before the peers have their turn again.</summary>
    private const double MaxPostedMs = 10;

    private readonly ConcurrentQueue<Action> _posted = new();
    private readonly ManualResetEventSlim _stop = new();
    private Thread? _thread;

    /// <summary>Both sides have greeted each other; from now on messages come and go.</summary>
    public event Action<LinkPeer>? Connected;

    /// <summary>Also for one that never answered.</summary>
    public event Action<LinkPeer>? Disconnected;

    /// <summary>The message is valid only during the call.</summary>
    public event LinkReceived? Received;

    /// <summary>A fault, before the disconnect that it may cause.</summary>
    public event Action<LinkPeer, LinkError, string>? Failed;

    /// <summary>Before each round of sending: at least every 10 ms on a server, every 50 ms in the game.</summary>
    public event Action? Cycle;

    /// <summary>Something threw; the next round begins anew.</summary>
    public event Action<Exception>? UnhandledException;

    /// <summary>Milliseconds since the link was made.</summary>
    public long Now { get; private set; }

    /// <summary>For building messages and datagrams: one thread, one at a time.</summary>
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

    /// <summary>Says goodbye to all peers, and waits until that is out.</summary>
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

    /// <summary>Takes what has arrived, and lets the peers send.</summary>
    protected abstract void Poll();

    /// <summary>Waits for the next round, at most until the link is stopped.</summary>
    protected abstract void WaitForNextRound(ManualResetEventSlim stop);

    protected abstract void Close();

    protected static Socket NewSocket(AddressFamily family, bool dualMode)
    {
        var socket = new Socket(family, SocketType.Dgram, ProtocolType.Udp) { Blocking = false };
        if (dualMode)
            socket.DualMode = true;

        // The system may grant less.
        socket.ReceiveBufferSize = SocketBuffer;
        socket.SendBufferSize = SocketBuffer;

        // Otherwise Windows reports a peer that has gone as a failure of the next receive, whoever that is for.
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
