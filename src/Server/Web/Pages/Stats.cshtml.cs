/*
 * Gathers the figures anew for each request: players online from Presence, the rest from the
 * database.
 */
namespace Vantrel.Server.Pages;

/// <summary>Public statistics of the server, without personal data.</summary>
public sealed class StatsModel(ServerDb db, Presence presence, TimeProvider time) : SitePage
{
    public (string Key, int Count)[] Counts { get; private set; } = [];

    public async Task OnGetAsync()
    {
        // The last seven days up to now, not the calendar week, in Unix milliseconds like
        // BattleRecord.Time.
        long weekAgo = time.GetUtcNow().AddDays(-7).ToUnixTimeMilliseconds();
        // Packages count only if they are not blocked and have at least one build.
        Counts =
        [
            ("WebPlayersOnline", presence.Count), ("WebAccounts", await db.Set<Account>().CountAsync()),
            ("WebSortiesThisWeek", await db.Set<BattleRecord>().CountAsync(battle => battle.Time >= weekAgo)),
            ("WebPackages", await db.Set<Package>().CountAsync(package => !package.IsBlocked && db.Set<PackageBuild>().Any(build => build.Guid == package.Guid)))
        ];
    }
}
