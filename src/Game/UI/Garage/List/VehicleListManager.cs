/*
 * Filters and sorts vehicles and shows them in a virtualized list whose rows hold one or two
 * cards. Changes of search text, rank, nation or pins end in ApplyFilter, which refills
 * _filterVehicleInfos; RefreshBrowse then chooses the layout, and BindRow fills rows from that
 * list on demand. Init must run before RefreshVehicleList, because it sets the row callbacks and
 * the provider that the highlight needs.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Layout of a vehicle list: two vehicles in a row without images, or one with its image.</summary>
public enum EVehicleBrowse { Simple = 0, Full = 1 }

/// <summary>Tells a list which of its vehicles to mark.</summary>
public interface ISelectedVehicleProvider
{
    string GetSelectedVehicleGuid();
}

/// <summary>Virtualized vehicle list with search, rank filter and nation filter. A double click pins or unpins a vehicle.</summary>
public sealed class VehicleListManager : Listener, IDisposable
{
    private const int NUMBER_CELL_PER_ROW = 2, AnyRank = int.MinValue;

    /// <summary>In automatic mode, lists with up to this many vehicles show images.</summary>
    private const int MaxWithThumbnails = 50;

    private readonly Control _root;
    private readonly VirtualizedList _scroller;
    private readonly Toggle _enableFullToggle;
    private readonly VehicleFlagFilterListManager _flagFilter;
    private readonly VehicleThumbnailBinder _thumbnails = new();
    /// <summary>
    /// The cards built for each row element. The array's length also tells the layout they were
    /// built for: 1 for full, 2 for simple.
    /// </summary>
    private readonly Dictionary<Control, VehicleCard[]> _rows = [];
    private readonly List<VehicleInfo> _filterVehicleInfos = [];
    private List<VehicleInfo> _vehicleInfos = [];
    /// <summary>
    /// The pinned vehicles as of the last filtering, which OnProfileSaved compares with the current
    /// ones.
    /// </summary>
    private HashSet<VehicleInfo> _pinned = [];
    private ISelectedVehicleProvider? _selectedVehicleProvider;
    /// <summary>
    /// Consecutive ranks offered in the dropdown. Its entry 0 is "AllRanks", so entry i stands for
    /// _ranks[i - 1].
    /// </summary>
    private int[] _ranks = [];
    private int _filterRank = AnyRank;
    private string _filterKeyword = "";

    /// <param name="root">Holds the list, its fields and the templates of its cells.</param>
    public VehicleListManager(Control root)
    {
        _root = root;
        _scroller = _root.Part<VirtualizedList>("vehicle-list");
        _enableFullToggle = _root.Part<Toggle>("full-toggle");
        _flagFilter = new VehicleFlagFilterListManager(_root.Part<Panel>("flag-filter"), _root.Part<TemplateSlot>("tpl-flag-filter"));
    }

    public event Action<VehicleInfo>? OnVehicleClicked;

    public EVehicleBrowse Browse { get; private set; }

    private int CellsPerRow => Browse == EVehicleBrowse.Full ? 1 : NUMBER_CELL_PER_ROW;

    /// <summary>Call this once, before setting the vehicles.</summary>
    public void Init(ISelectedVehicleProvider provider)
    {
        _selectedVehicleProvider = provider;
        _scroller.MakeRow = static () => new StackPanel { Orientation = Avalonia.Layout.Orientation.Horizontal, Spacing = 8 };
        _scroller.BindRow = BindRow;
        _scroller.UnbindRow = _thumbnails.ResetCardsIn;
        _root.Part<Dropdown>("rank-filter").Changed += index =>
        {
            // With ranks 3 to 5, index 2 gives _ranks[1], which is rank 4.
            _filterRank = index <= 0 ? AnyRank : _ranks[index - 1];
            ApplyFilter();
        };
        _root.Part<TextField>("vehicle-search").Changed += text =>
        {
            _filterKeyword = text.Trim();
            ApplyFilter();
        };
        // Only the layout depends on this toggle, so the filtered list is kept.
        _enableFullToggle.Changed += _ => RefreshBrowse();

        Button filterButton = _root.Part<Button>("filter-btn");
        Control filterPanel = _root.Part<Control>("filter-panel");
        filterButton.IsVisible = !GameDataManager.isSupervisedVersion;
        // The inner assignment flips the panel and hands the same new value to the class, so
        // button and panel stay in step.
        filterButton.Click += (_, _) => filterButton.Classes.Set("g-selected", filterPanel.IsVisible = !filterPanel.IsVisible);
        Listen<GarageVehicleBrowseChangedEvent>(_ => RefreshBrowse());
        Listen<VehicleFlagFilterChangedEvent>(_ => ApplyFilter());
        Listen<ProfileSavedEvent>(OnProfileSaved);
        GameLog.Info(LogModule.Vehicle, "VehicleList Init");
    }

    public void Dispose()
    {
        StopAllListening();
        _thumbnails.DisposeAll();
    }

    /// <summary>Replaces the vehicles. Keeps the player's filters as far as they apply to the new ones.</summary>
    public void RefreshVehicleList(List<VehicleInfo> vehicles)
    {
        // A copy, so that later changes to the caller's list don't alter this one. The nation and
        // rank filters must then drop values the new vehicles lack before ApplyFilter reads them.
        _vehicleInfos = [.. vehicles];
        _flagFilter.RefreshVehicleList(vehicles);
        RefreshRanks();
        ApplyFilter();
    }

    /// <summary>Call this when the provider returns another vehicle.</summary>
    public void RefreshSelection()
    {
        foreach (VehicleCard card in _rows.Values.SelectMany(static cells => cells))
            UpdateHighlight(card);
    }

    public void JumpTo(string vehicleGuid)
    {
        // Rows have no positions before the next layout.
        _scroller.After(0, () =>
        {
            // A vehicle that is filtered out gives -1 and the list stays where it is. Index 7 is
            // in row 3 with two cells per row, and in row 7 with one.
            if (_filterVehicleInfos.FindIndex(vehicle => vehicle.GetLoadGUID() == vehicleGuid) is >= 0 and int index)
                _scroller.ScrollIntoView(index / CellsPerRow);
        });
    }

    private void RefreshRanks()
    {
        int[] all = [.. _vehicleInfos.Select(static vehicle => vehicle.GetRank())];
        // Fills gaps: vehicles of ranks 2 and 5 give the choices 2, 3, 4 and 5. The empty case is
        // separate because Min and Max throw on an empty array.
        _ranks = all.Length == 0 ? [] : [.. Enumerable.Range(all.Min(), all.Max() - all.Min() + 1)];
        if (!_ranks.Contains(_filterRank))
            _filterRank = AnyRank;
        Dropdown field = _root.Part<Dropdown>("rank-filter");
        field.SetChoices([LocalizationManager.Get("AllRanks"), .. _ranks.Select(static rank => rank.ToRomanDisplay())]);
        // AnyRank is not in the array, so IndexOf gives -1 and the sum is 0, the "AllRanks" entry.
        field.SetQuietly(Array.IndexOf(_ranks, _filterRank) + 1);
    }

    /// <summary>Refreshes the list if pins have changed, which is also possible in the strip.</summary>
    private void OnProfileSaved(ProfileSavedEvent saved)
    {
        // Compares the sets so that a save that leaves the pins alone doesn't reload the list.
        if (!_pinned.SetEquals(_vehicleInfos.Where(CommonDataManager.Instance.IsPinned)))
            ApplyFilter();
    }

    private void ApplyFilter()
    {
        _pinned = [.. _vehicleInfos.Where(CommonDataManager.Instance.IsPinned)];
        _filterVehicleInfos.Clear();
        _filterVehicleInfos.AddRange(Filter());
        _root.Part<TextBlock>("total-count").Text = $"{_filterVehicleInfos.Count}/{_vehicleInfos.Count}";
        // RefreshBrowse reloads only when the layout changes, so the rows are reloaded once either
        // way. It must follow the filtering, as the automatic layout depends on the filtered
        // count.
        if (!RefreshBrowse())
            Reload();
    }

    /// <summary>
    /// The vehicles to list. Typing "builtin" selects the game's own vehicles, and "module" those that support module damage, regardless of the
    /// other filters.
    /// </summary>
    private IEnumerable<VehicleInfo> Filter()
    {
        // Both keywords are case-sensitive prefixes, and their results keep the order of
        // _vehicleInfos instead of being sorted.
        if (_filterKeyword.StartsWith("builtin", StringComparison.Ordinal))
            return _vehicleInfos.Where(static vehicle => !vehicle.isExtraFile);
        if (_filterKeyword.StartsWith("module", StringComparison.Ordinal))
            return _vehicleInfos.Where(static vehicle => vehicle.IsSupportModuleMode());

        // False sorts before true: descending order puts pinned vehicles first, while the
        // ascending Army key puts that type last within each group.
        return _vehicleInfos.Where(Passes).OrderByDescending(CommonDataManager.Instance.IsPinned)
            .ThenBy(static vehicle => vehicle.type == VehicleInfo.Type.Army).ThenBy(static vehicle => vehicle.GetRank())
            .ThenBy(static vehicle => vehicle.GetDisplayName(), TextSearch.Order);
    }

    /// <summary>
    /// In the last condition &amp;&amp; binds tighter than ||, so an empty set lets every nation
    /// pass; otherwise the set must contain the vehicle's nation.
    /// </summary>
    private bool Passes(VehicleInfo vehicle) =>
        vehicle.IsFoundBy(_filterKeyword)
        && (_filterRank == AnyRank || vehicle.GetRank() == _filterRank)
        && (_flagFilter.GetFilterPickedNationTypes() is var nations && nations.Count == 0 || nations.Contains(vehicle.GetNationType()));

    /// <summary>Chooses the layout. True if it has changed.</summary>
    private bool RefreshBrowse()
    {
        EVehicleBrowseType setting = CommonDataManager.Instance.GetMiscSetting().vehicleBrowseType;
        _enableFullToggle.IsVisible = setting != EVehicleBrowseType.Full;
        // In automatic mode 50 vehicles give the full layout and 51 the simple one, unless the
        // toggle is on.
        bool isFull = setting == EVehicleBrowseType.Full || _enableFullToggle.Value || setting == EVehicleBrowseType.Auto && _filterVehicleInfos.Count <= MaxWithThumbnails;
        if (isFull == (Browse == EVehicleBrowse.Full))
            return false;

        Browse = isFull ? EVehicleBrowse.Full : EVehicleBrowse.Simple;
        Reload();
        // A vehicle's row differs between layouts: index 20 moves from row 10 to row 20. Jumping
        // keeps the selected vehicle in view.
        JumpTo(_selectedVehicleProvider!.GetSelectedVehicleGuid());
        return true;
    }

    private void Reload()
    {
        // Rounds up, so that a partly filled last row counts: 5 vehicles at two per row give (5 +
        // 1) / 2 = 3 rows, and none give 0.
        _scroller.ShowRows((_filterVehicleInfos.Count + CellsPerRow - 1) / CellsPerRow);
        _root.Part<TextBlock>("no-vehicle").IsVisible = _filterVehicleInfos.Count == 0;
    }

    private void BindRow(Control element, int index)
    {
        VehicleCard[] cells = CellsOf((Panel)element);
        // Row 2 with two cells shows vehicles 4 and 5. If there are only five, index 5 gives null
        // and BindCell hides that card.
        for (int i = 0; i < cells.Length; i++)
            BindCell(cells[i], _filterVehicleInfos.ElementAtOrDefault(index * cells.Length + i));
        if (Browse == EVehicleBrowse.Full)
            _thumbnails.Load(cells[0].Thumbnail, cells[0].Vehicle, index);
    }

    /// <summary>Returns the row's cells. Builds them if the row has none for the current layout.</summary>
    private VehicleCard[] CellsOf(Panel row)
    {
        // Rows outlive a change of layout, so cards of the wrong number are replaced here when the
        // row is next bound.
        if (_rows.TryGetValue(row, out VehicleCard[]? cells) && cells.Length == CellsPerRow)
            return cells;

        // Must run while the old cards are still in the row, before Clear removes them.
        _thumbnails.ResetCardsIn(row);
        TemplateSlot template = _root.Part<TemplateSlot>(Browse == EVehicleBrowse.Full ? "tpl-full-vehicle" : "tpl-simple-vehicle");
        _rows[row] = cells = [.. Enumerable.Range(0, CellsPerRow).Select(_ => new VehicleCard(template, Click, Pin))];
        row.Children.Clear();
        row.Children.AddRange(cells.Select(static card => card.Root));
        return cells;
    }

    private void BindCell(VehicleCard card, VehicleInfo? vehicle)
    {
        card.Root.IsVisible = vehicle is not null;
        if (vehicle is null)
            return;

        card.Show(vehicle);
        UpdateHighlight(card);
    }

    private void UpdateHighlight(VehicleCard card) => card.Root.Classes.Set("g-selected", card.Vehicle?.GetLoadGUID() == _selectedVehicleProvider!.GetSelectedVehicleGuid());

    private void Click(VehicleInfo vehicle)
    {
        // Handlers run first, so a selection they change is already what the provider returns when
        // the highlights are refreshed.
        OnVehicleClicked?.Invoke(vehicle);
        RefreshSelection();
    }

    /// <summary>
    /// Leaves the list alone; OnProfileSaved sorts it again when a ProfileSavedEvent arrives with
    /// changed pins.
    /// </summary>
    private static void Pin(VehicleInfo vehicle) => CommonDataManager.Instance.TogglePinnedVehicles(vehicle.GetChoiceKey());
}
