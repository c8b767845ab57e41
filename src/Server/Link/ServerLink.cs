using System.Net.Sockets;
using GServerSharedLibs.Message;

namespace Vantrel.Server;

/// <summary>Handles the connections of a port. All calls come from one thread, one after another.</summary>
public interface ILinkHandler
{
    void Connect(IPeer link);

    /// <param name="length">Length of the message in bytes.</param>
    void Receive(IPeer link, WireRecord message, int length);

    void Disconnect(IPeer link);

    /// <summary>Called many times a second.</summary>
    void Tick();
}

/// <summary>Deserializes a message, or throws <see cref="BadDataException"/>.</summary>
internal delegate WireRecord Unpacker(ReadOnlySpan<byte> envelope);

/// <summary>Connects a server's rules to the clients on a UDP port.</summary>
public sealed class ServerLink : IDisposable
{
    private const long TickInterval = 50;

    private readonly UdpListener _listener;
    private readonly ILinkHandler _handler;
    private readonly ConnectionRateLimiter _limiter;
    private readonly ILogger _log;
    private readonly Unpacker _unpack;
    private readonly LoopSynchronizationContext _context = new();

    /// <summary>Logs faulty messages and floods once an hour for each subnet.</summary>
    private readonly KeyedRateLimiter<(ulong Subnet, bool IsTooMuch)> _faultLogLimiter = new(TimeProvider.System, burst: 1, TimeSpan.FromHours(1));
    private long _nextTick;

    public ServerLink(string name, int port, ILinkHandler handler, ConnectionRateLimiter limiter, ILogger log)
        : this(name, port, handler, limiter, log, MessageCodec.UnpackUntrusted)
    {
    }

    internal ServerLink(string name, int port, ILinkHandler handler, ConnectionRateLimiter limiter, ILogger log, Unpacker unpack)
    {
        _unpack = unpack;
        try
        {
            _listener = new UdpListener(name, port);
        }
        catch (SocketException e)
        {
            throw new InvalidOperationException($"UDP port {port}, for the {name} link, cannot be opened: {e.Message}. Does another server run on this machine?", e);
        }

        _handler = handler;
        _limiter = limiter;
        _log = log;
        _listener.Connected += peer => handler.Connect((IPeer)(peer.Tag = new LinkedPeer(peer, _listener)));
        _listener.Disconnected += OnDisconnected;
        _listener.Received += OnReceived;
        _listener.Cycle += OnCycle;
        _listener.UnhandledException += error => log.LogError(error, "The {Link} link had an error and carries on.", name);
        _listener.Start();
    }

    public int Port => _listener.Port;

    /// <summary>Maximum number of connections of one address; 0 for any number.</summary>
    public int ConnectionsPerAddress
    {
        set => _listener.MostPerAddress = value;
    }

    /// <summary>Called with a subnet at its limit.</summary>
    public Action<ulong> LimitReached
    {
        init => _listener.LimitReached += value;
    }

    /// <summary>Seconds after which a connection without a login is closed. 0 for never.</summary>
    public double AuthenticationTimeout { get; init; }

    /// <summary>Whether a request still waits for a database or another server.</summary>
    public bool IsBusy => _context.PendingOperations > 0;

    /// <summary>Runs an action on the thread of the handler.</summary>
    public void Post(Action action) => _listener.Post(action);

    public void Dispose() => _listener.Dispose();

    private void OnCycle()
    {
        _context.RunPending();
        if (_listener.Now < _nextTick)
            return;

        _nextTick = _listener.Now + TickInterval;
        _handler.Tick();
        if (AuthenticationTimeout > 0)
            CloseUnauthenticated();
    }

    /// <summary>Closes connections without a login, which count for the limit of their address, and take some memory.</summary>
    private void CloseUnauthenticated()
    {
        foreach (LinkPeer peer in _listener.Peers)
        {
            if (_listener.Now - ((LinkedPeer)peer.Tag!).UnauthenticatedSince > AuthenticationTimeout * 1000)
                peer.Close();
        }
    }

    private void OnReceived(LinkPeer peer, ReadOnlySpan<byte> bytes, KcpChannel channel)
    {
        var linked = (LinkedPeer)peer.Tag!;
        if (!linked.IsServer && !_limiter.TryConsume(peer.Id, bytes.Length, _listener.Now * TimeSpan.TicksPerMillisecond, out bool isToDrop))
        {
            if (isToDrop)
            {
                if (_faultLogLimiter.TryConsume((peer.Subnet, true)))
                    _log.LogWarning("{Address} sent too much and was disconnected.", peer.Address);
                peer.Close();
            }

            return;
        }

        try
        {
            _handler.Receive(linked, linked.IsServer ? MessageCodec.Unpack(bytes) : _unpack(bytes), bytes.Length);
        }
        catch (BadDataException e)
        {
            if (_faultLogLimiter.TryConsume((peer.Subnet, false)))
                _log.LogInformation("{Address} sent a faulty message: {Problem}.", peer.Address, e.Message);
        }
    }

    private void OnDisconnected(LinkPeer peer)
    {
        _limiter.Remove(peer.Id);
        _handler.Disconnect((IPeer)peer.Tag!);
    }

    private sealed class LinkedPeer(LinkPeer peer, UdpLink link) : IPeer
    {
        public string Address => peer.Address;
        public ulong Subnet => peer.Subnet;
        public int SendBacklog => peer.Queued;

        /// <summary>Start of the timeout for the login. The largest value once the client is authenticated, so that the time never runs out.</summary>
        public long UnauthenticatedSince { get; private set; } = link.Now;

        public bool IsAuthenticated
        {
            set => UnauthenticatedSince = value ? long.MaxValue : link.Now;
        }

        public bool IsServer { get; set; }

        public void Send(PackedMessage message, KcpChannel channel) => peer.Send(message.Bytes, channel);

        public void CloseGracefully() => peer.CloseAfter();
    }
}
