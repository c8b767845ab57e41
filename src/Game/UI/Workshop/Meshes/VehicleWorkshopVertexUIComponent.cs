/*
 * Shows a marker on each distinct point of the selected elements. RefreshLayout runs when an edit
 * type or the selection changes: it picks the vertex indexes and takes one marker for each from a
 * pool. LateUpdate then moves the markers every frame, so they follow the camera and the mesh
 * transform. _markers and _indexes are parallel lists and must be rebuilt together.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Markers on the vertices of the selected elements of the edited mesh.</summary>
public sealed class VehicleWorkshopVertexUIComponent : VehicleWorkshopUIComponent, ILateUpdatable
{
    private readonly List<VertexMarker> _markers = [];
    private readonly Stack<VertexMarker> _pool = [];

    /// <summary>One vertex for each position: several at the same point need only one marker.</summary>
    private int[] _indexes = [];
    private TemplateSlot _template = null!;

    private RuntimePlyformContainer Editor => gameMode.Plyform;

    public override void OnActivate() => _template = RootUI.GetTemplate("tpl-vertex-marker")!;

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(gameMode.CurEditType, (_, _) => RefreshLayout());
        Listen(Editor.CurEditType, (_, _) => RefreshLayout());
        Listen(Editor.OnSelectionObjectChanged, RefreshLayout);
    }

    public void LateUpdate(float dt)
    {
        if (_markers.Count == 0 || Editor.selectedMesh is not { } mesh)
            return;

        bool canBeSeen = WorldUIProjector.TryBegin(view.WorldLayer, out WorldUIProjector projector);
        foreach ((VertexMarker marker, int index) in _markers.Zip(_indexes))
        {
            // The indexes date from the last RefreshLayout, so the mesh may have fewer positions
            // by now. A marker whose index is out of range is hidden instead of read.
            if (canBeSeen && index < mesh.Shape.Positions.Count)
                TryAnchorToWorld(marker, projector, mesh.Transform.ToWorld(mesh.Shape.Positions[index]));
            else
                marker.Hide();
        }
    }

    private void RefreshLayout()
    {
        // Markers go back to the pool before new ones are taken, so a changed selection reuses
        // them.
        foreach (VertexMarker marker in _markers)
        {
            marker.Hide();
            _pool.Push(marker);
        }

        _markers.Clear();
        // Vertices with the same welded index count as one point, and the first is kept: if 0, 8
        // and 16 are welded together, one marker is placed at 0.
        _indexes = gameMode.CurEditType.Get() == EEditType.Plyform && Editor.selectedMesh is { } mesh && Editor.TryGetOperation(out IPlyformOperation? operation)
            ? [.. operation.GetSelectedIndexes().DistinctBy(index => mesh.Shape.WeldedIndices[index])]
            : [];
        foreach (int _ in _indexes)
        {
            if (!_pool.TryPop(out VertexMarker? marker))
            {
                // Build is needed once for a new marker, while Bind runs on each use, pooled or
                // new.
                marker = new VertexMarker();
                marker.Build(view.WorldLayer, EWorldUIAnchor.Center, _template);
            }

            marker.Bind();
            _markers.Add(marker);
        }
    }

    private sealed class VertexMarker : WorldUIItem
    {
        protected override void OnBuilt()
        {
        }
    }
}
