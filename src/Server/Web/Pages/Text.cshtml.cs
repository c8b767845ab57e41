namespace Vantrel.Server.Pages;

/// <summary>Terms and privacy notice: the operator's texts, or the default ones.</summary>
public sealed class TextModel(SiteContent site) : SitePage
{
    private bool IsPrivacy => Request.Path.Value!.EndsWith(WebPaths.PrivacyPage, StringComparison.OrdinalIgnoreCase);

    public string Heading => T[IsPrivacy ? "WebPrivacy" : "WebAgreement"];

    public string Text => SiteContent.Pick(IsPrivacy ? site.Current.privacy : site.Current.agreement, T.Locale) is { Length: > 0 } own
        ? own
        : T[IsPrivacy ? "WebPrivacyText" : "WebAgreementText"];
}
