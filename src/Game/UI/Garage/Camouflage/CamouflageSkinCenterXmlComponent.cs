/*
 * Runs the skin centre, a window over the camouflage screen with skins from the server or from
 * this computer. Show picks the view: the online one goes through FetchAsync, the local one
 * filters the registered skins, and both turn their results into Entry objects that Render draws
 * as cards. Select fills the detail panel, whose button downloads a skin, applies it or opens its
 * vehicle. _requestRevision makes late list responses harmless, and _isDownloading keeps the
 * window open and blocks a second download.
 */
using Avalonia.Controls;
using Skins = Vantrel.Core.VehicleCustomTextureManager;

namespace Vantrel.Core;

/// <summary>Skin centre: skins shared on the server, and those installed locally.</summary>
public sealed class CamouflageSkinCenterXmlComponent : CamouflageXmlComponent
{
    private const int CardSwatches = 5, DetailSwatches = 4;

    /// <summary>
    /// The cards now on show, from either view. Each search or page replaces the list.
    /// </summary>
    private List<Entry> _entries = [];
    private SkinPackPagination _pagination = new();
    /// <summary>
    /// Compared by Id when a list is rendered, since a new list holds new Entry objects.
    /// </summary>
    private Entry? _selected;
    private SkinCenterView _currentView;

    /// <summary>Request ID: only the response to the newest request counts.</summary>
    private int _requestRevision;
    /// <summary>
    /// While _isDownloading is set, Close does nothing and the detail button is disabled.
    /// </summary>
    private bool _isOpen, _isDownloading;

    private enum SkinCenterView { Online = 0, Local = 1 }

    public override void OnActivate()
    {
        // Without a configured account service the window cannot be opened, as this button is the
        // way in.
        view.SkinCenterButton.IsVisible = AccountManager.IsConfigured;
        view.SkinCenterOverlay.IsVisible = false;
        (_currentView, _isOpen, _isDownloading) = (SkinCenterView.Online, false, false);
        view.SkinCenterButton.Click += (_, _) => Open();
        view.SkinCenterCloseButton.Click += (_, _) => Close();
        view.SkinCenterOnlineButton.Click += (_, _) => Show(SkinCenterView.Online);
        view.SkinCenterLocalButton.Click += (_, _) => Show(SkinCenterView.Local);
        view.SkinCenterWebUploadButton.Click += static (_, _) => AccountManager.Instance.OpenFrontend(WebPaths.NewSkinPage);
        // Showing the current view again is the search: Show and FetchAsync read the search field
        // and the vehicle toggle themselves.
        view.SkinCenterSearchButton.Click += (_, _) => Show(_currentView);
        UDocUIUtil.OnEnter(view.SkinCenterSearchField, () => Show(_currentView));
        view.SkinCenterCurrentVehicleToggle.Changed += _ => Show(_currentView);
        view.SkinCenterPreviousButton.Click += (_, _) => ChangePage(-1);
        view.SkinCenterNextButton.Click += (_, _) => ChangePage(1);
        view.SkinCenterPrimaryButton.Click += (_, _) => RunDetailAction();
    }

    /// <summary>Renders an open window again, since some of its texts come from code.</summary>
    public override void BindL10n()
    {
        // The status is passed through, so that a message such as a network error stays visible.
        if (_isOpen)
            Render(view.SkinCenterStatusLabel.Text ?? "");
    }

    private static Control Picture(Panel list, string className, string? url, string? file)
    {
        var picture = new Icon { Classes = { className }, Cover = true };
        list.Children.Add(picture);
        ShowPicture(picture, url, file, RemoteImageCache.SizeThumb);
        return picture;
    }

    /// <param name="file">Local image, used if none can be loaded from the server.</param>
    private static void ShowPicture(Icon picture, string? url, string? file, int size)
    {
        // The detail pictures are reused for one skin after another. The tag records which file
        // this call wants, so that an older call can notice that it has been overtaken.
        picture.Tag = file;
        ShowAsync().Forget("A picture of a skin");

        async Task ShowAsync()
        {
            // The server's image comes first. The local file is decoded only if the picture is
            // still empty afterwards.
            await RemoteImageCache.Default.ShowAsync(picture, url, size);
            if (!IsWanted() || !File.Exists(file))
                return;

            // Decoding takes time, in which the picture may have been given to another skin, hence
            // the second check before the sprite is set.
            UiSprite? sprite = await Work.Run(() => RemoteImageDecoder.Decode(File.ReadAllBytes(file), file, size));
            if (IsWanted())
                picture.Sprite = sprite;
        }

        // The picture must still be empty and still wait for this same file and URL.
        bool IsWanted() => picture.Sprite is null && picture.Tag as string == file && RemoteImageCache.IsWanted(picture, url);
    }

