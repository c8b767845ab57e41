/*
 * Lists the running campaigns and swaps that list for the details of one when its row is clicked.
 * OnShown goes back to the list and requests it, and LoadCampaigns fills _items, from which
 * BindItem draws the rows. OpenDetail first renders what the list item already holds, then
 * LoadDetail adds the player's own state from the server. _openSlug ties the two views together:
 * it decides whether a late detail response is still wanted and what a session change reloads.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Community events of the server, with rewards for posts about the game. Players take part in the browser.</summary>
public sealed class SocialEventsComponent : SocialPanelXmlComponent
{
    private readonly List<SnsCampaignItem> _items = [];
    /// <summary>
    /// True while a list request runs; LoadCampaigns then ignores further calls, so the refresh
    /// button and OnShown cannot start overlapping requests.
    /// </summary>
    private bool _isLoading;

    /// <summary>Slug of the event whose details are open; null while the list is visible.</summary>
    private string? _openSlug;

    public override void OnActivate()
    {
        view.EventsList.MakeRow = MakeItem;
        view.EventsList.BindRow = BindItem;
        view.EventsList.UnbindRow = static row => RemoteImageCache.Default.Clear(CoverOf(row));
        view.EventsRefreshButton.Click += (_, _) => LoadCampaigns().Forget("Loading events");
        view.EventsOpenWebButton.Click += (_, _) => AccountManager.Instance.OpenFrontend(WebPaths.EventsPage);
        view.EventBackButton.Click += (_, _) => ShowList();
        // OpenDetail sets the slug when it shows the details and ShowList clears it, so it is not
        // null while the details are visible.
        view.EventJoinWebButton.Click += (_, _) => AccountManager.Instance.OpenFrontend(WebPaths.At(WebPaths.EventPage, _openSlug!));
    }

    public override void OnShown()
    {
        ShowList();
        LoadCampaigns().Forget("Loading events");
    }

    protected override void OnSessionChanged()
    {
        // Progress and reward state belong to the signed-in player, so open details are requested
        // again. The list holds nothing per player and stays as it is.
        if (_openSlug is { } slug)
            LoadDetail(slug).Forget("Showing an event");
    }

    /// <summary>
    /// Rounds up to whole days: 25 hours left gives 2, one minute left gives 1, and an end equal to
    /// now counts as ended. An unreadable date gives an empty text, which hides the label in a list
    /// row. A date without an offset is read as local time.
    /// </summary>
    internal static string FormatRemaining(string endAt, DateTimeOffset now)
    {
        if (!DateTimeOffset.TryParse(endAt, System.Globalization.CultureInfo.InvariantCulture, System.Globalization.DateTimeStyles.AssumeLocal, out DateTimeOffset end))
            return "";

        return end <= now ? LocalizationManager.Get("EventEnded") : LocalizationManager.Format("EventEndsInFmt", (int)Math.Ceiling((end - now).TotalDays));
    }

    internal static string FormatPlatforms(IEnumerable<SnsCampaignPlatform> platforms) =>
        string.Join('\n', platforms.Select(static channel => $"{channel.platform}   {channel.officialHandle}   {channel.hashtag}"));

    /// <summary>
    /// The order of the cases matters: a granted reward wins over mere participation, and without a
    /// login the state is not looked at. Remaining is negative when more posts were approved than
    /// required, for example 3 - 5 = -2, and is then shown as 0.
    /// </summary>
    internal static string BuildStatusText(SnsMyState? myState, int remaining, bool isSignedIn) =>
        !isSignedIn ? LocalizationManager.Get("EventLoginToTrack")
        : myState is { rewardGranted: true } ? LocalizationManager.Get("EventRewardGranted")
        : myState is { agreed: true } ? LocalizationManager.Format("EventNeedMoreFmt", Math.Max(0, remaining))
        : LocalizationManager.Get("EventNotJoined");

    private static Icon CoverOf(Control row) => row.Part<Icon>("event-item-cover");

    private void ShowList()
    {
        (view.EventsListContent.IsVisible, view.EventDetailContent.IsVisible) = (true, false);
        // Without a slug, LoadDetail drops a response that arrives after the player went back.
        _openSlug = null;
    }

    private async Task LoadCampaigns()
    {
        if (_isLoading)
            return;

        _isLoading = true;
        SocialUIUtil.ShowHint(view.EventsHintLabel, "CommunityFeedLoading");
        SnsActiveContent? content = await AccountManager.Instance.ListActiveCampaigns();
        if (!IsAlive)
            return;

        _isLoading = false;
        // A null answer means the request failed; the rows of the last successful load then stay.
        if (content is not null)
        {
            _items.Clear();
            _items.AddRange(content.items);
            view.EventsList.ShowRows(_items.Count);
        }

        // Existing rows need no hint, even after a failed refresh. With no rows, null content
        // shows the error and an empty answer shows the text for no events.
        SocialUIUtil.ShowHint(view.EventsHintLabel, _items.Count > 0 ? null : content is null ? "CommunityFeedError" : "EventsEmpty");
    }

    private Control MakeItem()
    {
        Control row = ctrl.GetTemplate("tpl-event-item")!.Clone();
        // Reads the campaign from the tag at the time of the click, because BindItem can give the
        // same row another campaign later.
        UDocUIUtil.OnClick(row, () => OpenDetail((SnsCampaignItem)row.Tag!).Forget("Showing an event"));
        return row;
    }

    private void BindItem(Control row, int index)
    {
        SnsCampaignItem campaign = _items[index];
        row.Tag = campaign;
        Set("event-item-title", campaign.title);
        Set("event-item-reward", campaign.rewardPack?.packName ?? "");
        Set("event-item-days", FormatRemaining(campaign.endAt, DateTimeOffset.UtcNow));
        // A limit below 1 gives an empty text, which hides the label. Otherwise the rest is kept
        // at 0 or above: with a limit of 100 and 103 granted, it shows 0 of 100.
        Set("event-item-stock", campaign.maxRewards < 1 ? ""
            : LocalizationManager.Format("EventStockFmt", Math.Max(0, campaign.maxRewards - campaign.rewardsGranted), campaign.maxRewards));
        ShowCover(CoverOf(row), campaign.coverImageId, RemoteImageCache.SizeThumb);

        void Set(string name, string text)
        {
            TextBlock label = row.Part<TextBlock>(name);
            (label.Text, label.IsVisible) = (text, text.Length > 0);
        }
    }

    private static void ShowCover(Icon element, string resourceId, int size) =>
        RemoteImageCache.Default.ShowAsync(element, AccountManager.FileUrl(resourceId), size).Forget("An event's cover");

    private async Task OpenDetail(SnsCampaignItem campaign)
    {
        string slug = campaign.slug;
        if (slug.Length == 0)
            return;

        _openSlug = slug;
        (view.EventsListContent.IsVisible, view.EventDetailContent.IsVisible) = (false, true);
        // Shows the list's data without waiting for the server. Until the details arrive, the
        // player's state is null and progress counts as 0.
        RenderDetail(campaign, campaign.rewardPack, null);
        await LoadDetail(slug);
    }

    private async Task LoadDetail(string slug)
    {
        // A failed request or one without a campaign leaves the current details in place. The slug
        // is compared after the wait, since the player may have opened another event meanwhile.
        if (await AccountManager.Instance.GetCampaignDetail(slug) is { campaign: { } known } detail && IsAlive && _openSlug == slug)
            RenderDetail(known, detail.rewardPack, detail.myState);
    }

    private void RenderDetail(SnsCampaignItem campaign, SnsRewardPack? rewardPack, SnsMyState? myState)
    {
        view.EventDetailTitleLabel.Text = campaign.title;
        view.EventDetailCountdownLabel.Text = FormatRemaining(campaign.endAt, DateTimeOffset.UtcNow);
        ShowCover(view.EventDetailCover, campaign.coverImageId, RemoteImageCache.SizeHero);
        view.EventRewardLabel.Text = rewardPack is { packName.Length: > 0 } ? rewardPack.packName : campaign.title;
        view.EventRewardExpireLabel.Text = campaign.rewardIsExpirable
            ? LocalizationManager.Format("EventRewardExpireFmt", campaign.rewardExpireDurationInHours)
            : LocalizationManager.Get("EventRewardPermanent");
        view.EventPlatformsLabel.Text = FormatPlatforms(campaign.platforms);
        view.EventStepsLabel.Text = LocalizationManager.Format("EventStepsFmt", campaign.requiredCount);

        // At least 1, because it is the divisor of the progress bar: a required count of 0 would
        // otherwise divide by zero. The labels still show the campaign's own count.
        int required = Math.Max(1, campaign.requiredCount), approved = myState?.approvedCount ?? 0;
        view.EventProgressLabel.Text = LocalizationManager.Format("EventProgressFmt", approved, campaign.requiredCount);
        // The cast avoids integer division, which would turn 1 of 3 into 0 instead of 0.33.
        view.EventProgressFill.Value = (double)approved / required;
        view.EventStatusLabel.Classes.Set("sp-event-status-granted", myState is { rewardGranted: true });
        view.EventStatusLabel.Text = BuildStatusText(myState, required - approved, AccountManager.Instance.IsAuthenticated.Get());
    }
}
