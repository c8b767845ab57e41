using System.IO.Hashing;
using WorkshopNetwork.Common;

namespace Vantrel.Server;

/// <summary>The newest build of a package for one platform, ready to be told.</summary>
public sealed record CatalogueEntry(Package Package, PackageBuild Build, SharedModPackageInfoConfig Config, double Rank)
{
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

    private Tuple<string, Reply>? _fullReply;

    /// <summary>The whole list as games get it, some MB of it. Kept for the address by which the last one asked: nearly all use the same.</summary>
    public Reply GetFullReply(string here, Func<CatalogueList, Reply> write)
    {
        if (_fullReply is not { } kept || kept.Item1 != here)
            _fullReply = kept = Tuple.Create(here, write(this));
        return kept.Item2;
    }

    public CatalogueEntry? Find(string guid, Platform platform) => _byPackage.GetValueOrDefault((guid, platform));
}

/// <summary>Holds the list in memory: games ask for it far more often than it changes.</summary>
public sealed class Catalogue(IServiceScopeFactory scopes, TimeProvider time)
{
    // Reviews move packages up and down, but nobody needs to see that at once.
    private static readonly TimeSpan Lifetime = TimeSpan.FromMinutes(10);

    private readonly SemaphoreSlim _building = new(1);
    private CatalogueList? _list;
    private DateTimeOffset _builtAt;
    private int _changes;

    /// <summary>After each change that must show at once.</summary>
    public void Forget()
    {
        Interlocked.Increment(ref _changes);
        _list = null;
    }

    public async ValueTask<CatalogueList> GetAsync()
    {
        if (_list is { } list && _builtAt + Lifetime > time.GetUtcNow())
            return list;

        await _building.WaitAsync();
        try
        {
            if (_list is { } built && _builtAt + Lifetime > time.GetUtcNow())
                return built;

            // What changes meanwhile may be missing in it: then the next one who asks gets a newer list.
            int before = Volatile.Read(ref _changes);
            CatalogueList fresh = await BuildAsync();
            _builtAt = time.GetUtcNow();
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
            .Where(build => !db.Set<PackageBuild>().Any(newer => newer.Guid == build.Guid && newer.Platform == build.Platform && newer.Version > build.Version)).ToListAsync();
        Dictionary<string, int> votes = await db.Set<PackageReview>().GroupBy(review => review.Guid)
            .ToDictionaryAsync(static group => group.Key, static group => group.Sum(review => review.IsYes ? 1 : -1));

        List<CatalogueEntry> entries = [.. builds.Where(build => packages.TryGetValue(build.Guid, out Package? package) && !package.IsBlocked)
            .Select(build => new CatalogueEntry(packages[build.Guid], build, Wire.Read<SharedModPackageInfoConfig>(build.Config), votes.GetValueOrDefault(build.Guid)))
            .Where(static entry => !entry.Config.IsHidden || entry.Package.IsPreinstalled)
            .OrderByDescending(static entry => entry.Rank).ThenByDescending(static entry => entry.Package.UpdatedAt).ThenBy(static entry => entry.Package.Guid, StringComparer.Ordinal)];
        CompleteDependencies(entries);

        // The rank that games sort by keeps this order, also among equal votes.
        for (int i = 0; i < entries.Count; i++)
            entries[i] = entries[i] with { Rank = entries.Count - i };
        List<string> blocked = [.. packages.Values.Where(static package => package.IsBlocked).Select(static package => package.Guid).Order(StringComparer.Ordinal)];
        return new CatalogueList(VersionOf(entries), entries, blocked);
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
            while (waiting.TryDequeue(out SharedContent? needed))
            {
                if (!known.Add(needed.Guid))
                    continue;
                all.Add(needed);
                foreach (SharedContent further in direct.GetValueOrDefault((needed.Guid, entry.Build.Platform), []))
                    waiting.Enqueue(further);
            }

            entry.Config.Dependencies.Clear();
            entry.Config.Dependencies.AddRange(all);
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
