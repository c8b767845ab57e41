namespace Vantrel.Server;

/// <param name="UserId">The same ID as in lists of friends and members.</param>
public sealed record ChatPerson(string UserId, string NickName);

/// <param name="Since">When the player joined, in milliseconds since 1970.</param>
public sealed record ClanSeat(string ClanId, long Since);

/// <summary>Accounts, friends and clans, as the chat needs them. Scoped to the request.</summary>
public interface IChatPeople
{
    /// <summary>Finds the player of an access token. Null if the token is invalid or has ended, or the account is banned.</summary>
    Task<ChatPerson?> WhoIsAsync(string accessToken);

    Task<bool> AreFriendsAsync(string userId, string otherId);

    /// <summary>Finds the player's clan. Null if there is none.</summary>
    Task<ClanSeat?> ClanOfAsync(string userId);

    Task<IReadOnlyList<string>> MembersOfAsync(string clanId);
}
