using System.Globalization;

namespace Vantrel.Server;

/// <summary>The conversations of friends and clans: who may read and write them, and their lines. Scoped to the request.</summary>
public sealed class Chat(ServerDb db, ChatLog log, IChatPeople people, TimeProvider time)
{
    public const int MaxTextLength = 500, HistoryLength = 50;

    /// <summary>
    /// Maximum lines of one sender in a page of a clan's history, if the lines of others can fill the rest. Between two friends, no line may be
    /// missing.
    /// </summary>
    private const int MaxPerPlayer = HistoryLength * 4 / 5;

    /// <summary>Prefix for conversations of friends; both IDs follow.</summary>
    public const string Friends = "friends ";

    /// <summary>
    /// Prefix for conversations of clans. Strangers can join a clan and flood its chat, so the history limits the lines of each player.
    /// </summary>
    public const string Clans = "clan ";

    /// <summary>The conversation with a friend; null if the two are no friends.</summary>
    public async Task<string?> WithFriendAsync(ChatPerson me, string? peerId) =>
        string.IsNullOrEmpty(peerId) || !await people.AreFriendsAsync(me.UserId, peerId) ? null
        : string.CompareOrdinal(me.UserId, peerId) < 0 ? $"{Friends}{me.UserId} {peerId}" : $"{Friends}{peerId} {me.UserId}";

    /// <summary>
    /// The conversation of the player's clan, and since when they may read it: strangers can join, and earlier lines were for others. Null if the
    /// player is not in this clan.
    /// </summary>
    public async Task<(string Name, long Since)?> InClanAsync(ChatPerson me, string? clanId) =>
        await people.ClanOfAsync(me.UserId) is { } seat && seat.ClanId == clanId ? ($"{Clans}{clanId}", seat.Since) : null;

    /// <summary>The last page of the history, or the one before the line with this ID; oldest line first.</summary>
    public async Task<ChatHistoryAck.HistoryData> ReadAsync(string conversation, string? before, long since = 0)
    {
        long end = long.TryParse(before, NumberStyles.None, CultureInfo.InvariantCulture, out long id) ? id : long.MaxValue;
        IQueryable<ChatLine> earlier = db.Set<ChatLine>().AsNoTracking().Where(line => line.Conversation == conversation && line.Id < end && line.Time >= since);
        bool isClan = conversation.StartsWith(Clans, StringComparison.Ordinal);
        var known = await earlier.OrderByDescending(static line => line.Id).Take(isClan ? int.MaxValue : HistoryLength + 1)
            .Select(static line => new { line.Id, line.SenderId }).ToListAsync();
        List<long> shown = [.. known.GroupBy(static line => line.SenderId).SelectMany(static own => own.Index())
            .OrderBy(line => isClan && line.Index >= MaxPerPlayer).ThenByDescending(static line => line.Item.Id).Take(HistoryLength).Select(static line => line.Item.Id)];
        List<ChatLine> lines = await earlier.Where(line => shown.Contains(line.Id)).OrderBy(static line => line.Id).ToListAsync();
        return new ChatHistoryAck.HistoryData { more = lines.Count > 0 && known[^1].Id < lines[0].Id, messages = lines.ConvertAll(ToMessage) };
    }

    /// <summary>Cleans up a line of chat; null if it is empty or too long, or has invalid characters.</summary>
    public static string? Clean(string? text) => NulRejectingConverter.Fits(text) && PlayerText.CleanLine(text) is { Length: > 0 and <= MaxTextLength } line ? line : null;

    public async Task<ChatMessage> WriteAsync(string conversation, ChatPerson me, string text)
    {
        var line = new ChatLine
        {
            Conversation = conversation,
            SenderId = me.UserId,
            SenderName = me.NickName,
            Text = text,
            Time = time.GetUtcNow().ToUnixTimeMilliseconds()
        };
        await log.WriteAsync(line);
        return ToMessage(line);
    }

    private static ChatMessage ToMessage(ChatLine line) => new()
    {
        id = line.Id.ToString(CultureInfo.InvariantCulture),
        senderId = line.SenderId,
        senderName = line.SenderName,
        text = line.Text,
        ts = DateTimeOffset.FromUnixTimeMilliseconds(line.Time).UtcDateTime.ToString("O", CultureInfo.InvariantCulture)
    };
}
