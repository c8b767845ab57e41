/*
 * Shows one page of workshop packages as cards, with search, paging and subscribing. GoTo sends a
 * query; the answer arrives as RefreshWorkshopMainListEvent, and ReloadData fills the cards from
 * Service.ModPackageList. A second request then fetches covers and ratings into
 * Service.ShowcaseOverlay, after which RebindCards fills the same cards again. _loadingTimeout
 * ends the wait for an answer and also identifies the newest query.
 */
using Avalonia.Controls;
using Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>The list of packages, in pages.</summary>
public sealed class NetWorkshopBrowseXmlComponent : NetWorkshopXmlComponent
{
    private const int MAX_TAG_CHIPS = 3;

    /// <summary>Long enough for an HTTP request to time out, and for the fallback to answer.</summary>
    private const float LoadingTimeoutMs = 30000;

    /// <summary>
    /// Counted from 0; the label shows it plus 1.
    /// </summary>
    private int _page;

    /// <summary>Generation counter of the requests for covers and ratings: only the newest answer updates the cards.</summary>
    private int _overlayGen;
    private UiTimer? _loadingTimeout;

    public override void OnActivate()
    {
        _page = 0;
        ClampPage();
        WorkshopCardBindings.Spin(view.LoadingSpinner);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.SearchButton.Click += (_, _) => GoTo(0);
        UDocUIUtil.OnEnter(view.SearchField, () => GoTo(0));
        view.AllListButton.Click += (_, _) =>
        {
            view.SearchField.Text = "";
            GoTo(0);
        };
        view.ListRetryButton.Click += (_, _) => GoTo(_page);
        view.PrevPageButton.Click += (_, _) => GoTo(_page - 1);
        view.NextPageButton.Click += (_, _) => GoTo(_page + 1);
        view.DownloadAllButton.Click += (_, _) => GameDialog.Ask(Text("DownloadAllPageConfirm"), () => SubscribeAllAsync().Forget("Subscribing to a page"), AliveToken);
        Listen<RefreshWorkshopMainListEvent>(OnListChanged);
        Listen<RefreshWorkshopSubscriptionEvent>(_ => RebindCards());
    }

    /// <summary>
    /// With the flag set, shows the packages that the service already holds instead of sending a
    /// query, which could replace them. The flag is cleared so that this happens once; the next
    /// showing queries the current page again.
    /// </summary>
    public override void OnShown()
    {
        if (!ctrl.IsSharedContentQuery)
        {
            GoTo(_page);
            return;
        }

        ctrl.IsSharedContentQuery = false;
        ReloadData();
    }

    private void GoTo(int page)
    {
        _page = page;
        ClampPage();
        ShowLoading(true);
        // ShowLoading has just made a new timer, so it serves as the identity of this query. After
        // an answer or a timeout the field is null, and a late failure is ignored too.
        UiTimer? asked = _loadingTimeout;
        SendWorkshopMessageHelper.CmdQueryModPackage(_page, view.SearchField.Text?.Trim() ?? "", onFailed: () =>
        {
            if (asked == _loadingTimeout)   // false if the player has sent another query meanwhile
                GiveUp();
        });
    }

    /// <summary>
    /// MaxPage is the index of the last page: with MaxPage 4, page 7 becomes 4 and the label reads
    /// "5/5". While Registered is null, only page 0 exists, shown as "1/1".
    /// </summary>
    private void ClampPage()
    {
        int last = WorkshopService.Registered?.MaxPage ?? 0;
        _page = Math.Clamp(_page, 0, last);
        view.PrevPageButton.IsVisible = _page > 0;
        view.NextPageButton.IsVisible = _page < last;
        view.PageLabel.Text = $"{_page + 1}/{last + 1}";
    }

    private void OnListChanged(RefreshWorkshopMainListEvent change)
    {
        // Clamp again, since MaxPage may have changed with the answer.
        ClampPage();
        ReloadData();
    }

    /// <summary>
    /// Refills existing cards without adding any or resetting the scroll position, unlike
    /// ReloadData.
    /// </summary>
    private void RebindCards() => GridRecycler.RebindVisible(view.ModGrid, Service.ModPackageList.Count, (card, i) => BindCard(card, Service.ModPackageList[i]));

    private void ReloadData()
    {
        List<ModPackageQueryInfo> packages = Service.ModPackageList;
        GridRecycler.Populate(view.ModGrid, packages.Count, AddCard, (card, i) => BindCard(card, packages[i]));
        view.ModList.Offset = default;
        view.ListEmpty.IsVisible = packages.Count == 0;
        ShowLoading(false);
        if (packages.Count > 0)
            LoadShowcasesAsync([.. packages.Select(static info => info.FileMeta!.Guid)]).Forget("Covers and ratings");
    }

