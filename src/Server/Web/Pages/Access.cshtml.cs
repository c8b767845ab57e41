using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

/// <summary>Where the game sends a browser: it signs the player in by a ticket that works once, and goes on to the page that was wanted.</summary>
public sealed class AccessModel(Tickets tickets, ServerDb db, SignInManager<Account> browser, TimeProvider time) : SitePage
{
    public async Task<IActionResult> OnGetAsync(string token = "", string redirect = "/")
    {
        if (tickets.Take(token, TicketUse.Page) is { } userId && await db.Set<Account>().FindAsync(userId) is { } account && account.BannedUntil <= time.GetUtcNow().ToUnixTimeMilliseconds())
            await browser.SignInAsync(account, isPersistent: false);
        return LocalRedirect(Url.IsLocalUrl(redirect) ? redirect : "/");
    }
}
