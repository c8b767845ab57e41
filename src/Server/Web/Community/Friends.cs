namespace Vantrel.Server;

/// <summary>Friends and friend requests. Scoped to the request.</summary>
public sealed class Friends(ServerDb db, TimeProvider time)
{
    public const int MaxFriends = 500;

    private const int MaxResults = 20;

    private IQueryable<Friendship> Of(string userId) => db.Set<Friendship>().Where(friendship => friendship.FirstId == userId || friendship.SecondId == userId);

    public Task<List<FriendUser>> ListAsync(string userId) => NamesAsync(userId, Of(userId).Where(friendship => friendship.IsAccepted));

    /// <param name="sent">True for requests that the player has sent, false for those that the player has received.</param>
    public Task<List<FriendUser>> RequestsAsync(string userId, bool sent) =>
        NamesAsync(userId, Of(userId).Where(friendship => !friendship.IsAccepted && friendship.AskedById == userId == sent));

    /// <summary>Sends a friend request. If the other player has sent one already, the two are friends.</summary>
    public async Task<int> RequestAsync(string userId, string targetId)
    {
        if (userId == targetId || !await db.Set<Account>().AnyAsync(account => account.Id == targetId))
            return WebCode.NotFound;
        // Requests by others do not count, or they could fill the list.
        if (await Of(userId).CountAsync(friendship => friendship.IsAccepted || friendship.AskedById == userId) >= MaxFriends)
            return WebCode.LimitReached;

        (string first, string second) = Friendship.Order(userId, targetId);
        db.Add(new Friendship { FirstId = first, SecondId = second, AskedById = userId, CreatedAt = time.GetUtcNow().ToUnixTimeMilliseconds() });
        if (await db.TrySaveAsync())
            return WebCode.Ok;
        return await AcceptAsync(userId, targetId) == WebCode.Ok ? WebCode.Ok : WebCode.Exists;
    }

    public async Task<int> AcceptAsync(string userId, string requesterId)
    {
        (string first, string second) = Friendship.Order(userId, requesterId);
        int accepted = await db.Set<Friendship>()
            .Where(friendship => friendship.FirstId == first && friendship.SecondId == second && !friendship.IsAccepted && friendship.AskedById == requesterId)
            .ExecuteUpdateAsync(set => set.SetProperty(friendship => friendship.IsAccepted, true));
        return accepted > 0 ? WebCode.Ok : WebCode.NotFound;
    }

    /// <summary>Ends the friendship, or withdraws or declines a request.</summary>
    public async Task<int> DeleteAsync(string userId, string otherId)
    {
        (string first, string second) = Friendship.Order(userId, otherId);
        int gone = await db.Set<Friendship>().Where(friendship => friendship.FirstId == first && friendship.SecondId == second).ExecuteDeleteAsync();
        return gone > 0 ? WebCode.Ok : WebCode.NotFound;
    }

    public Task<List<FriendUser>> SearchAsync(string userId, string keyword)
    {
        string word = Account.WordOf(keyword);
        return db.Set<Account>().Where(account => account.Id != userId && account.NickKey.Contains(word))
            .OrderByDescending(account => (account.NickKey + "\n").StartsWith(word + "\n")).ThenBy(account => account.NickKey).Take(MaxResults)
            .Select(account => new FriendUser { id = account.Id, nickName = account.NickName }).ToListAsync();
    }

    /// <summary>Players whose status the given player may see: all friends, and those of the given IDs who are in the same clan.</summary>
    public async Task<HashSet<string>> KnownAsync(string userId, List<string> userIds)
    {
        List<string> known = await Of(userId).Where(friendship => friendship.IsAccepted)
            .Select(friendship => friendship.FirstId == userId ? friendship.SecondId : friendship.FirstId).ToListAsync();
        known.AddRange(await db.Set<ClanMember>().Where(other => userIds.Contains(other.UserId) && db.Set<ClanMember>().Any(me => me.UserId == userId && me.ClanId == other.ClanId))
            .Select(other => other.UserId).ToListAsync());
        return [.. known];
    }

    private Task<List<FriendUser>> NamesAsync(string userId, IQueryable<Friendship> friendships) =>
        (from friendship in friendships
         join account in db.Set<Account>() on friendship.FirstId == userId ? friendship.SecondId : friendship.FirstId equals account.Id
         orderby account.NickKey
         select new FriendUser { id = account.Id, nickName = account.NickName }).Take(MaxFriends).ToListAsync();
}
