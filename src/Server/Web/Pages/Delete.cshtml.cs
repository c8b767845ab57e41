using Microsoft.AspNetCore.Authorization;
using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

[Authorize]
public sealed class DeleteModel(SignIn signIn, AccountRemoval removal, SignInManager<Account> browser) : SitePage
{
    public async Task<IActionResult> OnPostAsync(string password = "")
    {
        (_, Account? account) = await signIn.CheckAsync(Me!.Email!, DigestedPasswords.Digests(password));
        if (account is null)
            return Refuse(T["WebWrongPassword"]);

        await removal.RemoveAsync(account.Id);
        await browser.SignOutAsync();
        return Finish(T["WebDeleted"], "/");
    }
}
