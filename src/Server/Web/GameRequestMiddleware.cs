/*
 * Wraps the handling of game requests, so that endpoints read a plain body and failures become a
 * Reply. InvokeAsync passes Razor pages on untouched; for other requests it settles the JSON
 * content type, checks the query, has OpenEnvelopeAsync replace the body if the envelope header is
 * there, and calls the next step. Routing must have run before, since the endpoint's metadata
 * tells pages apart.
 */
using System.Net.Mime;
using System.Text;
using Microsoft.AspNetCore.Mvc.RazorPages;

namespace Vantrel.Server;

/// <summary>Middleware for the requests of games: opens their envelope, and answers requests that are malformed or refused.</summary>
public sealed class GameRequestMiddleware(RequestDelegate next, WebEnvelope envelope)
{
    public async Task InvokeAsync(HttpContext context)
    {
        if (context.GetEndpoint()?.Metadata.GetMetadata<PageActionDescriptor>() is not null)
        {
            await next(context);
            return;
        }

        // JSON is always UTF-8. For some other encodings that a client may name, ASP.NET has an exception that ends up in the log.
        if (context.Request.HasJsonContentType())
            context.Request.ContentType = MediaTypeNames.Application.Json;
        try
        {
            // Unescaped first, since a NUL comes as %00 in a query. The throw is inside the try,
            // so the catch below answers it.
            if (!NulRejectingConverter.Fits(Uri.UnescapeDataString(context.Request.QueryString.Value ?? "")))
                throw new BadHttpRequestException("A text has the letter 0.");
            if (context.Request.Headers.ContainsKey(WebEnvelope.Header) && context.Request.HasJsonContentType())
                await OpenEnvelopeAsync(context);
            await next(context);
        }
        catch (Exception e) when (e is BadHttpRequestException or BadDataException and not QuotaExceededException && !context.Response.HasStarted)
        {
            // The order matters: a body that is too large gives LimitReached even if the player is
            // missing too.
            int code = e is LimitException or BadHttpRequestException { StatusCode: StatusCodes.Status413PayloadTooLarge } ? WebCode.LimitReached
                : Player.IsMissing(context) ? WebCode.Unauthorized : WebCode.BadRequest;
            await Reply.Refuse(code, code == WebCode.Unauthorized ? "Sign in first." : e.Message).ExecuteAsync(context);
        }
    }

    private async Task OpenEnvelopeAsync(HttpContext context)
    {
        using var reader = new StreamReader(context.Request.Body, Encoding.UTF8);
        string body = await reader.ReadToEndAsync(context.RequestAborted);
        if (WebEnvelope.IsEnvelope(body, out string? content))
            body = envelope.DecryptFromBase64(content);

        // The reader has used up the body, so later steps get a new stream, with the length of the
        // decrypted text.
        context.Request.Body = new MemoryStream(Encoding.UTF8.GetBytes(body));
        context.Request.ContentLength = context.Request.Body.Length;
    }
}
