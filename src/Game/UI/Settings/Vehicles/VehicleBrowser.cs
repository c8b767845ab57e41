using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A grid of vehicles under the garage's filters: name, rank, and either a nation or one of the player's collections.</summary>
internal sealed class VehicleBrowser : IDisposable
{
    private readonly HorizontalVehicleFilterController _filter;
    private readonly TemplateSlot _tab = UDocUIUtil.SharedTemplate("VehicleChoiceTab");
    private readonly Panel _collectionBar;
    private readonly VehicleCardGrid _grid;

    public VehicleBrowser(TextField search, Dropdown rank, Panel nationBar, Panel collectionBar, VehicleCardGrid grid)
    {
        (_collectionBar, _grid) = (collectionBar, grid);
        _filter = new HorizontalVehicleFilterController(search, rank, nationBar, _tab);
        _filter.FilteredVehiclesChanged += () => grid.Show(Shown);
        _filter.ExternalFilterCleared += () => MarkCollection(null);
        _filter.Activate();
    }

    /// <summary>What the filters let through.</summary>
    public IReadOnlyList<VehicleInfo> Shown => _filter.FilteredVehicles;

    /// <summary>Begins anew, with all of them in sight.</summary>
    public void SetVehicles(IEnumerable<VehicleInfo> vehicles)
    {
        _filter.ClearFilters();
        _filter.SetVehicles(vehicles);
        _collectionBar.Children.Clear();
        foreach (ClientUserVehicleQueue collection in CommonDataManager.Instance.GetVehicleCollections())
            AddCollection(collection);
        _collectionBar.IsVisible = _collectionBar.Children.Count > 0;
    }

    public void RefreshMarks() => _grid.RefreshMarks();

    public void Dispose()
    {
        _filter.Deactivate();
        _grid.Dispose();
    }

    private void AddCollection(ClientUserVehicleQueue collection)
    {
        HashSet<string> guids = [.. collection.vehicleGuids];
        Button tab = PickerTabUtil.Create(_tab, _collectionBar, "hvp-collection-tab", "hvp-collection-flag", $"{collection.queueName} ({guids.Count})");
        tab.Click += (_, _) =>
        {
            MarkCollection(tab);
            _filter.SetExternalFilter(vehicle => guids.Contains(vehicle.GetLoadGUID()));
        };
    }

    private void MarkCollection(Button? chosen)
    {
        foreach (Control tab in _collectionBar.Children)
            tab.Classes.Set("g-selected", tab == chosen);
    }
}
