/*
 * Reads and changes clans, memberships and exclusions, and reports refusals as codes. Changes
 * check the roles first, then use conditional bulk updates and deletes whose row count tells
 * whether the state is still the expected one. Joining, removing and appointing run in
 * transactions, which roll back if a method returns before the commit. This keeps Clan.MemberCount
 * in step with the member rows: FoundAsync starts it at 1, and CountAsync changes it afterwards.
 * AbandonAsync builds on AppointAsync, DissolveAsync and LeaveAsync to take a player out whatever
 * their role.
 */
using GServerSharedLibs.Text;
using Microsoft.EntityFrameworkCore.Storage;

namespace Vantrel.Server;

/// <summary>Clans and their members. Public methods that return an <c>int</c> return a <see cref="WebCode"/>. Scoped to the request.</summary>
public sealed class Clans(ServerDb db, CensorService censor, TimeProvider time)
{
    private const int MaxResults = 20;

    /// <summary>
    /// Untracked on purpose: the bulk updates in this class bypass the change tracker, so a tracked
    /// row could still show the old role when it is read again in the same request.
    /// </summary>
    public Task<ClanMember?> MembershipAsync(string userId) => db.Set<ClanMember>().AsNoTracking().FirstOrDefaultAsync(member => member.UserId == userId);

    public async Task<MyClanInfo?> OfAsync(string userId)
    {
        // Null if the player has no clan, or if its row is gone by the time of the second query.
        if (await MembershipAsync(userId) is not { } me || await db.Set<Clan>().AsNoTracking().FirstOrDefaultAsync(clan => clan.Id == me.ClanId) is not { } clan)
            return null;

        var leader = await (from member in db.Set<ClanMember>()
                            join account in db.Set<Account>() on member.UserId equals account.Id
                            where member.ClanId == clan.Id && member.Role == ClanRole.Leader
                            select new { account.Id, account.NickName }).FirstOrDefaultAsync();
        return new MyClanInfo
        {
            id = clan.Id,
            name = clan.Name,
            description = clan.Description,
            color = clan.Color,
            memberCount = clan.MemberCount,
            maxMembers = Clan.MaxMembers,
            leaderId = leader?.Id ?? "",
            leaderName = leader?.NickName ?? "",
            myRole = WordFor(me.Role)
        };
    }

    /// <summary>Finds clans with free places that have not excluded the player.</summary>
    public Task<List<ClanSearchItem>> SearchAsync(string userId, string keyword)
    {
        string word = Account.WordOf(keyword);
        // The exact match comes first, then the rest by key. With the word "fox", the key "fox"
        // becomes "fox\n" and starts with "fox\n", while "foxes" becomes "foxes\n" and does not.
        // The added line break is what tells them apart.
        return ListAsync(userId, db.Set<Clan>().Where(clan => clan.NameKey.Contains(word))
            .OrderByDescending(clan => (clan.NameKey + "\n").StartsWith(word + "\n")).ThenBy(clan => clan.NameKey));
    }

    /// <summary>Clans with free places that have not excluded the player, those with most members first.</summary>
    public Task<List<ClanSearchItem>> RecommendAsync(string userId) =>
        ListAsync(userId, db.Set<Clan>().OrderByDescending(clan => clan.MemberCount).ThenByDescending(clan => clan.CreatedAt));

    /// <summary>
    /// Pages start at 1: page 3 with a limit of 20 skips 40 rows. The total is counted over the
    /// whole clan, not the page.
    /// </summary>
    public async Task<(List<ClanMemberItem> Members, int Total)> MembersAsync(string clanId, int page, int limit)
    {
        IQueryable<ClanMember> members = db.Set<ClanMember>().Where(member => member.ClanId == clanId);
        var found = await (from member in members
                           join account in db.Set<Account>() on member.UserId equals account.Id
                           orderby member.Role descending, account.NickKey
                           select new { account.Id, account.NickName, member.Role }).Skip((page - 1) * limit).Take(limit).ToListAsync();
        return (found.ConvertAll(static member => new ClanMemberItem { id = member.Id, nickName = member.NickName, role = WordFor(member.Role) }), await members.CountAsync());
    }

    public async Task<int> FoundAsync(string userId, string name, string description, string color)
    {
        // The name is cleaned before the checks, so the length of 2 to 24 applies to what is
        // stored.
        name = PlayerText.CleanLine(name);
        if (name.Length is < 2 or > Clan.MaxNameLength || Confusables.AreIn(name) || description.Length > Clan.MaxDescriptionLength || !IsColor(color))
            return WebCode.BadRequest;

        // A censored name gets the same answer as a name that is taken.
        if (censor.HasCensorWord(name))
            return WebCode.Exists;

        // The clan's ID is made with the object, so the leader's row can refer to it before
        // anything is saved. The count of 1 stands for that leader.
        var clan = new Clan { Name = name, NameKey = Account.KeyOf(name), Description = description.Trim(), Color = color, MemberCount = 1, CreatedAt = Now };
        db.Add(clan);
        db.Add(new ClanMember { UserId = userId, ClanId = clan.Id, Role = ClanRole.Leader, JoinedAt = Now });
        // Both rows go into one save. It fails if the name's key is taken, but also if the founder
        // is already in a clan, as the user ID is the key of the members; both give Exists.
        return await db.TrySaveAsync() ? WebCode.Ok : WebCode.Exists;
    }