    /// <summary>Whether this version of the skin is installed, as far as is known. Other versions have cards of their own.</summary>
    private static bool IsInstalled(SkinPackSummary? pack) => pack is { skinGuid.Length: > 0 } && Skins.Instance.GetAllRegisteredSkins()
        .Exists(skin => skin.skinGuid == pack.skinGuid && (skin.CenterMetadata is null || skin.CenterMetadata.packId == pack.id));

    /// <summary>
    /// Prefers the game's own name for the vehicle. The name stored with the skin serves if the
    /// GUID is empty or unknown.
    /// </summary>
    private static string NameOfVehicle(string guid, string name) =>
        guid.Length > 0 && VehicleInfoManager.Instance.GetVehicleInfoByGuid(guid, checkKey: true) is { } info ? info.GetDisplayName() : name;

    private void Open()
    {
        view.SkinCenterOverlay.IsVisible = _isOpen = true;
        view.SkinCenterVehicleLabel.Text = Vehicle.VehicleInfo?.GetDisplayName() ?? "";
        Show(SkinCenterView.Online);
    }

    private void Close()
    {
        // An open window keeps the progress of a download and its result in view.
        if (_isDownloading)
            return;

        // Makes a list request that is still running out of date, so its response is ignored.
        _requestRevision++;
        view.SkinCenterOverlay.IsVisible = _isOpen = false;
    }

    private void ChangePage(int pages)
    {
        // On page 3, a step of -1 needs hasPrev and fetches page 2. Without a neighbour on that
        // side nothing happens.
        if (pages < 0 ? _pagination.hasPrev : _pagination.hasNext)
            FetchAsync(_pagination.page + pages).Forget("Listing skins");
    }

    private void Show(SkinCenterView which)
    {
        // The selection belongs to one view, so a search within the same view keeps it, but a
        // change of view does not.
        if (which != _currentView)
            _selected = null;
        // Set before anything is fetched or drawn, because Render reads it to choose its texts.
        _currentView = which;
        view.SkinCenterOnlineButton.Classes.Set(SelectedClass, which == SkinCenterView.Online);
        view.SkinCenterLocalButton.Classes.Set(SelectedClass, which == SkinCenterView.Local);
        if (which == SkinCenterView.Online)
        {
            FetchAsync(1).Forget("Listing skins");
            return;
        }

        // A server response that is still on its way would otherwise replace the local list.
        _requestRevision++;
        string keyword = view.SkinCenterSearchField.Text?.Trim() ?? "";
        _pagination = new SkinPackPagination();
        _entries =
        [
            .. Skins.Instance.GetAllRegisteredSkins()
                .Where(skin => (!view.SkinCenterCurrentVehicleToggle.Value || IsForCurrent(skin))
                    && TextSearch.Finds(keyword, skin.skinName, skin.vehicleName))
                .OrderBy(static skin => skin.skinName, TextSearch.Order).Select(static skin => new Entry(null, skin))
        ];
        Render("");
    }

    /// <summary>
    /// Compares GUIDs if the skin has one and the vehicle's info is known, otherwise the vehicle
    /// names.
    /// </summary>
    private bool IsForCurrent(RegisteredSkin skin) =>
        skin.vehicleGuid.Length > 0 && Vehicle.VehicleInfo is { } info ? skin.vehicleGuid == info.GetLoadGUID() : skin.vehicleName == Vehicle.VehicleName;

