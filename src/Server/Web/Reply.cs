using System.Net.Mime;

namespace Vantrel.Server;

/// <summary>
/// The answer to a request from the game. Refusals have status 200 too, since the game reads no other replies; the code in the reply gives the
/// reason.
/// </summary>
public sealed class Reply : IResult
{
    private readonly ServerResponse<object> _response;

    private Reply(ServerResponse<object> response) => _response = response;

    public static Reply Done { get; } = Of(null);

    public static Reply Of(object? content) => new(new ServerResponse<object> { state = true, content = content });

    /// <param name="message">The reason in words.</param>
    public static Reply Refuse(int code, string? message = null) => new(new ServerResponse<object> { code = code, message = message });

    /// <param name="code">A <see cref="WebCode"/>.</param>
    public static Reply For(int code) => code == WebCode.Ok ? Done : Refuse(code);

    public async Task ExecuteAsync(HttpContext context)
    {
        string json = WebJson.Write(_response);
        if (context.Request.Headers.ContainsKey(WebEnvelope.Header))
            json = context.RequestServices.GetRequiredService<WebEnvelope>().WrapJson(json);
        context.Response.ContentType = MediaTypeNames.Application.Json;
        context.Response.Headers.CacheControl = "no-store";
        await context.Response.WriteAsync(json, context.RequestAborted);
    }
}
