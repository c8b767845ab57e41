using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

/// <summary>
/// Where the game sends a browser, with a ticket that works once, on the way to the page that was wanted. The link alone signs nobody in:
/// a stranger's would lead into the stranger's account.
/// </summary>
public sealed class AccessModel(Tickets tickets, ServerDb db, SignInManager<Account> browser, TimeProvider time) : SitePage
{
    public string NickName { get; private set; } = "";

    public async Task<IActionResult> OnGetAsync(string token = "", string redirect = "/")
    {
        if (await FindAsync(tickets.Look(token, TicketUse.Page)) is not { } account || account.Id == Me?.Id)
            return GoOn(redirect);

        NickName = account.NickName;
        return Page();
    }

    public async Task<IActionResult> OnPostAsync(string token = "", string redirect = "/", bool accept = false)
    {
        if (await FindAsync(tickets.Take(token, TicketUse.Page)) is { } account && accept)
            await browser.SignInAsync(account, isPersistent: false);
        return GoOn(redirect);
    }

    private async Task<Account?> FindAsync(string? userId) =>
        userId is not null && await db.Set<Account>().FindAsync(userId) is { } account && account.BannedUntil <= time.GetUtcNow().ToUnixTimeMilliseconds() ? account : null;

    private LocalRedirectResult GoOn(string redirect) => LocalRedirect(Url.IsLocalUrl(redirect) ? redirect : "/");
}
