using Avalonia;
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>
/// Name markers above units: all of them during deployment, only selected ones in battle. Greedy label placement: a name that would cover
/// another or lie under a panel is hidden, except for its pointer.
/// </summary>
public sealed class CommanderRtsWorldMarkerComponent : CommanderRtsComponent, ILateUpdatable
{
    /// <summary>Height of the marker above the unit's position, in metres.</summary>
    private const float WorldHeadOffset = 4;

    /// <summary>In units of the interface. A hidden name reappears only with this much free space on all sides, so that it does not flicker.</summary>
    private const float OverlapHysteresis = 6;

    private readonly Dictionary<CommanderPreviewInfo, Marker> _markers = [];
    private readonly List<Rect> _occupied = [];

    /// <summary>All units and their markers, with selected units first.</summary>
    private KeyValuePair<CommanderPreviewInfo, Marker>[] _byRank = [];

    public override void OnActivate() => gameMode.Units.ForEach(AddMarker);

    public override void AddListeners()
    {
        base.AddListeners();
        WatchUnits(AddMarker, RemoveMarker);
        WatchSelection(RefreshMarkerStates);
        Watch(gameMode.CurrentStage, RefreshMarkerStates);
    }

    /// <summary>Runs after the camera has moved, or the names would lag behind their units.</summary>
    public void LateUpdate(float dt)
    {
        if (!WorldUIProjector.TryBegin(view.MarkerLayer, out WorldUIProjector projector))
            return;

        HudObstacle.Collect(view.MarkerLayer, _occupied);
        foreach ((CommanderPreviewInfo unit, Marker marker) in _byRank)
        {
            bool isWanted = (marker.IsSelected || !IsBattle) && unit.IsPresent;
            if (!isWanted || !projector.TryProject(gameMode.PlaceOf(unit) + Vector3.UnitY * WorldHeadOffset, margin: 0, out Vector2 position))
            {
                marker.Hide();
                continue;
            }

            marker.Place(position);
            Rect area = marker.AreaAt(position);
            marker.IsNamed = HudObstacle.IsFree(marker.IsNamed ? area : area.Inflate(OverlapHysteresis), _occupied);
            if (marker.IsNamed)
                _occupied.Add(area);
        }

        _occupied.Clear();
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
        if (!_markers.Remove(unit, out Marker? marker))
            return;

        marker.Destroy();
        RefreshMarkerStates();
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

        _byRank = [.. _markers.OrderByDescending(static pair => pair.Value.IsSelected)];
    }

    private sealed class Marker : WorldUIItem
    {
        public Control Root { get; private set; } = null!;
        public TextBlock Name { get; private set; } = null!;
        public bool IsSelected { get; set; }

        public bool IsNamed
        {
            get;
            set
            {
                if (field == value)
                    return;

                field = value;
                ((Control)Name.Parent!).Opacity = Holder.ZIndex = value ? 1 : 0;
            }
        }

        public Rect AreaAt(Vector2 position)
        {
            Size size = Holder.Bounds.Size;
            return new Rect(position.X - size.Width / 2, position.Y - size.Height, size.Width, size.Height);
        }

        protected override void OnBuilt()
        {
            (Root, Name) = (Holder.Children[0], Holder.Part<TextBlock>("unit-name"));
            IsNamed = true;
        }
    }
}
