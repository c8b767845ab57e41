using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

[IgnoreAntiforgeryToken]
public sealed class ErrorModel : SitePage
{
    public string Text => RouteText("status") switch
    {
        // Usually from the check for forged forms: the visitor has signed in or out since the page was opened.
        "400" => T["WebOutdated"],
        "403" => T["WebForbidden"],
        "404" => T["WebNotFound"],
        "413" => T["WebRefused", "the files are too large"],
        "429" => T["WebLimit"],
        "507" => T["WebRefused", DiskSpace.NoneLeft],
        _ => T["WebFailed"]
    };
}
