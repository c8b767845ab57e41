namespace Vantrel.Server.Pages;

/// <summary>The agreement and the notice about personal data: the operator's texts, or ours.</summary>
public sealed class TextModel(SiteContent site) : SitePage
{
    private bool IsPrivacy => Request.Path.Value!.EndsWith(WebPaths.PrivacyPage, StringComparison.OrdinalIgnoreCase);

    public string Heading => T[IsPrivacy ? "WebPrivacy" : "WebAgreement"];

    public string Text => SiteContent.Pick(IsPrivacy ? site.Current.privacy : site.Current.agreement, T.Locale) is { Length: > 0 } own ? own : T[IsPrivacy ? "WebPrivacyText" : "WebAgreementText"];
}
