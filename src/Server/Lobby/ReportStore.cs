using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>What the lobby stores in the database: reports with their votes, banned guests, and the last room ID.</summary>
public sealed class ReportStore(IServiceScopeFactory services, IOptions<BattleSettings> battles, TimeProvider time)
{
    private const int RoomsAtOnce = 100, MaxCasesShown = 50;

    /// <summary>
    /// Maximum number of cases, and of battles for each reported player: anybody can have themselves reported as often as they like. Cases with
    /// the fewest reporters are dropped first.
    /// </summary>
    private const int MaxCases = 1000, MaxBattlesPerPlayer = 3;

    private readonly SemaphoreSlim _counting = new(1), _reading = new(1), _filing = new(1);
    private long _lastRoom, _reservedUntil;

    public async Task<uint> NextRoomUidAsync()
    {
        await _counting.WaitAsync();
        try
        {
            if (_lastRoom == _reservedUntil)
                await ReserveRoomsAsync();
            return (uint)++_lastRoom;
        }
        finally
        {
            _counting.Release();
        }
    }

    /// <summary>
    /// Whether a guest is banned, or an account that was last used on the guest's device. Bans of accounts are checked with their tickets.
    /// </summary>
    internal Task<bool> IsBannedAsync(LobbyUser user) => UseAsync(async db =>
    {
        DateTimeOffset now = time.GetUtcNow();
        return await db.Set<GuestBan>().AnyAsync(ban => ban.UserKey == user.Key && ban.Until > now.ToUnixTimeSeconds())
            || user.Role == UserRole.Guest && await db.Set<Account>().AnyAsync(account => account.Device == user.Device && account.BannedUntil > now.ToUnixTimeMilliseconds());
    });

    public Task BanGuestAsync(string userKey, DateTimeOffset until) => UseAsync(async db =>
    {
        long now = time.GetUtcNow().ToUnixTimeSeconds();
        await db.Set<GuestBan>().Where(old => old.Until <= now).ExecuteDeleteAsync();
        GuestBan? ban = await db.FindAsync<GuestBan>(userKey);
        if (ban is null)
            db.Add(ban = new GuestBan { UserKey = userKey });
        ban.Until = Math.Max(ban.Until, until.ToUnixTimeSeconds());
        return await db.SaveChangesAsync();
    });

    /// <summary>Adds a report. Reports are added one at a time: each may bring 64 MB, and new players wait for the same database.</summary>
    /// <param name="findDesigns">Loads the designs of the battle. They are stored once for all who are reported there.</param>
    /// <param name="mostBytes">Quota for all designs of reviews: anybody can report, and bring large ones. Of cases with equally many reporters,
    /// the largest are dropped first.</param>
    /// <returns>False if the quota left no room for it.</returns>
    public async Task<bool> AddAsync(ReportCase report, Func<Task<List<byte[]>>> findDesigns, long mostBytes)
    {
        await _filing.WaitAsync();
        try
        {
            return await UseAsync(async db =>
            {
                if (!await KeeperOf(db, report.Battle).AnyAsync())
                    report.Pieces.AddRange((await findDesigns()).Select(static bytes => new ReportPiece { Bytes = bytes }));
                return await AddAsync(db, report, mostBytes);
            });
        }
        finally
        {
            _filing.Release();
        }
    }

    private async Task<bool> AddAsync(ServerDb db, ReportCase report, long mostBytes)
    {
        await RemoveExpiredAsync(db);
        report.FiledAt = time.GetUtcNow().ToUnixTimeSeconds();
        db.Add(report);
        await db.SaveChangesAsync();
        await TrimAsync(db, db.Set<ReportCase>().Where(other => other.UserKey == report.UserKey), MaxBattlesPerPlayer);
        await TrimAsync(db, db.Set<ReportCase>(), MaxCases);

        var cases = await db.Set<ReportCase>()
            .Select(static other => new { other.Id, Reporters = other.Reasons.Count, Bytes = other.Pieces.Sum(static piece => (long)piece.Bytes.Length) }).ToListAsync();
        var tooMuch = new List<int>();
        foreach (var other in cases.OrderByDescending(static other => other.Reporters).ThenBy(static other => other.Bytes))
        {
            if (other.Bytes > mostBytes)
                tooMuch.Add(other.Id);
            else
                mostBytes -= other.Bytes;
        }

        if (tooMuch.Count == 0)
            return true;

        // Drop all cases of these battles, which nobody could watch without the designs.
        List<byte[]> lost = await db.Set<ReportCase>().Where(other => tooMuch.Contains(other.Id)).Select(static other => other.Battle).ToListAsync();
        foreach (byte[] battle in lost)
            await db.Set<ReportCase>().Where(other => other.Battle == battle).ExecuteDeleteAsync();
        return await db.Set<ReportCase>().AnyAsync(other => other.Id == report.Id);
    }

