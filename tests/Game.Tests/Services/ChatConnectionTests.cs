using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests;

public sealed class ChatConnectionTests
{
    [Theory]
    [InlineData("https://example.org:10911", "wss://example.org:10911/socket.io/?EIO=4&transport=websocket")]
    [InlineData("http://127.0.0.1:80", "ws://127.0.0.1:80/socket.io/?EIO=4&transport=websocket")]
    public void The_socket_lies_beside_the_pages(string pages, string socket) => Assert.Equal(socket, SocketIOManager.BuildUrl(pages));

    [Fact]
    public void Attempts_grow_rarer_up_to_half_a_minute() =>
        Assert.Equal([2, 4, 8, 16, 30, 30], Enumerable.Range(1, 6).Select(SocketIOManager.BackoffTime));
}
