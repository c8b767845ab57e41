/*
 * Edits a mesh through selected vertex indices, and derives edges and faces from them. A click
 * yields a single index, though several vertices may lie in one place; AllSelected adds those, and
 * GetSelectedFace, GetSelectedEdges and ReverseSelect build on it. Subdivide and Delete hand the
 * selected indices to Shape as they are.
 */
namespace Vantrel.Core;

/// <summary>Models with vertices. The selected ones are marked on the screen.</summary>
public sealed class VertPlyformOperation(RuntimePlyformContainer container) : AbstractPlyformOperation<int>(container)
{
    public override Quaternion Rotation
    {
        get => OrientationOf(GetSelectedFace().LastOrDefault() ?? (GetSelectedEdges() is [.., var edge] ? GetFace(edge) : null));
        set => RotateTo(value);
    }

    public override void Extrude(float distance)
    {
        Shape.Extrude(GetSelectedFace(), distance);
        RebuildMesh();
    }

    public override void BevelEdges(float amount)
    {
        Shape.Bevel(GetSelectedEdges(), amount);
        RebuildMesh();
    }

    public override void Subdivide()
    {
        Shape.ConnectVertexes(_selectedItems);
        RebuildMesh();
    }

    public override void Delete()
    {
        Shape.DeleteVertexes(_selectedItems);
        RebuildMesh();
    }

    /// <summary>The faces whose vertices are all selected.</summary>
    public override List<PolyFace> GetSelectedFace()
    {
        HashSet<int> selected = AllSelected();
        return [.. Shape.Faces.Where(face => face.Indexes.All(selected.Contains))];
    }

    public List<PolyEdge> GetSelectedEdges() => GetEdges(AllSelected());

    protected override object GetWeldKey(int element) => Shape.WeldedIndices[element];

    public override void ReverseSelect()
    {
        HashSet<int> selected = AllSelected();
        // Starts from the corners of faces, so a vertex that no face uses is not selected by its
        // own index, unlike in All, which counts through all positions.
        int[] others = [.. Shape.Coincident(Shape.Faces.SelectMany(static face => face.Indexes)).Where(index => !selected.Contains(index))];
        _selectedItems.Clear();
        _selectedItems.AddRange(others);
    }

    /// <summary>
    /// Has no mesh to build, but the container calls it on whichever operation is active.
    /// </summary>
    public override void RebuildHighlightMesh()
    {
    }

    /// <summary>Selects the vertex that is nearest on the screen, at any distance. Vertices behind the camera are skipped.</summary>
    protected override bool SelectOne(Camera camera, Vector3 screenPosition, out int element)
    {
        (element, float nearest) = (-1, float.PositiveInfinity);
        for (int i = 0; i < Shape.Positions.Count; i++)
        {
            Vector3 position = camera.WorldToScreen(Mesh.Transform.ToWorld(Shape.Positions[i]));
            float distance = new Vector2(position.X - screenPosition.X, position.Y - screenPosition.Y).Length();
            // Only a strictly smaller distance replaces the current choice, so among vertices in
            // one place the lowest index wins. With distances 8, 3 and 3, the second vertex is
            // taken.
            if (position.Z > 0 && distance < nearest)
                (element, nearest) = (i, distance);
        }

        // Still -1 if the mesh has no vertices or none lies in front of the camera.
        return element >= 0;
    }

    protected override IEnumerable<int> GetIndexes(IEnumerable<int> elements) => elements;

    protected override IEnumerable<int> All() => Enumerable.Range(0, Shape.Positions.Count);

    private HashSet<int> AllSelected()
    {
        Prune();
        return [.. Shape.Coincident(_selectedItems)];
    }
}
