using Microsoft.EntityFrameworkCore.ChangeTracking;
using Microsoft.EntityFrameworkCore.Diagnostics;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>What a household uses up of the server.</summary>
public enum Share
{
    /// <summary>Tries at passwords, each of which costs the server some work.</summary>
    Logins,
    Accounts,
    Letters,

    /// <summary>Bytes in the database.</summary>
    Text,

    /// <summary>Rows in the lists that all see.</summary>
    Entries,

    /// <summary>Of which a thread shows only so many.</summary>
    Comments,

    /// <summary>Reactions, likes and reviews: they are easily changed back and forth, and each time others wait for the disk.</summary>
    Votes,

    /// <summary>What is asked over a socket that stays open. Requests of the usual kind are counted where they come in.</summary>
    Requests,

    /// <summary>Rows from which all are ranked.</summary>
    Battles,

    /// <summary>Bytes of pictures, packages and designs.</summary>
    Files,

    /// <summary>Bytes in the list of packages, which every game loads.</summary>
    List,

    /// <summary>Bytes to train bots with.</summary>
    Training
}

/// <summary>
/// So much may come from one home, however many accounts it has, and as much again over some time. It is asked where things are kept or
/// tried, so that no page can forget it. What the server does by itself is free.
/// </summary>
public sealed class Household(IHttpContextAccessor requests, IOptions<WebSettings> web, IOptions<FileSettings> files, DiskRoom disk, LimitLog limits, TimeProvider time) : SaveChangesInterceptor
{
    /// <summary>What a row takes beside its texts.</summary>
    private const int RowCost = 100;

    private const string TooMuch = "too much has come from your address: try again later";

    private readonly Dictionary<Share, Purse> _purses = new()
    {
        [Share.Logins] = new Purse(time, "Web:LoginsPerMinute", web.Value.LoginsPerMinute, TimeSpan.FromMinutes(1)),
        [Share.Accounts] = new Purse(time, "Web:AccountsPerDay", web.Value.AccountsPerDay, TimeSpan.FromDays(1)),
        [Share.Letters] = new Purse(time, "Web:LettersPerDay", web.Value.LettersPerDay, TimeSpan.FromDays(1)),
        [Share.Text] = new Purse(time, "Web:TextPerDay", (long)web.Value.TextPerDay << 20, TimeSpan.FromDays(1)),
        [Share.Entries] = new Purse(time, "Web:EntriesPerDay", web.Value.EntriesPerDay, TimeSpan.FromDays(1)),
        [Share.Comments] = new Purse(time, "Web:CommentsPerDay", web.Value.CommentsPerDay, TimeSpan.FromDays(1)),
        [Share.Votes] = new Purse(time, "Web:VotesPerMinute", 5L * web.Value.VotesPerMinute, TimeSpan.FromMinutes(5)),
        [Share.Requests] = new Purse(time, "Web:RequestsPerSecond", 10L * web.Value.RequestsPerSecond, TimeSpan.FromSeconds(10)),
        [Share.Battles] = new Purse(time, "Web:BattlesPerDay", web.Value.BattlesPerDay, TimeSpan.FromDays(1)),
        [Share.Files] = new Purse(time, "Files:MostPerAddress", (long)Math.Max(files.Value.MostPerAddress, files.Value.MostPerPlayer) << 20, TimeSpan.FromDays(30)),
        [Share.List] = new Purse(time, "", Publisher.MostListed, TimeSpan.FromDays(30)),
        [Share.Training] = new Purse(time, "Files:MostTraining", ((long)files.Value.MostTraining << 20) / 4, TimeSpan.FromDays(30))
    };

    /// <summary>Bytes of forms that are still being sent: they lie on the disk for as long as that takes.</summary>
    private readonly Holdings<ulong> _coming = new();

    /// <returns>Whether there was so much left. Then it is used up.</returns>
    public bool TryUse(Share share, long amount = 1) => Ask(share, (pauses, home) => pauses.TryAdd(home, amount));

    /// <summary>A form of that size comes. Until it is forgotten again, it counts with the home's files. Throws <see cref="LimitException"/> if that is too much.</summary>
    /// <param name="free">What the disk has left. One home may have a third of that on its way.</param>
    public void Expect(ulong home, long bytes, long free)
    {
        long coming = _coming.Add(home, bytes);
        if (coming > free / 3)
        {
            disk.Tell();
            throw new LimitException(DiskRoom.NoneLeft);
        }

        if (!Ask(Share.Files, (pauses, _) => pauses.IsOver(home, coming)))
            throw new TooOftenException(TooMuch);
    }

    public void Forget(ulong home, long bytes) => _coming.Add(home, -bytes);

    /// <summary>It was used for nothing.</summary>
    public void GiveBack(Share share, long amount = 1)
    {
        if (requests.HttpContext is { } request)
            _purses[share].Pauses.Add(WebLimits.HomeOf(request), -amount);
    }

    /// <summary>Throws <see cref="TooOftenException"/> if there is not so much left.</summary>
    public void Use(Share share, long amount = 1)
    {
        if (!TryUse(share, amount))
            throw new TooOftenException(TooMuch);
    }

    private bool Ask(Share share, Func<Pauses<ulong>, ulong, bool> hasLeft)
    {
        Purse purse = _purses[share];
        if (requests.HttpContext is not { } request || hasLeft(purse.Pauses, WebLimits.HomeOf(request)))
            return true;
        if (purse.Setting.Length > 0)
            limits.Tell(WebLimits.HomeOf(request), purse.Setting);
        return false;
    }

    public override ValueTask<InterceptionResult<int>> SavingChangesAsync(DbContextEventData data, InterceptionResult<int> result, CancellationToken cancellationToken = default)
    {
        if (data.Context is { } db)
        {
            EntityEntry[] rows = [.. db.ChangeTracker.Entries().Where(static row => row.State is EntityState.Added or EntityState.Modified)];
            foreach (IGrouping<Share?, EntityEntry> counted in rows.GroupBy(ShareOf))
            {
                if (counted.Key is { } share)
                    Use(share, counted.Count());
            }

            Use(Share.Text, rows.Sum(static row => RowCost + row.Properties.Sum(LengthOf)));
        }

        return ValueTask.FromResult(result);
    }

    private static Share? ShareOf(EntityEntry row) => row.Entity switch
    {
        ForumReaction or DesignVote or PackageReview => Share.Votes,
        _ when row.State == EntityState.Modified => null,
        SharedDesign or SkinPack or ForumPost or Package => Share.Entries,
        ForumComment => Share.Comments,
        BattleRecord => Share.Battles,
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

    /// <param name="setting">Empty if there is none.</param>
    private sealed class Purse(TimeProvider time, string setting, long most, TimeSpan refill)
    {
        public string Setting => setting;
        public Pauses<ulong> Pauses { get; } = new(time, most, refill / Math.Max(1, most));
    }
}

/// <summary>It may come later.</summary>
public sealed class TooOftenException(string message) : LimitException(message);
