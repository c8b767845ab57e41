using System.IO.Hashing;
using WorkshopNetwork.Common;

namespace Vantrel.Server;

/// <summary>The newest build of a package for one platform, prepared for lists.</summary>
/// <param name="Build">Without the details that only the package's own page shows.</param>
/// <param name="Config">With shortened texts.</param>
public sealed record CatalogueEntry(Package Package, PackageBuild Build, SharedModPackageInfoConfig Config, double Rank)
{
    /// <summary>The package's row in the whole list, for <see cref="PackageListReply"/>.</summary>
    public byte[] Row { get; init; } = [];

    public bool Suits(ClientMeta client) =>
        Build.Platform == client.Platform
        && (Config.ClientVersion == ClientVersion.ClientVersionAll || Config.ClientVersion == client.ClientVersion)
        && (Config.RenderPipline == RenderPipline.RenderPiplineAll || Config.RenderPipline == client.RenderPipline);
}

/// <summary>The list of all packages that games may see, the best first.</summary>
/// <param name="Version">Changes whenever the content of the list does.</param>
public sealed record CatalogueList(long Version, List<CatalogueEntry> Entries, List<string> Blocked)
{
    private readonly Dictionary<(string, Platform), CatalogueEntry> _byPackage = Entries.ToDictionary(static entry => (entry.Package.Guid, entry.Build.Platform));

    /// <summary>Number of bytes that the selected packages take in the list.</summary>
    public long SizeOf(Predicate<Package> which) => Entries.Where(entry => which(entry.Package)).Sum(static entry => (long)entry.Row.Length);

    /// <summary>Finds a package for any platform.</summary>
    public CatalogueEntry? Find(string guid) => Entries.Find(entry => entry.Package.Guid == guid);

    public CatalogueEntry? Find(string guid, Platform platform) => _byPackage.GetValueOrDefault((guid, platform));
}

/// <summary>Caches the list of packages: games ask for it far more often than it changes.</summary>
public sealed class Catalogue(IServiceScopeFactory scopes, TimeProvider time)
{
    // Lifetime of the cached list. Reviews move packages up and down, but nobody needs to see that at once.
    private static readonly TimeSpan Lifetime = TimeSpan.FromMinutes(10);

    /// <summary>Limit of the list. Games load no more than 64 MB.</summary>
    public const long MaxBytes = 48 << 20;

    private const int MaxTextLength = 1000, MaxDependencies = 200;

    private readonly SemaphoreSlim _building = new(1);
    private CatalogueList? _list;
    private TimeSpan _builtAt;
    private int _changes;

    /// <summary>Drops the cached list, after a change that must show at once.</summary>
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

            // Changes during the build may be missing in this list. Then it is not cached, and the next caller gets a newer one.
            int before = Volatile.Read(ref _changes);
            // Do not build the list on the caller's thread, which may be a link's.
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
            .Select(static build => new PackageBuild
            {
                Guid = build.Guid,
                Version = build.Version,
                Platform = build.Platform,
                FileId = build.FileId,
                Size = build.Size,
                XxHash32 = build.XxHash32,
                Config = build.Config,
                CreatedAt = build.CreatedAt
            })
            .ToListAsync();
        Dictionary<string, int> votes = await db.Set<PackageReview>().GroupBy(review => review.Guid)
            .ToDictionaryAsync(static group => group.Key, static group => group.Sum(review => review.IsYes ? 1 : -1));

        List<CatalogueEntry> entries = [.. builds.Where(build => packages.TryGetValue(build.Guid, out Package? package) && !package.IsBlocked)
            .Select(build => new CatalogueEntry(packages[build.Guid], build, ReadShort(build), votes.GetValueOrDefault(build.Guid)))
            .Where(static entry => !entry.Config.IsHidden || entry.Package.IsPreinstalled)
            .OrderByDescending(static entry => entry.Package.IsFeatured).ThenByDescending(static entry => entry.Rank)
            .ThenByDescending(static entry => entry.Package.UpdatedAt).ThenBy(static entry => entry.Package.Guid, StringComparer.Ordinal)];
        CompleteDependencies(entries);

        // Games sort by this rank. It keeps the order, also among equal votes.
        for (int i = 0; i < entries.Count; i++)
        {
            CatalogueEntry entry = entries[i] with { Rank = entries.Count - i };
            entries[i] = entry with { Row = PackageListReply.Write(here => PackageEndpoints.RowOf(entry, here)) };
        }

        // Completed dependencies may let the list outgrow its limit. Then the newest packages are left out, not those that players know.
        long left = MaxBytes;
        HashSet<CatalogueEntry> fitting = [.. entries.OrderBy(static entry => entry.Package.CreatedAt).TakeWhile(entry => (left -= entry.Row.Length) >= 0)];
        entries.RemoveAll(entry => !fitting.Contains(entry));
        List<string> blocked = [.. packages.Values.Where(static package => package.IsBlocked).Select(static package => package.Guid).Order(StringComparer.Ordinal)];
        return new CatalogueList(VersionOf(entries), entries, blocked);
    }

    /// <summary>Bytes that a package would take in the list. Some texts take six times their length there.</summary>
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

    /// <summary>Adds indirect dependencies, as games fetch only what a package lists itself.</summary>
    private static void CompleteDependencies(List<CatalogueEntry> entries)
    {
        Dictionary<(string, Platform), SharedContent[]> direct = entries.ToDictionary(
            static entry => (entry.Package.Guid, entry.Build.Platform), static entry => entry.Config.Dependencies.ToArray());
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

            // Several packages may need the same one: the newest version that any of them asks for suits all.
            entry.Config.Dependencies.Clear();
            entry.Config.Dependencies.AddRange(all.Where(needed => needed.Guid != entry.Package.Guid)
                .GroupBy(static needed => needed.Guid).Select(static same => same.MaxBy(static needed => needed.Version)!));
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
