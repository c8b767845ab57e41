using System.Buffers.Binary;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;

namespace Vantrel.Protocol;

/// <summary>
/// The server side of a link, for many peers. A client costs no memory before it has proved that it receives at its address: as with SYN
/// cookies, the cookie of the handshake follows from the address, and the first datagram is answered and forgotten. A client whose address
/// changes goes on after the same proof, as in QUIC.
/// </summary>
public sealed class UdpListener : UdpLink
{
    /// <summary>Shortest lifetime of a handshake's cookie, in milliseconds.</summary>
    private const int CookieLifetime = 15_000;
    private const int TickInterval = 10;

    /// <summary>Milliseconds between two challenges to a new address, which may be forged.</summary>
    private const int ChallengeInterval = 100;

    /// <summary>
    /// Time slice of a subnet, and of each peer in it, while others wait (quantum), and the time after which the link reads its socket again.
    /// In milliseconds.
    /// </summary>
    private const double Quantum = 1, MaxRoundMs = 10;

    /// <summary>Maximum number of queued segments of one subnet: enough for 64 players who all fetch a large map.</summary>
    private const int MaxQueuedPerAddress = 60_000;

    private readonly Socket _socket;
    private readonly byte[] _secret = RandomNumberGenerator.GetBytes(32);
    private readonly Dictionary<SocketAddress, LinkPeer> _peers = [];
    private readonly Dictionary<int, (LinkPeer Peer, SocketAddress Address)> _byId = [];
    private readonly Dictionary<uint, LinkPeer> _byCookie = [];

    /// <summary>
    /// Time at which a peer last left each address, kept for a while. The next cookie depends on it, so that late datagrams open no new
    /// connection.
    /// </summary>
    private readonly Dictionary<SocketAddress, long> _closed = [];
    private readonly Dictionary<ulong, SubnetQueue> _queues = [];
    private readonly List<LinkPeer> _round = [];

    /// <summary>Subnets with messages that wait to be handled, in turn.</summary>
    private readonly Queue<SubnetQueue> _waiting = new();
    private readonly SocketAddress _from;
    private SocketAddress? _replyTo;
    private int _lastId;
    private long _nextTick, _nextSweep;

    /// <param name="port">0 for any free one, see <see cref="Port"/>.</param>
    /// <param name="address">Null for all addresses of this machine.</param>
    public UdpListener(string name, int port, IPAddress? address = null) : base(name)
    {
        _socket = Bind(port, address);
        _from = new SocketAddress(_socket.AddressFamily);
        Port = ((IPEndPoint)_socket.LocalEndPoint!).Port;
    }

    public int Port { get; }

    /// <summary>Limit for the peers of one subnet, see <see cref="ClientSubnet"/>. 0 for none.</summary>
    public int MostPerAddress { get; set; }

    /// <summary>Raised for each datagram of a client that gets no answer because its subnet has reached <see cref="MostPerAddress"/>.</summary>
    public event Action<ulong>? LimitReached;

    public IReadOnlyCollection<LinkPeer> Peers => _peers.Values;

    /// <summary>Finds a peer by its ID. Null once the peer is gone.</summary>
    public LinkPeer? Find(int id) => _byId.TryGetValue(id, out var entry) ? entry.Peer : null;

    internal override void Transmit(LinkPeer peer, ReadOnlySpan<byte> datagram)
    {
        // Send nothing for a peer that is being created: it has no address yet, and its answer was sent with the handshake.
        SocketAddress? to = _replyTo ?? (_byId.TryGetValue(peer.Id, out var entry) ? entry.Address : null);
        if (to is null)
            return;

        try
        {
            _socket.SendTo(datagram, SocketFlags.None, to);
        }
        catch (SocketException)
        {
            // The datagram counts as lost, like any other.
        }
    }

    internal override void OnClosed(LinkPeer peer)
    {
        if (_byId.Remove(peer.Id, out var entry))
        {
            Forget(entry.Address);
            _byCookie.Remove(peer.Cookie);
            _queues[peer.Subnet].Peers--;
        }

        base.OnClosed(peer);
    }

