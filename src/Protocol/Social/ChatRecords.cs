namespace Vantrel.Protocol;

/// <summary>What game and server say to each other on the chat socket.</summary>
public static class ChatProtocol
{
    public const string Namespace = "/rt";

    /// <summary>From the server: after each connect, and for each new line, to its sender too.</summary>
    public const string Hello = "sys:hello", FriendMessage = "chat:friend:message", ClanMessage = "chat:clan:message";

    /// <summary>From the game. The focus tells which conversation is open.</summary>
    public const string FriendHistory = "chat:friend:history", FriendSend = "chat:friend:send", FriendFocus = "chat:friend:focus",
        ClanHistory = "chat:clan:history", ClanSend = "chat:clan:send", ClanFocus = "chat:clan:focus";

    /// <summary>Why the server refuses to connect: it does not know the token, or it has ended.</summary>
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
    /// <summary>The other party, whoever has written.</summary>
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
        /// <summary>Oldest first.</summary>
        public List<ChatMessage>? messages;

        /// <summary>There are older ones.</summary>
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

    /// <summary>The id of a line: older ones are wanted. Null for the newest.</summary>
    public string? before;
}

public sealed class ClanPayload
{
    public string? clanId, text;

    /// <inheritdoc cref="FriendPayload.before"/>
    public string? before;
}
