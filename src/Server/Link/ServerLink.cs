using System.Net.Sockets;
using GServerSharedLibs.Message;

namespace Vantrel.Server;

/// <summary>What stands behind a port. All calls come from one thread, one after another.</summary>
public interface ILinkRules
{
    void Connect(IPeer link);

    /// <param name="length">Bytes that it came in.</param>
    void Receive(IPeer link, WireRecord message, int length);

    void Disconnect(IPeer link);

    /// <summary>Many times a second.</summary>
    void Tick();
}

/// <summary>Takes a player's message out of its envelope, or throws <see cref="BadDataException"/>.</summary>
internal delegate WireRecord Unpacker(ReadOnlySpan<byte> envelope);

/// <summary>Connects rules to the players on a UDP port.</summary>
public sealed class ServerLink : IDisposable
{
    private const long TickInterval = 50;

    private readonly UdpListener _listener;
    private readonly ILinkRules _rules;
    private readonly ConnectionRateLimiter _limiter;
    private readonly ILogger _log;
    private readonly Unpacker _unpack;
    private readonly TurnContext _turns = new();

    /// <summary>From where something wrong or too much has come: the log has each once an hour.</summary>
    private readonly Pauses<(ulong Home, bool IsTooMuch)> _faults = new(TimeProvider.System, atOnce: 1, TimeSpan.FromHours(1));
    private long _nextTick;

    public ServerLink(string name, int port, ILinkRules rules, ConnectionRateLimiter limiter, ILogger log) : this(name, port, rules, limiter, log, MessageCodec.UnpackOfPlayer)
    {
    }

    internal ServerLink(string name, int port, ILinkRules rules, ConnectionRateLimiter limiter, ILogger log, Unpacker unpack)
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

        _rules = rules;
        _limiter = limiter;
        _log = log;
        _listener.Connected += peer => rules.Connect((IPeer)(peer.Tag = new LinkedPeer(peer, _listener)));
        _listener.Disconnected += OnDisconnected;
        _listener.Received += OnReceived;
        _listener.Cycle += OnCycle;
        _listener.Broke += error => log.LogError(error, "The {Link} link had an error and carries on.", name);
        _listener.Start();
    }

    public int Port => _listener.Port;

    /// <summary>0 for any number.</summary>
    public int ConnectionsPerAddress
    {
        set => _listener.MostPerAddress = value;
    }

    /// <summary>Hears whose home that keeps out.</summary>
    public Action<ulong> Refused
    {
        init => _listener.Refused += value;
    }

    /// <summary>How many seconds a stranger may stay. 0 for any time.</summary>
    public double StrangerPatience { get; init; }

    /// <summary>Something that the rules have begun still waits for a database or another server.</summary>
    public bool IsBusy => _turns.UnderWay > 0;

    /// <summary>Runs something on the thread of the rules.</summary>
    public void Post(Action action) => _listener.Post(action);

    public void Dispose() => _listener.Dispose();

    private void OnCycle()
    {
        _turns.Enter();
        if (_listener.Now < _nextTick)
            return;

        _nextTick = _listener.Now + TickInterval;
        _rules.Tick();
        if (StrangerPatience > 0)
            CutOffStrangers();
    }

    /// <summary>Each takes one of the connections that an address may have, and some memory.</summary>
    private void CutOffStrangers()
    {
        foreach (LinkPeer peer in _listener.Peers)
        {
            if (_listener.Now - ((LinkedPeer)peer.Tag!).StrangerSince > StrangerPatience * 1000)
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
                if (_faults.TryAdd((peer.Home, true)))
                    _log.LogWarning("{Address} sent too much and was disconnected.", peer.Address);
                peer.Close();
            }

            return;
        }

        try
        {
            _rules.Receive(linked, linked.IsServer ? MessageCodec.Unpack(bytes) : _unpack(bytes), bytes.Length);
        }
        catch (BadDataException e)
        {
            if (_faults.TryAdd((peer.Home, false)))
                _log.LogInformation("{Address} sent a faulty message: {Problem}.", peer.Address, e.Message);
        }
    }

    private void OnDisconnected(LinkPeer peer)
    {
        _limiter.Remove(peer.Id);
        _rules.Disconnect((IPeer)peer.Tag!);
    }

    private sealed class LinkedPeer(LinkPeer peer, UdpLink link) : IPeer
    {
        public string Address => peer.Address;
        public ulong Home => peer.Home;
        public int Unread => peer.Queued;

        /// <summary>A time that never comes for whoever is known.</summary>
        public long StrangerSince { get; private set; } = link.Now;

        public bool IsKnown
        {
            set => StrangerSince = value ? long.MaxValue : link.Now;
        }

        public bool IsServer { get; set; }

        public void Send(Parcel message, KcpChannel channel) => peer.Send(message.Bytes, channel);

        public void Dismiss() => peer.CloseAfter();
    }
}
