using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>What the lobby remembers beyond its own life: reports with their verdicts, banned guests, and the number of the last room.</summary>
public sealed class ReportBook(IServiceScopeFactory services, IOptions<BattleSettings> battles, TimeProvider time)
{
    private const int RoomsAtOnce = 100, MostCasesShown = 50;

    private readonly SemaphoreSlim _counting = new(1), _reading = new(1);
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
        long now = time.GetUtcNow().ToUnixTimeSeconds();
        await db.Set<GuestBan>().Where(old => old.Until <= now).ExecuteDeleteAsync();
        GuestBan? ban = await db.FindAsync<GuestBan>(userKey);
        if (ban is null)
            db.Add(ban = new GuestBan { UserKey = userKey });
        ban.Until = until.ToUnixTimeSeconds();
        return await db.SaveChangesAsync();
    });

    /// <param name="report">With the designs of its battle.</param>
    /// <param name="mostBytes">Of all designs that are kept for reviews: anybody can report, and bring large ones.</param>
    /// <returns>Whether there was room for it.</returns>
    public Task<bool> FileAsync(ReportCase report, long mostBytes) => UseAsync(async db =>
    {
        // Recordings go after some time, and without them nobody can judge.
        report.FiledAt = time.GetUtcNow().ToUnixTimeSeconds();
        long oldest = report.FiledAt - (long)TimeSpan.FromDays(battles.Value.RecordingDays).TotalSeconds;
        foreach (int old in await db.Set<ReportCase>().Where(other => !other.IsClosed && other.FiledAt < oldest).Select(static other => other.Id).ToListAsync())
            await CloseAsync(old);

        if (await db.Set<ReportPiece>().SumAsync(static piece => (long)piece.Bytes.Length) + report.Pieces.Sum(static piece => (long)piece.Bytes.Length) > mostBytes)
            return false;

        db.Add(report);
        await db.SaveChangesAsync();
        return true;
    });

    /// <summary>Those that wait for a verdict, the oldest first.</summary>
    /// <param name="accused">Whose own cases are left out,</param>
    /// <param name="voter">and those in which this one has voted,</param>
    /// <param name="judged">and these.</param>
    public Task<List<OpenCase>> ListOpenAsync(string accused = "", string voter = "", params List<int> judged) => UseAsync(db => db.Set<ReportCase>()
        .Where(report => !report.IsClosed && report.UserKey != accused && !report.Votes.Any(vote => vote.VoterKey == voter) && !judged.Contains(report.Id))
        .OrderBy(static report => report.Id).Take(MostCasesShown)
        .Select(static report => new OpenCase(report.Id, report.UserKey, report.NickName, report.Reasons.Select(static reason => reason.Reason).ToList(),
            report.Votes.Count(static vote => vote.IsAgreed), report.Votes.Count(static vote => !vote.IsAgreed))).ToListAsync());

    /// <summary>Without the designs of its battle. Null if there is none that waits for a verdict.</summary>
    public Task<ReportCase?> FindOpenAsync(uint id) => UseAsync(db => db.Set<ReportCase>().AsNoTracking().FirstOrDefaultAsync(report => report.Id == id && !report.IsClosed));

    public async Task<List<byte[]>> ReadPiecesAsync(int caseId)
    {
        // One battle may have 64 MB of them.
        await _reading.WaitAsync();
        try
        {
            return await UseAsync(db => db.Set<ReportPiece>().Where(piece => piece.CaseId == caseId).OrderBy(static piece => piece.Id).Select(static piece => piece.Bytes).ToListAsync());
        }
        finally
        {
            _reading.Release();
        }
    }

    /// <returns>By how many votes those who agree with the report lead; null if this voter has voted already.</returns>
    public Task<int?> VoteAsync(int caseId, string voterKey, bool isAgreed) => UseAsync<int?>(async db =>
    {
        db.Add(new ReviewVote { CaseId = caseId, VoterKey = voterKey, IsAgreed = isAgreed });
        return await db.TrySaveAsync() ? await db.Set<ReviewVote>().Where(vote => vote.CaseId == caseId).SumAsync(static vote => vote.IsAgreed ? 1 : -1) : null;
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

    /// <summary>Away from the lobby's thread: some databases work on that of whoever asks, also where they promise not to.</summary>
    private Task<T> UseAsync<T>(Func<ServerDb, Task<T>> work) => Task.Run(async () =>
    {
        await using AsyncServiceScope scope = services.CreateAsyncScope();
        return await work(scope.ServiceProvider.GetRequiredService<ServerDb>());
    });
}

/// <summary>What reviewers read of a case before they choose one.</summary>
public sealed record OpenCase(int Id, string UserKey, string NickName, List<string> Reasons, int Agreed, int Disagreed);
