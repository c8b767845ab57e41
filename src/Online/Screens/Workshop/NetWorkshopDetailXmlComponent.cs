/*
 * Shows the page of one package over the workshop's list, opened by an event or by the guid that
 * the controller holds when the screen is shown. Open first fills the page with what is already
 * known, then LoadAsync fetches the details and Populate replaces the texts and builds the
 * pictures, vehicles, versions and dependencies. The state is the current package in _info, which
 * is null while no page is open, and a request counter that discards late answers. Joining a room
 * or opening the download list closes the page.
 */
using Avalonia.Controls;
using Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>The page of a package, above the list.</summary>
public sealed class NetWorkshopDetailXmlComponent : NetWorkshopXmlComponent
{
    /// <summary>
    /// Upper limits for what one page builds, so a package with very long lists can't flood the
    /// layout. GUID_TRUNCATE is the number of characters kept of a guid that has no known name.
    /// </summary>
    private const int MAX_TAG_CHIPS = 8, MAX_GALLERY = 20, MAX_VEHICLES = 40, GUID_TRUNCATE = 12;
    /// <summary>
    /// HERO_ASPECT is height divided by width, that is 9/16: a picture 800 wide becomes 450 high.
    /// </summary>
    private const double COMPACT_LAYOUT_WIDTH = 1100, HERO_ASPECT = 0.5625;
    private const string GUID_ELLIPSIS = "…", COMPACT_LAYOUT_CLASS = "nws-detail-panel--compact";

    private ModPackageQueryInfo? _info;

    /// <summary>Generation counter of the requests: only the newest answer fills the page.</summary>
    private int _loadGen;

    /// <summary>
    /// Empty while no package is open, so callers get a string and never null.
    /// </summary>
    private string Guid => _info?.FileMeta?.Guid ?? "";

    public override void OnActivate()
    {
        WorkshopCardBindings.Spin(view.DetailHeroSpinner);
        WorkshopCardBindings.Spin(view.DetailLoadingSpinner);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.DetailCloseButton.Click += (_, _) => Close();
        view.DetailRetryButton.Click += (_, _) => LoadAsync().Forget("Loading a package's page");
        view.DetailBrowserButton.Click += (_, _) => AccountManager.Instance.OpenFrontend(WebPaths.At(WebPaths.PackagePage, Guid));
        // The handlers may use _info without a check because Close hides DetailRoot, and these
        // buttons with it, when it sets _info to null.
        view.DetailSubscribeButton.Click += (_, _) => PackageActions.Subscribe(_info!);
        view.DetailUnsubscribeButton.Click += (_, _) => PackageActions.AskUnsubscribe(_info!, AliveToken);
        view.DetailCopyGuidButton.Click += (_, _) => SceneHost.Current.Service<DisplayService>().Display.Clipboard = Guid;
        // The narrow layout applies below the limit only: a width of 1099 sets the class, 1100
        // removes it.
        view.DetailPanel.SizeChanged += (_, e) => view.DetailPanel.Classes.Set(COMPACT_LAYOUT_CLASS, e.NewSize.Width < COMPACT_LAYOUT_WIDTH);
        view.DetailHero.SizeChanged += (_, e) =>
        {
            // Setting the height raises SizeChanged again. The tolerance of half a unit ends that
            // cycle, since the second call finds the height already matching the width.
            if (Math.Abs(e.NewSize.Height - e.NewSize.Width * HERO_ASPECT) > 0.5)
                view.DetailHero.Height = e.NewSize.Width * HERO_ASPECT;
        };
        Listen<ShowWorkshopDetailEvent>(OnShowDetail);
        // Can arrive while no page is open; BindButtons then does nothing.
        Listen<RefreshWorkshopSubscriptionEvent>(_ => BindButtons());
        Listen<NetworkRoomJoinedEvent>(_ => CloseIfOpen());
        Listen<ShowWorkshopDownloadListEvent>(_ => CloseIfOpen());
    }