    private async Task LoadShowcasesAsync(List<string> guids)
    {
        int generation = ++_overlayGen;
        ShowcaseBatchResponse? response = await WorkshopPackDetailApi.ShowcasesBatchAsync(guids, LocalizationManager.GetBcp47());
        if (response is null || !IsAlive)
            return;

        // An outdated answer is stored too, since entries are kept by GUID and stay usable for
        // later cards; only the refill below is skipped.
        foreach (ShowcaseBatchItem item in response.items.Where(static item => item is { guid.Length: > 0 }))
            Service.ShowcaseOverlay[item.guid] = item;
        if (generation == _overlayGen)
            RebindCards();
    }

    private async Task SubscribeAllAsync()
    {
        CancellationToken alive = AliveToken;
        // Loops over a copy, because the list may change during an await, which would break the
        // enumeration. Packages are subscribed one after another, so a cancellation takes effect
        // before the next one.
        foreach (ModPackageQueryInfo info in Service.ModPackageList.ToArray())
        {
            if (alive.IsCancellationRequested)
                return;
            await Service.Remote.SubscribeAsync(info);
        }
    }

    /// <summary>
    /// Each call stops the old timer and clears the error, so a new query also removes the message
    /// of a failed one.
    /// </summary>
    private void ShowLoading(bool isShown)
    {
        view.Loading.IsVisible = isShown;
        view.ListError.IsVisible = false;
        if (isShown)
            view.ListEmpty.IsVisible = false;

        // Hide the loading sign after a timeout if the answer never comes.
        _loadingTimeout?.Pause();
        _loadingTimeout = isShown ? view.BrowseView.After(LoadingTimeoutMs, GiveUp) : null;
    }

    /// <summary>Hides the loading sign and shows an error, so that the player can try again. A late answer is still shown.</summary>
    private void GiveUp()
    {
        ShowLoading(false);
        // Must follow ShowLoading, which hides the error.
        view.ListError.IsVisible = true;
    }

    /// <summary>
    /// The handlers take the package from the Tag at the click, since BindCard gives a reused card
    /// a new one. The Tag stays null until GridRecycler.Populate binds the new card.
    /// </summary>
    private void AddCard()
    {
        Control card = ctrl.GetTemplate("tpl-nws-item")!.CloneInto(view.ModGrid);
        WorkshopCardBindings.Spin(card.Part<Ring>("mod-cover-spinner"));

        // The frame around the picture handles the clicks, since an empty picture cannot be hit.
        UDocUIUtil.OnClick((Control)card.Part<Icon>("mod-cover").Parent!, () => VtrEventManager.DispatchEvent(new ShowWorkshopDetailEvent { Info = InfoOf(card) }));
        card.Part<Button>("mod-subscribe-btn").Click += (_, _) => PackageActions.Subscribe(InfoOf(card));
        card.Part<Button>("mod-unsubscribe-btn").Click += (_, _) => PackageActions.AskUnsubscribe(InfoOf(card), AliveToken);
    }

    private static ModPackageQueryInfo InfoOf(Control card) => (ModPackageQueryInfo)card.Tag!;

    private static void BindCard(Control card, ModPackageQueryInfo info)
    {
        // Null if no cover and rating data has arrived for this package; the texts then come from
        // the package itself, and rate and reviews count as 0.
        ShowcaseBatchItem? item = Service.ShowcaseOverlay.GetValueOrDefault(info.FileMeta!.Guid);
        card.Tag = info;
        card.Part<TextBlock>("mod-name").Text = item is { hasShowcase: true, title.Length: > 0 } ? item.title : info.DisplayName;
        card.Part<TextBlock>("mod-desc").Text = item is { hasShowcase: true, description.Length: > 0 } ? item.description : info.Description;
        card.Part<TextBlock>("mod-author").Text = info.Author;
        card.Part<TextBlock>("mod-version").Text = $"v{info.FileMeta.Version}";
        card.Part<TextBlock>("mod-size").Text = SizeOf(info.FileSize);
        WorkshopCardBindings.LoadImage(card.Part<Icon>("mod-cover"), card.Part<Control>("mod-cover-spinner"), AccountManager.FileUrl(item?.coverImageId), RemoteImageCache.SizeCard);
        WorkshopCardBindings.BindRatePill(card.Part<Control>("mod-rate-box"), card.Part<TextBlock>("mod-rate"), item?.recommendationRate ?? 0, item?.totalReviews ?? 0);
        WorkshopCardBindings.BuildTagChips(card.Part<Panel>("mod-tags"), item?.tags, MAX_TAG_CHIPS);
        Button subscribe = card.Part<Button>("mod-subscribe-btn"), unsubscribe = card.Part<Button>("mod-unsubscribe-btn");
        PackageActions.BindButtons(info.FileMeta, subscribe, unsubscribe, card.Part<Control>("mod-downloading"));
        // Must follow BindButtons, whose result it narrows: if both buttons are visible, the
        // subscribe button stays.
        unsubscribe.IsVisible &= !subscribe.IsVisible;   // there is space for only one button; the package's page has both
    }
}
