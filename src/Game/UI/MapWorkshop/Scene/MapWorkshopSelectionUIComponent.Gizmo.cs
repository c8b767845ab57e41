using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.MapWorkshop;

// Transform gizmo. One drag is one undo step.
public sealed partial class MapWorkshopSelectionUIComponent
{
    /// <summary>
    /// In metres. If undo or typed numbers have moved the items further than this from the gizmo, the gizmo follows them.
    /// </summary>
    private const float DriftSyncThreshold = 0.05f;

    /// <summary>Transforms of the selected items that still exist.</summary>
    private readonly List<Transform> _transforms = [];

    /// <summary>Lets the gizmo edit several items at once.</summary>
    private WorkshopGizmoGroup _group = null!;
    private WorkshopGizmoModeBar _spaceBar = null!;
    private bool _useWorldSpace;
    private (DIYMapItemComponent[] Items, MapDIYTransformCommand.TransformSnapshot[] Before)? _dragged;

    public bool IsDraggingHandle => TransformGizmoManager.IsHeld;

    private static TransformGizmoManager Gizmo => TransformGizmoManager.Instance;

    public void Update(float dt)
    {
        if (IsDraggingHandle || _transforms.Count == 0)
            return;

        if (_transforms.RemoveAll(static transform => !transform.Object.Exists()) > 0 || (_transforms.Count > 1 ? _group.HasDrifted(_transforms, DriftSyncThreshold, _useWorldSpace) : Gizmo.Target != _transforms[0]))
            UpdateGizmoTarget();
    }

    private void AttachGizmo()
    {
        Listen(Gizmo.OnBeforeDrag, OnBeforeDrag);
        Listen(Gizmo.OnDragging, OnDragging);
        Listen(Gizmo.OnAfterDrag, OnAfterDrag);
    }

    private void AttachGizmoToSelection()
    {
        _transforms.Clear();
        _transforms.AddRange(SelectedItems.Where(static item => item.Exists()).Select(static item => item.Transform));
        UpdateGizmoTarget();
    }

    private void UpdateGizmoTarget()
    {
        if (_transforms.Count > 1)
            _group.SyncPivot(_transforms, _useWorldSpace);
        Gizmo.Target = _transforms.Count switch { 0 => null, 1 => _transforms[0], _ => _group.Pivot };
        Gizmo.UseLocalSpace = !_useWorldSpace;
    }

    private void ToggleSpace()
    {
        _useWorldSpace = !_useWorldSpace;
        _spaceBar.SetLocalSpace(!_useWorldSpace);
        UpdateGizmoTarget();
    }

    /// <summary>Both enums have the same values.</summary>
    private void OnGizmoTypeChanged(eDIYControlType before, eDIYControlType now) => Gizmo.Mode = (EGizmoType)now;

    private void OnBeforeDrag()
    {
        // Forget the press: it was on the gizmo, and must not select an item behind the gizmo.
        _pressed = null;
        if (Entity.Get<MapWorkshopTerrainBrushUIComponent>() is { CapturesPointer: true })
        {
            Gizmo.CancelDrag();
            return;
        }

        if (SelectedItems.Count == 0)
            return;

        HighlightInTree();
        DIYMapItemComponent[] items = [.. SelectedItems];
        _dragged = (items, MapDIYTransformCommand.CaptureSnapshots(items));
        if (_transforms.Count > 1)
            _group.BeginDrag();
    }

    private void OnDragging()
    {
        if (_transforms.Count == 0)
            return;

        if (_transforms.Count > 1)
            _group.ApplyDrag(Gizmo.Mode, _transforms);
        MapDIYTransformCommand.Notify(SelectedItems);
    }

    private void OnAfterDrag()
    {
        if (_dragged is not var (items, before))
            return;

        _dragged = null;
        if (Gizmo.Mode == EGizmoType.Position && MapDIYTransformCommand.HasChanged(before, MapDIYTransformCommand.CaptureSnapshots(items)))
        {
            // Snap the centre only, so that the items keep their distances.
            Vector3 centre = WorkshopGizmoGroup.GetCenter(_transforms), shift = Gizmo.SnapPosition(centre) - centre;
            _transforms.ForEach(transform => transform.Position += shift);
        }

        MapDIYTransformCommand.Notify(items);
        gameMode.RecordMove(items, before);
        UpdateGizmoTarget();
    }
}