    protected override void Poll()
    {
        for (int i = 0; i < MaxPerPoll && _socket.Poll(0, SelectMode.SelectRead); i++)
        {
            int length;
            try
            {
                length = _socket.ReceiveFrom(Incoming, SocketFlags.None, _from);
            }
            catch (SocketException)
            {
                // The datagram could not be read. Go on with the next one.
                continue;
            }

            try
            {
                Take(Incoming.AsSpan(0, length));
            }
            catch (Exception e)
            {
                // Go on with the next datagram: a faulty one must not stop the link for all other peers.
                OnBroke(e);
            }
        }

        ServeRoundRobin();
        _round.Clear();
        _round.AddRange(_peers.Values);
        bool isTick = Now >= _nextTick;
        foreach (LinkPeer peer in _round)
        {
            if (isTick)
                peer.Tick(Now);
            peer.Flush();
        }

        if (isTick)
        {
            _nextTick = Now + TickInterval;
            DropWorstBacklog();
        }

        if (Now >= _nextSweep)
            Sweep();
    }

    protected override void WaitForNextRound(ManualResetEventSlim stop)
    {
        if (_waiting.Count == 0)
            _socket.Poll(TimeSpan.FromMilliseconds(TickInterval / 2), SelectMode.SelectRead);
    }

    protected override void Close()
    {
        foreach (LinkPeer peer in _peers.Values.ToArray())
            peer.Close();
        _socket.Dispose();
    }

    private static Socket Bind(int port, IPAddress? address)
    {
        if (address is null && Socket.OSSupportsIPv6)
        {
            Socket both = NewSocket(AddressFamily.InterNetworkV6, dualMode: true);
            PreferPublicAddress(both);
            try
            {
                both.Bind(new IPEndPoint(IPAddress.IPv6Any, port));
                return both;
            }
            catch (SocketException e) when (e.SocketErrorCode is SocketError.AddressNotAvailable or SocketError.AddressFamilyNotSupported)
            {
                both.Dispose();
            }
        }

        address ??= IPAddress.Any;
        Socket socket = NewSocket(address.AddressFamily, dualMode: false);
        socket.Bind(new IPEndPoint(address, port));
        return socket;
    }

    /// <summary>
    /// Makes answers leave from the machine's public IPv6 address, to which clients connect: they would reject answers from a temporary one.
    /// Windows has no such option.
    /// </summary>
    private static void PreferPublicAddress(Socket socket)
    {
        if (!OperatingSystem.IsLinux())
            return;

        const int IPPROTO_IPV6 = 41, IPV6_ADDR_PREFERENCES = 72;
        try
        {
            socket.SetRawSocketOption(IPPROTO_IPV6, IPV6_ADDR_PREFERENCES, [2, 0, 0, 0]);   // IPV6_PREFER_SRC_PUBLIC
        }
        catch (SocketException)
        {
            // Go on without this option: most clients can connect all the same.
        }
    }

    /// <summary>
    /// Deficit round robin (Shreedhar and Varghese) over subnets and their peers: opening more connections gives nobody more time. A peer that
    /// has used much time is skipped for some rounds; its messages meanwhile fill only its own queue.
    /// </summary>
    private void ServeRoundRobin()
    {
        long start = Stopwatch.GetTimestamp(), before = start;
        while (Stopwatch.GetElapsedTime(start, before).TotalMilliseconds < MaxRoundMs && _waiting.TryDequeue(out SubnetQueue? queue))
        {
            queue.Credit = Math.Min(queue.Credit + Quantum, Quantum);
            while (queue.Credit > 0 && queue.Waiting.TryDequeue(out LinkPeer? peer))
            {
                peer.Credit = Math.Min(peer.Credit + Quantum, Quantum);
                while (queue.Credit > 0 && peer is { Credit: > 0, HasWaiting: true })
                {
                    try
                    {
                        peer.HandleNext();
                    }
                    catch (Exception e)
                    {
                        OnBroke(e);
                    }

                    long now = Stopwatch.GetTimestamp();
                    double taken = Stopwatch.GetElapsedTime(before, now).TotalMilliseconds;
                    peer.Credit -= taken;
                    queue.Credit -= taken;
                    before = now;
                }

                if (peer.HasWaiting)
                    queue.Waiting.Enqueue(peer);
                else
                    peer.IsScheduled = false;
            }

            if (queue.Waiting.Count > 0)
                _waiting.Enqueue(queue);
            else
                queue.IsScheduled = false;
        }
    }

