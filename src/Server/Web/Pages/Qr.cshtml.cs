using Microsoft.AspNetCore.Authorization;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

/// <summary>The page to which the QR code in a game leads. There the player confirms the sign-in.</summary>
[Authorize]
public sealed class QrModel(QrLogins logins) : SitePage
{
    public bool IsOpen { get; private set; }

    public void OnGet(string code = "") => IsOpen = logins.Scan(code, Me!);

    public IActionResult OnPost(string code = "", bool accept = false) =>
        !logins.Confirm(code, Me!, accept) ? Refuse(T["WebQrOver"]) : Finish(T[accept ? "WebQrAccepted" : "WebQrRejected"], "/account");
}
