/*
 * Uploads the current map, imports one by its share code, and lists shared maps in pages. A typed
 * code and a row of the list both end in ImportShareCode, which hands the received design to the
 * file component for loading. LoadResults fetches the whole list once into _browseAllResults, and
 * the paging methods then work on that list without another request. Imports and listings share
 * _isBusy, so a second request is dropped while one runs. Code that continues after an await
 * checks IsAlive first, because the screen may have closed meanwhile.
 */
using Avalonia.Controls;
using Vantrel.Core.Delegate;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.MapWorkshop;

/// <summary>File menu entries for sharing maps. Entries without a registered handler are hidden.</summary>
public sealed class MapWorkshopShareUIComponent : MapWorkshopUIComponent
{
    private const int BrowsePageSize = 20;
    private const float ToastMs = 2500;

    private List<MapShareBrowseItem> _browseAllResults = [];
    private int _browsePage;
    private bool _isBusy;
    /// <summary>
    /// Created by the first toast and reused by later ones.
    /// </summary>
    private UiTimer? _toastHideSchedule;
    private EditorDialog _importing = null!, _browsing = null!;

    /// <summary>
    /// Rounds up: 41 results give (41 + 19) / 20 = 3 pages. No results still count as one page, so
    /// the label reads 1/1.
    /// </summary>
    private int PageCount => Math.Max(1, (_browseAllResults.Count + BrowsePageSize - 1) / BrowsePageSize);
    private Button[] Entries => [view.FileShareExportButton, view.FileShareImportButton, view.FileShareBrowseButton, view.FileShareBrowseUgcButton];

    public override void OnActivate()
    {
        (_importing, _browsing) = (new EditorDialog(view.ShareImportDialog), new EditorDialog(view.ShareBrowseDialog));
        // The handlers are looked up once, on activation; one that is registered later does not
        // reveal its entry.
        bool hasMaps = AccountManager.Instance.MapShareSource is not null;
        foreach ((Button entry, bool isThere, Action action) in (ReadOnlySpan<(Button, bool, Action)>)
        [
            (view.FileShareExportButton, NetworkDelegateUtil.UploadMapUserDefineDelegate is not null, Publish),
            (view.FileShareImportButton, hasMaps, AskForCode), (view.FileShareBrowseButton, hasMaps, Browse),
            (view.FileShareBrowseUgcButton, NetworkDelegateUtil.OpenUgcDelegate is not null, static () => NetworkDelegateUtil.OpenUgcDelegate?.Invoke(UgcCategory.Map))
        ])
        {
            SetVisible(entry, isThere);
            // The file component must already have been added, or Get finds nothing to attach the
            // entry to.
            Entity.Get<MapWorkshopFileUIComponent>()!.OnEntry(entry, action);
        }

        view.ShareImportConfirmButton.Click += (_, _) => ImportTyped();
        UDocUIUtil.OnEnter(view.ShareImportCodeField, ImportTyped);
        view.ShareImportCancelButton.Click += (_, _) => _importing.Close();
        view.ShareBrowseSearchButton.Click += (_, _) => Search();
        UDocUIUtil.OnEnter(view.ShareBrowseSearchField, Search);
        view.ShareBrowseCloseButton.Click += (_, _) => _browsing.Close();
        view.ShareBrowsePrevButton.Click += (_, _) => ChangePage(-1);
        view.ShareBrowseNextButton.Click += (_, _) => ChangePage(1);
        view.ShareBrowseList.MakeRow = MakeRow;
        view.ShareBrowseList.BindRow = BindRow;
    }

    public override void OnDeactivate()
    {
        _importing.Close();
        _browsing.Close();
        // Stops a pending countdown from touching the toast after the screen has closed.
        _toastHideSchedule?.Pause();
        base.OnDeactivate();
    }

    private void SetBusy(bool isBusy)
    {
        // The finally blocks of the requests call this even after the screen has closed, when the
        // buttons must no longer be touched.
        if (!IsAlive)
            return;

        _isBusy = isBusy;
        foreach (Button entry in Entries)
            entry.IsEnabled = !isBusy;
    }

    private void ShowToast(string message)
    {
        if (!IsAlive)
            return;

        // A new message replaces a visible one and gets the full 2500 ms, because the shared timer
        // is restarted.
        view.ToastText.Text = message;
        SetVisible(view.Toast, true);
        (_toastHideSchedule ??= view.Toast.After(ToastMs, () => SetVisible(view.Toast, false))).Restart(ToastMs);
    }

    /// <summary>
    /// The map is serialized inside the callback, and not at all if no upload handler is registered
    /// then.
    /// </summary>
    private void Publish() => MapDIYGameMode.IfComplete(() => NetworkDelegateUtil.UploadMapUserDefineDelegate?.Invoke(gameMode.SerializeMap()));

    private void AskForCode()
    {
        view.ShareImportCodeField.Value = "";
        _importing.Open(view.ShareImportCodeField);
    }

    private void ImportTyped()
    {
        string code = view.ShareImportCodeField.Value.Trim();
        // A code of blanks alone counts as empty after trimming. The dialog stays open so that the
        // player can correct it.
        if (code.Length == 0)
        {
            ShowToast(LocalizationManager.Get("InputShareCode"));
            return;
        }

        _importing.Close();
        ImportShareCode(code).Forget("Importing a shared map");
    }

