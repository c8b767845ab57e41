using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Names above the units: above all while they are placed, in battle above the selected ones.</summary>
public sealed class CommanderRtsWorldMarkerComponent : CommanderRtsComponent, ILateUpdatable
{
    /// <summary>In metres.</summary>
    private const float WorldHeadOffset = 4;

    private readonly Dictionary<CommanderPreviewInfo, Marker> _markers = [];

    public override void OnActivate() => gameMode.Units.ForEach(AddMarker);

    public override void AddListeners()
    {
        base.AddListeners();
        WatchUnits(AddMarker, RemoveMarker);
        WatchSelection(RefreshMarkerStates);
        Watch(gameMode.CurrentStage, RefreshMarkerStates);
    }

    /// <summary>After the camera has moved, or the names would lag behind their units.</summary>
    public void LateUpdate(float dt)
    {
        if (!WorldUIProjector.TryBegin(view.MarkerLayer, out WorldUIProjector projector))
            return;

        foreach ((CommanderPreviewInfo unit, Marker marker) in _markers)
        {
            bool isWanted = (marker.IsSelected || !IsBattle) && unit.IsPresent;
            if (isWanted && projector.TryProject(unit.GetPosition() + Vector3.UnitY * WorldHeadOffset, margin: 0, out Vector2 place))
                marker.Place(place);
            else
                marker.Hide();
        }
    }

    private void AddMarker(CommanderPreviewInfo unit)
    {
        var marker = new Marker();
        marker.Build(view.MarkerLayer, EWorldUIAnchor.BottomCenter, RootUI.GetTemplate("tpl-rts-world-marker")!);
        marker.Name.Text = unit.VehicleInfo.GetDisplayName();
        marker.Root.Classes.Set("cm-world-marker--red", unit.OwnerTeam == TeamManager.Team.red);
        _markers.Add(unit, marker);
        RefreshMarkerStates();
    }

    private void RemoveMarker(CommanderPreviewInfo unit)
    {
        if (_markers.Remove(unit, out Marker? marker))
            marker.Destroy();
    }

    private void RefreshMarkerStates()
    {
        foreach ((CommanderPreviewInfo unit, Marker marker) in _markers)
        {
            marker.IsSelected = gameMode.SelectedUnits.Contains(unit);
            marker.Root.Classes.Set("cm-world-marker--deployment", !IsBattle);
            marker.Root.Classes.Set("cm-world-marker--battle", IsBattle);
            marker.Root.Classes.Set("cm-world-marker--selected", marker.IsSelected);
        }
    }

    private sealed class Marker : WorldUIItem
    {
        public Control Root { get; private set; } = null!;
        public TextBlock Name { get; private set; } = null!;
        public bool IsSelected { get; set; }

        protected override void OnBuilt() => (Root, Name) = (Holder.Children[0], UDocUIUtil.FindElement<TextBlock>(Holder, "unit-name")!);
    }
}
