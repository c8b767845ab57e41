/*
 * Lists the campaigns that are running when the page is requested.
 */
namespace Vantrel.Server.Pages;

public sealed class EventsModel(Campaigns campaigns) : SitePage
{
    public List<SnsCampaignItem> Items { get; private set; } = [];

    public async Task OnGetAsync() => Items = await campaigns.ActiveAsync();
}
