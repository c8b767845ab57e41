using System.Globalization;
using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc;
using Microsoft.AspNetCore.Mvc.Filters;
using Microsoft.AspNetCore.Mvc.RazorPages;

namespace Vantrel.Server;

/// <summary>Base of all pages: has the visitor's account and language, and shows problems.</summary>
public abstract class SitePage : PageModel
{
    /// <summary>Null for guests, who cannot open pages with <c>[Authorize]</c>.</summary>
    public Account? Me { get; private set; }

    public PageTexts T { get; private set; } = null!;

    /// <summary>What went wrong. Shown above the page.</summary>
    public string Problem { get; protected set; } = "";

    [TempData]
    public string? Done { get; set; }

    public static string Date(long time) => DateTimeOffset.FromUnixTimeMilliseconds(time).UtcDateTime.ToString("yyyy-MM-dd");

    /// <summary>The time in ISO 8601, for programs.</summary>
    internal static string Timestamp(long time) =>
        DateTimeOffset.FromUnixTimeMilliseconds(time).UtcDateTime.ToString("yyyy-MM-ddTHH:mm:ssZ", CultureInfo.InvariantCulture);

    public override async Task OnPageHandlerExecutionAsync(PageHandlerExecutingContext context, PageHandlerExecutionDelegate next)
    {
        if (!context.HandlerArguments.Values.Concat(RouteData.Values.Values).All(static value => NulRejectingConverter.Fits(value as string)))
        {
            context.Result = BadRequest();
            return;
        }

        // Browsers send two characters for a line break, but count it as one when they limit a field.
        foreach ((string name, object? value) in context.HandlerArguments.ToArray())
        {
            if (value is string text)
                context.HandlerArguments[name] = text.ReplaceLineEndings("\n");
        }

        T = HttpContext.RequestServices.GetRequiredService<PageTexts>();
        Me = await HttpContext.RequestServices.GetRequiredService<UserManager<Account>>().GetUserAsync(User);
        ViewData["Page"] = this;
        PageHandlerExecutedContext done = await next();
        if (done is { Exception: BadDataException refusal, ExceptionHandled: false })
        {
            await HttpContext.RequestServices.GetRequiredService<FileStore>().RollBackAsync();
            done.ExceptionHandled = true;
            done.Result = Refuse(T["WebRefused", refusal.Message]);
            if (refusal is QuotaExceededException)
                Response.StatusCode = StatusCodes.Status429TooManyRequests;
        }

        if (Problem.Length > 0 && done.Result is PageResult)
            done.Result = await ShowAsync();
    }

    /// <summary>Loads the data of the page. Also called before the page shows a problem.</summary>
    protected virtual Task<IActionResult> ShowAsync() => Task.FromResult<IActionResult>(Page());

    /// <summary>A parameter in the page's path.</summary>
    protected string RouteText(string name) => (string)RouteData.Values[name]!;

    /// <summary>Shows the page again with a problem. A <see cref="BadDataException"/> does the same, and removes the files that were stored.</summary>
    protected IActionResult Refuse(string problem)
    {
        Problem = problem;
        return Page();
    }

    /// <summary>Redirects after a post (Post/Redirect/Get), so that going back or reloading does nothing twice.</summary>
    protected IActionResult Finish(string done, string? page = null)
    {
        Done = done;
        return page is null ? Redirect(Request.Path + Request.QueryString) : LocalRedirect(page);
    }

    /// <summary>The text for a <see cref="WebCode"/>.</summary>
    protected string TextFor(int code) => code switch
    {
        WebCode.Exists => T["WebExists"],
        WebCode.LimitReached => T["WebLimit"],
        WebCode.Forbidden => T["WebForbidden"],
        WebCode.NotFound => T["WebNotFound"],
        _ => T["WebBadRequest"]
    };

    protected string TextFor(IdentityResult result) => T[$"Web{result.Errors.First().Code}"];
}
