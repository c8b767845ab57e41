/*
 * Plays a chat client that sends and reads raw text packets. ConnectAsync must come first; it also
 * takes the server's opening packet off the line, so that NextAsync then returns what the test
 * itself caused.
 */
using System.Net.WebSockets;
using System.Text;
using Xunit;

namespace Vantrel.Tests;

internal sealed class ChatCaller(TestServer server) : IDisposable
{
    private readonly ClientWebSocket _socket = new();

    public async Task ConnectAsync()
    {
        // Only the letters http are replaced, so an https address becomes wss.
        await _socket.ConnectAsync(new Uri($"{server.Address.Replace("http", "ws")}/socket.io/?EIO=4&transport=websocket"), TestContext.Current.CancellationToken);
        Assert.StartsWith("0{\"sid\":", await NextAsync());
    }

    public Task SendAsync(string packet) => _socket.SendAsync(Encoding.UTF8.GetBytes(packet), WebSocketMessageType.Text, true, TestContext.Current.CancellationToken);

    /// <summary>Reads the next message. Null once the server has ended the connection, in whatever way.</summary>
    public async Task<string?> NextAsync()
    {
        try
        {
            return await new SocketReader(_socket, 1 << 20).NextAsync(TestContext.Current.CancellationToken);
        }
        catch (WebSocketException)
        {
            return null;
        }
    }

    public void Dispose() => _socket.Dispose();
}