    public async Task<int> JoinAsync(string userId, string clanId)
    {
        if (await db.Set<ClanOutcast>().AnyAsync(outcast => outcast.ClanId == clanId && outcast.UserId == userId))
            return WebCode.Forbidden;

        await using IDbContextTransaction change = await db.Database.BeginTransactionAsync();
        // The place is taken before the member is added. The update matches no row if the clan is
        // full or does not exist, and the second query tells these cases apart.
        if (await CountAsync(clanId, 1) == 0)
            return await db.Set<Clan>().AnyAsync(clan => clan.Id == clanId) ? WebCode.LimitReached : WebCode.NotFound;

        // The role is not set here, so it is the enum's zero value.
        db.Add(new ClanMember { UserId = userId, ClanId = clanId, JoinedAt = Now });
        // The insert fails for a player who already has a clan. Returning without the commit rolls
        // back the place taken above.
        if (!await db.TrySaveAsync())
            return WebCode.Exists;
        await change.CommitAsync();
        return WebCode.Ok;
    }

    /// <summary>Leaves the clan. Leaders have to hand over or dissolve it first.</summary>
    public async Task<int> LeaveAsync(string userId, string clanId) => await RemoveAsync(clanId, userId, static role => role != ClanRole.Leader, isPutOut: false);

    /// <summary>Removes a player whose account is being deleted. The next in rank follows a leader, and the last member dissolves the clan.</summary>
    public async Task AbandonAsync(string userId)
    {
        if (await MembershipAsync(userId) is not { } me)
            return;

        if (me.Role == ClanRole.Leader)
        {
            // The highest role comes first, and among equals the one who joined earliest.
            ClanMember? heir = await db.Set<ClanMember>().Where(member => member.ClanId == me.ClanId && member.UserId != userId)
                .OrderByDescending(member => member.Role).ThenBy(member => member.JoinedAt).FirstOrDefaultAsync();
            if (heir is null)
            {
                // This has to happen while the player is still the leader, as DissolveAsync
                // accepts nobody else.
                await DissolveAsync(userId, me.ClanId);
                return;
            }

            await AppointAsync(userId, heir.UserId, ClanRole.Leader);
        }

        // LeaveAsync reads the membership again. After the appointment above the old leader is an
        // officer there, and so may leave.
        await LeaveAsync(userId, me.ClanId);
    }

    /// <summary>
    /// Excludes a player from the clan. Leaders can exclude anybody else, officers only ordinary members. Excluded players cannot join again by
    /// themselves.
    /// </summary>
    public async Task<int> RemoveAsync(string byId, string userId) =>
        byId == userId || await MembershipAsync(byId) is not { Role: > ClanRole.Member } me
            ? WebCode.Forbidden
            : await RemoveAsync(me.ClanId, userId, role => role < me.Role, isPutOut: true);

    public Task<List<ClanMemberItem>> OutcastsAsync(string clanId) =>
        (from outcast in db.Set<ClanOutcast>()
         join account in db.Set<Account>() on outcast.UserId equals account.Id
         where outcast.ClanId == clanId
         orderby account.NickKey
         select new ClanMemberItem { id = account.Id, nickName = account.NickName }).ToListAsync();

    /// <summary>Lifts the exclusion of a player, who then has to join by themselves. Only the leader can do this.</summary>
    public async Task<int> LetInAsync(string byId, string userId) =>
        await MembershipAsync(byId) is not { Role: ClanRole.Leader } me ? WebCode.Forbidden
            : await db.Set<ClanOutcast>().Where(outcast => outcast.ClanId == me.ClanId && outcast.UserId == userId).ExecuteDeleteAsync() > 0 ? WebCode.Ok
            : WebCode.NotFound;

