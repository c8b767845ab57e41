using System.Threading.RateLimiting;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Manages the chat sockets of all players.</summary>
public sealed class ChatSockets(IServiceScopeFactory scopes, IOptions<ChatSettings> settings, SubnetQuotas quotas, TimeProvider time)
{
    /// <summary>Bytes of a line beside its text.</summary>
    private const int LineCost = 200;

    private readonly Dictionary<string, List<ChatSocket>> _byUser = [];

    /// <summary>Limits requests by account and not by connection, since a player can open several games.</summary>
    private readonly KeyedRateLimiter<string> _requestLimiter = new(time, settings.Value.RequestsPerTenSeconds,
        TimeSpan.FromSeconds(10) / Math.Max(1, settings.Value.RequestsPerTenSeconds));

    /// <summary>Limits the lines of an account for its clan, since each goes to all members.</summary>
    private readonly KeyedRateLimiter<string> _clanLineLimiter = new(time, burst: 10, TimeSpan.FromSeconds(1));

    /// <summary>Closes all sockets of an account.</summary>
    public void Drop(string userId)
    {
        foreach (ChatSocket socket in Of(userId))
            socket.Drop();
    }

    /// <summary>Sends a line to all members of the clan, whether it comes from the chat or from a player who has just joined.</summary>
    internal async Task<RtAck> SayToClanAsync(Chat chat, IChatPeople people, ChatPerson me, string? clanId, string? text)
    {
        if (await chat.InClanAsync(me, clanId) is not { } hall)
            return Refusal(ChatProtocol.ErrNotClanMember);
        if (!_clanLineLimiter.TryConsume(me.UserId))
            return Refusal("TOO_FAST");

        IReadOnlyList<string> members = await people.MembersOfAsync(clanId!);
        return await SayAsync(chat, hall.Name, me, text, message =>
        {
            foreach (string member in members)
                Push(member, ChatProtocol.ClanMessage, new ClanMessagePush { clanId = clanId, message = message });
        });
    }

    internal async Task RunAsync(HttpContext context)
    {
        if (!context.WebSockets.IsWebSocketRequest)
        {
            context.Response.StatusCode = StatusCodes.Status400BadRequest;
            return;
        }

        var socket = new ChatSocket(await context.WebSockets.AcceptWebSocketAsync(), settings.Value, time);
        CancellationToken stopping = context.RequestServices.GetRequiredService<IHostApplicationLifetime>().ApplicationStopping;
        try
        {
            await socket.RunAsync(token => JoinAsync(socket, token), (name, payload) => HandleAsync(socket.Person!, WebLimits.SubnetOf(context), name, payload), stopping);
        }
        finally
        {
            if (socket.Person is { } person)
                Remove(person.UserId, socket);
        }
    }

    private async Task<ChatPerson?> JoinAsync(ChatSocket socket, string token)
    {
        await using AsyncServiceScope scope = scopes.CreateAsyncScope();
        IChatPeople people = scope.ServiceProvider.GetRequiredService<IChatPeople>();
        if (await people.WhoIsAsync(token) is not { } person)
            return null;

        ClanSeat? seat = await people.ClanOfAsync(person.UserId);

        // Add the socket before the second check: a later ban finds the socket, an earlier one fails the check.
        Add(person.UserId, socket);
        bool isWelcome = false;
        try
        {
            isWelcome = await people.WhoIsAsync(token) is not null;
        }
        finally
        {
            if (!isWelcome)
                Remove(person.UserId, socket);
        }

        if (!isWelcome)
            return null;

        socket.Welcome();
        socket.Push(ChatProtocol.Hello, new SocketHello
        {
            proto = 1,
            serverTime = time.GetUtcNow().UtcDateTime.ToString("O"),
            user = new SocketHelloUser { id = person.UserId, nickName = person.NickName },
            clanId = seat?.ClanId
        });
        return person;
    }

