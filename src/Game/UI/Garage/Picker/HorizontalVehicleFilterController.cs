using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Filters and sorts the vehicles of a list: by rank, by search text, and by nation or a filter of the list's owner.</summary>
public sealed class HorizontalVehicleFilterController
{
    private const int SearchDebounceMilliseconds = 150;
    private const int EveryRank = int.MinValue;

    private readonly List<VehicleInfo> _vehicles = [];
    private readonly List<VehicleInfo> _filteredVehicles = [];
    private readonly List<(Button Tab, NationType? Nation)> _tabs = [];
    private readonly TemplateSlot _tabTemplate;
    private readonly TextField _searchField;
    private readonly Dropdown _rankField;
    private readonly Panel _nationTabBar;
    private readonly TextBlock? _countLabel;

    private Func<VehicleInfo, bool>? _externalFilter;
    private UiTimer? _searchDebounce;
    private HashSet<VehicleInfo> _pinned = [];

    /// <summary>Null for all nations.</summary>
    private NationType? _nation;
    private int _rank = EveryRank;
    private int _lowestRank;
    private string _keyword = "";

    /// <param name="root">Contains the search field, the rank filter, the tabs and the count label.</param>
    /// <param name="tabTemplate">Template of a nation tab.</param>
    public HorizontalVehicleFilterController(Control root, TemplateSlot tabTemplate)
        : this(root.Part<TextField>("gen_VehicleSearchField"), root.Part<Dropdown>("gen_RankFilterField"), root.Part<Panel>("gen_NationTabBar"), tabTemplate) =>
        _countLabel = UDocUIUtil.FindElement<TextBlock>(root, "gen_VehicleCountLabel");

    public HorizontalVehicleFilterController(TextField searchField, Dropdown rankField, Panel nationTabBar, TemplateSlot tabTemplate) =>
        (_searchField, _rankField, _nationTabBar, _tabTemplate) = (searchField, rankField, nationTabBar, tabTemplate);

    public event Action? FilteredVehiclesChanged;

    /// <summary>Raised when the selection of a nation tab has cleared the owner's filter.</summary>
    public event Action? ExternalFilterCleared;

    /// <summary>The vehicles that pass the filters: pinned ones first, then vehicles before soldiers, each by rank and name.</summary>
    public IReadOnlyList<VehicleInfo> FilteredVehicles => _filteredVehicles;

    public void Activate()
    {
        _searchField.Changed += OnSearchChanged;
        _rankField.Changed += OnRankChosen;
        VtrEventManager.AddListener<ProfileSavedEvent>(OnProfileSaved);
        _nationTabBar.IsVisible = !GameDataManager.isSupervisedVersion;
    }

    public void Deactivate()
    {
        _searchField.Changed -= OnSearchChanged;
        _rankField.Changed -= OnRankChosen;
        VtrEventManager.RemoveListener<ProfileSavedEvent>(OnProfileSaved);
        _searchDebounce?.Pause();
    }

    /// <summary>Resets all filters. Takes effect with the next call of <see cref="SetVehicles"/>.</summary>
    public void ClearFilters()
    {
        (_externalFilter, _nation, _rank, _keyword) = (null, null, EveryRank, "");
        _searchField.SetQuietly("");
    }

    public void SetVehicles(IEnumerable<VehicleInfo> vehicles)
    {
        _vehicles.Clear();
        _vehicles.AddRange(vehicles);
        RebuildNationTabs();
        RebuildRanks();
        if (!_tabs.Exists(tab => tab.Nation == _nation))
            _nation = null;
        RefreshTabs();
        Refresh();
    }

    /// <param name="filter">Replaces the nation filter; null for none.</param>
    public void SetExternalFilter(Func<VehicleInfo, bool>? filter)
    {
        _externalFilter = filter;
        RefreshTabs();
        Refresh();
    }

    /// <summary>Selects the first tab.</summary>
    public void ShowAllNations() => ChooseNation(null);