    private async Task ImportShareCode(string code)
    {
        if (_isBusy)
            return;

        SetBusy(true);
        try
        {
            ImportMapUserDefineCallback answer = await AccountManager.Instance.ImportMapShareCode(code, isCheckItems: false);
            if (!IsAlive)
                return;

            // A received design wins over missing contents, and those win over an error text. An
            // answer with none of these shows the general network message.
            if (answer.MapUserDefined is { } design)
            {
                // Must precede ReplaceBy, which is given the name that results. The loading is not
                // awaited here, so the entries are enabled again without waiting for it.
                UserDIYMapDataManager.Instance.AssignFreeName(design);
                MapWorkshopFileUIComponent.ReplaceBy(design.definedName, () => OpenImported(design).Forget("Opening a shared map"));
            }
            else if (answer.MismatchContents is { Count: > 0 } missing)
            {
                AccountManager.OfferMissingPackages(missing);
            }
            else
            {
                ShowToast(string.IsNullOrEmpty(answer.ErrorReason) ? LocalizationManager.Get("NetworkException") : answer.ErrorReason);
            }
        }
        finally
        {
            SetBusy(false);
        }
    }

    private async Task OpenImported(DIYMapUserDefined design)
    {
        // The success message depends on the result of the load, not on the download alone.
        if (await Entity.Get<MapWorkshopFileUIComponent>()!.DoLoadMapAsync(design))
            ShowToast(LocalizationManager.Get("ImportShareCodeSucceed"));
    }

    private void Browse()
    {
        _browsing.Open();
        view.ShareBrowseSearchField.Value = "";
        Search();
    }

    private void Search()
    {
        string name = view.ShareBrowseSearchField.Value.Trim();
        // A blank search field lists the newest maps instead of searching for an empty name.
        LoadResults(name.Length == 0 ? AccountManager.Instance.GetNewestMapDefines : () => AccountManager.Instance.SearchMapDefinesByName(name)).Forget("Listing shared maps");
    }

    private async Task LoadResults(Func<Task<List<MapShareBrowseItem>?>> ask)
    {
        if (_isBusy)
            return;

        SetBusy(true);
        SetVisible(view.ShareBrowseLoading, true);
        SetVisible(view.ShareBrowseEmptyLabel, false);
        try
        {
            List<MapShareBrowseItem>? results = await ask();
            if (!IsAlive)
                return;

            // Null means that the request failed: a toast appears, the empty label stays hidden,
            // and the old results are replaced by an empty list.
            if (results is null)
                ShowToast(LocalizationManager.Get("NetworkException"));
            SetVisible(view.ShareBrowseEmptyLabel, results is { Count: 0 });
            (_browseAllResults, _browsePage) = (results ?? [], 0);
            ShowPage();
        }
        finally
        {
            if (IsAlive)
                SetVisible(view.ShareBrowseLoading, false);
            SetBusy(false);
        }
    }

    private void ChangePage(int pages)
    {
        // Steps outside 0 to PageCount - 1 are ignored, so _browsePage stays a valid page.
        if (_browsePage + pages < 0 || _browsePage + pages >= PageCount)
            return;

        _browsePage += pages;
        ShowPage();
    }

    private void ShowPage()
    {
        view.ShareBrowsePageLabel.Text = $"{_browsePage + 1}/{PageCount}";
        // The last page may be shorter: with 45 results, page index 2 shows min(45 - 40, 20) = 5
        // rows.
        view.ShareBrowseList.ShowRows(Math.Min(_browseAllResults.Count - _browsePage * BrowsePageSize, BrowsePageSize), fromTop: true);
    }

    private Control MakeRow()
    {
        Control row = ctrl.GetTemplate("tpl-share-browse-item")!.Clone();
        // The handler is attached once per row and reads Tag at the click, so it imports the item
        // that BindRow assigned last, even if the row has been bound again.
        row.Part<Button>("import-btn").Click += (_, _) => Import((MapShareBrowseItem)row.Tag!);
        return row;
    }

    private void BindRow(Control row, int index)
    {
        // The index counts within the page: row 3 of page index 2 is item 2 * 20 + 3 = 43.
        MapShareBrowseItem item = _browseAllResults[_browsePage * BrowsePageSize + index];
        row.Tag = item;
        row.Part<TextBlock>("map-name").Text = item.DefineName ?? LocalizationManager.Get("Undefined");
        // The element named author displays the download count.
        row.Part<TextBlock>("author").Text = LocalizationManager.Label(LocalizationManager.Get("Download"), $"{item.DownloadCount}");
        row.Part<TextBlock>("share-code").Text = item.ShareCode ?? "";
    }

    private void Import(MapShareBrowseItem item)
    {
        // Without a code there is nothing to request, and the browse dialog stays open.
        if (string.IsNullOrEmpty(item.ShareCode))
            return;

        _browsing.Close();
        ImportShareCode(item.ShareCode).Forget("Importing a shared map");
    }
}