    private async Task<RtAck?> HandleAsync(ChatPerson me, ulong subnet, string name, string? payload)
    {
        if (!_requestLimiter.TryConsume(me.UserId) || !quotas.TryConsume(QuotaKind.Requests))
            return Refusal("TOO_FAST");

        await using AsyncServiceScope scope = scopes.CreateAsyncScope();
        Chat chat = scope.ServiceProvider.GetRequiredService<Chat>();
        switch (name)
        {
            case ChatProtocol.FriendHistory or ChatProtocol.FriendSend:
                FriendPayload friend = WebJson.Read<FriendPayload>(payload ?? "{}")!;
                if (await chat.WithFriendAsync(me, friend.peerId) is not { } talk)
                    return Refusal(ChatProtocol.ErrNotFriends);
                if (name == ChatProtocol.FriendHistory)
                    return await ReadAsync(subnet, () => chat.ReadAsync(talk, friend.before));
                return await SayAsync(chat, talk, me, friend.text, message =>
                {
                    Push(me.UserId, ChatProtocol.FriendMessage, new FriendMessagePush { peerId = friend.peerId, message = message });
                    Push(friend.peerId!, ChatProtocol.FriendMessage, new FriendMessagePush { peerId = me.UserId, message = message });
                });

            case ChatProtocol.ClanHistory or ChatProtocol.ClanSend:
                ClanPayload clan = WebJson.Read<ClanPayload>(payload ?? "{}")!;
                if (name == ChatProtocol.ClanSend)
                    return await SayToClanAsync(chat, scope.ServiceProvider.GetRequiredService<IChatPeople>(), me, clan.clanId, clan.text);
                return await chat.InClanAsync(me, clan.clanId) is { } hall
                    ? await ReadAsync(subnet, () => chat.ReadAsync(hall.Name, clan.before, hall.Since))
                    : Refusal(ChatProtocol.ErrNotClanMember);

            // Players get all lines of their conversations, so it does not matter which one is open.
            case ChatProtocol.FriendFocus or ChatProtocol.ClanFocus:
                return null;
            default:
                return Refusal("UNKNOWN_EVENT");
        }
    }

    /// <summary>Reads a history. Limits parallel reads, as whole classes open their games at the same moment.</summary>
    private static async Task<RtAck> ReadAsync(ulong subnet, Func<Task<ChatHistoryAck.HistoryData>> read)
    {
        using RateLimitLease turn = await WebLimits.LimitConcurrencyAsync(subnet);
        return new ChatHistoryAck { ok = true, data = await read() };
    }

    private async Task<RtAck> SayAsync(Chat chat, string conversation, ChatPerson me, string? text, Action<ChatMessage> tell)
    {
        if (Chat.Clean(text) is not { } line)
            return Refusal("BAD_TEXT");

        // Count the line here: the log writes the lines of all players together, where they belong to no request.
        if (!quotas.TryConsume(QuotaKind.Text, LineCost + line.Length))
            return Refusal("TOO_FAST");

        ChatMessage message = await chat.WriteAsync(conversation, me, line);
        tell(message);
        return new ChatSendAck { ok = true, data = new ChatSendAck.SendData { message = message } };
    }

    private static RtAck Refusal(string code) => new() { error = new RtAckError { code = code } };

    private void Push<T>(string userId, string name, T payload)
    {
        foreach (ChatSocket socket in Of(userId))
            socket.Push(name, payload);
    }

    private ChatSocket[] Of(string userId)
    {
        lock (_byUser)
            return _byUser.TryGetValue(userId, out List<ChatSocket>? sockets) ? [.. sockets] : [];
    }

    private void Add(string userId, ChatSocket socket)
    {
        ChatSocket[] oldest;
        lock (_byUser)
        {
            if (!_byUser.TryGetValue(userId, out List<ChatSocket>? sockets))
                _byUser.Add(userId, sockets = []);
            sockets.Add(socket);

            // The count includes sockets that are closing already: they may still send their last messages.
            oldest = [.. sockets.SkipLast(settings.Value.SocketsPerAccount)];
        }

        Array.ForEach(oldest, static other => other.Drop());
    }

    private void Remove(string userId, ChatSocket socket)
    {
        lock (_byUser)
        {
            if (_byUser.TryGetValue(userId, out List<ChatSocket>? sockets) && sockets.Remove(socket) && sockets.Count == 0)
                _byUser.Remove(userId);
        }
    }
}
