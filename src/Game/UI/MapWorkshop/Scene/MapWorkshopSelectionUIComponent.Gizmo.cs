using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.MapWorkshop;

// The handles. One drag is one step of the history.
public sealed partial class MapWorkshopSelectionUIComponent
{
    /// <summary>In metres. Undoing a step or typing a number moves items away from the handles.</summary>
    private const float DriftSyncThreshold = 0.05f;

    /// <summary>Of the chosen items that are still there.</summary>
    private readonly List<Transform> _places = [];

    /// <summary>Stands for several items at once.</summary>
    private WorkshopGizmoGroup _group = null!;
    private WorkshopGizmoModeBar _spaceBar = null!;
    private bool _useWorldSpace;
    private (DIYMapItemComponent[] Items, MapDIYTransformCommand.TransformSnapshot[] Before)? _dragged;

    public bool IsDraggingHandle => TransformGizmoManager.IsHeld;

    private static TransformGizmoManager Gizmo => TransformGizmoManager.Instance;

    public void Update(float dt)
    {
        if (IsDraggingHandle || _places.Count == 0)
            return;

        if (_places.RemoveAll(static place => !place.Object.Exists()) > 0 || (_places.Count > 1 ? _group.HasDrifted(_places, DriftSyncThreshold, _useWorldSpace) : Gizmo.Target != _places[0]))
            AimGizmo();
    }

    private void AttachGizmo()
    {
        Hear(Gizmo.OnBeforeDrag, OnBeforeDrag);
        Hear(Gizmo.OnDragging, OnDragging);
        Hear(Gizmo.OnAfterDrag, OnAfterDrag);
    }

    private void HoldSelection()
    {
        _places.Clear();
        _places.AddRange(SelectedItems.Where(static item => item.Exists()).Select(static item => item.Transform));
        AimGizmo();
    }

    private void AimGizmo()
    {
        if (_places.Count > 1)
            _group.SyncPivot(_places, _useWorldSpace);
        Gizmo.Target = _places.Count switch { 0 => null, 1 => _places[0], _ => _group.Pivot };
        Gizmo.UseLocalSpace = !_useWorldSpace;
    }

    private void ToggleSpace()
    {
        _useWorldSpace = !_useWorldSpace;
        _spaceBar.SetLocalSpace(!_useWorldSpace);
        AimGizmo();
    }

    /// <summary>Both kinds have the same values.</summary>
    private void OnGizmoTypeChanged(eDIYControlType before, eDIYControlType now) => Gizmo.Mode = (EGizmoType)now;

    private void OnBeforeDrag()
    {
        // The press was for a handle, not for what lies behind it.
        _pressed = null;
        if (Entity.Get<MapWorkshopTerrainBrushUIComponent>() is { TakesPresses: true })
        {
            Gizmo.CancelDrag();
            return;
        }

        if (SelectedItems.Count == 0)
            return;

        LightUp();
        DIYMapItemComponent[] items = [.. SelectedItems];
        _dragged = (items, MapDIYTransformCommand.CaptureSnapshots(items));
        if (_places.Count > 1)
            _group.BeginDrag();
    }

    private void OnDragging()
    {
        if (_places.Count == 0)
            return;

        if (_places.Count > 1)
            _group.ApplyDrag(Gizmo.Mode, _places);
        MapDIYTransformCommand.Notify(SelectedItems);
    }

    private void OnAfterDrag()
    {
        if (_dragged is not var (items, before))
            return;

        _dragged = null;
        if (Gizmo.Mode == EGizmoType.Position && MapDIYTransformCommand.HasChanged(before, MapDIYTransformCommand.CaptureSnapshots(items)))
        {
            // The middle keeps to the steps, so that the items keep their distances.
            Vector3 centre = WorkshopGizmoGroup.GetCenter(_places), shift = Gizmo.SnapPosition(centre) - centre;
            _places.ForEach(place => place.Position += shift);
        }

        MapDIYTransformCommand.Notify(items);
        gameMode.RecordMove(items, before);
        AimGizmo();
    }
}
