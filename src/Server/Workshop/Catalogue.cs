using System.IO.Hashing;
using WorkshopNetwork.Common;

namespace Vantrel.Server;

/// <summary>The newest build of a package for one platform, ready to be told.</summary>
/// <param name="Build">Without what only the package's own page tells.</param>
/// <param name="Config">With short texts.</param>
public sealed record CatalogueEntry(Package Package, PackageBuild Build, SharedModPackageInfoConfig Config, double Rank)
{
    /// <summary>See <see cref="PackageListReply"/>.</summary>
    public byte[] Row { get; init; } = [];

    public bool Suits(ClientMeta client) =>
        Build.Platform == client.Platform
        && (Config.ClientVersion == ClientVersion.ClientVersionAll || Config.ClientVersion == client.ClientVersion)
        && (Config.RenderPipline == RenderPipline.RenderPiplineAll || Config.RenderPipline == client.RenderPipline);
}

/// <summary>All packages that games may see, the best first.</summary>
/// <param name="Version">Another one whenever the list says something else.</param>
public sealed record CatalogueList(long Version, List<CatalogueEntry> Entries, List<string> Blocked)
{
    private readonly Dictionary<(string, Platform), CatalogueEntry> _byPackage = Entries.ToDictionary(static entry => (entry.Package.Guid, entry.Build.Platform));

    /// <summary>What some packages take in the list, in bytes.</summary>
    public long SizeOf(Predicate<Package> which) => Entries.Where(entry => which(entry.Package)).Sum(static entry => (long)entry.Row.Length);

    /// <summary>For whichever platform it is.</summary>
    public CatalogueEntry? Find(string guid) => Entries.Find(entry => entry.Package.Guid == guid);

    public CatalogueEntry? Find(string guid, Platform platform) => _byPackage.GetValueOrDefault((guid, platform));
}

/// <summary>Holds the list in memory: games ask for it far more often than it changes.</summary>
public sealed class Catalogue(IServiceScopeFactory scopes, TimeProvider time)
{
    // Reviews move packages up and down, but nobody needs to see that at once.
    private static readonly TimeSpan Lifetime = TimeSpan.FromMinutes(10);

    /// <summary>What the list may have. Games load no more than 64 MB.</summary>
    public const long MaxBytes = 48 << 20;

    private const int MaxTextLength = 1000, MaxDependencies = 200;

    private readonly SemaphoreSlim _building = new(1);
    private CatalogueList? _list;
    private TimeSpan _builtAt;
    private int _changes;

    /// <summary>After each change that must show at once.</summary>
    public void Invalidate()
    {
        Interlocked.Increment(ref _changes);
        _list = null;
    }

    public async ValueTask<CatalogueList> GetAsync()
    {
        if (_list is { } list && _builtAt + Lifetime > time.MonotonicNow())
            return list;

        await _building.WaitAsync();
        try
        {
            if (_list is { } built && _builtAt + Lifetime > time.MonotonicNow())
                return built;

            // What changes meanwhile may be missing in it: then the next one who asks gets a newer list.
            int before = Volatile.Read(ref _changes);
            // Away from whoever asks: that may be the thread of a link.
            CatalogueList fresh = await Task.Run(BuildAsync);
            _builtAt = time.MonotonicNow();
            if (before == Volatile.Read(ref _changes))
                _list = fresh;
            return fresh;
        }
        finally
        {
            _building.Release();
        }
    }

