namespace Vantrel.Core;

/// <summary>Chats with friends and in the clan. An answer that is null or not ok means that the request has failed.</summary>
public static class SocialChatApi
{
    public const string FriendMessageEvent = ChatProtocol.FriendMessage, ClanMessageEvent = ChatProtocol.ClanMessage;

    /// <param name="peerId">The friend.</param>
    /// <param name="before">The oldest known message, to get older ones; null for the newest.</param>
    public static Task<ChatHistoryAck?> GetFriendHistoryAsync(string peerId, string? before = null) =>
        SocketIOManager.EmitAckAsync<ChatHistoryAck>(ChatProtocol.FriendHistory, new FriendPayload { peerId = peerId, before = before });

    public static Task<ChatSendAck?> SendFriendAsync(string peerId, string text) =>
        SocketIOManager.EmitAckAsync<ChatSendAck>(ChatProtocol.FriendSend, new FriendPayload { peerId = peerId, text = text });

    /// <summary>Tells the server which conversation is open; null for none.</summary>
    public static void SetFriendFocus(string? peerId) => SocketIOManager.Emit(ChatProtocol.FriendFocus, new FriendPayload { peerId = peerId });

    /// <inheritdoc cref="GetFriendHistoryAsync"/>
    public static Task<ChatHistoryAck?> GetClanHistoryAsync(string clanId, string? before = null) =>
        SocketIOManager.EmitAckAsync<ChatHistoryAck>(ChatProtocol.ClanHistory, new ClanPayload { clanId = clanId, before = before });

    public static Task<ChatSendAck?> SendClanAsync(string clanId, string text) =>
        SocketIOManager.EmitAckAsync<ChatSendAck>(ChatProtocol.ClanSend, new ClanPayload { clanId = clanId, text = text });

    /// <inheritdoc cref="SetFriendFocus"/>
    public static void SetClanFocus(string? clanId) => SocketIOManager.Emit(ChatProtocol.ClanFocus, new ClanPayload { clanId = clanId });
}
