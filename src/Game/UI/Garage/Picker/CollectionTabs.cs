/*
 * Turns the player's collections into tabs that set an external filter on a
 * HorizontalVehicleFilterController. The "g-selected" class is the only record here of which tab
 * is chosen. Choosing a nation drops the external filter, and the controller's event then removes
 * the highlight.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The player's collections as tabs of a list. A selected one replaces the nation filter.</summary>
internal sealed class CollectionTabs
{
    private readonly Panel _bar;
    private readonly TemplateSlot _template;
    private readonly HorizontalVehicleFilterController _filter;

    public CollectionTabs(Panel bar, TemplateSlot template, HorizontalVehicleFilterController filter)
    {
        (_bar, _template, _filter) = (bar, template, filter);
        filter.ExternalFilterCleared += () => UpdateHighlight(null);
    }

    /// <summary>Rebuilds the tabs. A collection without any of these vehicles gets no tab.</summary>
    public void Rebuild(IEnumerable<VehicleInfo> offered)
    {
        HashSet<string> offeredGuids = [.. offered.Select(static vehicle => vehicle.GetLoadGUID())];
        _bar.Children.Clear();
        foreach (ClientUserVehicleQueue collection in CommonDataManager.Instance.GetVehicleCollections())
        {
            // Keeps only offered vehicles, each once, so the count on the tab leaves out absent
            // ones.
            HashSet<string> guids = [.. collection.vehicleGuids.Where(offeredGuids.Contains)];
            if (guids.Count == 0)
                continue;

            Button tab = PickerTabUtil.Create(_template, _bar, "hvp-collection-tab", "hvp-collection-flag", $"{collection.queueName} ({guids.Count})");
            tab.Click += (_, _) => Toggle(tab, guids);
        }

        _bar.IsVisible = _bar.Children.Count > 0;
    }

    private void Toggle(Button tab, HashSet<string> guids)
    {
        if (tab.Classes.Contains("g-selected"))
        {
            // A click on the selected tab deselects it. ShowAllNations clears the external filter,
            // and the constructor's handler then removes the highlight.
            _filter.ShowAllNations();
            return;
        }

        UpdateHighlight(tab);
        _filter.SetExternalFilter(vehicle => guids.Contains(vehicle.GetLoadGUID()));
    }

    private void UpdateHighlight(Button? chosen)
    {
        // Null matches no tab, so it clears all highlights.
        foreach (Control tab in _bar.Children)
            tab.Classes.Set("g-selected", tab == chosen);
    }
}
