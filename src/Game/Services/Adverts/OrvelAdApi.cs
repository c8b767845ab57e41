namespace Vantrel.Core;

/// <summary>The server's announcements.</summary>
public static class OrvelAdApi
{
    private const string DefaultLocale = "en-US";

    /// <summary>Requests the current announcement. Null if there is none, or if the request fails.</summary>
    public static async Task<PromoInfo?> FetchFeedAsync()
    {
        string? text = await AccountManager.Instance.GetExternalAsync($"{AccountManager.backendUrl}/{WebPaths.PromoFeed}");
        if (string.IsNullOrEmpty(text))
            return null;

        try
        {
            return WebJson.Read<ServerResponse<PromoFeedContent>>(text) is { state: true, content: { } content } ? content.promotion : null;
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.Platform, $"OrvelAd feed parse error: {e.Message}");
            return null;
        }
    }

    /// <summary>The address behind a click. It leads through the server.</summary>
    public static string? BuildGoUrl(string promoId, string locale) => !AccountManager.IsConfigured || promoId.Length == 0
        ? null
        : $"{AccountManager.backendUrl}/{WebPaths.At(WebPaths.PromoClick, promoId)}{(locale.Length > 0 ? $"?lc={Uri.EscapeDataString(locale)}" : "")}";

    public static string? BuildImageUrl(string resourceId) => AccountManager.FileUrl(resourceId);

    /// <summary>The text in this language, else in English, else in any.</summary>
    public static string PickLocale(Dictionary<string, string>? texts, string locale) =>
        texts is null ? "" : texts.GetValueOrDefault(locale) is { Length: > 0 } own ? own
            : texts.GetValueOrDefault(DefaultLocale) is { Length: > 0 } usual ? usual
            : texts.Values.FirstOrDefault(static text => !string.IsNullOrEmpty(text)) ?? "";
}