    /// <summary>Lists open cases for a reviewer, at most one for each reported player. Those with the most reporters generally come first.</summary>
    /// <param name="judged">Further cases to leave out, unless the reviewer is a moderator.</param>
    public Task<List<OpenCase>> ListOpenAsync(string judge = "", bool isModerator = true, params List<int> judged) => UseAsync(async db =>
    {
        await RemoveExpiredAsync(db);

        // Moderators may still ban after a vote, so what they have judged comes last.
        IQueryable<ReportCase> open = OpenTo(db, isModerator).Where(report => report.UserKey != judge);
        if (!isModerator)
            open = open.Where(report => !report.Votes.Any(vote => vote.VoterKey == judge) && !judged.Contains(report.Id));
        var all = await open.OrderBy(report => report.Votes.Any(vote => vote.VoterKey == judge)).ThenByDescending(static report => report.Reasons.Count)
            .ThenBy(static report => report.Id).Select(static report => new { report.Id, report.UserKey }).ToListAsync();
        int[] first = [.. all.DistinctBy(static report => report.UserKey).Take(MaxCasesShown).Select(static report => report.Id)];
        List<OpenCase> cases = await db.Set<ReportCase>().Where(report => first.Contains(report.Id))
            .Select(static report => new OpenCase(report.Id, report.NickName, report.Reasons.Select(static reason => reason.Reason).ToList(),
                report.Votes.Count(static vote => vote.IsAgreed), report.Votes.Count(static vote => !vote.IsAgreed))).ToListAsync();
        return cases.OrderBy(report => Array.IndexOf(first, report.Id)).ToList();
    });

    /// <summary>Finds an open case for reviewers with this role, without the designs of its battle. Null if there is none.</summary>
    public Task<ReportCase?> FindOpenAsync(uint id, bool isModerator) => UseAsync(db => OpenTo(db, isModerator).AsNoTracking().FirstOrDefaultAsync(report => report.Id == id));

    public async Task<List<byte[]>> ReadPiecesAsync(int caseId)
    {
        // Read the designs of one battle at a time, as they may have 64 MB.
        await _reading.WaitAsync();
        try
        {
            return await UseAsync(async db =>
            {
                byte[] battle = await db.Set<ReportCase>().Where(report => report.Id == caseId).Select(static report => report.Battle).FirstOrDefaultAsync() ?? [];
                int keeper = await KeeperOf(db, battle).FirstOrDefaultAsync();
                return await db.Set<ReportPiece>().Where(piece => piece.CaseId == keeper).OrderBy(static piece => piece.Id).Select(static piece => piece.Bytes).ToListAsync();
            });
        }
        finally
        {
            _reading.Release();
        }
    }

    /// <returns>The lead of the votes that agree with the report; null if this voter has voted already, or the case is closed.</returns>
    public Task<int?> VoteAsync(int caseId, string voterKey, bool isAgreed) => UseAsync<int?>(async db =>
    {
        db.Add(new ReviewVote { CaseId = caseId, VoterKey = voterKey, IsAgreed = isAgreed });
        return await db.TrySaveAsync() ? await db.Set<ReviewVote>().Where(vote => vote.CaseId == caseId).SumAsync(static vote => vote.IsAgreed ? 1 : -1) : null;
    });