    public override void OnShown()
    {
        string guid = ctrl.PendingDetailGuid;
        // Emptied before the lookup, so the request is used once: a later showing of the screen
        // doesn't open the same page again, even if the lookup fails.
        ctrl.PendingDetailGuid = "";
        if (guid.Length == 0)
            return;

        if (Service.ModPackageInfoMap.TryGetValue(guid, out ModPackageQueryInfo? info))
            Open(info);
        else
            GameLog.Error(LogModule.Network, $"[Workshop] pending detail guid not cached: {guid}");
    }

    private void OnShowDetail(ShowWorkshopDetailEvent show)
    {
        // Without FileMeta there is no guid, and both the request and the buttons depend on it, so
        // such an event is ignored.
        if (show.Info?.FileMeta is not null)
            Open(show.Info);
    }

    private void Open(ModPackageQueryInfo info)
    {
        // Must come before the texts are set, because it also empties the guid label and would
        // wipe the new value.
        Clear();
        _info = info;
        view.DetailRoot.IsVisible = true;
        view.DetailScrollView.Offset = default;
        // A non-empty showcase title wins over the package's own name. Populate repeats this
        // choice once the details have arrived.
        view.DetailTitleLabel.Text = Service.ShowcaseOverlay.GetValueOrDefault(Guid) is { title.Length: > 0 } item ? item.title : info.DisplayName;
        view.DetailAuthorLabel.Text = info.Author;
        view.DetailDescLabel.Text = info.Description;
        view.DetailGuidLabel.Text = Guid;
        BindButtons();
        LoadAsync().Forget("Loading a package's page");
    }

    private void CloseIfOpen()
    {
        if (_info is not null)
            Close();
    }

    private void Close()
    {
        // Makes the answer of a running request stale. Without this, Populate would run after
        // closing and read _info, which is null by then.
        _loadGen++;
        _info = null;
        view.DetailRoot.IsVisible = false;
        Clear();
    }

    private void Clear()
    {
        // Brings the page back to a neutral state, so nothing of the previous package stays
        // visible while the next one loads. The title, author and description are not emptied
        // here, since Open overwrites them.
        view.DetailLoading.IsVisible = view.DetailError.IsVisible = view.DetailHeroSpinner.IsVisible = view.DetailRateBox.IsVisible = view.DetailReviewCountLabel.IsVisible = false;
        foreach (Control section in new[] { view.DetailTags, view.DetailGallerySection, view.DetailVehiclesSection, view.DetailVersionsSection, view.DetailDepsSection })
            section.IsVisible = false;
        foreach (Panel list in new[] { view.DetailGallery, view.DetailVehicles, view.DetailVersions, view.DetailDeps, view.DetailTags })
            list.Children.Clear();
        RemoteImageCache.Default.Clear(view.DetailHero);
        view.DetailHeroPlaceholder.IsVisible = true;
        view.DetailGuidLabel.Text = view.DetailUpdatedLabel.Text = view.DetailReviewCountLabel.Text = "";
    }

    private void BindButtons()
    {
        if (_info?.FileMeta is { } meta)
            PackageActions.BindButtons(meta, view.DetailSubscribeButton, view.DetailUnsubscribeButton, view.DetailDownloading);
    }

    /// <summary>
    /// Used for the first load and for the retry button. On failure, the texts that Open has set
    /// stay, and the error with its retry button appears beside them.
    /// </summary>
    private async Task LoadAsync()
    {
        // Each call takes a new number. If a second package is opened while the first loads, the
        // calls hold 1 and 2; the answer to call 1 then finds 2 in _loadGen and is dropped.
        int generation = ++_loadGen;
        view.DetailLoading.IsVisible = true;
        view.DetailError.IsVisible = false;
        WorkshopQueryResult<ModpackDetail> result = await WorkshopPackDetailApi.GetDetailAsync(Guid);
        // Checked before any control is touched: the component may have ended during the wait, and
        // the loading sign may already belong to a newer request.
        if (!IsAlive || generation != _loadGen)
            return;

        view.DetailLoading.IsVisible = false;
        if (result.Ok)
            Populate(result.Value);
        else
            view.DetailError.IsVisible = true;
    }

