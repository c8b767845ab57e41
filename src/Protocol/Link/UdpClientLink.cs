using System.Net;
using System.Net.Sockets;

namespace Vantrel.Protocol;

/// <summary>A client's end: one connection at a time, begun and ended from any thread.</summary>
/// <param name="pollInterval">Milliseconds between rounds. 0 answers at once, as servers do among themselves.</param>
public sealed class UdpClientLink(string name, int pollInterval = 50) : UdpLink(name)
{
    private const int RoundOfServers = 5;

    /// <summary>Between two looks at the network while nothing is heard.</summary>
    private const int NetworkCheckInterval = 1_000;

    private Socket? _socket;

    /// <summary>Where the server may be. Its name can have several addresses, and a router need not pass on what comes to each.</summary>
    private IPEndPoint[] _endpoints = [];

    /// <summary>The one in use, counted on from round to round. The socket itself forgets where it leads as soon as anything has failed there.</summary>
    private int _place;
    private LinkPeer? _peer;
    private long _nextLook;

    /// <summary>Each connect and disconnect counts one on, so that a connection that is still to be ended does not pass for the next one.</summary>
    private int _wanted, _reached, _current, _ended;

    /// <summary>Both sides have greeted each other, and nobody has ended it since.</summary>
    public bool IsConnected => Volatile.Read(ref _reached) is not 0 and var reached && reached == Volatile.Read(ref _wanted);

    /// <summary>The last attempt or connection is over, and not by <see cref="Disconnect"/>.</summary>
    public bool HasEnded => Volatile.Read(ref _ended) == Volatile.Read(ref _wanted);

    /// <summary>On the link's thread: whom it talks to, or null.</summary>
    public LinkPeer? Peer => _peer is { IsClosed: false } ? _peer : null;

    private IPEndPoint Place => _endpoints[_place % _endpoints.Length];

    /// <summary>Returns at once; <see cref="UdpLink.Connected"/> or <see cref="UdpLink.Disconnected"/> follows. Replaces an attempt that is still under way.</summary>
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

    /// <summary>Says goodbye, and ends also a connection that is only on its way.</summary>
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
            // Lost, like any other datagram; also while nobody listens there.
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
                // Nobody listens there at the moment. The time-out decides.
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
            // This computer has no network, or none that leads there.
            _peer.Fail(LinkError.Timeout, $"Client: {host}:{port} cannot be reached: {e.Message}");
        }
    }

    /// <summary>
    /// A socket keeps the address that it has begun with. Between two networks, this computer gets another one. And as long as no place of
    /// the server's has answered, the next one may. Each round leaves them longer, for lines on which an answer takes its time.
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
            // There is no network at the moment.
            return;
        }

        bool isElsewhere = !place.Equals(Place) || !AddressOf(next).Equals(AddressOf(before));
        _socket = isElsewhere ? next : before;
        (isElsewhere ? before : next).Dispose();
        if (isElsewhere && !hasAnswered)
            _peer.RetransmitAll();

        static IPAddress AddressOf(Socket socket) => ((IPEndPoint)socket.LocalEndPoint!).Address;
    }

    /// <summary>The first place from there on to which this computer knows a way.</summary>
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
                // Many networks know no IPv6.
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
