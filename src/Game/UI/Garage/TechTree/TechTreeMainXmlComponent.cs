/*
 * Turns the drivable vehicles into rows for a virtualized list. OnActivate loads and sorts the
 * vehicles, builds the nation tabs and selects one. Choosing a tab, or a new number of cards per
 * row, leads to RebuildTree, which fills _displayRows. The list then calls BindRow with an index
 * into these rows, and BindSlots fills reusable cards on both sides. A click on a card dispatches
 * a pick event and closes the screen.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Tech tree: nation tabs, and the vehicles by rank, regular ones on the left, premium ones on the right.</summary>
public sealed class TechTreeMainXmlComponent : UIChildComponent<TechTreeXmlCtrl, TechTreePanel_ViewBinding>
{
    private const double CardWidth = 200, CardMargin = 4, PremiumGridWidth = 640, GridPadding = 16;
    private const int RightPerRow = 3;

    private readonly VehicleThumbnailBinder _thumbBinder = new();
    private readonly List<DisplayRow> _displayRows = [];
    private readonly Dictionary<Control, List<VehicleCard>> _cardsOf = [];
    private List<VehicleInfo> _vehicles = [];

    /// <summary>Null for all nations.</summary>
    private NationType? _currentNation;

    /// <summary>Number of regular vehicles in a row; 0 until the list has been laid out.</summary>
    private int _leftPerRow;

    public override void OnActivate()
    {
        view.TreeList.MakeRow = () => RootUI.GetTemplate("tpl-rank-group")!.Clone();
        view.TreeList.BindRow = BindRow;
        view.TreeList.UnbindRow = _thumbBinder.ResetCardsIn;
        // The width is not known before the layout, so the first change of size sets the number of
        // cards per row and starts the first build.
        view.TreeList.SizeChanged += (_, _) => CalcPerRow();
        view.CloseButton.Click += (_, _) => Close();
        view.NationBar.IsVisible = !GameDataManager.isSupervisedVersion;

        // Within a rank the nations stay together.
        _vehicles = [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false).GroupBy(static vehicle => vehicle.GetNationType())
            .SelectMany(static nation => nation.OrderBy(static vehicle => vehicle.GetDisplayName(), TextSearch.Order))];
        BuildNationTabs();
        NationType? own = GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? picked) ? picked.GetNationType() : null;
        // Shows all nations in the supervised version, where the tabs are hidden, and when no
        // listed vehicle shares the nation of the selected one. If nothing is selected, own is
        // null, no vehicle matches it, and the result is null as well.
        SelectNation(!GameDataManager.isSupervisedVersion && _vehicles.Exists(vehicle => vehicle.GetNationType() == own) ? own : null);
    }

    public override void OnDeactivate()
    {
        _thumbBinder.DisposeAll();
        base.OnDeactivate();
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.TECH_TREE_PANEL);

    private static void OnCardSlotClicked(VehicleInfo vehicle)
    {
        VtrEventManager.DispatchEvent(new GarageVehiclePickEvent { VehicleInfo = vehicle });
        Close();
    }

    /// <summary>Creates the tabs: for all vehicles, for those without a nation, and for each nation, the one with the most vehicles first.</summary>
    private void BuildNationTabs()
    {
        ILookup<NationType, VehicleInfo> byNation = _vehicles.ToLookup(static vehicle => vehicle.GetNationType());
        AddTab(LocalizationManager.Get("All"), _vehicles.Count, null);
        // This tab is created even with a count of 0, as a lookup returns an empty sequence for a
        // missing key.
        AddTab(NationType.NONE.GetDisplayName(), byNation[NationType.NONE].Count(), NationType.NONE);
        foreach (IGrouping<NationType, VehicleInfo> nation in byNation.Where(static nation => nation.Key != NationType.NONE).OrderByDescending(static nation => nation.Count()))
            PickerTabUtil.ShowFlag(AddTab(nation.Key.GetDisplayName(), nation.Count(), nation.Key), nation);
    }

    private Button AddTab(string title, int count, NationType? nation)
    {
        Button tab = PickerTabUtil.Create(UDocUIUtil.SharedTemplate("VehicleChoiceTab"), view.NationBar, "tt-nation-tab", "tt-nation-tab-flag", $"{title} ({count})");
        // SelectNation compares this tag to mark the chosen tab. A nullable without a value is
        // boxed as null, so the cast back also works for the tab of all nations.
        tab.Tag = nation;
        tab.Click += (_, _) => SelectNation(nation);
        return tab;
    }

    private void SelectNation(NationType? nation)
    {
        _currentNation = nation;
        foreach (Control tab in view.NationBar.Children)
            tab.Classes.Set("g-selected", (NationType?)tab.Tag == nation);
        RebuildTree();
    }

    private void CalcPerRow()
    {
        // At a list width of 1480 this is (1480 - 640 - 16) / (200 + 4) = 4.04, so 4 cards. A
        // narrow list would give 0 or less. The minimum of 1 is needed because Chunk throws for
        // sizes below 1 and 0 stands for a list without a layout.
        int perRow = Math.Max(1, (int)((view.TreeList.Bounds.Width - PremiumGridWidth - GridPadding) / (CardWidth + CardMargin)));
        // A resize that leaves the count unchanged keeps the rows, since a rebuild asks the list
        // to start from the top again.
        if (perRow == _leftPerRow)
            return;

        _leftPerRow = perRow;
        RebuildTree();
    }

    private void RebuildTree()
    {
        // Reached from OnActivate before the first layout. The nation is already stored by then,
        // and CalcPerRow builds the rows with it later.
        if (_leftPerRow == 0)
            return;

        _displayRows.Clear();
        // Where, GroupBy and Chunk keep the order of their source, so the sorting by nation and
        // name from OnActivate still holds within a rank.
        foreach (IGrouping<int, VehicleInfo> rank in _vehicles.Where(vehicle => _currentNation is null || vehicle.GetNationType() == _currentNation)
            .GroupBy(static vehicle => vehicle.GetRank()).OrderBy(static rank => rank.Key))
        {
            // The isUnlock flag alone decides the side: vehicles that have it go to the left, the
            // others to the premium side.
            VehicleInfo[][] regulars = [.. rank.Where(static vehicle => vehicle.isUnlock).Chunk(_leftPerRow)];
            VehicleInfo[][] premiums = [.. rank.Where(static vehicle => !vehicle.isUnlock).Chunk(RightPerRow)];
            // The longer side sets the number of rows. With 4 regular cards per row, 9 regular and
            // 4 premium vehicles make 3 and 2 chunks, so the rank takes 3 rows and the last one
            // has no premium cards.
            for (int i = 0; i < Math.Max(regulars.Length, premiums.Length); i++)
            {
                string header = i == 0 ? $"{LocalizationManager.Get("Rank")} {rank.Key.ToRomanDisplay()}" : "";
                _displayRows.Add(new DisplayRow(header, regulars.ElementAtOrDefault(i) ?? [], premiums.ElementAtOrDefault(i) ?? []));
            }
        }

        // CalcPerRow subtracts the premium width even while this column is hidden, so the number
        // of cards per row does not depend on the chosen nation.
        view.PremiumColumn.IsVisible = _displayRows.Exists(static row => row.Premiums.Length > 0);
        view.TreeList.ShowRows(_displayRows.Count, fromTop: true);
    }

    private void BindRow(Control element, int index)
    {
        DisplayRow row = _displayRows[index];
        element.Part<Control>("tt-rank-head").IsVisible = row.HeaderText.Length > 0;
        element.Part<TextBlock>("tt-rank-label").Text = row.HeaderText;
        // Order numbers rise from left to right and then from row to row. With 4 and 3 cards per
        // row, row 2 starts at 2 * 7 = 14 and its premium cards at 18.
        int order = index * (_leftPerRow + RightPerRow);
        BindSlots(element.Part<Panel>("tt-regular-grid"), row.Regulars, order);
        BindSlots(element.Part<Panel>("tt-premium-grid"), row.Premiums, order + _leftPerRow);
    }

    private void BindSlots(Panel grid, VehicleInfo[] vehicles, int orderBase)
    {
        // The list reuses row elements, so each grid keeps its cards here and gets new ones only
        // when a row needs more than the grid already has.
        if (!_cardsOf.TryGetValue(grid, out List<VehicleCard>? cards))
            _cardsOf.Add(grid, cards = []);
        while (cards.Count < vehicles.Length)
        {
            cards.Add(new VehicleCard(RootUI.GetTemplate("tpl-vehicle-card")!, OnCardSlotClicked));
            grid.Children.Add(cards[^1].Root);
        }

        GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? picked);
        for (int i = 0; i < cards.Count; i++)
        {
            // Surplus cards are hidden and not removed, so that a longer row bound to this grid
            // later can use them again.
            cards[i].Root.IsVisible = i < vehicles.Length;
            if (i >= vehicles.Length)
                continue;

            cards[i].Show(vehicles[i]);
            cards[i].Root.Classes.Set("g-selected", vehicles[i] == picked);
            _thumbBinder.Load(cards[i].Thumbnail, vehicles[i], orderBase + i);
        }
    }

    /// <param name="HeaderText">Empty in all but the first row of a rank.</param>
    private sealed record DisplayRow(string HeaderText, VehicleInfo[] Regulars, VehicleInfo[] Premiums);
}
