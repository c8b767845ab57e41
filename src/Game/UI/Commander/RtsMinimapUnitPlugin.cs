/*
 * Keeps one dot on the minimap overlay per unit that the source lists. Start and each Tick match
 * the dots to the list, then Tick refreshes visibility, selection and position; Stop takes the
 * dots away again. Presses go back to the source, which owns the selection.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Dots for the units that the commander can see. A press on an own unit's dot selects it.</summary>
public sealed class RtsMinimapUnitPlugin(IRtsMinimapSource source) : MinimapPlugin
{
    private readonly Dictionary<IRtsMinimapUnit, Control> _icons = [];

    public override void Start() => SyncIcons();

    public override void Tick(float deltaTime)
    {
        SyncIcons();
        foreach ((IRtsMinimapUnit unit, Control icon) in _icons)
        {
            icon.IsVisible = unit.IsAlive && source.IsMinimapUnitInSight(unit);
            icon.Classes.Set("rts-map-unit--selected", source.IsMinimapUnitSelected(unit));
            // A dead unit's dot is hidden and stays where it was, as long as the source still
            // lists the unit.
            if (unit.IsAlive)
                Host.Place(icon, unit.WorldPosition);
        }
    }

    public override void Stop()
    {
        Host.Overlay.Children.RemoveAll(_icons.Values);
        _icons.Clear();
    }

    private void SyncIcons()
    {
        IReadOnlyList<IRtsMinimapUnit> units = source.MinimapUnits;
        for (int i = 0; i < units.Count; i++)
        {
            if (!_icons.ContainsKey(units[i]))
                _icons.Add(units[i], CreateIcon(units[i]));
        }

        // The loop above gave each listed unit a dot, so with no unit listed twice, equal counts
        // mean that no dot is left over. Five dots for four units means one must go.
        if (_icons.Count == units.Count)
            return;

        foreach ((IRtsMinimapUnit unit, Control icon) in _icons)
        {
            // Removing entries from a Dictionary while enumerating it is allowed in modern .NET;
            // adding would throw.
            if (!units.Contains(unit) && _icons.Remove(unit))
                Host.Overlay.Children.Remove(icon);
        }
    }

    private Border CreateIcon(IRtsMinimapUnit unit)
    {
        var icon = new Border { Tag = unit, Classes = { "rts-map-unit", unit.Team == TeamManager.Team.blue ? "rts-map-unit--blue" : "rts-map-unit--red" } };
        icon.PointerPressed += (_, e) =>
        {
            source.SelectMinimapUnit(unit, BoxSelectionUtil.IsAdditiveHeld);
            e.Handled = true;
        };
        Host.Overlay.Children.Add(icon);
        return icon;
    }
}