    public Task CloseAsync(int caseId) => UseAsync(db => RemoveAsync(db, db.Set<ReportCase>().Where(report => report.Id == caseId)));

    /// <summary>Closes all cases about a player who is banned, or whose account is deleted.</summary>
    public Task CloseAllAsync(string userKey) => UseAsync(db => RemoveAsync(db, db.Set<ReportCase>().Where(report => report.UserKey == userKey)));

    /// <summary>Removes old cases. Their recordings are deleted after some time, and without them nobody can judge.</summary>
    private Task<int> RemoveExpiredAsync(ServerDb db)
    {
        long oldest = time.GetUtcNow().ToUnixTimeSeconds() - (long)TimeSpan.FromDays(battles.Value.RecordingDays).TotalSeconds;
        return db.Set<ReportCase>().Where(report => report.FiledAt < oldest).ExecuteDeleteAsync();
    }

    /// <summary>The cases for reviewers with this role. Moderators are judged by moderators.</summary>
    private static IQueryable<ReportCase> OpenTo(ServerDb db, bool isModerator) => db.Set<ReportCase>()
        .Where(report => isModerator || !db.Set<Account>().Any(account => account.Role == UserRole.Moderator && LobbyUser.AccountPrefix + account.Id == report.UserKey));

    private static Task<int> TrimAsync(ServerDb db, IQueryable<ReportCase> cases, int most) =>
        RemoveAsync(db, cases.OrderByDescending(static report => report.Reasons.Count).ThenByDescending(static report => report.Id).Skip(most));

    /// <summary>ID of the case that stores the designs of a battle, for all who are reported there.</summary>
    private static IQueryable<int> KeeperOf(ServerDb db, byte[] battle) =>
        db.Set<ReportCase>().Where(report => report.Battle == battle && report.Pieces.Any()).OrderBy(static report => report.Id).Select(static report => report.Id);

    /// <summary>Removes cases. Designs that they store pass to another case of the same battle.</summary>
    private static async Task<int> RemoveAsync(ServerDb db, IQueryable<ReportCase> cases)
    {
        List<int> ids = await cases.Select(static report => report.Id).ToListAsync();
        var keepers = await db.Set<ReportCase>().Where(report => ids.Contains(report.Id) && report.Pieces.Any())
            .Select(static report => new { report.Id, report.Battle }).ToListAsync();
        foreach (var keeper in keepers)
        {
            if (await db.Set<ReportCase>().Where(report => report.Battle == keeper.Battle && !ids.Contains(report.Id))
                .OrderBy(static report => report.Id).Select(static report => report.Id).FirstOrDefaultAsync() is > 0 and var heir)
                await db.Set<ReportPiece>().Where(piece => piece.CaseId == keeper.Id).ExecuteUpdateAsync(set => set.SetProperty(static piece => piece.CaseId, heir));
        }

        return await db.Set<ReportCase>().Where(report => ids.Contains(report.Id)).ExecuteDeleteAsync();
    }

    private async Task ReserveRoomsAsync()
    {
        // Reserve a block of IDs (hi/lo): one write lasts for many rooms. After a restart some IDs are skipped, but none comes twice.
        _lastRoom = await UseAsync(static async db =>
        {
            RoomCounter? counter = await db.FindAsync<RoomCounter>(1);
            if (counter is null)
                db.Add(counter = new RoomCounter { Id = 1 });
            long last = counter.Last;
            counter.Last += RoomsAtOnce;
            await db.SaveChangesAsync();
            return last;
        });
        _reservedUntil = _lastRoom + RoomsAtOnce;
    }

    /// <summary>Runs on the thread pool, not on the lobby's thread: some database drivers block their caller, even in asynchronous methods.</summary>
    private Task<T> UseAsync<T>(Func<ServerDb, Task<T>> work) => Task.Run(async () =>
    {
        await using AsyncServiceScope scope = services.CreateAsyncScope();
        return await work(scope.ServiceProvider.GetRequiredService<ServerDb>());
    });
}

/// <summary>A case as reviewers see it in the list.</summary>
public sealed record OpenCase(int Id, string NickName, List<string> Reasons, int Agreed, int Disagreed);
