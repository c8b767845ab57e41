/*
 * Creates an account and signs the new player in at once.
 */
using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

public sealed class RegisterModel(SignInService signIn, SignInManager<Account> signInManager, UserManager<Account> users) : SitePage
{
    public async Task<IActionResult> OnPostAsync(string nickName = "", string email = "", string password = "", bool agreed = false, string returnUrl = "")
    {
        // Checked first, so that no account is created without consent to the terms.
        if (!agreed)
            return Refuse(T["WebMustAgree"]);
        IdentityResult result = await signIn.RegisterAsync(email, nickName, password);
        if (!result.Succeeded)
            return Refuse(TextFor(result));

        // RegisterAsync returns only a result, so the account is looked up by its address, trimmed
        // of spaces around it.
        await signInManager.SignInAsync((await users.FindByEmailAsync(email.Trim()))!, isPersistent: true);
        // A missing or foreign returnUrl leads to the account page instead.
        return Url.IsLocalUrl(returnUrl) ? LocalRedirect(returnUrl) : Finish(T["WebRegistered"], "/account");
    }
}
