using System.Net;
using System.Net.Sockets;

namespace Vantrel.Protocol;

/// <summary>The client side of a link: one connection at a time. Any thread can open and close it.</summary>
/// <param name="pollInterval">Milliseconds between cycles. With 0, the link answers at once, as between servers.</param>
public sealed class UdpClientLink(string name, int pollInterval = 50) : UdpLink(name)
{
    private const int RoundOfServers = 5;

    /// <summary>Minimum milliseconds between two checks of the network while nothing arrives.</summary>
    private const int NetworkCheckInterval = 1_000;

    private Socket? _socket;

    /// <summary>The server's endpoints: its name can resolve to several, and a router may forward only some.</summary>
    private IPEndPoint[] _endpoints = [];

    /// <summary>
    /// Number of the current endpoint. It keeps growing from one round over the endpoints to the next. It is stored here because the socket
    /// forgets its target after a failure.
    /// </summary>
    private int _place;
    private LinkPeer? _peer;
    private long _nextLook;

    /// <summary>
    /// Numbers of attempts. Each connect and disconnect takes the next one, so that a connection that is still closing is not taken for the
    /// new one.
    /// </summary>
    private int _wanted, _reached, _current, _ended;

    /// <summary>Whether the handshake is complete, and the connection has not ended since.</summary>
    public bool IsConnected => Volatile.Read(ref _reached) is not 0 and var reached && reached == Volatile.Read(ref _wanted);

    /// <summary>False during an attempt or a connection, and after <see cref="Disconnect"/>; otherwise true.</summary>
    public bool HasEnded => Volatile.Read(ref _ended) == Volatile.Read(ref _wanted);

    /// <summary>The server; null without a connection or an attempt. Link thread only.</summary>
    public LinkPeer? Peer => _peer is { IsClosed: false } ? _peer : null;

    private IPEndPoint Place => _endpoints[_place % _endpoints.Length];

    /// <summary>Starts a connection, unless there is one. Replaces an attempt that is still under way.</summary>
    public void Connect(string host, int port)
    {
        if (IsConnected)
        {
            LinkLog.Warning("[KCP] Client: already connected!");
            return;
        }

        int number = Interlocked.Increment(ref _wanted);
        Post(() => Open(host, port, number));
    }

    /// <summary>Ends the connection, or the attempt to open one.</summary>
    public void Disconnect()
    {
        Interlocked.Increment(ref _wanted);
        Post(() => _peer?.Close());
    }

    internal override void Transmit(LinkPeer peer, ReadOnlySpan<byte> datagram)
    {
        try
        {
            _socket?.Send(datagram);
        }
        catch (SocketException)
        {
            // The datagram counts as lost, like any other, even if nobody listens at the server's address.
        }
    }

    internal override void OnConnected(LinkPeer peer)
    {
        Volatile.Write(ref _reached, _current);
        base.OnConnected(peer);
    }

    internal override void OnClosed(LinkPeer peer)
    {
        Volatile.Write(ref _reached, 0);
        Volatile.Write(ref _ended, peer.Id);
        _socket?.Dispose();
        _socket = null;
        base.OnClosed(peer);
    }

    protected override void Poll()
    {
        for (int i = 0; i < MaxPerPoll && _peer is { IsClosed: false } peer && _socket!.Poll(0, SelectMode.SelectRead); i++)
        {
            int length;
            try
            {
                length = _socket.Receive(Incoming);
            }
            catch (SocketException)
            {
                // The server cannot be reached at the moment. The timeout decides when to give up.
                continue;
            }

            peer.Input(Incoming.AsSpan(0, length));
            while (peer.HasWaiting)
                peer.HandleNext();
        }

        if (Peer is { IsSilent: true } && Now >= _nextLook)
            MigrateSocket();
        _peer?.Tick(Now);
        _peer?.Flush();
    }

    protected override void WaitForNextRound(ManualResetEventSlim stop)
    {
        if (pollInterval > 0)
            stop.Wait(pollInterval);
        else if (_socket is null || !_socket.Poll(TimeSpan.FromMilliseconds(RoundOfServers), SelectMode.SelectRead))
            stop.Wait(_socket is null ? RoundOfServers : 0);
    }

    protected override void Close() => _peer?.Close();

    private void Open(string host, int port, int number)
    {
        if (number != Volatile.Read(ref _wanted))
            return;

        _socket?.Dispose();
        _socket = null;
        _current = number;
        _peer = new LinkPeer(this, number, $"{host}:{port}", cookie: 0, isCaller: true, Now);
        _endpoints = Array.ConvertAll(Resolve(host), address => new IPEndPoint(address, port));
        if (_endpoints.Length == 0)
        {
            _peer.Fail(LinkError.DnsResolve, $"Failed to resolve host: {host}");
            return;
        }

        LinkLog.Info($"[KCP] Client: connect to {host}:{port}");
        try
        {
            _socket = ReachFrom(0);
        }
        catch (SocketException e)
        {
            // This computer has no network, or no route to the server.
            _peer.Fail(LinkError.Timeout, $"Client: {host}:{port} cannot be reached: {e.Message}");
        }
    }

    /// <summary>
    /// Replaces the socket, if necessary, while nothing arrives. A socket keeps its first local address, but a computer that changes its network
    /// gets another one. Until the server has answered, each call also tries its next endpoint. Each round over the endpoints waits longer, for
    /// slow connections.
    /// </summary>
    private void MigrateSocket()
    {
        Socket before = _socket!, next;
        IPEndPoint place = Place;
        bool hasAnswered = _peer!.Cookie != 0;
        _nextLook = Now + NetworkCheckInterval * (hasAnswered ? 1 : 1 + (_place + 1) / _endpoints.Length);
        try
        {
            next = hasAnswered ? ConnectTo(place) : ReachFrom(_place + 1);
        }
        catch (SocketException)
        {
            // The server cannot be reached at the moment.
            return;
        }

        bool isElsewhere = !place.Equals(Place) || !AddressOf(next).Equals(AddressOf(before));
        _socket = isElsewhere ? next : before;
        (isElsewhere ? before : next).Dispose();
        if (isElsewhere && !hasAnswered)
            _peer.RetransmitAll();

        static IPAddress AddressOf(Socket socket) => ((IPEndPoint)socket.LocalEndPoint!).Address;
    }

    /// <summary>Connects to the first endpoint that this computer can reach, beginning with the given number.</summary>
    private Socket ReachFrom(int first)
    {
        for (_place = first; ; _place++)
        {
            try
            {
                return ConnectTo(Place);
            }
            catch (SocketException) when (_place - first < _endpoints.Length - 1)
            {
                // Try the next endpoint: many networks have no IPv6.
            }
        }
    }

    private static Socket ConnectTo(IPEndPoint server)
    {
        Socket socket = NewSocket(server.AddressFamily, dualMode: false);
        try
        {
            socket.Connect(server);
            return socket;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }

    private static IPAddress[] Resolve(string host)
    {
        try
        {
            return Dns.GetHostAddresses(host);
        }
        catch (Exception e) when (e is SocketException or ArgumentException)
        {
            return [];
        }
    }
}
