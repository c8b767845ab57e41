/*
 * Answers the chat's questions about accounts, friendships and clans from the server's tables,
 * without keeping state of its own.
 */
namespace Vantrel.Server;

public sealed class ChatPeople(ServerDb db, AccessTokens tokens) : IChatPeople
{
    public async Task<ChatPerson?> WhoIsAsync(string accessToken) => await tokens.ReadAsync(accessToken, db) is { } account ? new ChatPerson(account.Id, account.NickName) : null;

    /// <summary>
    /// A friendship is one row with the smaller ID first, so the pair is ordered before the lookup
    /// and either argument order finds it. A request that is still open does not count.
    /// </summary>
    public Task<bool> AreFriendsAsync(string userId, string otherId)
    {
        (string first, string second) = Friendship.Order(userId, otherId);
        return db.Set<Friendship>().AnyAsync(friendship => friendship.FirstId == first && friendship.SecondId == second && friendship.IsAccepted);
    }

    /// <summary>
    /// The user ID is the key of the members, so there is at most one row; null means no clan.
    /// </summary>
    public Task<ClanSeat?> ClanOfAsync(string userId) =>
        db.Set<ClanMember>().Where(member => member.UserId == userId).Select(member => new ClanSeat(member.ClanId, member.JoinedAt)).FirstOrDefaultAsync();

    public async Task<IReadOnlyList<string>> MembersOfAsync(string clanId) =>
        await db.Set<ClanMember>().Where(member => member.ClanId == clanId).Select(member => member.UserId).ToListAsync();
}
