/*
 * Tests the chat socket from its address and retry delays up to a whole conversation with a
 * running test server. The long test signs a player in, sends and receives a friend's message,
 * loses the connection and gets it back. The socket manager is static and works as the game runs,
 * so the test runs the game until a state is reached before it checks the next step.
 */
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class ChatConnectionTests
{
    [Theory]
    [InlineData("https://example.org:10911", "wss://example.org:10911/socket.io/?EIO=4&transport=websocket")]
    [InlineData("http://127.0.0.1:80", "ws://127.0.0.1:80/socket.io/?EIO=4&transport=websocket")]
    public void The_socket_lies_beside_the_pages(string pages, string socket) => Assert.Equal(socket, SocketIOManager.BuildUrl(pages));

    /// <summary>
    /// The wait doubles with each attempt, counted from 1. The fifth would be 32 and is cut to 30.
    /// </summary>
    [Fact]
    public void Attempts_grow_rarer_up_to_half_a_minute() =>
        Assert.Equal([2, 4, 8, 16, 30, 30], Enumerable.Range(1, 6).Select(SocketIOManager.BackoffTime));

    [Fact]
    public void Friends_chat_and_the_connection_comes_back()
    {
        using var player = new SignedInGame();
        TestPlayer bob = player.Register("Bob");
        player.Befriend(bob);
        var heard = new List<FriendMessagePush>();
        SocketIOManager.On<FriendMessagePush>(SocialChatApi.FriendMessageEvent, heard.Add);

        SocketIOManager.EnsureConnected();
        player.Game.RunUntil(() => SocketIOManager.Hello is not null, 10);
        Assert.Equal(player.Me.Id, SocketIOManager.UserId);
        Assert.True(player.Await(SocialChatApi.SendFriendAsync(bob.Id, "hi"))!.ok);
        player.Game.RunUntil(() => heard.Count == 1, 5);
        Assert.Equal((bob.Id, "hi", player.Me.Id), (heard[0].peerId, heard[0].message!.text, heard[0].message!.senderId));
        Assert.Equal(ChatProtocol.ErrNotClanMember, player.Await(SocialChatApi.GetClanHistoryAsync("none"))!.error!.code);

        // The server ends the connection, so the client has to notice the loss and reconnect by
        // itself. Until then a send yields null, and "lost" is missing from the history read
        // afterwards.
        player.Server.App.Services.GetRequiredService<ChatSockets>().Drop(player.Me.Id);
        player.Game.RunUntil(() => !SocketIOManager.IsConnected, 5);
        Assert.Null(SocketIOManager.UserId);
        Assert.Null(player.Await(SocialChatApi.SendFriendAsync(bob.Id, "lost")));
        player.Game.RunUntil(() => SocketIOManager.Hello is not null, 10);
        Assert.Equal(["hi"], player.Await(SocialChatApi.GetFriendHistoryAsync(bob.Id))!.data!.messages!.Select(static line => line.text));

        // This second heard.Add is a new delegate, but it equals the first because target and
        // method are the same, so it can unsubscribe it.
        SocketIOManager.Off<FriendMessagePush>(SocialChatApi.FriendMessageEvent, heard.Add);
        Assert.True(player.Await(SocialChatApi.SendFriendAsync(bob.Id, "unheard"))!.ok);
        Assert.Single(heard);
        Assert.Empty(player.Game.Errors);
    }
}
