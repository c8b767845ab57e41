using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

/// <summary>Sends a link by mail, if there is one who sends, and is the page that the link leads to.</summary>
public sealed class ForgetPassModel(UserManager<Account> users, SignInService signIn, Mailer mail, ServerAddress address) : SitePage
{
    public string Email { get; private set; } = "";
    public string Code { get; private set; } = "";
    public bool HasMail => mail.IsConfigured;

    public static async Task<string> LinkForAsync(Account account, UserManager<Account> users, string server) =>
        $"{server}/{WebPaths.ForgotPasswordPage}?email={Uri.EscapeDataString(account.Email!)}&code={Uri.EscapeDataString(await users.GeneratePasswordResetTokenAsync(account))}";

    public void OnGet(string email = "", string code = "")
    {
        // The link stands in the address: no other site is told where the visitor came from.
        Response.Headers["Referrer-Policy"] = "no-referrer";
        (Email, Code) = (email, code);
    }

    public async Task<IActionResult> OnPostAsync(string email = "", string code = "", string password = "")
    {
        (Email, Code) = (email, code);
        Account? account = await users.FindByEmailAsync(email.Trim());
        if (code.Length == 0)
        {
            // The answer is the same for addresses that nobody has, and does not wait for the letter. Where the link leads must not depend on
            // the request: whoever sent it could name a host of their own and collect the code there.
            if (HasMail && account is not null)
                _ = mail.SendAsync(account.Email!, T["WebResetSubject"], T["WebResetLetter", account.NickName, await LinkForAsync(account, users, address.ForFriends.Split('#')[0])]);
            return Finish(T["WebLinkSent"], "/login");
        }

        if (account is null)
            return Refuse(T["WebInvalidToken"]);
        IdentityResult result = await signIn.ResetPasswordAsync(account, code, password);
        return result.Succeeded ? Finish(T["WebPasswordChanged"], "/login") : Refuse(TextFor(result));
    }
}