    /// <summary>Changes the role of a member. Only the leader can do this, and becomes an officer by appointing another leader.</summary>
    public async Task<int> AppointAsync(string byId, string userId, ClanRole role)
    {
        // Leaders cannot change their own role; they lose it by appointing another. The check for
        // defined values keeps arbitrary numbers out of the table.
        if (byId == userId || !Enum.IsDefined(role) || await MembershipAsync(byId) is not { Role: ClanRole.Leader } me)
            return WebCode.Forbidden;

        await using IDbContextTransaction change = await db.Database.BeginTransactionAsync();

        // The old leader steps down first: if two members are appointed at the same time, the second appointment finds no leader any more.
        if (role == ClanRole.Leader && await db.Set<ClanMember>().Where(member => member.UserId == byId && member.ClanId == me.ClanId && member.Role == ClanRole.Leader)
            .ExecuteUpdateAsync(set => set.SetProperty(member => member.Role, ClanRole.Officer)) == 0)
            return WebCode.Forbidden;
        // If the chosen player is not in this clan, returning here undoes the step down above, so
        // the clan keeps its leader.
        if (await SetRoleAsync(userId, me.ClanId, role) == 0)
            return WebCode.NotFound;
        await change.CommitAsync();
        return WebCode.Ok;
    }

    public async Task<int> DissolveAsync(string byId, string clanId)
    {
        // The caller has to name their own clan, so an outdated ID cannot dissolve the one they
        // lead now.
        if (await MembershipAsync(byId) is not { Role: ClanRole.Leader } me || me.ClanId != clanId)
            return WebCode.Forbidden;
        // The members and exclusions have required foreign keys to the clan, which EF Core by
        // default turns into cascading deletes. Chat lines are found by the name of their
        // conversation and are deleted separately.
        await db.Set<Clan>().Where(clan => clan.Id == clanId).ExecuteDeleteAsync();
        await db.Set<ChatLine>().Where(line => line.Conversation == $"{Chat.Clans}{clanId}").ExecuteDeleteAsync();
        return WebCode.Ok;
    }

    private long Now => time.GetUtcNow().ToUnixTimeMilliseconds();

    private static string WordFor(ClanRole role) => role.ToString().ToLowerInvariant();

    /// <summary>
    /// Accepts "#3399ff", but not the short form "#39f" or a color without the number sign.
    /// </summary>
    private static bool IsColor(string text) => text.Length == 7 && text[0] == '#' && text.Skip(1).All(char.IsAsciiHexDigit);

    private Task<int> SetRoleAsync(string userId, string clanId, ClanRole role) =>
        db.Set<ClanMember>().Where(member => member.UserId == userId && member.ClanId == clanId).ExecuteUpdateAsync(set => set.SetProperty(member => member.Role, role));

    /// <summary>
    /// Check and change are one statement, so parallel joins cannot both take the last place: with
    /// 199 members, adding 1 gives 200 and passes, and the next one changes no row. Returns the
    /// number of rows changed, 0 or 1. The caller supplies the transaction that also covers the
    /// member row.
    /// </summary>
    private Task<int> CountAsync(string clanId, int more) =>
        db.Set<Clan>().Where(clan => clan.Id == clanId && clan.MemberCount + more <= Clan.MaxMembers)
            .ExecuteUpdateAsync(set => set.SetProperty(clan => clan.MemberCount, clan => clan.MemberCount + more));

    /// <summary>
    /// Shared by leaving and excluding: mayGo decides by the role of the one who goes, and isPutOut
    /// also bars them from coming back.
    /// </summary>
    private async Task<int> RemoveAsync(string clanId, string userId, Func<ClanRole, bool> mayGo, bool isPutOut)
    {
        if (await MembershipAsync(userId) is not { } member || member.ClanId != clanId)
            return WebCode.NotFound;
        if (!mayGo(member.Role))
            return WebCode.Forbidden;

        await using IDbContextTransaction change = await db.Database.BeginTransactionAsync();
        // The role is compared again in the delete. If it changed since mayGo saw it, for example
        // because the member has just become the leader, no row matches and nothing is removed.
        if (await db.Set<ClanMember>().Where(row => row.UserId == userId && row.ClanId == clanId && row.Role == member.Role).ExecuteDeleteAsync() == 0)
            return WebCode.NotFound;
        await CountAsync(clanId, -1);
        if (isPutOut)
        {
            // Saved in the same transaction as the removal, so an excluded player is not left free
            // to join again in between.
            db.Add(new ClanOutcast { ClanId = clanId, UserId = userId });
            await db.SaveChangesAsync();
        }

        await change.CommitAsync();
        return WebCode.Ok;
    }

    /// <summary>
    /// The filters come before Take, so full clans and those that excluded the player do not use up
    /// the 20 results. The order is the one the caller gave the query.
    /// </summary>
    private Task<List<ClanSearchItem>> ListAsync(string userId, IQueryable<Clan> clans) => clans
        .Where(clan => clan.MemberCount < Clan.MaxMembers && !db.Set<ClanOutcast>().Any(outcast => outcast.ClanId == clan.Id && outcast.UserId == userId)).Take(MaxResults)
        .Select(clan => new ClanSearchItem { id = clan.Id, name = clan.Name, description = clan.Description, color = clan.Color, memberCount = clan.MemberCount }).ToListAsync();
}
