/*
 * Deletes the signed-in player's account once they have entered the password again, then ends the
 * session in this browser.
 */
using Microsoft.AspNetCore.Authorization;
using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

[Authorize]
public sealed class DeleteModel(SignInService signIn, AccountRemoval removal, SignInManager<Account> signInManager) : SitePage
{
    public async Task<IActionResult> OnPostAsync(string password = "")
    {
        (_, Account? account) = await signIn.CheckAsync(Me!.Email!, DigestPasswordHasher.Digests(password));
        // Nothing has been removed at this point, so a failed check leaves the account as it was.
        if (account is null)
            return Refuse(T["WebWrongPassword"]);

        await removal.RemoveAsync(account.Id);
        await signInManager.SignOutAsync();
        return Finish(T["WebDeleted"], "/");
    }
}