    private async Task FetchAsync(int page)
    {
        // Taken before the request starts. If request 4 is followed by request 5, the response to
        // 4 finds 5 in _requestRevision and is dropped, whichever arrives first.
        int revision = ++_requestRevision;
        // The paging buttons ask this object, so the old page's neighbours must not stay in it
        // while a new page loads.
        _pagination = new SkinPackPagination();
        view.SkinCenterStatusLabel.Text = LocalizationManager.Get("MW_Loading");
        view.SkinCenterGrid.IsEnabled = false;
        // Null asks for the skins of all vehicles.
        string? vehicle = view.SkinCenterCurrentVehicleToggle.Value ? Vehicle.VehicleInfo?.GetLoadGUID() : null;
        SkinPackListResult result = await SkinCenterApi.ListPacksAsync(view.SkinCenterSearchField.Text, vehicle, page);
        // An ignored response leaves the grid disabled here; the newer request or the next Render
        // enables it.
        if (!IsAlive || !_isOpen || revision != _requestRevision)
            return;

        // A response without content gives an empty list, so old cards do not stay beside an error
        // message.
        _entries = result.Content?.packs.ConvertAll(static pack => new Entry(pack, null)) ?? [];
        _pagination = result.Content?.pagination ?? new SkinPackPagination();
        Render(result.IsSuccess ? "" : LocalizationManager.Get("NetworkError"));
        if (!result.IsSuccess)
            GameLog.Error(LogModule.Network, $"Skin center list failed: {result.Error}");
    }

    private void Render(string status)
    {
        bool isOnline = _currentView == SkinCenterView.Online;
        view.SkinCenterStatusLabel.Text = status;
        // FetchAsync disables the grid while loading, and this is where it becomes usable again.
        view.SkinCenterGrid.IsEnabled = true;
        view.SkinCenterGrid.Children.Clear();
        foreach (Entry entry in _entries)
            AddCard(entry);

        // The server's total covers all pages: 20 cards out of 48 skins count as 48. The local
        // view has no total from the server, so its own number of entries counts.
        view.SkinCenterResultCountLabel.Text = _entries.Count > 0 ? LocalizationManager.Format("SkinCenterResultCount", Math.Max(_pagination.total, _entries.Count)) : "";
        // Never below 1/1, even for an empty result.
        view.SkinCenterPageLabel.Text = isOnline ? $"{Math.Max(1, _pagination.page)}/{Math.Max(1, _pagination.pages)}" : "";
        view.SkinCenterPreviousButton.IsVisible = _pagination.hasPrev;
        view.SkinCenterNextButton.IsVisible = _pagination.hasNext;
        // With a status text, the list is empty for another reason, which that text already gives.
        view.SkinCenterEmptyState.IsVisible = _entries.Count == 0 && status.Length == 0;
        view.SkinCenterEmptyState.Text = LocalizationManager.Get(isOnline ? "SkinCenterEmptyOnline" : "SkinCenterEmptyLocal");

        // During a download the panel stays visible, to show why the window does not close.
        view.SkinCenterDetailPanel.IsVisible = _entries.Count > 0 || _isDownloading;
        // Keeps the selected skin if it is in the new list, otherwise takes the first. Select runs
        // even for the same skin, since the new cards need their mark and the detail texts may
        // have changed.
        if (_entries.Count > 0)
            Select(_entries.Find(entry => entry.Id == _selected?.Id) ?? _entries[0]);
        else
            _selected = null;
    }

    private void AddCard(Entry entry)
    {
        Control card = ctrl.GetTemplate("tpl-skin-center-card")!.CloneInto(view.SkinCenterGrid);
        // MarkChosen finds the selected card by this tag, so it has to be the same Id that Select
        // passes.
        card.Tag = entry.Id;
        card.Part<TextBlock>("card-title").Text = entry.Name;
        card.Part<TextBlock>("card-vehicle").Text = NameOfVehicle(entry.VehicleGuid, entry.VehicleName);
        // A skin without a known author shows where it comes from instead.
        card.Part<TextBlock>("card-author").Text = entry.Author.Length > 0 ? LocalizationManager.Format("SkinCenterAuthorFormat", entry.Author) : entry.Source;
        card.Part<Control>("card-installed").IsVisible = IsInstalled(entry.Pack);
        int previews = entry.Pack?.previewImageCount ?? 0;
        card.Part<Control>("card-previews").IsVisible = previews > 0;
        card.Part<TextBlock>("card-preview-count").Text = LocalizationManager.Format("SkinCenterPreviewCount", previews);
        ShowPicture(card.Part<Icon>("card-cover"), entry.CoverUrl, entry.CoverFile, RemoteImageCache.SizeCard);
        AddSwatches(card.Part<Panel>("card-textures"), entry, "sc-card-swatch", CardSwatches);
        UDocUIUtil.OnClick(card, () => Select(entry));
    }

    private static void AddSwatches(Panel list, Entry entry, string className, int max)
    {
        // The strip in the detail panel is filled again for each selection, so the previous skin's
        // pictures go first.
        list.Children.Clear();
        foreach ((string? url, string? file) in entry.Textures.Take(max))
            Picture(list, className, url, file);
    }