    private void Take(LinkPeer peer, ReadOnlySpan<byte> datagram)
    {
        peer.Input(datagram);
        if (peer.IsScheduled || !peer.HasWaiting)
            return;

        SubnetQueue queue = _queues[peer.Subnet];
        peer.IsScheduled = true;
        queue.Waiting.Enqueue(peer);
        if (queue.IsScheduled)
            return;

        queue.IsScheduled = true;
        _waiting.Enqueue(queue);
    }

    /// <summary>Disconnects the peer with the longest queue in a subnet over its limit, before unread answers fill the memory.</summary>
    private void DropWorstBacklog()
    {
        foreach (SubnetQueue queue in _queues.Values)
            queue.Queued = 0;
        foreach (LinkPeer peer in _round)
        {
            if (!peer.IsClosed)
                _queues[peer.Subnet].Queued += peer.Queued;
        }

        foreach ((ulong subnet, SubnetQueue queue) in _queues)
        {
            if (queue.Queued > MaxQueuedPerAddress)
                _round.Where(peer => peer.Subnet == subnet && !peer.IsClosed).MaxBy(static peer => peer.Queued)!.Fail(LinkError.Congestion, $"Server: {queue.Queued} segments wait for one address. Disconnecting the connection with most of them.");
        }
    }

    private void Take(ReadOnlySpan<byte> datagram)
    {
        if (_peers.TryGetValue(_from, out LinkPeer? peer))
        {
            Take(peer, datagram);
            return;
        }

        if (datagram.Length < LinkPeer.HeaderSize + KcpSession.HeaderSize || datagram[0] != (byte)KcpChannel.Reliable)
            return;

        uint cookie = BinaryPrimitives.ReadUInt32LittleEndian(datagram[1..]);
        long slot = Now / CookieLifetime;
        if (_byCookie.TryGetValue(cookie, out peer))
        {
            if (peer.IsSilent && peer.MatchesConversation(datagram))
                MigratePeer(peer, datagram, slot);
            return;
        }

        if (MostPerAddress > 0 && ClientSubnet.Of(EndPointOf(_from).Address) is var subnet && _queues.GetValueOrDefault(subnet)?.Peers >= MostPerAddress)
        {
            LimitReached?.Invoke(subnet);
            return;
        }

        if (cookie == 0)
            Greet(datagram[LinkPeer.HeaderSize..], CookieOf(slot));
        else if (cookie == CookieOf(slot) || cookie == CookieOf(slot - 1))
            Open(datagram, cookie);
    }

    /// <summary>Answers a client's hello as a new peer would, but stores nothing about the client.</summary>
    private void Greet(ReadOnlySpan<byte> segment, uint cookie)
    {
        if (LinkPeer.IsHello(segment, out uint sentAt))
            Answer(() => new LinkPeer(this, id: 0, "", cookie, isCaller: false, Now).Greet(sentAt));
    }

    /// <summary>Runs the action, and sends its datagrams to the source of the last received one.</summary>
    private void Answer(Action say)
    {
        _replyTo = _from;
        try
        {
            say();
        }
        finally
        {
            _replyTo = null;
        }
    }

    /// <summary>
    /// Moves a silent peer to another address, from which its cookie has come, once the new address has answered a challenge. Only silent peers
    /// are moved, so that nobody can take over the connection of a client that is playing.
    /// </summary>
    private void MigratePeer(LinkPeer peer, ReadOnlySpan<byte> datagram, long slot)
    {
        uint proof = CookieOf(slot);
        ReadOnlySpan<byte> segments = datagram[LinkPeer.HeaderSize..];
        if (KcpSession.Acknowledges(segments, proof) || KcpSession.Acknowledges(segments, CookieOf(slot - 1)))
        {
            Forget(_byId[peer.Id].Address);
            BindAddress(peer);
            peer.Address = EndPointOf(_from).ToString();
            Take(peer, datagram);
        }
        else if (Now - peer.ChallengedAt >= ChallengeInterval)
        {
            Answer(() => peer.SendAddressChallenge(proof));
        }
    }