    /// <summary>
    /// Needs _info to be set. LoadAsync ensures this by checking the generation just before the
    /// call, with no wait in between.
    /// </summary>
    private void Populate(ModpackDetail detail)
    {
        ShowcaseBatchItem? item = Service.ShowcaseOverlay.GetValueOrDefault(Guid);
        // The order of the arguments is the order of preference; blank texts are skipped, so an
        // incomplete answer doesn't erase what is already known.
        view.DetailTitleLabel.Text = FirstText(item?.title, detail.displayName, _info!.DisplayName);
        view.DetailAuthorLabel.Text = FirstText(detail.author, _info.Author);
        view.DetailDescLabel.Text = FirstText(detail.description, item?.description, Text("WorkshopDetail_NoDescription"));
        view.DetailGuidLabel.Text = FirstText(detail.guid, Guid);
        // The time is in milliseconds since 1970 in UTC and is shown as a local date. Zero or less
        // counts as unknown and leaves the label empty.
        view.DetailUpdatedLabel.Text = detail.updatedTime < 1 ? "" : DateTimeOffset.FromUnixTimeMilliseconds(detail.updatedTime).ToLocalTime().ToString("yyyy-MM-dd");
        // A missing summary is passed as 0 reviews. The next line reads the summary without a
        // check, so it relies on BindRatePill returning false in that case.
        if (WorkshopCardBindings.BindRatePill(view.DetailRateBox, view.DetailRateLabel, detail.reviewSummary?.recommendationRate ?? 0, detail.reviewSummary?.totalReviews ?? 0))
            view.DetailReviewCountLabel.Text = $"· {detail.reviewSummary!.totalReviews}";
        view.DetailReviewCountLabel.IsVisible = view.DetailRateBox.IsVisible;

        List<string>? tags = detail.showcase is { tags.Count: > 0 } ? detail.showcase.tags : item?.tags;
        WorkshopCardBindings.BuildTagChips(view.DetailTags, tags, MAX_TAG_CHIPS);
        view.DetailTags.IsVisible = view.DetailTags.Children.Count > 0;
        ShowPictures(detail.showcase);
        ShowVehicles(detail.vehicles);
        List<ModpackDetailVersion> latest = WorkshopPackDetailApi.LatestPerPlatform(detail.versions);
        ShowVersions(latest);
        // Not awaited, so the page is complete except for this section while the names are being
        // fetched.
        ShowDependencies(latest).Forget("Naming what a package needs");
        BindButtons();
    }

    private void ShowPictures(ModpackDetailShowcase? showcase)
    {
        List<string> gallery = showcase?.galleryImageIds ?? [];
        // Without a cover, the first gallery picture takes its place; it still appears in the
        // gallery as well.
        string hero = FirstText(showcase?.coverImageId, gallery.FirstOrDefault());
        view.DetailHeroPlaceholder.IsVisible = hero.Length == 0;
        WorkshopCardBindings.LoadImage(view.DetailHero, view.DetailHeroSpinner, AccountManager.FileUrl(hero), RemoteImageCache.SizeHero);

        view.DetailGallery.Children.Clear();
        foreach (string id in gallery.Take(MAX_GALLERY))
            AddPicture(view.DetailGallery, "nws-detail-gallery-thumb", id);
        view.DetailGallerySection.IsVisible = gallery.Count > 0;
    }