    /// <summary>Filters and sorts the vehicles again.</summary>
    public void Refresh()
    {
        _pinned = [.. _vehicles.Where(CommonDataManager.Instance.IsPinned)];
        _filteredVehicles.Clear();
        _filteredVehicles.AddRange(_vehicles.Where(Passes)
            .OrderByDescending(_pinned.Contains)
            .ThenBy(static vehicle => vehicle.type == VehicleInfo.Type.Army)
            .ThenBy(static vehicle => vehicle.GetRank())
            .ThenBy(static vehicle => vehicle.GetDisplayName(), TextSearch.Order));
        if (_countLabel is not null)
            _countLabel.Text = $"{_filteredVehicles.Count}/{_vehicles.Count}";
        FilteredVehiclesChanged?.Invoke();
    }

    /// <summary>Refreshes the list if the player has pinned or unpinned a vehicle, here or in another list.</summary>
    private void OnProfileSaved(ProfileSavedEvent saved)
    {
        if (!_pinned.SetEquals(_vehicles.Where(CommonDataManager.Instance.IsPinned)))
            Refresh();
    }

    private bool Passes(VehicleInfo vehicle) =>
        (_externalFilter?.Invoke(vehicle) ?? (_nation is null || vehicle.GetNationType() == _nation))
        && (_rank == EveryRank || vehicle.GetRank() == _rank)
        && vehicle.IsFoundBy(_keyword);

    /// <summary>Creates a tab for all nations, and then one for each, from the most vehicles to the fewest.</summary>
    private void RebuildNationTabs()
    {
        _tabs.Clear();
        _nationTabBar.Children.Clear();
        AddTab(LocalizationManager.Get("All"), _vehicles.Count, null);
        foreach (IGrouping<NationType, VehicleInfo> nation in _vehicles.GroupBy(static vehicle => vehicle.GetNationType()).OrderByDescending(static group => group.Count()))
            PickerTabUtil.ShowFlag(AddTab(nation.Key.GetDisplayName(), nation.Count(), nation.Key), nation);
    }

    private Button AddTab(string title, int count, NationType? nation)
    {
        Button tab = PickerTabUtil.Create(_tabTemplate, _nationTabBar, "hvp-nation-tab", "hvp-nation-flag", $"{title} ({count})");
        tab.Click += (_, _) => ChooseNation(nation);
        _tabs.Add((tab, nation));
        return tab;
    }

    private void ChooseNation(NationType? nation)
    {
        _nation = nation;
        if (_externalFilter is not null)
        {
            _externalFilter = null;
            ExternalFilterCleared?.Invoke();
        }

        RefreshTabs();
        Refresh();
    }

    /// <summary>Highlights the selected tab, or none while the owner's filter is set.</summary>
    private void RefreshTabs()
    {
        foreach ((Button tab, NationType? nation) in _tabs)
            tab.Classes.Set("g-selected", _externalFilter is null && nation == _nation);
    }

    private void RebuildRanks()
    {
        _lowestRank = _vehicles.Count == 0 ? 0 : _vehicles.Min(static vehicle => vehicle.GetRank());
        int ranks = _vehicles.Count == 0 ? 0 : _vehicles.Max(static vehicle => vehicle.GetRank()) - _lowestRank + 1;
        if (_rank != EveryRank && (_rank < _lowestRank || _rank >= _lowestRank + ranks))
            _rank = EveryRank;
        _rankField.SetChoices([LocalizationManager.Get("AllRanks"), .. Enumerable.Range(_lowestRank, ranks).Select(static rank => rank.ToRomanDisplay())]);
        _rankField.SetQuietly(_rank == EveryRank ? 0 : _rank - _lowestRank + 1);
    }

    private void OnRankChosen(int index)
    {
        _rank = index <= 0 ? EveryRank : _lowestRank + index - 1;
        Refresh();
    }

    private void OnSearchChanged(string text)
    {
        _keyword = text.Trim();
        _searchDebounce?.Pause();
        _searchDebounce = _searchField.After(SearchDebounceMilliseconds, Refresh);
    }
}
