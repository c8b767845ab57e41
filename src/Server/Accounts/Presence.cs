/*
 * Keeps the latest report of each user in memory, where a new one replaces the last. Age is judged
 * on reading: Count and Of pass over entries that IsFresh rejects, without removing them.
 */
using System.Collections.Concurrent;

namespace Vantrel.Server;

/// <summary>Tracks who is online and where. Games report it regularly.</summary>
public sealed class Presence(TimeProvider time)
{
    // Longer than the five minutes between two reports.
    private static readonly TimeSpan Timeout = TimeSpan.FromMinutes(11);

    private readonly ConcurrentDictionary<string, Place> _places = new();

    public int Count => _places.Values.Count(IsFresh);

    public void Set(string userId, string source, int roomId) => _places[userId] = new Place(source, roomId, time.MonotonicNow());

    public void Remove(string userId) => _places.TryRemove(userId, out _);

    public OnlineStatusEntry Of(string userId) => _places.TryGetValue(userId, out Place? place) && IsFresh(place)
        ? new OnlineStatusEntry { userId = userId, online = true, source = place.Source, roomId = place.RoomId }
        : new OnlineStatusEntry { userId = userId };

    /// <summary>
    /// One lost report does no harm: with reports at minutes 0 and 10, the user stays online in
    /// between, since the first counts until just before minute 11.
    /// </summary>
    private bool IsFresh(Place place) => place.Seen + Timeout > time.MonotonicNow();

    private sealed record Place(string Source, int RoomId, TimeSpan Seen);
}
