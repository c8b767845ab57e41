/*
 * Shows the filtered vehicles as virtualized rows of cards and holds the selection. Show gives the
 * vehicles to the filter, rebuilds the collection tabs and makes a first choice; clicks on cards
 * go through the same Select, which updates highlights and header and raises the event. A change
 * of the filter sets a new number of rows, and BindRow maps row indices to the filtered vehicles.
 * OnActivate has to run before Show, as it creates the filter and the tabs.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The available vehicles, three in a row, with search, rank filter and nation tabs.</summary>
public sealed class VehiclePickCardListComponent : VehiclePickXmlComponentBase
{
    private const int CardsPerRow = 3;

    private readonly VehicleThumbnailBinder _thumbBinder = new();

    /// <summary>Cards by row.</summary>
    private readonly Dictionary<Control, VehicleCard[]> _rows = [];
    private HorizontalVehicleFilterController _filter = null!;
    private CollectionTabs _collections = null!;

    /// <summary>Raised when a vehicle is selected, by the player or when the screen opens.</summary>
    public event Action<VehicleInfo>? OnVehicleSelected;

    /// <summary>
    /// Null until Show has selected a vehicle, and again if Show finds none to offer. RefreshList
    /// does not touch it, so the selected vehicle may be filtered out of the list.
    /// </summary>
    public VehicleInfo? SelectedVehicle { get; private set; }

    /// <param name="vehicles">What to choose from; all suitable vehicles if it is null or empty.</param>
    public void Show(List<VehicleInfo>? vehicles)
    {
        _filter.ClearFilters();
        _filter.SetVehicles(vehicles is { Count: > 0 } ? vehicles : VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false));
        IReadOnlyList<VehicleInfo> offered = _filter.FilteredVehicles;
        _collections.Rebuild(offered);
        // Without this, Select would return early if the choice fell on the same vehicle as last
        // time, and listeners would get no event.
        SelectedVehicle = null;
        if (offered.Count == 0)
        {
            ShowHeader(null);
            return;
        }

        Select(VehicleInfoManager.ChoiceOfGarage(offered) ?? VehicleInfoManager.FirstChoice(offered)!);
        // Integer division turns the position into a row: vehicle 7 is in row 7 / 3 = 2, counted
        // from 0.
        int row = offered.ToList().IndexOf(SelectedVehicle!) / CardsPerRow;
        view.VPCardList.After(0, () => view.VPCardList.ScrollIntoView(row));
    }

    public override void OnActivate()
    {
        view.VPCardList.MakeRow = MakeRow;
        view.VPCardList.BindRow = BindRow;
        view.VPCardList.UnbindRow = UnbindRow;
        _filter = new HorizontalVehicleFilterController(view.root, ctrl.GetTemplate("tpl-picker-tab")!);
        _collections = new CollectionTabs(view.VPCollectionBar, ctrl.GetTemplate("tpl-picker-tab")!, _filter);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(() => _filter.FilteredVehiclesChanged += RefreshList, () => _filter.FilteredVehiclesChanged -= RefreshList);
        Listen(_filter.Activate, _filter.Deactivate);
    }

    public override void OnDeactivate()
    {
        _thumbBinder.DisposeAll();
        base.OnDeactivate();
    }

    private void Select(VehicleInfo vehicle)
    {
        if (vehicle == SelectedVehicle)
            return;

        SelectedVehicle = vehicle;
        // Covers the rows made so far, including those that are not bound at the moment. Rows
        // bound later get their highlight in BindRow.
        foreach (VehicleCard card in _rows.Values.SelectMany(static row => row))
            UpdateHighlight(card);
        ShowHeader(vehicle);
        WorkshopUpdateNotice.Show(vehicle);
        OnVehicleSelected?.Invoke(vehicle);
    }

    private void ShowHeader(VehicleInfo? vehicle)
    {
        // The order -1 lies below that of the cards, whose numbers start at 0.
        _thumbBinder.Load(view.VPVehiclePicture, vehicle, order: -1);
        VehicleCardHelper.Describe(vehicle, view.VPVehicleNameLabel, view.VPVehicleDescLabel, view.VPBundleInfoLabel);
        view.VPVehicleNameLabel.Text ??= "--";
        // A null or empty price fails the length pattern, so the name stays without a suffix.
        if (vehicle is not null && GameModeManager.Instance.GetGameMode()?.GetPrice(vehicle) is { Length: > 0 } price)
            view.VPVehicleNameLabel.Text += $"   {price}";
    }

    private void UpdateHighlight(VehicleCard card) => card.Root.Classes.Set("g-selected", card.Vehicle is not null && card.Vehicle == SelectedVehicle);

    /// <summary>
    /// Rounds up so that a last row with free places counts too: 7 vehicles give (7 + 2) / 3 = 3
    /// rows.
    /// </summary>
    private void RefreshList() => view.VPCardList.ShowRows((_filter.FilteredVehicles.Count + CardsPerRow - 1) / CardsPerRow);

    private Control MakeRow()
    {
        TemplateSlot template = ctrl.GetTemplate("tpl-vehicle-item")!;
        var row = new StackPanel { Orientation = Avalonia.Layout.Orientation.Horizontal, Spacing = 8 };
        VehicleCard[] cards = [.. Enumerable.Range(0, CardsPerRow).Select(_ => new VehicleCard(template, Select))];
        row.Children.AddRange(cards.Select(static card => card.Root));
        _rows.Add(row, cards);
        return row;
    }

    private void BindRow(Control row, int index)
    {
        for (int i = 0; i < CardsPerRow; i++)
        {
            VehicleCard card = _rows[row][i];
            // With 7 vehicles, row 2 shows vehicle 6 in its first card and hides the other two,
            // which would be 7 and 8.
            int vehicleIndex = index * CardsPerRow + i;
            bool isThere = vehicleIndex < _filter.FilteredVehicles.Count;
            card.Root.IsVisible = isThere;
            if (!isThere)
                continue;

            VehicleInfo vehicle = _filter.FilteredVehicles[vehicleIndex];
            card.Show(vehicle);
            UpdateHighlight(card);
            _thumbBinder.Load(card.Thumbnail, vehicle, vehicleIndex);
        }
    }

    private void UnbindRow(Control row)
    {
        // Resets the whole row, including cards that are hidden because the last row was not full.
        foreach (VehicleCard card in _rows[row])
            _thumbBinder.Reset(card.Thumbnail);
    }
}
