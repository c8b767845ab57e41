/*
 * Signs a player in with e-mail and password, then leads to the page they came from.
 */
using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

public sealed class LoginModel(SignInService signIn, SignInManager<Account> signInManager) : SitePage
{
    public async Task<IActionResult> OnPostAsync(string email = "", string password = "", string returnUrl = "/account")
    {
        (int code, Account? account) = await signIn.CheckAsync(email, DigestPasswordHasher.Digests(password));
        // Bans and lockouts have texts of their own; any other failure is reported as a wrong
        // password.
        if (account is null)
            return Refuse(T[code switch { WebCode.AccountBanned => "WebBanned", WebCode.LockedOut => "WebLockedOut", _ => "WebWrongPassword" }]);

        await signInManager.SignInAsync(account, isPersistent: true);
        // Only local addresses are followed, so a link to this page cannot send the player to
        // another site after the sign-in.
        return LocalRedirect(Url.IsLocalUrl(returnUrl) ? returnUrl : "/account");
    }
}
