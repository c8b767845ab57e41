/*
 * Builds one toggle for each nation among the given vehicles and keeps the set of picked nations.
 * A changed toggle updates the set first and then dispatches VehicleFlagFilterChangedEvent, so a
 * listener that reads the set sees the new state.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Nation filter of a vehicle list, with any number of nations.</summary>
public sealed class VehicleFlagFilterListManager(Panel grid, TemplateSlot cell)
{
    private readonly HashSet<NationType> _filterPickedNationTypes = [];

    /// <summary>The selected nations. Empty for all nations.</summary>
    public IReadOnlySet<NationType> GetFilterPickedNationTypes() => _filterPickedNationTypes;

    public void RefreshVehicleList(IEnumerable<VehicleInfo> vehicles)
    {
        grid.Children.Clear();
        IGrouping<NationType, VehicleInfo>[] nations = [.. vehicles.GroupBy(static vehicle => vehicle.GetNationType())];
        // Drops picks of nations that no longer get a toggle, as the player could not undo them.
        // No event is sent, so the caller must filter again.
        _filterPickedNationTypes.IntersectWith(nations.Select(static nation => nation.Key));
        foreach (IGrouping<NationType, VehicleInfo> nation in nations)
        {
            if (nation.Key is NationType.SPECIAL or NationType.NONE)
                continue;

            var toggle = (Toggle)cell.CloneInto(grid);
            VehicleCardHelper.ShowFlag(toggle.Part<Icon>("flag"), nation);
            toggle.Part<TextBlock>("flag-name").Text = nation.Key.GetDisplayName();
            // Set before Changed has its handler, so restoring a pick can't reach Pick.
            toggle.SetQuietly(_filterPickedNationTypes.Contains(nation.Key));
            toggle.Changed += isPicked => Pick(nation.Key, isPicked);
        }
    }

    private void Pick(NationType nation, bool isPicked)
    {
        if (isPicked)
            _filterPickedNationTypes.Add(nation);
        else
            _filterPickedNationTypes.Remove(nation);
        VtrEventManager.FastDispatchEvent<VehicleFlagFilterChangedEvent>();
    }
}
