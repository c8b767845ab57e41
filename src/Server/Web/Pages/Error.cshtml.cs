using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

[IgnoreAntiforgeryToken]
public sealed class ErrorModel : SitePage
{
    public string Key { get; private set; } = "WebFailed";

    public void OnGet(int status = 500) => Key = status switch { 404 => "WebNotFound", 403 => "WebForbidden", 429 => "WebLimit", _ => "WebFailed" };

    public void OnPost(int status = 500) => OnGet(status);
}
