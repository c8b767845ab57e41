using System.Buffers.Text;
using System.Collections.Concurrent;
using System.Security.Cryptography;

namespace Vantrel.Server;

public enum TicketUse { Lobby, Page }

/// <summary>
/// Random words that stand for a signed-in player once, for a short time, where no token may be shown. Like tokens they end with a new
/// password or a ban.
/// </summary>
public sealed class Tickets(TimeProvider time)
{
    public static readonly TimeSpan Lifetime = TimeSpan.FromSeconds(60);

    /// <summary>For whoever reads the question that a page's ticket leads to.</summary>
    public static readonly TimeSpan AnswerTime = TimeSpan.FromMinutes(10);

    /// <summary>Of one player, each in a window of its own.</summary>
    private const int MaxPages = 5;

    private const int WordBytes = 24;

    private readonly ConcurrentDictionary<string, Entry> _entries = new();

    public string Issue(Account account, TicketUse use)
    {
        foreach ((string old, Entry entry) in _entries)
        {
            if (entry.End <= time.MonotonicNow())
                _entries.TryRemove(old, out _);
        }

        // A newer one takes the place of those that were never used.
        int others = use == TicketUse.Page ? MaxPages - 1 : 0;
        foreach ((string old, _) in _entries.Where(other => other.Value.UserId == account.Id && other.Value.Use == use).OrderByDescending(static other => other.Value.End).Skip(others))
            _entries.TryRemove(old, out _);

        string ticket = NewRandomId();
        _entries[ticket] = new Entry(account.Id, account.SecurityStamp, use, time.MonotonicNow() + Lifetime);
        return ticket;
    }

    /// <summary>Whose page ticket it is, for a question before it is taken: there is time to answer. Null as for <see cref="RedeemAsync"/>.</summary>
    public async Task<Account?> PeekAsync(string ticket, ServerDb db)
    {
        Entry? entry = _entries.GetValueOrDefault(ticket);
        (Account? account, _) = await FindAsync(entry, TicketUse.Page, db);
        if (account is not null && !entry!.IsShown)
            _entries.TryUpdate(ticket, entry with { IsShown = true, End = time.MonotonicNow() + AnswerTime }, entry);
        return account;
    }

    /// <summary>Whose it is, as the account is now; null if it was used, has ended or is for something else, and for banned accounts. It is gone in any case.</summary>
    public Task<(Account? Account, bool IsBanned)> RedeemAsync(string ticket, TicketUse use, ServerDb db) => FindAsync(_entries.TryRemove(ticket, out Entry? entry) ? entry : null, use, db);

    public static string NewRandomId() => Base64Url.EncodeToString(RandomNumberGenerator.GetBytes(WordBytes));

    /// <summary>Whether it could be one. Nobody calls a file of his own like that.</summary>
    public static bool IsRandomId(string text) => Base64Url.IsValid(text, out int bytes) && bytes == WordBytes && text.Length == Base64Url.GetEncodedLength(WordBytes);

    private async Task<(Account? Account, bool IsBanned)> FindAsync(Entry? entry, TicketUse use, ServerDb db)
    {
        if (entry is null || entry.Use != use || entry.End <= time.MonotonicNow() || await db.Set<Account>().FindAsync(entry.UserId) is not { } account)
            return default;
        if (account.BannedUntil > time.GetUtcNow().ToUnixTimeMilliseconds())
            return (null, true);
        return (account.SecurityStamp == entry.Stamp ? account : null, false);
    }

    private sealed record Entry(string UserId, string? Stamp, TicketUse Use, TimeSpan End)
    {
        public bool IsShown { get; init; }
    }
}
