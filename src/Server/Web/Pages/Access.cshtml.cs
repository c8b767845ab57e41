using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

/// <summary>
/// Signs in a browser that the game has opened with a one-time ticket, and leads on to the requested page. Asks the visitor first: otherwise a
/// stranger's link could sign them in to the stranger's account.
/// </summary>
public sealed class AccessModel(Tickets tickets, ServerDb db, SignInManager<Account> signInManager) : SitePage
{
    public string NickName { get; private set; } = "";

    public async Task<IActionResult> OnGetAsync(string token = "", string redirect = "/")
    {
        Account? account = await tickets.PeekAsync(token, db);
        if (account is null || account.Id == Me?.Id)
            return GoOn(redirect, isOver: account is null && Me is null);

        NickName = account.NickName;
        return Page();
    }

    public async Task<IActionResult> OnPostAsync(string token = "", string redirect = "/", bool accept = false)
    {
        (Account? account, _) = await tickets.RedeemAsync(token, TicketUse.Page, db);
        if (account is not null && accept)
            await signInManager.SignInAsync(account, isPersistent: false);
        return GoOn(redirect, isOver: account is null && accept);
    }

    private LocalRedirectResult GoOn(string redirect, bool isOver)
    {
        if (isOver)
            Done = T["WebInvalidToken"];
        return LocalRedirect(Url.IsLocalUrl(redirect) ? redirect : "/");
    }
}