    private void ShowVehicles(List<ModpackDetailVehicle> vehicles)
    {
        view.DetailVehicles.Children.Clear();
        // The limit is applied before empty entries are dropped, so they use up places: 2 nulls
        // among the first 40 give 38 cards.
        foreach (ModpackDetailVehicle vehicle in vehicles.Take(MAX_VEHICLES).Where(static vehicle => vehicle is not null))
        {
            var card = new StackPanel { Classes = { "nws-detail-vehicle" } };
            if (FirstText(vehicle.thumbResourceId, vehicle.posterResourceId) is { Length: > 0 } picture)
                AddPicture(card, "nws-detail-vehicle-thumb", picture);
            card.Children.Add(new TextBlock { Classes = { "nws-detail-vehicle-name" }, Text = vehicle.displayName });
            view.DetailVehicles.Children.Add(card);
        }

        view.DetailVehiclesSection.IsVisible = vehicles.Count > 0;
    }

    private void ShowVersions(List<ModpackDetailVersion> latest)
    {
        view.DetailVersions.Children.Clear();
        foreach (ModpackDetailVersion version in latest)
        {
            Control row = ctrl.GetTemplate("tpl-nws-version")!.CloneInto(view.DetailVersions);
            row.Part<TextBlock>("version-plat").Text = WorkshopPackDetailApi.PlatformDisplayName(version.platform);
            row.Part<TextBlock>("version-meta").Text = $"v{version.version} · {SizeOf(version.size)}";
            TextBlock log = row.Part<TextBlock>("version-log");
            log.Text = version.changelog;
            log.IsVisible = !string.IsNullOrWhiteSpace(version.changelog);
        }

        view.DetailVersionsSection.IsVisible = latest.Count > 0;
    }

    private async Task ShowDependencies(List<ModpackDetailVersion> latest)
    {
        // Reads the counter without raising it, because this work belongs to the load that has
        // just finished. Opening or closing a page meanwhile makes it stale.
        int generation = _loadGen;
        // Collects the dependencies of all the platforms' latest versions. Missing guids and
        // bundles that ship with the game are left out, and one needed on two platforms is listed
        // once.
        List<string> needed = [.. latest.SelectMany(static version => version.dependencies).Select(static needed => needed?.guid ?? "")
            .Where(static guid => guid.Length > 0 && !AssetBundleManager.BuiltInBundles.Contains(guid)).Distinct()];
        await SendWorkshopMessageHelper.FetchNamesAsync(needed);
        if (!IsAlive || generation != _loadGen)
            return;

        view.DetailDeps.Children.Clear();
        foreach (string guid in needed)
            view.DetailDeps.Children.Add(new Border { Classes = { "nws-detail-dep" }, Child = new TextBlock { Text = NameOf(guid) } });
        view.DetailDepsSection.IsVisible = view.DetailDeps.Children.Count > 0;
    }

    private static void AddPicture(Panel list, string className, string imageId)
    {
        var picture = new Icon { Classes = { className }, Cover = true };
        list.Children.Add(picture);
        WorkshopCardBindings.LoadImage(picture, null, AccountManager.FileUrl(imageId), RemoteImageCache.SizeThumb);
    }

    private static string NameOf(string guid)
    {
        // The helper hands back the guid itself when it knows no name, and the comparison below
        // detects that. An unnamed guid of 32 characters is cut to its first 12 plus the ellipsis;
        // one of 12 or fewer stays whole.
        string name = SendWorkshopMessageHelper.NameOf(guid);
        return name != guid || guid.Length <= GUID_TRUNCATE ? name : guid[..GUID_TRUNCATE] + GUID_ELLIPSIS;
    }

    /// <summary>
    /// Returns the first text that isn't null, empty or blank, otherwise an empty string, so the
    /// result can go straight into a label or a length check.
    /// </summary>
    private static string FirstText(params ReadOnlySpan<string?> texts)
    {
        foreach (string? text in texts)
        {
            if (!string.IsNullOrWhiteSpace(text))
                return text;
        }

        return "";
    }
}