    private void Select(Entry entry)
    {
        _selected = entry;
        MarkChosen(view.SkinCenterGrid, entry.Id);
        bool isInstalled = IsInstalled(entry.Pack);
        view.SkinCenterDetailTitleLabel.Text = entry.Name;
        view.SkinCenterDetailAuthorLabel.Text = LocalizationManager.Format("SkinCenterAuthorFormat", entry.Author);
        view.SkinCenterDetailAuthorLabel.IsVisible = entry.Author.Length > 0;
        view.SkinCenterDetailDescriptionLabel.Text = entry.Description.Length > 0 ? entry.Description : LocalizationManager.Get("WorkshopDetail_NoDescription");
        view.SkinCenterVehicleMetaLabel.Text = NameOfVehicle(entry.VehicleGuid, entry.VehicleName);
        // Server skins bring their own count; for installed ones the listed texture names are
        // counted.
        view.SkinCenterTextureMetaLabel.Text = LocalizationManager.Format("SkinCenterTexturesFormat", entry.Pack?.textureCount ?? entry.Skin!.textureNames.Count);
        view.SkinCenterSourceMetaLabel.Text = entry.Source;
        view.SkinCenterSchemaMetaLabel.Text = $"v{Math.Max(1, entry.Skin?.schemaVersion ?? 1)}";
        view.SkinCenterDetailInstalledLabel.IsVisible = isInstalled;
        // Follows the branches of RunDetailAction: a server skin is downloaded, a local one is
        // applied if it is for the current vehicle, and otherwise its vehicle is opened. A change
        // to one needs the same change to the other.
        view.SkinCenterPrimaryButton.Content = LocalizationManager.Get(
            entry.Pack is not null ? isInstalled ? "SkinCenterRedownload" : "SkinCenterDownloadInstall"
            : IsForCurrent(entry.Skin!) ? "SkinCenterApplyCurrent" : "SkinCenterOpenVehicle");
        view.SkinCenterPrimaryButton.IsEnabled = !_isDownloading;
        ShowPicture(view.SkinCenterDetailCover, entry.CoverUrl, entry.CoverFile, RemoteImageCache.SizeHero);
        AddSwatches(view.SkinCenterTextureStrip, entry, "sc-detail-texture", DetailSwatches);
    }

