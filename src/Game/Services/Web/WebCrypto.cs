namespace Vantrel.Core;

/// <summary>The envelope around requests and replies, with the keys of the server in use.</summary>
public static class WebCrypto
{
    public const string Header = WebEnvelope.Header, HeaderValue = WebEnvelope.HeaderValue;

    private static WebEnvelope Envelope => Servers.Current is { } server
        ? new WebEnvelope(Or(server.envelopeKey, WebEnvelope.DefaultKey), Or(server.envelopeIv, WebEnvelope.DefaultIv))
        : new WebEnvelope(WebEnvelope.DefaultKey, WebEnvelope.DefaultIv);

    public static void ApplyToRequest(HttpRequestMessage request) => request.Headers.Add(Header, HeaderValue);

    public static string WrapJson(string? json) => Envelope.WrapJson(json);

    /// <summary>What waits in the envelope. A text that is none, or that cannot be opened, comes back as it is.</summary>
    public static string? UnwrapResponse(string? reply)
    {
        if (!WebEnvelope.IsEnvelope(reply, out string? content))
            return reply;

        try
        {
            return Envelope.DecryptFromBase64(content);
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.System, $"[WebCrypto] decrypt failed: {e.Message}");
            return reply;
        }
    }

    private static string Or(string chosen, string fallback) => chosen.Length > 0 ? chosen : fallback;
}
