/*
 * Edits a mesh through selected edges, each given by two vertex indices. SelectOne finds the edge
 * for a click, the modelling methods change Shape and then call RebuildMesh, and
 * RebuildHighlightMesh draws the selection. Sides of different faces along the same line are
 * matched through GetWeldKey, so Delete, FillHoles and GetSelectedFace compare keys and not the
 * edges themselves.
 */
namespace Vantrel.Core;

/// <summary>Models with edges, and closes openings.</summary>
public sealed class EdgePlyformOperation : AbstractPlyformOperation<PolyEdge>
{
    private static readonly ShaderProperty Color = ShaderProperty.Id("_Color"), Width = ShaderProperty.Id("_Width");

    public EdgePlyformOperation(RuntimePlyformContainer container) : base(container)
    {
        var material = new Material(Shaders.Get("gizmobillboardline"));
        material.Set(Color, new Color(1, 0, 0));
        material.Set(Width, 4);
        SelectionMeshRenderer.Material = material;
    }

    public override Quaternion Rotation
    {
        // Prefers the last wholly selected face, in the order of Shape.Faces and not of clicking.
        // Without one, it takes the face of the last selected edge; with no selection,
        // OrientationOf gets null.
        get => OrientationOf(GetSelectedFace().LastOrDefault() ?? (_selectedItems is [.., var edge] ? GetFace(edge) : null));
        set => RotateTo(value);
    }

    public static float DistancePointToLineSegment(Vector3 point, Vector3 lineStart, Vector3 lineEnd)
    {
        Vector3 line = lineEnd - lineStart;
        // The place of the nearest point along the segment, from 0 to 1. From (0,0,0) to (10,0,0),
        // the point (3,4,0) gives 30 / 100 = 0.3 and distance 4, while (13,4,0) gives 1.3, clamped
        // to 1, and distance 5. A segment without length would divide 0 by 0, so its start is
        // used.
        float t = line == Vector3.Zero ? 0 : Math.Clamp(Vector3.Dot(point - lineStart, line) / line.LengthSquared(), 0, 1);
        return Vector3.Distance(point, lineStart + line * t);
    }

    public override void Extrude(float distance)
    {
        // Edges that complete no face add nothing to the extrusion.
        Shape.Extrude(GetSelectedFace(), distance);
        RebuildMesh();
        RebuildHighlightMesh();
    }

    public override void BevelEdges(float amount)
    {
        Shape.Bevel(_selectedItems, amount);
        RebuildMesh();
        RebuildHighlightMesh();
    }

    public override void Subdivide()
    {
        // The highlight is left to RuntimePlyformContainer, which clears the selection after this
        // step and then refreshes it.
        Shape.ConnectEdges(_selectedItems);
        RebuildMesh();
    }

    /// <summary>Removes all faces that have a selected edge.</summary>
    public override void Delete()
    {
        HashSet<object> selected = SelectedPlaces();
        Shape.Delete([.. Shape.HalfEdges().Where(side => selected.Contains(GetWeldKey(side.Local))).Select(static side => side.Face)]);
        RebuildMesh();
    }

    /// <summary>Closes each opening that has a selected edge, with a face like those around it.</summary>
    public void FillHoles()
    {
        HashSet<object> selected = SelectedPlaces();
        HashSet<int> everywhere = [.. Enumerable.Range(0, Shape.Positions.Count)];
        HashSet<PolyFace> appended = [];
        foreach (List<PolyEdge> hole in ElementSelectionUtil.FindHoles(Shape, everywhere))
        {
            // The edges of a hole are consecutive, so their A ends name each corner once. If
            // CreatePolygon returns null, the hole stays open.
            if (hole.Exists(edge => selected.Contains(GetWeldKey(edge))) && Shape.CreatePolygon([.. hole.Select(static edge => edge.A)]) is { } face)
                appended.Add(face);
        }

        foreach (HalfEdge side in Shape.HalfEdges())
        {
            // Other new faces are no source, since they may not have received their values yet. If
            // the old neighbours differ, the last side visited wins.
            if (appended.Contains(side.Face) && side.Opposite?.Face is { } neighbour && !appended.Contains(neighbour))
                (side.Face.SubMesh, side.Face.UvScale) = (neighbour.SubMesh, neighbour.UvScale);
        }

        RebuildMesh();
    }

    /// <summary>The faces whose edges are all selected.</summary>
    public override List<PolyFace> GetSelectedFace()
    {
        Prune();
        HashSet<object> selected = SelectedPlaces();
        return [.. Shape.Faces.Where(face => Shape.EdgesOf(face).All(edge => selected.Contains(GetWeldKey(edge))))];
    }

    protected override object GetWeldKey(PolyEdge element)
    {
        (int a, int b) = (Shape.WeldedIndices[element.A], Shape.WeldedIndices[element.B]);
        // Neighbouring faces may run along an edge in opposite directions, so the ends are sorted:
        // welded ends 7 and 1 give (1, 7), as do 1 and 7. Tuples compare by value, also as objects
        // in a set.
        return (Math.Min(a, b), Math.Max(a, b));
    }

    public override void ReverseSelect()
    {
        Prune();
        HashSet<int> others = [.. Enumerable.Range(0, Shape.Positions.Count)];
        // Has to run before the selection is cleared, because it reads the selected edges.
        others.ExceptWith(Shape.Coincident(GetIndexes(_selectedItems)));
        _selectedItems.Clear();
        _selectedItems.AddRange(GetEdges(others));
    }

    /// <summary>Marks the selected edges with lines that always face the viewer.</summary>
    public override void RebuildHighlightMesh()
    {
        Prune();
        SelectionMeshRenderer.Mesh?.Dispose();
        SelectionMeshRenderer.Mesh = _selectedItems.Count == 0 ? null : GizmoMeshUtil.BuildBillboardLines(
            [.. _selectedItems.Select(edge => (Mesh.Transform.ToWorld(Shape.Positions[edge.A]), Mesh.Transform.ToWorld(Shape.Positions[edge.B])))]);
    }

    /// <summary>Finds the edge nearest to the pointer, among those of the face under the pointer.</summary>
    protected override bool SelectOne(Camera camera, Vector3 screenPosition, out PolyEdge element)
    {
        element = default;
        // Without a face under the pointer no edge is chosen, however near one is on the screen.
        if (Container.PickFace(camera, screenPosition) is not { } face)
            return false;

        element = Shape.EdgesOf(face).MinBy(edge => DistancePointToLineSegment(screenPosition, OnScreen(edge.A), OnScreen(edge.B)));
        return true;

        Vector3 OnScreen(int index) => camera.WorldToScreen(Mesh.Transform.ToWorld(Shape.Positions[index]));
    }

    protected override IEnumerable<int> GetIndexes(IEnumerable<PolyEdge> elements) => elements.SelectMany(static edge => (int[])[edge.A, edge.B]);

    protected override IEnumerable<PolyEdge> All() => Shape.HalfEdges().Select(static side => side.Local);

    /// <summary>
    /// Keys of the selected edges. Where two faces meet, each has an edge of its own, but the player sees one: both have the same key.
    /// </summary>
    private HashSet<object> SelectedPlaces() => [.. _selectedItems.Select(GetWeldKey)];
}
