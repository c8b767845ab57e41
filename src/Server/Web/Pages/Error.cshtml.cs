using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

[IgnoreAntiforgeryToken]
public sealed class ErrorModel : SitePage
{
    public string Text => RouteText("status") switch
    {
        "403" => T["WebForbidden"],
        "404" => T["WebNotFound"],
        "413" or "429" => T["WebLimit"],
        "507" => T["WebRefused", DiskSpace.NoneLeft],
        _ => T["WebFailed"]
    };
}