    private void RunDetailAction()
    {
        if (_isDownloading || _selected is not { } entry)
            return;

        if (entry.Pack is { } pack)
        {
            DownloadAsync(pack).Forget("Installing a skin");
        }
        else if (IsForCurrent(entry.Skin!))
        {
            // Goes through the skin list's component, so that the selection and the mark in that
            // list change as well.
            Entity.Get<CamouflageCustomTexXmlComponent>()?.ApplySkin(entry.Skin!.folderPath);
            GameDialog.ShowToast(entry.Name);
        }
        else if (FindVehicle(entry) is { } vehicle)
        {
            // The screen belongs to the present vehicle, so it closes before the garage is told to
            // pick another.
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.CAMOUFLAGE_PANEL);
            VtrEventManager.DispatchEvent(new GarageVehiclePickEvent { VehicleInfo = vehicle });
        }
        else
        {
            GameDialog.ShowToast(LocalizationManager.Get("SkinCenterVehicleUnavailable"));
        }
    }

    /// <summary>
    /// The name is used only for skins without a GUID. An unknown GUID gives null and does not fall
    /// back to the name.
    /// </summary>
    private static VehicleInfo? FindVehicle(Entry entry) => entry.VehicleGuid.Length > 0
        ? VehicleInfoManager.Instance.GetVehicleInfoByGuid(entry.VehicleGuid, checkKey: true)
        : VehicleInfoManager.Instance.GetVehicleInfoByName(entry.VehicleName, checkKey: true);

    private async Task DownloadAsync(SkinPackSummary pack)
    {
        // Checked before the download, so nothing is fetched for a vehicle that the game cannot
        // find.
        if (VehicleInfoManager.Instance.GetVehicleInfoByGuid(pack.vehicleGuid, checkKey: true) is null)
        {
            GameDialog.ShowToast(LocalizationManager.Get("SkinCenterVehicleUnavailable"));
            return;
        }

        // Has to be read before the installation, after which the skin would count as installed in
        // either case. It chooses the text of the toast.
        bool wasInstalled = IsInstalled(pack);
        CancellationToken alive = AliveToken;
        SetDownloading(true);
        SkinPackInstallResult result;
        try
        {
            result = await SkinCenterApi.DownloadAndInstallAsync(pack, fraction =>
            {
                // The fraction is shown in percent: 0.25 becomes 25. Reports may still arrive
                // after the screen has closed, when the view must not be touched.
                if (!alive.IsCancellationRequested)
                    view.SkinCenterDownloadProgress.Value = fraction * 100;
            }, alive);
        }
        finally
        {
            // In a finally block, so that a failed download also frees the button and lets the
            // window close. If the screen is gone, OnActivate resets the flag at the next opening.
            if (!alive.IsCancellationRequested)
                SetDownloading(false);
        }

        if (alive.IsCancellationRequested)
            return;

        // Lets the skin list pick up the new files, and reads the selected skin again in case it
        // was the one replaced.
        if (result.IsSuccess)
            Entity.Get<CamouflageCustomTexXmlComponent>()!.ReloadSkinAsync().Forget("Reading a skin again");
        // The local list is built again, since the skin may be new in it. The online list stays as
        // it is, and drawing it again updates the marks for installed skins.
        if (_currentView == SkinCenterView.Local)
            Show(SkinCenterView.Local);
        else
            Render("");
        GameDialog.ShowToast(LocalizationManager.Format(!result.IsSuccess ? "NewContentFailed" : wasInstalled ? "SkinCenterRedownloadedToast" : "NewContentInstalled", pack.skinName));
    }

    /// <summary>
    /// Used at both ends of a download, so the bar starts from 0 and leaves no old value for the
    /// next one.
    /// </summary>
    private void SetDownloading(bool isDownloading)
    {
        _isDownloading = isDownloading;
        view.SkinCenterPrimaryButton.IsEnabled = !isDownloading;
        view.SkinCenterDownloadProgress.IsVisible = isDownloading;
        view.SkinCenterDownloadProgress.Value = 0;
    }

    /// <summary>A skin on the server, or an installed one.</summary>
    private sealed record Entry(SkinPackSummary? Pack, RegisteredSkin? Skin)
    {
        /// <summary>
        /// An entry is created with either Pack or Skin, the other being null. An entry without a
        /// Pack therefore has a Skin, on which the properties below rely when they use Skin! as
        /// their fallback.
        /// </summary>
        public string Id => Pack?.id ?? Skin!.folderPath;
        public string Name => Pack?.skinName ?? Skin!.skinName;
        public string VehicleGuid => Pack?.vehicleGuid ?? Skin!.vehicleGuid;
        public string VehicleName => Pack?.vehicleName ?? Skin!.vehicleName;
        public string Author => Pack?.authorName ?? Skin!.CenterMetadata?.authorName ?? "";
        public string Source => LocalizationManager.Get(Pack is not null ? "SkinCenterOnline" : Skin!.IsLocalExport ? "SkinCenterLocalExport" : "SkinCenterCommunityDownload");
        public string Description => Pack?.description ?? Skin!.CenterMetadata?.description ?? "";

        /// <summary>For each texture, its thumbnail on the server and its local file, as far as they exist.</summary>
        public IEnumerable<(string? Url, string? File)> Textures
        {
            get
            {
                // Installed skins from the server can have thumbnails there too, listed in their
                // metadata.
                List<string> remote = Pack?.textureThumbnails ?? Skin!.CenterMetadata?.textureThumbnails ?? [];
                // Names that differ only in case count as one texture: "Hull.png" and "hull.png"
                // give one path.
                string[] own = [.. Skin?.textureNames.Distinct(StringComparer.OrdinalIgnoreCase).Select(name => Path.Combine(Skin.folderPath, name)) ?? []];
                // Pairs by position up to the longer list: with 3 thumbnails and 2 files, the
                // third pair has a null file.
                return Enumerable.Range(0, Math.Max(remote.Count, own.Length)).Select(i => (SkinCenterApi.BuildResourceUrl(remote.ElementAtOrDefault(i)), own.ElementAtOrDefault(i)));
            }
        }

        /// <summary>
        /// Without a preview image, the first texture's thumbnail serves as the cover.
        /// </summary>
        public string? CoverUrl => SkinCenterApi.BuildResourceUrl(Pack?.previewThumbnailResourceId ?? Skin!.CenterMetadata?.previewThumbnailResourceId) ?? Textures.FirstOrDefault().Url;
        public string? CoverFile => Textures.FirstOrDefault().File;
    }
}
