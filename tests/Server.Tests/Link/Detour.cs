using System.Net;
using System.Net.Sockets;

namespace Vantrel.Tests;

/// <summary>Stands between a game and its server, as a router does, and can get another address.</summary>
internal sealed class Detour : IDisposable
{
    private readonly UdpClient _inside = new(new IPEndPoint(IPAddress.Loopback, 0));
    private readonly int _server;
    private UdpClient _outside;
    private IPEndPoint? _game;

    public Detour(int server)
    {
        _server = server;
        _outside = Open();
        Read(_inside, from =>
        {
            _game = from.RemoteEndPoint;
            if (from.Buffer[0] == (byte)KcpChannel.Reliable)
                Last = from.Buffer;
            if (IsOpen)
                _outside.Send(from.Buffer);
        });
    }

    public int Port => ((IPEndPoint)_inside.Client.LocalEndPoint!).Port;
    public bool IsOpen { get; set; } = true;

    /// <summary>What the game has said last on the reliable channel.</summary>
    public byte[] Last { get; private set; } = [];

    public void ChangeAddress()
    {
        UdpClient before = _outside;
        _outside = Open();
        before.Dispose();
    }

    public void Dispose()
    {
        _inside.Dispose();
        _outside.Dispose();
    }

    private UdpClient Open()
    {
        var socket = new UdpClient("127.0.0.1", _server);
        Read(socket, from =>
        {
            if (IsOpen)
                _inside.Send(from.Buffer, _game);
        });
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
