/*
 * Answers the chat's questions about players from collections in memory, which a test fills and
 * may change between calls. Clans maps a user id to a clan id, and both the seat of a player and
 * the member list of a clan are read from it.
 */
using Vantrel.Server;

namespace Vantrel.Tests;

/// <summary>Test accounts for the chat: the token contains the name.</summary>
internal sealed class FakeChatPeople : IChatPeople
{
    public HashSet<string> Banned { get; } = [];
    public HashSet<(string, string)> Friends { get; } = [];
    public Dictionary<string, string> Clans { get; } = [];

    /// <summary>When players joined their clan. All others were always members.</summary>
    public Dictionary<string, DateTimeOffset> Joined { get; } = [];

    /// <summary>
    /// "token-anna" gives the id "anna" and the nickname "Nick anna". A banned id gives null, just
    /// like a token without the prefix.
    /// </summary>
    public Task<ChatPerson?> WhoIsAsync(string accessToken) =>
        Task.FromResult(accessToken.StartsWith("token-") && !Banned.Contains(accessToken[6..]) ? new ChatPerson(accessToken[6..], $"Nick {accessToken[6..]}") : null);

    public Task<bool> AreFriendsAsync(string userId, string otherId) => Task.FromResult(Friends.Contains((userId, otherId)) || Friends.Contains((otherId, userId)));

    public Task<ClanSeat?> ClanOfAsync(string userId) =>
        Task.FromResult(Clans.TryGetValue(userId, out string? clan) ? new ClanSeat(clan, Joined.GetValueOrDefault(userId, DateTimeOffset.UnixEpoch).ToUnixTimeMilliseconds()) : null);

    public Task<IReadOnlyList<string>> MembersOfAsync(string clanId) => Task.FromResult<IReadOnlyList<string>>([.. Clans.Where(member => member.Value == clanId).Select(static member => member.Key)]);
}