    private async Task<CatalogueList> BuildAsync()
    {
        await using AsyncServiceScope scope = scopes.CreateAsyncScope();
        ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
        Dictionary<string, Package> packages = await db.Set<Package>().AsNoTracking().ToDictionaryAsync(static package => package.Guid);
        List<PackageBuild> builds = await db.Set<PackageBuild>().AsNoTracking()
            .Where(build => !db.Set<PackageBuild>().Any(newer => newer.Guid == build.Guid && newer.Platform == build.Platform && newer.Version > build.Version))
            .Select(static build => new PackageBuild { Guid = build.Guid, Version = build.Version, Platform = build.Platform, FileId = build.FileId, Size = build.Size, XxHash32 = build.XxHash32, Config = build.Config, CreatedAt = build.CreatedAt })
            .ToListAsync();
        Dictionary<string, int> votes = await db.Set<PackageReview>().GroupBy(review => review.Guid)
            .ToDictionaryAsync(static group => group.Key, static group => group.Sum(review => review.IsYes ? 1 : -1));

        List<CatalogueEntry> entries = [.. builds.Where(build => packages.TryGetValue(build.Guid, out Package? package) && !package.IsBlocked)
            .Select(build => new CatalogueEntry(packages[build.Guid], build, ReadShort(build), votes.GetValueOrDefault(build.Guid)))
            .Where(static entry => !entry.Config.IsHidden || entry.Package.IsPreinstalled)
            .OrderByDescending(static entry => entry.Package.IsFeatured).ThenByDescending(static entry => entry.Rank).ThenByDescending(static entry => entry.Package.UpdatedAt).ThenBy(static entry => entry.Package.Guid, StringComparer.Ordinal)];
        CompleteDependencies(entries);

        // The rank that games sort by keeps this order, also among equal votes.
        for (int i = 0; i < entries.Count; i++)
        {
            CatalogueEntry entry = entries[i] with { Rank = entries.Count - i };
            entries[i] = entry with { Row = PackageListReply.Write(here => PackageEndpoints.RowOf(entry, here)) };
        }

        // What others need may let it grow afterwards. Then the newest are missing, not those that players know.
        long left = MaxBytes;
        HashSet<CatalogueEntry> fitting = [.. entries.OrderBy(static entry => entry.Package.CreatedAt).TakeWhile(entry => (left -= entry.Row.Length) >= 0)];
        entries.RemoveAll(entry => !fitting.Contains(entry));
        List<string> blocked = [.. packages.Values.Where(static package => package.IsBlocked).Select(static package => package.Guid).Order(StringComparer.Ordinal)];
        return new CatalogueList(VersionOf(entries), entries, blocked);
    }

    /// <summary>Bytes of the row that a package would have in the list. Some texts take six times the room there.</summary>
    public static int MeasureRow(string guid, SharedModPackageInfoConfig config, int pictures)
    {
        string id = Tickets.NewRandomId();
        var package = new Package { Guid = guid, PictureIds = [.. Enumerable.Repeat(id, pictures)] };
        var build = new PackageBuild { Guid = guid, FileId = id, Config = Wire.Write(config) };
        return PackageListReply.Write(here => PackageEndpoints.RowOf(new CatalogueEntry(package, build, ReadShort(build), Rank: 0), here)).Length;
    }

    private static SharedModPackageInfoConfig ReadShort(PackageBuild build)
    {
        SharedModPackageInfoConfig config = Wire.Read<SharedModPackageInfoConfig>(build.Config);
        build.Config = [];
        foreach (SharedLocalizedName name in new[] { config.DisplayName, config.Description }.OfType<SharedLocalizedName>())
        {
            name.DefaultName = Short(name.DefaultName);
            name.Items.ForEach(static item => item.LocalizedName = Short(item.LocalizedName));
        }

        return config;

        static string Short(string text) => text.Length <= MaxTextLength ? text : text[..MaxTextLength];
    }

    /// <summary>Games fetch what a package lists, and nothing that those need in turn: so it lists them all.</summary>
    private static void CompleteDependencies(List<CatalogueEntry> entries)
    {
        Dictionary<(string, Platform), SharedContent[]> direct = entries.ToDictionary(static entry => (entry.Package.Guid, entry.Build.Platform), static entry => entry.Config.Dependencies.ToArray());
        foreach (CatalogueEntry entry in entries)
        {
            var known = new HashSet<string> { entry.Package.Guid };
            var all = new List<SharedContent>();
            var waiting = new Queue<SharedContent>(entry.Config.Dependencies);
            while (known.Count <= MaxDependencies && waiting.TryDequeue(out SharedContent? needed))
            {
                all.Add(needed);
                if (!known.Add(needed.Guid))
                    continue;
                foreach (SharedContent further in direct.GetValueOrDefault((needed.Guid, entry.Build.Platform), []))
                    waiting.Enqueue(further);
            }

            // Several may need the same one: the newest version that any of them asks for suits all.
            entry.Config.Dependencies.Clear();
            entry.Config.Dependencies.AddRange(all.Where(needed => needed.Guid != entry.Package.Guid).GroupBy(static needed => needed.Guid).Select(static same => same.MaxBy(static needed => needed.Version)!));
        }
    }

    private static long VersionOf(List<CatalogueEntry> entries)
    {
        var hash = new XxHash64();
        foreach (CatalogueEntry entry in entries)
        {
            hash.Append(Wire.Write(entry.Config));
            foreach (string picture in entry.Package.PictureIds)
                hash.Append(System.Text.Encoding.UTF8.GetBytes(picture));
        }

        return (long)(hash.GetCurrentHashAsUInt64() >> 1);
    }
}
