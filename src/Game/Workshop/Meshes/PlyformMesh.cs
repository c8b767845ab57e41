namespace Vantrel.Core;

/// <summary>
/// An editable polygon mesh in the scene. Call <see cref="Refresh"/> after each change of
/// its <see cref="Shape"/>; during a drag, <see cref="ShowDrag"/> is enough.
/// </summary>
public sealed class PlyformMesh : SceneComponent
{
    /// <summary>The initial shape in the part's model.</summary>
    public Vector3[] positions = [];

    /// <inheritdoc cref="positions"/>
    public PlyformFace[] faces = [];

    private PolySurface? _surface;
    private DynamicMesh? _dragged;
    private PolyMesh? _shape;

    /// <summary>Creates the editable shape when it is first needed.</summary>
    private Func<PolyMesh>? _source;

    /// <summary>Raised when there is a new <see cref="Mesh"/>. Plates and colliders have to use it.</summary>
    public event Action<Mesh>? OnRefreshed;

    /// <summary>True while the player models the mesh. It may then be newer than the data in the design.</summary>
    public bool IsModelled { get; set; }

    public PolyMesh Shape => _shape ??= _source?.Invoke() ?? new PolyMesh(positions, faces.Select(static face => new PolyFace([.. face.indexes]) { SmoothingGroup = face.smoothingGroup }));

    /// <summary>The finished mesh, without the changes of a drag in progress.</summary>
    public Mesh Mesh { get => field ?? Refresh(); private set; }

    public void Rebuild(IEnumerable<Vector3> newPositions, IEnumerable<PolyFace> newFaces)
    {
        Shape.Rebuild(newPositions, newFaces);
        Refresh();
    }

    public Mesh Refresh()
    {
        Shape.Weld();
        return Show(new PolySurface(Shape).ToMesh());
    }

    /// <summary>Shows a finished mesh, which other parts may share.</summary>
    /// <param name="finished">The mesh.</param>
    /// <param name="source">Creates the editable shape of this mesh.</param>
    public void Show(Mesh finished, Func<PolyMesh> source)
    {
        (_shape, _source) = (null, source);
        Show(finished);
    }

    /// <summary>Shows a drag in progress. Called many times a second, so only the first call builds a mesh; later ones just move its vertices.</summary>
    public void ShowDrag()
    {
        if (_dragged is null)
        {
            _surface = new PolySurface(Shape);
            _dragged = _surface.ToDynamicMesh();
            if (Object.Get<MeshRenderer>() is { } renderer)
                renderer.Mesh = _dragged;
        }
        else
        {
            _surface!.Refresh(_dragged);
        }
    }

    protected override void OnCreated() => Refresh();

    private Mesh Show(Mesh made)
    {
        (_surface, _dragged, Mesh) = (null, null, made);
        if (Object.Get<MeshRenderer>() is { } renderer)
            renderer.Mesh = made;
        OnRefreshed?.Invoke(made);
        return made;
    }
}

/// <summary>A polygon in the model of a part; see <see cref="PolyFace"/>.</summary>
public sealed class PlyformFace
{
    public int[] indexes = [];
    public int smoothingGroup;
}
