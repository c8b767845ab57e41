using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A grid of vehicles under the garage's filters: name, rank, and either a nation or one of the player's collections.</summary>
internal sealed class VehicleBrowser : IDisposable
{
    private readonly HorizontalVehicleFilterController _filter;
    private readonly TemplateSlot _tab = UDocUIUtil.SharedTemplate("VehicleChoiceTab");
    private readonly CollectionTabs _collections;
    private readonly VehicleCardGrid _grid;

    public VehicleBrowser(TextField search, Dropdown rank, Panel nationBar, Panel collectionBar, VehicleCardGrid grid)
    {
        _grid = grid;
        _filter = new HorizontalVehicleFilterController(search, rank, nationBar, _tab);
        _filter.FilteredVehiclesChanged += () => grid.Show(Shown);
        _collections = new CollectionTabs(collectionBar, _tab, _filter);
        _filter.Activate();
    }

    /// <summary>The vehicles that pass the filters.</summary>
    public IReadOnlyList<VehicleInfo> Shown => _filter.FilteredVehicles;

    /// <summary>Sets the vehicles, and resets all filters.</summary>
    public void SetVehicles(IEnumerable<VehicleInfo> vehicles)
    {
        _filter.ClearFilters();
        _filter.SetVehicles(vehicles);
        _collections.Rebuild(Shown);
    }

    public void RefreshMarks() => _grid.RefreshMarks();

    public void Dispose()
    {
        _filter.Deactivate();
        _grid.Dispose();
    }
}
