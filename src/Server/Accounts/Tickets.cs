using System.Buffers.Text;
using System.Collections.Concurrent;
using System.Security.Cryptography;

namespace Vantrel.Server;

public enum TicketUse { Lobby, Page }

/// <summary>Random words that stand for a signed-in player once, within a minute, where no token may be shown.</summary>
public sealed class Tickets(TimeProvider time)
{
    public static readonly TimeSpan Lifetime = TimeSpan.FromSeconds(60);

    private const int WordBytes = 24;

    private readonly ConcurrentDictionary<string, Entry> _entries = new();

    public string Issue(string userId, TicketUse use)
    {
        foreach ((string old, Entry entry) in _entries)
        {
            // A newer one takes the place of those that were never used.
            if (entry.End <= time.SteadyNow() || entry.UserId == userId && entry.Use == use)
                _entries.TryRemove(old, out _);
        }

        string ticket = RandomWord();
        _entries[ticket] = new Entry(userId, use, time.SteadyNow() + Lifetime);
        return ticket;
    }

    /// <summary>Whose it is, for a question before it is taken.</summary>
    public string? Look(string ticket, TicketUse use) => _entries.TryGetValue(ticket, out Entry? entry) && entry.Use == use && entry.End > time.SteadyNow() ? entry.UserId : null;

    /// <summary>Whose it is; null if it was used, is too old or is for something else. It is gone in any case.</summary>
    public string? Take(string ticket, TicketUse use) =>
        _entries.TryRemove(ticket, out Entry? entry) && entry.Use == use && entry.End > time.SteadyNow() ? entry.UserId : null;

    public static string RandomWord() => Base64Url.EncodeToString(RandomNumberGenerator.GetBytes(WordBytes));

    /// <summary>Whether it could be one. Nobody calls a file of his own like that.</summary>
    public static bool IsRandomWord(string text) => Base64Url.IsValid(text, out int bytes) && bytes == WordBytes && text.Length == Base64Url.GetEncodedLength(WordBytes);

    private sealed record Entry(string UserId, TicketUse Use, TimeSpan End);
}
