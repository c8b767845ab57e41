namespace Vantrel.Core;

/// <summary>
/// A polygon mesh in the scene, to be modelled there. Whatever has changed its <see cref="Shape"/> calls <see cref="Refresh"/>;
/// during a drag, <see cref="ShowDrag"/> is enough.
/// </summary>
public sealed class PlyformMesh : SceneComponent
{
    /// <summary>What the model of a part begins with.</summary>
    public Vector3[] positions = [];

    /// <inheritdoc cref="positions"/>
    public PlyformFace[] faces = [];

    private PolySurface? _surface;
    private DynamicMesh? _dragged;
    private PolyMesh? _shape;

    /// <summary>Where the shape comes from when somebody wants to model it.</summary>
    private Func<PolyMesh>? _source;

    /// <summary>There is a new <see cref="Mesh"/>: plates and colliders have to take it.</summary>
    public event Action<Mesh>? OnRefreshed;

    /// <summary>The player is changing it: it is newer than what the design holds.</summary>
    public bool IsModelled { get; set; }

    public PolyMesh Shape => _shape ??= _source?.Invoke() ?? new PolyMesh(positions, faces.Select(static face => new PolyFace([.. face.indexes]) { SmoothingGroup = face.smoothingGroup }));

    /// <summary>The shape as it was when nothing moved.</summary>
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

    /// <summary>Shows a finished mesh that others may show as well.</summary>
    /// <param name="finished">The mesh.</param>
    /// <param name="source">Makes the shape that it was made of.</param>
    public void Show(Mesh finished, Func<PolyMesh> source)
    {
        (_shape, _source) = (null, source);
        Show(finished);
    }

    /// <summary>Shows corners where they are now, and nothing else: there are many calls in a second.</summary>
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
