namespace Vantrel.Server;

/// <param name="UserId">The same id as in lists of friends and members.</param>
public sealed record ChatPerson(string UserId, string NickName);

/// <param name="Since">When the player joined, as all times here.</param>
public sealed record ClanSeat(string ClanId, long Since);

/// <summary>What the chat asks of accounts, friends and clans. One for each request.</summary>
public interface IChatPeople
{
    /// <summary>Null if the access token is none of ours or has ended, and for a banned account.</summary>
    Task<ChatPerson?> WhoIsAsync(string accessToken);

    Task<bool> AreFriendsAsync(string userId, string otherId);

    /// <summary>Null without a clan.</summary>
    Task<ClanSeat?> ClanOfAsync(string userId);

    Task<IReadOnlyList<string>> MembersOfAsync(string clanId);
}
