/*
 * Shows one campaign, and lets signed-in players join it and hand in links to their posts.
 * ShowAsync reads the slug from the route and loads the details, while both posts go through
 * DoAsync, which checks the sign-in and answers according to the code from Campaigns.
 */
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

public sealed class EventModel(Campaigns campaigns) : SitePage
{
    public SnsCampaignDetail Detail { get; private set; } = new();
    public List<CampaignLink> Links { get; private set; } = [];

    public Task<IActionResult> OnGetAsync() => ShowAsync();

    protected override async Task<IActionResult> ShowAsync()
    {
        string slug = RouteText("slug");
        // The pattern covers an unknown slug, for which DetailAsync returns null, and a detail
        // without a campaign.
        if (await campaigns.DetailAsync(slug, Me?.Id) is not { campaign: not null } detail)
            return NotFound();
        Detail = detail;
        Links = Me is null ? [] : await campaigns.LinksAsync(slug, Me.Id);
        return Page();
    }

    public Task<IActionResult> OnPostJoinAsync(string slug) => DoAsync(slug, T["WebJoined"], userId => campaigns.JoinAsync(slug, userId));

    public Task<IActionResult> OnPostLinkAsync(string slug, string url = "") => DoAsync(slug, T["WebHandedIn"], userId => campaigns.HandInAsync(slug, userId, url));

    /// <summary>
    /// The action gets the user's id only after the check for a sign-in, so it never runs for a
    /// guest.
    /// </summary>
    private async Task<IActionResult> DoAsync(string slug, string done, Func<string, Task<int>> action)
    {
        if (Me is null)
            return Challenge();
        int code = await action(Me.Id);
        return code == WebCode.Ok ? Finish(done, $"/events/{Uri.EscapeDataString(slug)}") : Refuse(TextFor(code));
    }
}
