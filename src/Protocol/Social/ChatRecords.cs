namespace Vantrel.Protocol;

/// <summary>Names of the messages and errors on the chat socket.</summary>
public static class ChatProtocol
{
    public const string Namespace = "/rt";

    /// <summary>Sent by the server: after each connect, and for each new line, which its sender gets, too.</summary>
    public const string Hello = "sys:hello", FriendMessage = "chat:friend:message", ClanMessage = "chat:clan:message";

    /// <summary>Sent by the game. The focus events tell which conversation is open.</summary>
    public const string FriendHistory = "chat:friend:history", FriendSend = "chat:friend:send", FriendFocus = "chat:friend:focus",
        ClanHistory = "chat:clan:history", ClanSend = "chat:clan:send", ClanFocus = "chat:clan:focus";

    /// <summary>Refuses a connection without a valid token.</summary>
    public const string Unauthorized = "UNAUTHORIZED";

    /// <summary>Values of <see cref="RtAckError.code"/>.</summary>
    public const string ErrBlocked = "BLOCKED", ErrNotFriends = "NOT_FRIENDS", ErrNotClanMember = "NOT_CLAN_MEMBER";
}

public sealed class ChatMessage
{
    public string? id, senderId, senderName, text;

    /// <summary>ISO 8601, in UTC.</summary>
    public string? ts;
}

public sealed class FriendMessagePush
{
    /// <summary>The friend with whom the player chats, no matter who of the two wrote the line.</summary>
    public string? peerId;
    public ChatMessage? message;
}

public sealed class ClanMessagePush
{
    public string? clanId;
    public ChatMessage? message;
}

public sealed class RtAckError
{
    public string? code, message;
}

public class RtAck
{
    public bool ok;
    public RtAckError? error;
}

public sealed class ChatSendAck : RtAck
{
    public SendData? data;

    public sealed class SendData
    {
        public ChatMessage? message;
    }
}

public sealed class ChatHistoryAck : RtAck
{
    public HistoryData? data;

    public sealed class HistoryData
    {
        /// <summary>The lines, oldest first.</summary>
        public List<ChatMessage>? messages;

        /// <summary>Whether there are older messages.</summary>
        public bool more;
    }
}

public sealed class SocketHello
{
    public int proto;
    public string? serverTime;
    public SocketHelloUser? user;

    /// <summary>Null or empty without a clan.</summary>
    public string? clanId;
}

public sealed class SocketHelloUser
{
    public string? id, nickName;
}

public sealed class FriendPayload
{
    public string? peerId, text;

    /// <summary>Requests the lines before the one with this ID. Null requests the newest lines.</summary>
    public string? before;
}

public sealed class ClanPayload
{
    public string? clanId, text;

    /// <inheritdoc cref="FriendPayload.before"/>
    public string? before;
}
