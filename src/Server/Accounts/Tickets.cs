using System.Buffers.Text;
using System.Collections.Concurrent;
using System.Security.Cryptography;

namespace Vantrel.Server;

public enum TicketUse { Lobby, Page }

/// <summary>
/// One-time tickets: random strings that identify a signed-in player once, for a short time, where no token may be shown. Like tokens they
/// end with a new password or a ban.
/// </summary>
public sealed class Tickets(TimeProvider time)
{
    public static readonly TimeSpan Lifetime = TimeSpan.FromSeconds(60);

    /// <summary>Time to answer the question on the page that a ticket opens.</summary>
    public static readonly TimeSpan AnswerTime = TimeSpan.FromMinutes(10);

    /// <summary>Maximum number of unused page tickets of one player, each for another browser window.</summary>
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

        // Make room for the new ticket: remove those of the player that end first.
        int others = use == TicketUse.Page ? MaxPages - 1 : 0;
        foreach ((string old, _) in _entries.Where(other => other.Value.UserId == account.Id && other.Value.Use == use)
            .OrderByDescending(static other => other.Value.End).Skip(others))
            _entries.TryRemove(old, out _);

        string ticket = NewRandomId();
        _entries[ticket] = new Entry(account.Id, account.SecurityStamp, use, time.MonotonicNow() + Lifetime);
        return ticket;
    }

    /// <summary>
    /// Finds the account of a page ticket, and gives the player time to answer a question before it is redeemed. Null as for
    /// <see cref="RedeemAsync"/>.
    /// </summary>
    public async Task<Account?> PeekAsync(string ticket, ServerDb db)
    {
        Entry? entry = _entries.GetValueOrDefault(ticket);
        (Account? account, _) = await FindAsync(entry, TicketUse.Page, db);
        if (account is not null && !entry!.IsShown)
            _entries.TryUpdate(ticket, entry with { IsShown = true, End = time.MonotonicNow() + AnswerTime }, entry);
        return account;
    }

    /// <summary>
    /// Redeems a ticket and finds its current account. Null if the ticket is invalid or for something else, or the account is banned. The ticket is
    /// used up in any case.
    /// </summary>
    public Task<(Account? Account, bool IsBanned)> RedeemAsync(string ticket, TicketUse use, ServerDb db) =>
        FindAsync(_entries.TryRemove(ticket, out Entry? entry) ? entry : null, use, db);

    public static string NewRandomId() => Base64Url.EncodeToString(RandomNumberGenerator.GetBytes(WordBytes));

    /// <summary>Whether the text has the form of a random ID. Nobody gives a file such a name by hand.</summary>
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
