using System.Net;
using System.Net.Sockets;

namespace Vantrel.Tests;

/// <summary>
/// A UDP proxy that imitates a bad connection: it drops some datagrams and delays all others. The random numbers are seeded, so that runs are alike.
/// </summary>
public sealed class LossyUdpProxy : IDisposable
{
    private readonly Socket _near;
    private readonly Dictionary<EndPoint, Socket> _far = [];
    private readonly PriorityQueue<(Socket From, EndPoint To, byte[] Datagram), double> _underWay = new();
    private readonly Random _chance;
    private readonly double _loss;
    private readonly int _delay, _jitter;
    private readonly IPAddress _home;
    private readonly Thread _thread;
    private readonly byte[] _buffer = new byte[1 << 16];
    private volatile bool _isEnding;
    private volatile IPEndPoint? _target;

    /// <param name="loss">Probability that a datagram is lost, in either direction.</param>
    /// <param name="delay">One way, in milliseconds.</param>
    /// <param name="home">The address of this machine from which the server sees clients come; null for the usual one.</param>
    /// <param name="near">The address to which clients connect, if it matters.</param>
    public LossyUdpProxy(int seed, double loss, int delay, int jitter, IPAddress? home = null, IPEndPoint? near = null)
    {
        _near = NewSocket(near ?? new IPEndPoint(IPAddress.Loopback, 0));
        _home = home ?? IPAddress.Loopback;
        (_chance, _loss, _delay, _jitter) = (new Random(seed), loss, delay, jitter);
        _thread = new Thread(Run) { Name = "lossy line", IsBackground = true };
        _thread.Start();
    }

    /// <summary>Receives each datagram that is not lost, on the proxy's thread, for tests that search for data which must not be sent.</summary>
    public Action<byte[]>? Listener { get; set; }

    /// <summary>The port to which clients connect.</summary>
    public int Port => ((IPEndPoint)_near.LocalEndPoint!).Port;

    /// <summary>The server's own port. Until it is set, all datagrams are lost.</summary>
    public int Target
    {
        set => _target = new IPEndPoint(IPAddress.Loopback, value);
    }

    public void Dispose()
    {
        _isEnding = true;
        _thread.Join();
        _near.Dispose();
        foreach (Socket socket in _far.Values)
            socket.Dispose();
    }

    private static Socket NewSocket(IPEndPoint address)
    {
        var socket = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp) { ReceiveBufferSize = 7 << 20, SendBufferSize = 7 << 20 };
        socket.Bind(address);
        return socket;
    }

    private void Run()
    {
        while (!_isEnding)
        {
            double now = Environment.TickCount64;
            while (_underWay.TryPeek(out var next, out double due) && due <= now)
            {
                _underWay.Dequeue();
                Try(() => next.From.SendTo(next.Datagram, next.To));
            }

            List<Socket> ready = [_near, .. _far.Values];
            Socket.Select(ready, null, null, microSeconds: 1000);
            foreach (Socket socket in ready)
                Try(() => Take(socket, now));
        }
    }

    private void Take(Socket socket, double now)
    {
        EndPoint from = new IPEndPoint(IPAddress.Any, 0);
        int length = socket.ReceiveFrom(_buffer, ref from);
        if (_target is not { } target || _chance.NextDouble() < _loss)
            return;

        byte[] datagram = _buffer[..length];
        Listener?.Invoke(datagram);
        double due = now + _delay + _chance.Next(-_jitter, _jitter + 1);
        if (socket != _near)
        {
            _underWay.Enqueue((_near, _far.First(pair => pair.Value == socket).Key, datagram), due);
            return;
        }

        if (!_far.TryGetValue(from, out Socket? line))
            _far.Add(from, line = NewSocket(new IPEndPoint(_home, 0)));
        _underWay.Enqueue((line, target, datagram), due);
    }

    private static void Try(Action send)
    {
        try
        {
            send();
        }
        catch (SocketException)
        {
            // The port is closed at the moment: the datagram is lost as well.
        }
    }
}