    /// <summary>
    /// Creates a peer when the client has sent its cookie back. The peer starts after the handshake, whose answer the client already has.
    /// </summary>
    private void Open(ReadOnlySpan<byte> datagram, uint cookie)
    {
        IPEndPoint end = EndPointOf(_from);
        ulong subnet = ClientSubnet.Of(end.Address);
        var peer = new LinkPeer(this, ++_lastId, end.ToString(), cookie, isCaller: false, Now) { Subnet = subnet };
        peer.Greet(sentAt: 0);
        BindAddress(peer);
        _byCookie.Add(cookie, peer);
        if (!_queues.TryGetValue(subnet, out SubnetQueue? queue))
            _queues.Add(subnet, queue = new SubnetQueue());
        queue.Peers++;
        OnConnected(peer);
        Take(peer, datagram);
    }

    /// <summary>Sets the peer's address to the source of the last datagram.</summary>
    private void BindAddress(LinkPeer peer)
    {
        var address = new SocketAddress(_from.Family, _from.Size);
        _from.Buffer.Span[.._from.Size].CopyTo(address.Buffer.Span);
        _peers.Add(address, peer);
        _byId[peer.Id] = (peer, address);
    }

    private void Forget(SocketAddress address)
    {
        _peers.Remove(address);
        _closed[address] = Now;
    }

    private static IPEndPoint EndPointOf(SocketAddress address)
    {
        var any = new IPEndPoint(address.Family == AddressFamily.InterNetworkV6 ? IPAddress.IPv6Any : IPAddress.Any, 0);
        var end = (IPEndPoint)any.Create(address);
        return end.Address.IsIPv4MappedToIPv6 ? new IPEndPoint(end.Address.MapToIPv4(), end.Port) : end;
    }

    private uint CookieOf(long slot)
    {
        Span<byte> known = stackalloc byte[2 * sizeof(long) + 128];
        BinaryPrimitives.WriteInt64LittleEndian(known, slot);
        BinaryPrimitives.WriteInt64LittleEndian(known[sizeof(long)..], _closed.GetValueOrDefault(_from));
        ReadOnlySpan<byte> from = _from.Buffer.Span[.._from.Size];
        from.CopyTo(known[(2 * sizeof(long))..]);
        Span<byte> hash = stackalloc byte[HMACSHA256.HashSizeInBytes];
        HMACSHA256.HashData(_secret, known[..(2 * sizeof(long) + from.Length)], hash);
        return Math.Max(1, BinaryPrimitives.ReadUInt32LittleEndian(hash));
    }

    private void Sweep()
    {
        _nextSweep = Now + CookieLifetime;
        foreach ((SocketAddress address, long at) in _closed)
        {
            if (Now - at > 2 * CookieLifetime)
                _closed.Remove(address);
        }

        // Remove empty queues only here, not as soon as the last peer leaves: otherwise a client could cancel its deficit by coming back.
        foreach ((ulong subnet, SubnetQueue queue) in _queues)
        {
            if (queue is { Peers: 0, IsScheduled: false })
                _queues.Remove(subnet);
        }
    }

    /// <summary>The queue and the counters of all peers in one subnet, see <see cref="ClientSubnet"/>.</summary>
    private sealed class SubnetQueue
    {
        public int Peers { get; set; }

        /// <summary>Segments in the queues of the subnet's peers.</summary>
        public int Queued { get; set; }

        /// <summary>See <see cref="LinkPeer.Credit"/>.</summary>
        public double Credit { get; set; }

        /// <summary>Peers with messages that wait to be handled, in turn.</summary>
        public Queue<LinkPeer> Waiting { get; } = new();
        public bool IsScheduled { get; set; }
    }
}
