namespace Vantrel.Core;

/// <summary>Envelope around requests and replies, with the keys of the current server.</summary>
public static class WebCrypto
{
    public const string Header = WebEnvelope.Header, HeaderValue = WebEnvelope.HeaderValue;

    private static WebEnvelope Envelope => Servers.Current is { } server
        ? new WebEnvelope(Or(server.envelopeKey, WebEnvelope.DefaultKey), Or(server.envelopeIv, WebEnvelope.DefaultIv))
        : new WebEnvelope(WebEnvelope.DefaultKey, WebEnvelope.DefaultIv);

    public static void ApplyToRequest(HttpRequestMessage request) => request.Headers.Add(Header, HeaderValue);

    public static string WrapJson(string? json) => Envelope.WrapJson(json);

    /// <summary>The content of the envelope. Returns the text unchanged if it is no envelope, or cannot be opened.</summary>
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
