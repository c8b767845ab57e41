using Microsoft.EntityFrameworkCore.ChangeTracking;
using Microsoft.EntityFrameworkCore.Diagnostics;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Resources of the server that are limited for each subnet.</summary>
public enum QuotaKind
{
    /// <summary>Sign-ins and the like, each of which costs the server some work.</summary>
    Logins,
    Accounts,
    Emails,

    /// <summary>Bytes in the database.</summary>
    Text,

    /// <summary>Rows in public lists.</summary>
    Entries,

    /// <summary>Comments, of which a thread only shows a limited number.</summary>
    Comments,

    /// <summary>Reactions, likes and reviews. A player can change them again and again, and each change makes others wait for the disk.</summary>
    Votes,

    /// <summary>Requests over open sockets. Web requests are counted in <see cref="WebLimits"/>.</summary>
    Requests,

    /// <summary>Battle reports, which the ranking reads.</summary>
    Battles,

    /// <summary>Bytes of stored files, such as pictures and packages.</summary>
    Files,

    /// <summary>Bytes in the list of packages, which every game loads.</summary>
    CatalogueBytes,

    /// <summary>Bytes of training data for bots.</summary>
    Training
}

/// <summary>
/// Quotas for each subnet, however many accounts it has. They renew with time. As an interceptor of the database, this counts all tracked rows that
/// are saved, so that no page can forget it. Other consumption is counted where it happens. The server's own work is free.
/// </summary>
public sealed class SubnetQuotas(IHttpContextAccessor requests, IOptions<WebSettings> web,
    IOptions<FileSettings> files, DiskSpace disk, LimitLog limits, TimeProvider time) : SaveChangesInterceptor
{
    /// <summary>Bytes of a row beside its texts.</summary>
    private const int RowCost = 100;

    private const string TooMuch = "too much has come from your address: try again later";

    private readonly Dictionary<QuotaKind, Quota> _quotas = new()
    {
        [QuotaKind.Logins] = new Quota(time, "Web:LoginsPerMinute", web.Value.LoginsPerMinute, TimeSpan.FromMinutes(1)),
        [QuotaKind.Accounts] = new Quota(time, "Web:AccountsPerDay", web.Value.AccountsPerDay, TimeSpan.FromDays(1)),
        [QuotaKind.Emails] = new Quota(time, "Web:LettersPerDay", web.Value.LettersPerDay, TimeSpan.FromDays(1)),
        [QuotaKind.Text] = new Quota(time, "Web:TextPerDay", (long)web.Value.TextPerDay << 20, TimeSpan.FromDays(1)),
        [QuotaKind.Entries] = new Quota(time, "Web:EntriesPerDay", web.Value.EntriesPerDay, TimeSpan.FromDays(1)),
        [QuotaKind.Comments] = new Quota(time, "Web:CommentsPerDay", web.Value.CommentsPerDay, TimeSpan.FromDays(1)),
        [QuotaKind.Votes] = new Quota(time, "Web:VotesPerMinute", 5L * web.Value.VotesPerMinute, TimeSpan.FromMinutes(5)),
        [QuotaKind.Requests] = new Quota(time, "Web:RequestsPerSecond", 10L * web.Value.RequestsPerSecond, TimeSpan.FromSeconds(10)),
        [QuotaKind.Battles] = new Quota(time, "Web:BattlesPerDay", web.Value.BattlesPerDay, TimeSpan.FromDays(1)),
        [QuotaKind.Files] = new Quota(time, "Files:MostPerAddress", (long)Math.Max(files.Value.MostPerAddress, files.Value.MostPerPlayer) << 20, TimeSpan.FromDays(30)),
        [QuotaKind.CatalogueBytes] = new Quota(time, "", Publisher.MaxListedBytes, TimeSpan.FromDays(30)),
        [QuotaKind.Training] = new Quota(time, "Files:MostTraining", ((long)files.Value.MostTraining << 20) / 4, TimeSpan.FromDays(30))
    };

    /// <summary>Bytes of forms that are being received or handled, and take disk space meanwhile.</summary>
    private readonly KeyedCounter<ulong> _uploading = new();

    /// <returns>True if there is enough left. The amount is then used up.</returns>
    public bool TryConsume(QuotaKind kind, long amount = 1) => Ask(kind, (limiter, subnet) => limiter.TryConsume(subnet, amount));

    /// <summary>Counts bytes of a form with the subnet's files until they are released. Throws <see cref="LimitException"/> if that is too much.</summary>
    /// <param name="free">Free disk space. A subnet may reserve a third of it.</param>
    public void ReserveUpload(ulong subnet, long bytes, long free)
    {
        long coming = _uploading.Add(subnet, bytes);
        if (coming > free / 3)
        {
            disk.WarnFull();
            throw new LimitException(DiskSpace.NoneLeft);
        }

        if (!Ask(QuotaKind.Files, (limiter, _) => limiter.CanConsume(subnet, coming)))
            throw new QuotaExceededException(TooMuch);
    }

    public void ReleaseUpload(ulong subnet, long bytes) => _uploading.Add(subnet, -bytes);

    /// <summary>Gives back an amount that was not needed.</summary>
    public void Refund(QuotaKind kind, long amount = 1)
    {
        if (requests.HttpContext is { } context)
            _quotas[kind].Limiter.Consume(WebLimits.SubnetOf(context), -amount);
    }

    /// <summary>Uses up an amount. Throws <see cref="QuotaExceededException"/> if there is not enough left.</summary>
    public void Consume(QuotaKind kind, long amount = 1)
    {
        if (!TryConsume(kind, amount))
            throw new QuotaExceededException(TooMuch);
    }

    private bool Ask(QuotaKind kind, Func<KeyedRateLimiter<ulong>, ulong, bool> hasLeft)
    {
        Quota quota = _quotas[kind];
        if (requests.HttpContext is not { } context || hasLeft(quota.Limiter, WebLimits.SubnetOf(context)))
            return true;
        if (quota.Setting.Length > 0)
            limits.Warn(WebLimits.SubnetOf(context), quota.Setting);
        return false;
    }

    public override ValueTask<InterceptionResult<int>> SavingChangesAsync(DbContextEventData data, InterceptionResult<int> result, CancellationToken cancellationToken = default)
    {
        if (data.Context is { } db)
        {
            EntityEntry[] rows = [.. db.ChangeTracker.Entries().Where(static row => row.State is EntityState.Added or EntityState.Modified)];
            foreach (IGrouping<QuotaKind?, EntityEntry> counted in rows.GroupBy(KindOf))
            {
                if (counted.Key is { } kind)
                    Consume(kind, counted.Count());
            }

            Consume(QuotaKind.Text, rows.Sum(static row => RowCost + row.Properties.Sum(LengthOf)));
        }

        return ValueTask.FromResult(result);
    }

    private static QuotaKind? KindOf(EntityEntry row) => row.Entity switch
    {
        ForumReaction or DesignVote or PackageReview => QuotaKind.Votes,
        _ when row.State == EntityState.Modified => null,
        SharedDesign or SkinPack or ForumPost or Package => QuotaKind.Entries,
        ForumComment => QuotaKind.Comments,
        BattleRecord => QuotaKind.Battles,
        _ => null
    };

    private static long LengthOf(PropertyEntry property) => property.EntityEntry.State == EntityState.Modified && !property.IsModified ? 0 : property.CurrentValue switch
    {
        string text => text.Length,
        byte[] bytes => bytes.Length,
        IEnumerable<string> texts => texts.Sum(static text => (long)text.Length),
        IReadOnlyDictionary<string, string> texts => texts.Values.Sum(static text => (long)text.Length),
        _ => 0
    };

    /// <param name="setting">The setting to raise; empty if there is none.</param>
    private sealed class Quota(TimeProvider time, string setting, long most, TimeSpan refill)
    {
        public string Setting => setting;
        public KeyedRateLimiter<ulong> Limiter { get; } = new(time, most, refill / Math.Max(1, most));
    }
}

/// <summary>Thrown if a quota is used up. The same request may succeed later.</summary>
public sealed class QuotaExceededException(string message) : LimitException(message);
