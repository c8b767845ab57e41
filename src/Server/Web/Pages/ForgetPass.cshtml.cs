using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

/// <summary>Sends the link for a new password by e-mail, if that is configured. The link leads to the same page.</summary>
public sealed class ForgetPassModel(UserManager<Account> users, SignInService signIn, Mailer mail, ServerAddress address) : SitePage
{
    public string Email { get; private set; } = "";
    public string Code { get; private set; } = "";
    public bool HasMail => mail.IsConfigured;

    public static async Task<string> LinkForAsync(Account account, UserManager<Account> users, string server) =>
        $"{server}/{WebPaths.ForgotPasswordPage}?email={Uri.EscapeDataString(account.Email!)}&code={Uri.EscapeDataString(await users.GeneratePasswordResetTokenAsync(account))}";

    public void OnGet(string email = "", string code = "")
    {
        // The address contains the code, so it must not reach other sites as the referrer.
        Response.Headers["Referrer-Policy"] = "no-referrer";
        (Email, Code) = (email, code);
    }

    public async Task<IActionResult> OnPostAsync(string email = "", string code = "", string password = "")
    {
        (Email, Code) = (email, code);
        Account? account = await users.FindByEmailAsync(email.Trim());
        if (code.Length == 0)
        {
            // The answer is the same for addresses without an account, and does not wait for the e-mail. The link must not depend on the
            // request: an attacker could name a host of their own there, and collect the code.
            if (HasMail && account is not null)
                _ = mail.SendAsync(account.Email!, T["WebResetSubject"],
                    T["WebResetLetter", account.NickName, await LinkForAsync(account, users, address.ForFriends.Split('#')[0])]);
            return Finish(T["WebLinkSent"], "/login");
        }

        // A used link never works again, so the page opens without its code. The answer is the same for addresses without an account.
        IdentityResult? result = account is null ? null : await signIn.ResetPasswordAsync(account, code, password);
        if (result is null || result.Errors.Any(static error => error.Code == nameof(IdentityErrorDescriber.InvalidToken)))
            return Finish(T["WebInvalidToken"], "/ForgetPass");
        return result.Succeeded ? Finish(T["WebPasswordChanged"], "/login") : Refuse(TextFor(result));
    }
}
