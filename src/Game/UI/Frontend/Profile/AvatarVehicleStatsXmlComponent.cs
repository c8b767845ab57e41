/*
 * Shows vehicle statistics from the server one page at a time. Activation, a session change, a
 * sort click and a pager click lead to LoadPage, the first two only after a login. LoadPage locks
 * the controls, awaits the server, then hands the rows to RenderPage or falls back to ShowEmpty or
 * a toast. The fields _page, _sort and _pageCount change only when a page with data arrives, so a
 * failed request leaves them matching the table. While _loading is set, sort and pager clicks are
 * ignored.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Statistics by vehicle, sortable. A click loads the vehicle into the garage.</summary>
public sealed class AvatarVehicleStatsXmlComponent : AvatarXmlComponent
{
    private const int PAGE_SIZE = 12;
    private readonly VehicleThumbnailBinder _thumbBinder = new();
    /// <summary>Sort key of the current page.</summary>
    private string _sort = "battles";
    private int _page;
    /// <summary>
    /// Starts at 1 because GoToPage clamps to _pageCount - 1, and Math.Clamp throws if the upper
    /// bound is below the lower one.
    /// </summary>
    private int _pageCount = 1;
    private bool _loading;
    /// <summary>
    /// Decides what LoadPage does on failure: with rows to keep it shows a toast, without them the
    /// empty label.
    /// </summary>
    private bool _hasRows;

    private (Button Button, string Sort)[] Columns =>
    [
        (view.VehicleSortBattlesButton, VehicleStatsSort.Battles), (view.VehicleSortKillsButton, VehicleStatsSort.Kills), (view.VehicleSortAvgKillsButton, VehicleStatsSort.AverageKills),
        (view.VehicleSortDamageButton, VehicleStatsSort.Damage), (view.VehicleSortAvgDamageButton, VehicleStatsSort.AverageDamage), (view.VehicleSortBlockedButton, VehicleStatsSort.Blocked)
    ];

    public override void OnActivate()
    {
        foreach ((Button button, string sort) in Columns)
            button.Click += (_, _) => ApplySort(sort);
        view.VehiclePrevButton.Click += (_, _) => GoToPage(_page - 1);
        view.VehicleNextButton.Click += (_, _) => GoToPage(_page + 1);

        LoadFirst();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(AccountManager.Instance.SessionRevision, (_, _) => LoadFirst());
    }

    public override void OnDeactivate()
    {
        _thumbBinder.DisposeAll();
        base.OnDeactivate();
    }

    private void LoadFirst()
    {
        // Rows of an earlier session must not be kept if the request fails, so this steers
        // LoadPage to ShowEmpty.
        _hasRows = false;
        if (AccountManager.IsHttpLoginSucceed)
            Load(0, _sort);
        else
            ShowEmpty(LKUtil.LogInToUse);
    }

    private void ApplySort(string sort)
    {
        if (!_loading && sort != _sort)
            Load(0, sort);
    }

    private void GoToPage(int page)
    {
        // From page 0, a step back asks for -1, which is clamped to 0, equals _page and loads
        // nothing.
        page = Math.Clamp(page, 0, _pageCount - 1);
        if (!_loading && page != _page)
            Load(page, _sort);
    }

    private void Load(int page, string sort) => LoadPage(page, sort).Forget("The statistics of vehicles");

    private async Task LoadPage(int page, string sort)
    {
        _loading = true;
        SetInteractable(false);
        // Taken before the await, so that it belongs to the screen that asked and not to one
        // opened later.
        CancellationToken life = AliveToken;
        // Pages count from 0 in this class but from 1 in the request, as in the label.
        VehicleStatsPageContent? content = await AccountManager.Instance.GetVehicleStatsPage(page + 1, PAGE_SIZE, sort);
        if (life.IsCancellationRequested)
            return;   // the screen has been closed, perhaps opened anew

        _loading = false;
        if (content is { total: > 0 })
        {
            (_page, _sort) = (page, sort);
            // Rounds up: 25 rows give (25 + 11) / 12 = 3 pages, 24 rows give 35 / 12 = 2.
            _pageCount = (content.total + PAGE_SIZE - 1) / PAGE_SIZE;
            _hasRows = true;
            RenderPage(content.rows);
            return;
        }

        if (content is null)
            GameLog.Error(LogModule.UI, "Failed to fetch vehicle stats page from server.");
        // An answer with a total of 0 empties the view even if rows were showing. A missing answer
        // does so only if there are no rows to keep.
        if (content is not null || !_hasRows)
        {
            ShowEmpty(content is null ? "NetworkError" : "NoVehicleStats");
            return;
        }

        // The old rows still match _page and _sort, so unlocking the controls is enough.
        SetInteractable(true);
        GameDialog.ShowToast(LocalizationManager.Get("NetworkError"));
    }

    private void RenderPage(List<VehicleStatsRow> rows)
    {
        ShowTable(true);
        // The binder is emptied first, as BuildRow loads the new thumbnails into it with indexes
        // that start at 0 again.
        _thumbBinder.DisposeAll();
        view.VehicleContainer.Children.Clear();
        foreach ((int index, VehicleStatsRow row) in rows.Index())
            BuildRow(row, index);
        foreach ((Button button, string sort) in Columns)
            button.Classes.Set("g-selected", sort == _sort);
        view.VehicleScroll.ScrollToHome();
        view.VehiclePageLabel.Text = $"{_page + 1} / {_pageCount}";
        SetInteractable(true);
    }

    private void BuildRow(VehicleStatsRow row, int index)
    {
        var item = (Button)ctrl.GetTemplate("tpl-stats-vehicle-item")!.CloneInto(view.VehicleContainer);
        VehicleInfo? vehicle = VehicleInfoManager.Instance.GetVehicleInfoByGuid(row.vehicleGuid, checkKey: true);
        ApplyVehicleFlag(item.Part<Icon>("vehicle-flag"), vehicle);
        Write("vehicle-rank", vehicle?.GetDisplayRank() ?? "");
        // A vehicle that is not found locally goes by the display name in the row, or by its GUID
        // if that name is empty.
        Write("vehicle-name", vehicle?.GetDisplayName() ?? (row.displayName.Length > 0 ? row.displayName : row.vehicleGuid));
        Write("vehicle-battles", LocalizationManager.Number(row.battles));
        Write("vehicle-kills", LocalizationManager.Number(row.kills));
        Write("vehicle-avg-kills", $"{row.avgKills:F1}");
        Write("vehicle-damage", LocalizationManager.Number(row.damage));
        Write("vehicle-avg-damage", LocalizationManager.Number(row.avgDamage));
        Write("vehicle-blocked", LocalizationManager.Number(row.blockedDamage));

        // A row without a local vehicle can be read but not clicked, and gets no thumbnail.
        item.IsEnabled = vehicle is not null;
        if (vehicle is null)
            return;

        _thumbBinder.Load(UDocUIUtil.FindElement<Icon>(item, "vehicle-thumbnail"), vehicle, index);
        item.Click += (_, _) => Pick(vehicle);

        void Write(string name, string text) => item.Part<TextBlock>(name).Text = text;
    }

    private static void Pick(VehicleInfo vehicle)
    {
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.AVATAR_PANEL);
        VtrEventManager.DispatchEvent(new GarageVehiclePickEvent { VehicleInfo = vehicle });
    }

    /// <summary>
    /// Unlocking respects the ends of the list: with 3 pages, page 0 enables only the next button
    /// and page 2 only the previous one. Call it after _page and _pageCount have been set.
    /// </summary>
    private void SetInteractable(bool on)
    {
        foreach ((Button button, _) in Columns)
            button.IsEnabled = on;
        view.VehiclePrevButton.IsEnabled = on && _page > 0;
        view.VehicleNextButton.IsEnabled = on && _page < _pageCount - 1;
    }

    /// <summary>
    /// Hides the header and pager too, so controls locked by LoadPage can stay locked until
    /// RenderPage unlocks them with the next table.
    /// </summary>
    private void ShowEmpty(string textKey)
    {
        _hasRows = false;
        _thumbBinder.DisposeAll();
        view.VehicleContainer.Children.Clear();
        view.VehicleEmptyLabel.Text = LocalizationManager.Get(textKey);
        ShowTable(false);
    }

    private void ShowTable(bool isThere)
    {
        view.VehicleHead.IsVisible = view.VehicleScroll.IsVisible = view.VehiclePager.IsVisible = isThere;
        view.VehicleEmptyLabel.IsVisible = !isThere;
    }
}
