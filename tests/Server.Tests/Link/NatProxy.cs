using System.Net;
using System.Net.Sockets;

namespace Vantrel.Tests;

/// <summary>A router between a game and its server. The router can get another address.</summary>
internal sealed class NatProxy : IDisposable
{
    private readonly int _server;
    private UdpClient _inside, _outside;
    private IPEndPoint? _game;

    public NatProxy(int server)
    {
        _server = server;
        _outside = Open();
        _inside = Listen(0);
        Port = ((IPEndPoint)_inside.Client.LocalEndPoint!).Port;
    }

    public int Port { get; }

    /// <summary>The game's last datagram on the reliable channel.</summary>
    public byte[] Last { get; private set; } = [];

    /// <summary>Closes the port, so that the game's computer reports its datagrams as undeliverable.</summary>
    public void Close() => _inside.Dispose();

    /// <summary>Opens the port again: from now on datagrams come from another address.</summary>
    public void Reopen()
    {
        _outside.Dispose();
        _outside = Open();
        _inside = Listen(Port);
    }

    public void Dispose()
    {
        _inside.Dispose();
        _outside.Dispose();
    }

    private UdpClient Listen(int port)
    {
        var socket = new UdpClient(new IPEndPoint(IPAddress.Loopback, port));
        Read(socket, from =>
        {
            _game = from.RemoteEndPoint;
            if (from.Buffer[0] == (byte)KcpChannel.Reliable)
                Last = from.Buffer;
            _outside.Send(from.Buffer);
        });
        return socket;
    }

    private UdpClient Open()
    {
        var socket = new UdpClient("127.0.0.1", _server);
        Read(socket, from => _inside.Send(from.Buffer, _game));
        return socket;
    }

    private static async void Read(UdpClient socket, Action<UdpReceiveResult> pass)
    {
        try
        {
            while (true)
                pass(await socket.ReceiveAsync());
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // One of the sockets has been closed.
        }
    }
}
