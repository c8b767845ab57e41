namespace Vantrel.Server;

/// <summary>What the lobby remembers beyond its own life: reports with their verdicts, banned guests, and the number of the last room.</summary>
public sealed class ReportBook(IServiceScopeFactory services, TimeProvider time)
{
    private const int RoomsAtOnce = 100, MostCasesShown = 50;

    private readonly SemaphoreSlim _counting = new(1);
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

    public Task<bool> IsBannedAsync(string userKey) => UseAsync(db =>
        db.Set<GuestBan>().AnyAsync(ban => ban.UserKey == userKey && ban.Until > time.GetUtcNow().ToUnixTimeSeconds()));

    public Task BanGuestAsync(string userKey, DateTimeOffset until) => UseAsync(async db =>
    {
        GuestBan? ban = await db.FindAsync<GuestBan>(userKey);
        if (ban is null)
            db.Add(ban = new GuestBan { UserKey = userKey });
        ban.Until = until.ToUnixTimeSeconds();
        return await db.SaveChangesAsync();
    });

    public Task FileAsync(ReportCase report) => UseAsync(db =>
    {
        report.FiledAt = time.GetUtcNow().ToUnixTimeSeconds();
        db.Add(report);
        return db.SaveChangesAsync();
    });

    /// <summary>Those that wait for a verdict, the oldest first, without the designs of their battles.</summary>
    public Task<List<ReportCase>> ListOpenAsync() => UseAsync(static db => db.Set<ReportCase>().AsNoTracking()
        .Where(static report => !report.IsClosed).OrderBy(static report => report.Id).Take(MostCasesShown)
        .Include(static report => report.Reasons).Include(static report => report.Votes).AsSplitQuery().ToListAsync());

    /// <summary>Null if there is none that waits for a verdict.</summary>
    public Task<ReportCase?> FindOpenAsync(uint id) => UseAsync(db => db.Set<ReportCase>().AsNoTracking()
        .Include(static report => report.Pieces.OrderBy(static piece => piece.Id)).FirstOrDefaultAsync(report => report.Id == id && !report.IsClosed));

    /// <returns>By how many votes those who agree with the report lead; null if this voter has voted already.</returns>
    public Task<int?> VoteAsync(int caseId, string voterKey, bool isAgreed) => UseAsync<int?>(async db =>
    {
        db.Add(new ReviewVote { CaseId = caseId, VoterKey = voterKey, IsAgreed = isAgreed });
        try
        {
            await db.SaveChangesAsync();
        }
        catch (DbUpdateException)
        {
            return null;
        }

        return await db.Set<ReviewVote>().Where(vote => vote.CaseId == caseId).SumAsync(static vote => vote.IsAgreed ? 1 : -1);
    });

    public Task CloseAsync(int caseId) => UseAsync(async db =>
    {
        await db.Set<ReportPiece>().Where(piece => piece.CaseId == caseId).ExecuteDeleteAsync();
        return await db.Set<ReportCase>().Where(report => report.Id == caseId).ExecuteUpdateAsync(static report => report.SetProperty(static row => row.IsClosed, true));
    });

    private async Task ReserveRoomsAsync()
    {
        // A few at a time: after a crash some numbers are skipped, but none comes twice.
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

    private async Task<T> UseAsync<T>(Func<ServerDb, Task<T>> work)
    {
        await using AsyncServiceScope scope = services.CreateAsyncScope();
        return await work(scope.ServiceProvider.GetRequiredService<ServerDb>());
    }
}
