/*
 * Edits a mesh through selected faces, which Shape can model directly without deriving them from
 * edges or vertices. Picking is left to the container, and each modelling method changes Shape
 * before it calls RebuildMesh. The highlight is a separate mesh, built from copies of the selected
 * faces' corners.
 */
namespace Vantrel.Core;

/// <summary>Models with faces.</summary>
public sealed class FacePlyformOperation : AbstractPlyformOperation<PolyFace>
{
    /// <summary>In metres. Lifts the highlight above the faces, against z-fighting.</summary>
    private const float Lift = 0.002f;

    private static readonly ShaderProperty Color = ShaderProperty.Id("_Color"), HANDLE_Z_TEST = ShaderProperty.Id("_ZTest");

    public FacePlyformOperation(RuntimePlyformContainer container) : base(container)
    {
        var material = new Material(Shaders.Get("gizmooverlay"));
        material.Set(Color, new Color(1, 0.92156863f, 0.015686275f, 0.5f));
        material.Set(HANDLE_Z_TEST, (float)DepthTest.LessEqual);
        SelectionMeshRenderer.Material = material;

        // Use a layer in which parts can hide the highlight. The gizmo's layer is drawn in front of them.
        SelectionMeshRenderer.Object.Layer = SceneLayers.DefaultLayer;
    }

    public override Quaternion Rotation { get => OrientationOf(_selectedItems.LastOrDefault()); set => RotateTo(value); }

    public override void Extrude(float distance)
    {
        Shape.Extrude(_selectedItems, distance);
        RebuildMesh();
        RebuildHighlightMesh();
    }

    public override void BevelEdges(float amount)
    {
        // Bevels one face at a time and asks for its edges only when its turn comes, since the
        // bevel before it may have changed the shape.
        foreach (PolyFace face in _selectedItems)
            Shape.Bevel(Shape.EdgesOf(face), amount);
        RebuildMesh();
        RebuildHighlightMesh();
    }

    public override void Subdivide()
    {
        Shape.ConnectFaces(_selectedItems);
        RebuildMesh();
    }

    public override void Delete()
    {
        Shape.Delete(_selectedItems);
        RebuildMesh();
    }

    public override List<PolyFace> GetSelectedFace()
    {
        Prune();
        // This is the live selection and not a copy, so a caller that changes the list changes
        // what is selected.
        return _selectedItems;
    }

    public override void ReverseSelect()
    {
        // Copied into an array before the list is cleared. Except is evaluated lazily, and with an
        // empty selection it would return all faces.
        PolyFace[] others = [.. Shape.Faces.Except(_selectedItems)];
        _selectedItems.Clear();
        _selectedItems.AddRange(others);
    }

    public override void RebuildHighlightMesh()
    {
        Prune();
        (List<Vector3> corners, List<int> indices) = ([], []);
        foreach (PolyFace face in _selectedItems)
        {
            // Normalizing makes the lift equally long for each face: (0, 0, 5) becomes (0, 0,
            // 0.002). A face without area can have a zero normal, which would turn into NaN, so it
            // stays unlifted.
            Vector3 normal = Shape.NormalOf(face), lift = normal == Vector3.Zero ? normal : Vector3.Normalize(normal) * Lift;
            foreach (int index in face.Indexes)
            {
                // Taken before the corner is added, so the indices simply count up. Corners are
                // not shared, because each face has its own lift: six entries in Indexes give six
                // corners, numbered 0 to 5.
                indices.Add(corners.Count);
                corners.Add(Mesh.Transform.ToWorld(Shape.Positions[index] + lift));
            }
        }

        SelectionMeshRenderer.Mesh?.Dispose();
        SelectionMeshRenderer.Mesh = corners.Count == 0 ? null : new Mesh([.. corners], [.. indices]);
    }

    protected override bool SelectOne(Camera camera, Vector3 screenPosition, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out PolyFace? element)
    {
        element = Container.PickFace(camera, screenPosition);
        return element is not null;
    }

    protected override IEnumerable<int> GetIndexes(IEnumerable<PolyFace> elements) => elements.SelectMany(static face => face.Indexes);

    protected override IEnumerable<PolyFace> All() => Shape.Faces;
}
