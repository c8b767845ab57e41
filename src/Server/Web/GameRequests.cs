/*
 * Runs around each game request and turns known exceptions into refusals. InvokeAsync checks the
 * query and opens the envelope before the next step, because endpoints bind their parameters from
 * the body that OpenEnvelopeAsync puts in place. Razor pages skip all this, and their exceptions
 * pass through.
 */
using System.Text;
using Microsoft.AspNetCore.Mvc.RazorPages;

namespace Vantrel.Server;

/// <summary>What all requests of games have in common: the envelope around them, and an answer even to those that make no sense.</summary>
public sealed class GameRequests(RequestDelegate next, WebEnvelope envelope)
{
    public async Task InvokeAsync(HttpContext request)
    {
        if (request.GetEndpoint()?.Metadata.GetMetadata<PageActionDescriptor>() is not null)
        {
            await next(request);
            return;
        }

        try
        {
            if (!StorableText.Fits(Uri.UnescapeDataString(request.Request.QueryString.Value ?? "")))
                throw new BadHttpRequestException("A text has the letter 0.");
            if (request.Request.Headers.ContainsKey(WebEnvelope.Header) && request.Request.HasJsonContentType())
                await OpenEnvelopeAsync(request);
            await next(request);
        }
        catch (Exception e) when (e is BadHttpRequestException or BadDataException and not TooOftenException && !request.Response.HasStarted)
        {
            // TooOftenException never gets here, as the filter above lets it pass, and so does
            // anything thrown once the response has started. A missing player hides the message of
            // a bad request, but not that of a limit.
            int code = e is LimitException or BadHttpRequestException { StatusCode: StatusCodes.Status413PayloadTooLarge } ? WebCode.LimitReached
                : Player.IsMissing(request) ? WebCode.Unauthorized : WebCode.BadRequest;
            await Reply.Refuse(code, code == WebCode.Unauthorized ? "Sign in first." : e.Message).ExecuteAsync(request);
        }
    }

    private async Task OpenEnvelopeAsync(HttpContext request)
    {
        using var reader = new StreamReader(request.Request.Body, Encoding.UTF8);
        string body = await reader.ReadToEndAsync(request.RequestAborted);
        // The header alone does not prove an envelope: a body without one goes on as it was read.
        if (WebEnvelope.IsEnvelope(body, out string? content))
            body = envelope.DecryptFromBase64(content);

        request.Request.Body = new MemoryStream(Encoding.UTF8.GetBytes(body));
        request.Request.ContentLength = request.Request.Body.Length;
    }
}
