/*
 * Shows a signed-in player their running package grants, their own packages and their
 * achievements, and lets them sign out or change the password. OnGetAsync goes through ShowAsync,
 * which fills the three lists before the page is rendered. Signing out and changing the password
 * are separate posts that do not touch the lists.
 */
using Microsoft.AspNetCore.Authorization;
using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

/// <summary>
/// The handlers use Me! without a check, which holds only as long as this attribute keeps out
/// visitors who are not signed in.
/// </summary>
[Authorize]
public sealed class AccountModel(ServerDb db, Catalogue catalogue, SignInService signIn, SignInManager<Account> signInManager, TimeProvider time) : SitePage
{
    public List<Grant> Grants { get; private set; } = [];
    public List<(string Guid, string? Name, bool IsBlocked)> Packages { get; private set; } = [];
    public List<Achievement> Achievements { get; private set; } = [];

    public Task<IActionResult> OnGetAsync() => ShowAsync();

    protected override async Task<IActionResult> ShowAsync()
    {
        long now = time.GetUtcNow().ToUnixTimeMilliseconds();
        // An EndsAt of 0 means that the grant never ends, so it has to pass the filter beside
        // those that end in the future.
        List<Grant> grants = await db.Set<Grant>().AsNoTracking()
            .Where(grant => grant.UserId == Me!.Id && (grant.EndsAt == 0 || grant.EndsAt > now)).OrderByDescending(grant => grant.Id).ToListAsync();
        // Keeps one grant for each package, the one that lasts longest: 0 is ranked as
        // long.MaxValue, and DistinctBy keeps the first it meets. Of two grants for one package
        // with EndsAt 0 and a time next week, the one with 0 stays. The last sort puts the newest
        // grants first again.
        Grants = [.. grants.OrderByDescending(static grant => grant.EndsAt == 0 ? long.MaxValue : grant.EndsAt)
            .DistinctBy(static grant => grant.PackageGuid).OrderByDescending(static grant => grant.Id)];
        List<string> mine = await db.Set<Package>().Where(package => package.OwnerId == Me!.Id)
            .OrderByDescending(package => package.UpdatedAt).Select(package => package.Guid).ToListAsync();
        CatalogueList shown = await catalogue.GetAsync();

        // Packages that players cannot get have neither a name in the list nor a page.
        Packages = mine.ConvertAll(guid =>
            (guid, shown.Find(guid) is { } entry ? PackageEndpoints.NameOf(entry.Config.DisplayName, T.Locale) : null, shown.Blocked.Contains(guid)));
        Achievements = await db.Set<Achievement>().AsNoTracking().Where(achievement => achievement.UserId == Me!.Id).OrderBy(achievement => achievement.Time).ToListAsync();
        return Page();
    }

    public async Task<IActionResult> OnPostSignOutAsync()
    {
        await signInManager.SignOutAsync();
        return LocalRedirect("/");
    }

    public async Task<IActionResult> OnPostPasswordAsync(string old = "", string password = "")
    {
        IdentityResult result = await signIn.ChangePasswordAsync(Me!, old, password);
        if (!result.Succeeded)
            return Refuse(TextFor(result));

        // Sign in again: all sessions have ended, including this one.
        await signInManager.SignInAsync(Me!, isPersistent: true);
        return Finish(T["WebPasswordChanged"], "/account");
    }
}
