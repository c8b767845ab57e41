/*
 * Turns gizmo movement and mouse clicks into edits of the selected mesh, whatever kind of element
 * a subclass works with. A drag has three stages: a begin call stores the selected vertices and
 * the gizmo's pose, assignments to Position, Rotation or Scale place those vertices anew from the
 * stored state, and the end call rebuilds the mesh and records one command. Subclasses map
 * elements to vertex indexes, and all shared steps work on those indexes. The selection outlives
 * changes to the mesh, so it is pruned against the shape's version before it is used.
 */
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core;

/// <summary>Base class for modelling with vertices, edges or faces: selection, highlight and drags.</summary>
public abstract class AbstractPlyformOperation<T> : IPlyformOperation where T : notnull
{
    protected readonly List<T> _selectedItems = [];
    protected readonly MeshRenderer SelectionMeshRenderer;
    private readonly SceneObject _selectionGo;

    /// <summary>
    /// Keeps the gizmo where it was when the selection becomes empty.
    /// </summary>
    private Vector3 _lastPosition;
    /// <summary>
    /// Shape version at the last prune. While it matches, Prune can skip comparing the selection
    /// with the whole mesh.
    /// </summary>
    private int _version = -1;

    // State at the start of a drag. Each step is relative to it.
    private int[] _initialIndexes = [];
    private Vector3[] _initialLocalPositions = [], _initialWorldPositions = [];
    private Vector3 _initialPosition;
    private Quaternion _initialRotation = Quaternion.Identity;

    protected AbstractPlyformOperation(RuntimePlyformContainer container)
    {
        Container = container;
        _selectionGo = Scene.Create($"Selection_{this}");
        _selectionGo.Layer = SceneLayers.GizmoLayer;
        SelectionMeshRenderer = _selectionGo.Add<MeshRenderer>(static renderer => renderer.Shadows = ShadowMode.Off);
    }

    /// <summary>
    /// The setter expects a begin-drag call first, because it moves the stored vertices by the
    /// distance from the stored position.
    /// </summary>
    public Vector3 Position { get => _lastPosition = GetSelectionCenter() ?? _lastPosition; set => MoveTo(value); }
    public abstract Quaternion Rotation { get; set; }
    /// <summary>
    /// Reads as one because a scale is not kept: a value set here is the whole factor since the
    /// drag began, not a factor on top of the last step.
    /// </summary>
    public Vector3 Scale { get => Vector3.One; set => ScaleTo(value); }

    public int SelectedCount
    {
        get
        {
            Prune();
            // Two edges of neighbouring faces in the same place count as one if the subclass gives
            // them equal keys.
            return _selectedItems.DistinctBy(GetWeldKey).Count();
        }
    }

    /// <summary>
    /// Key of elements in the same position. Neighbouring faces have separate vertices and edges, which the player sees as one.
    /// </summary>
    protected virtual object GetWeldKey(T element) => element;

    protected RuntimePlyformContainer Container { get; }
    /// <summary>
    /// Needs a selected mesh. Prune tests the container's field itself, since it can also run
    /// without one.
    /// </summary>
    protected PlyformMesh Mesh => Container.selectedMesh!;
    protected PolyMesh Shape => Mesh.Shape;

    public void Activate() => _selectionGo.Active = true;
    public void Inactivate() => _selectionGo.Active = false;

    public abstract void Extrude(float distance);
    public abstract void BevelEdges(float amount);
    public abstract void Subdivide();
    public abstract void Delete();
    public abstract List<PolyFace> GetSelectedFace();
    public abstract void ReverseSelect();
    public abstract void RebuildHighlightMesh();

    public void SmoothFace(int smoothingGroup)
    {
        foreach (PolyFace face in GetSelectedFace())
            face.SmoothingGroup = smoothingGroup;
        RebuildMesh();
    }

    public void Merge(bool collapseToFirst)
    {
        Shape.Merge(GetSelectedIndexes(), collapseToFirst);
        RebuildMesh();
    }

    public void FlipNormal()
    {
        Shape.Reverse(GetSelectedFace());
        RebuildMesh();
    }

    public void OnPositionBeginDrag() => PrepareDragInfo();
    public void OnRotationBeginDrag() => PrepareDragInfo();
    public void OnScaleBeginDrag() => PrepareDragInfo();
    public void OnPositionEndDrag() => RecordMeshPosition();
    public void OnRotationEndDrag() => RecordMeshPosition();
    public void OnScaleEndDrag() => RecordMeshPosition();

    public virtual void Tick(float deltaTime)
    {
    }

    public void Select(Camera camera, Vector3 screenPosition, bool isMultiple)
    {
        Prune();
        // Clearing first means that a plain click on a selected element leaves it selected, while
        // a multiple click toggles it. A plain click that hits nothing empties the selection.
        if (!isMultiple)
            _selectedItems.Clear();
        if (!SelectOne(camera, screenPosition, out T? element))
            return;

        // Deselect by position: a click from the other side of the mesh hits another element in the same position.
        if (_selectedItems.RemoveAll(selected => GetWeldKey(selected).Equals(GetWeldKey(element))) == 0)
            _selectedItems.Add(element);
    }

    public void ClearSelect() => _selectedItems.Clear();

    public List<int> GetSelectedIndexes()
    {
        Prune();
        return [.. GetIndexes(_selectedItems)];
    }

    public VehicleDIYPlyformMeshOperationCommand PrepareMeshOperationCommand() => new(Mesh);

    public void DoMeshOperationCommand(VehicleDIYPlyformMeshOperationCommand command)
    {
        // The snapshot must be complete before Record hands the command to the game mode.
        command.MakeToSnapshot();
        Record(command);
    }

    public virtual void Dispose() => SceneNodeManager.ObjectDestroy(_selectionGo);

    protected abstract bool SelectOne(Camera camera, Vector3 screenPosition, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out T? element);

    protected abstract IEnumerable<int> GetIndexes(IEnumerable<T> elements);

    /// <summary>All vertices, edges or faces of the mesh.</summary>
    protected abstract IEnumerable<T> All();

    /// <summary>Removes elements from the selection that no longer exist, after an undo or a change of the mesh.</summary>
    protected void Prune()
    {
        if (Container.selectedMesh is null || _version == Shape.Version)
            return;

        _version = Shape.Version;
        if (_selectedItems.Count == 0)
            return;

        HashSet<T> all = [.. All()];
        _selectedItems.RemoveAll(element => !all.Contains(element));
    }

    protected void RebuildMesh()
    {
        // Refresh comes first, so that the prune sees the version the shape has afterwards.
        Mesh.Refresh();
        Prune();
    }

    /// <summary>World rotation of the gizmo on a face.</summary>
    protected Quaternion OrientationOf(PolyFace? face) => face is null ? Quaternion.Identity : Mesh.Transform.Rotation * Shape.Orientation(face);

    protected void RotateTo(Quaternion value)
    {
        // The turn since the drag began, in world axes. From 30 to 75 degrees about one axis, this
        // gives 45.
        Quaternion rotation = value * Quaternion.Inverse(_initialRotation);
        Place(world => _initialPosition + Vector3.Transform(world - _initialPosition, rotation));
    }

    /// <summary>The first face with that edge, or else the mesh's last face.</summary>
    protected PolyFace? GetFace(PolyEdge edge) => Shape.HalfEdges().FirstOrDefault(side => side.Local == edge)?.Face ?? Shape.Faces.LastOrDefault();

    /// <summary>All edges between the given corners, each once.</summary>
    protected List<PolyEdge> GetEdges(HashSet<int> indexSet) =>
        [.. Shape.HalfEdges().Select(static side => side.Local).Where(edge => indexSet.Contains(edge.A) && indexSet.Contains(edge.B)).Distinct()];

    private static void Record(VehicleDIYBaseCommand command)
    {
        // Without an active mode the command is dropped, but a change already made to the mesh
        // stays.
        if (VehicleDIYGameMode.TryGetActive(out VehicleDIYGameMode? mode))
            mode.ExecuteCommand(command, isReDo: false);
    }

    /// <summary>Centre of the selection, or null if it is empty. Computed each time, since undo and tools move vertices, too.</summary>
    private Vector3? GetSelectionCenter()
    {
        Vector3 sum = Vector3.Zero;
        int count = 0;
        foreach (int index in GetSelectedIndexes())
        {
            sum += Shape.Positions[index];
            count++;
        }

        return count > 0 ? Mesh.Transform.ToWorld(sum / count) : null;
    }

    private void MoveTo(Vector3 value) => Place(world => world + value - _initialPosition);

    private void ScaleTo(Vector3 value)
    {
        // Turns the offset into the gizmo's axes, scales it there and turns it back. With no
        // rotation, a centre at x = 1 and a factor of 2, a vertex at x = 3 goes to 1 + 2 * 2 = 5.
        Quaternion back = Quaternion.Inverse(_initialRotation);
        Place(world => _initialPosition + Vector3.Transform(Vector3.Transform(world - _initialPosition, back) * value, _initialRotation));
    }

    private void PrepareDragInfo()
    {
        Prune();
        (_initialPosition, _initialRotation) = (Position, Rotation);
        // Includes the vertices of unselected neighbours in the same place. Without them, a drag
        // would tear the faces apart.
        _initialIndexes = [.. Shape.Coincident(GetIndexes(_selectedItems))];
        _initialLocalPositions = Array.ConvertAll(_initialIndexes, index => Shape.Positions[index]);
        _initialWorldPositions = Array.ConvertAll(_initialLocalPositions, Mesh.Transform.ToWorld);
    }

    /// <summary>
    /// Starts from the stored world positions at each step, so steps do not add up. If a vertex and
    /// the gizmo start at x = 2, and Position is set to 3 and then 5, the vertex ends at 5 and not
    /// at 6.
    /// </summary>
    private void Place(Func<Vector3, Vector3> goal)
    {
        // A matrix without an inverse, as with a scale of zero, leaves the mesh as it is.
        if (!Matrix4x4.Invert(Mesh.Transform.Matrix, out Matrix4x4 toMesh))
            return;

        Vector3[] positions = [.. Shape.Positions];
        for (int i = 0; i < _initialIndexes.Length; i++)
            positions[_initialIndexes[i]] = Vector3.Transform(goal(_initialWorldPositions[i]), toMesh);
        Shape.SetPositions(positions);
        Mesh.ShowDrag();
        RebuildHighlightMesh();
    }

    private void RecordMeshPosition()
    {
        RebuildMesh();
        // Old and new positions are matched by their place in the index array, so the rebuild
        // above must not renumber vertices.
        Record(new VehicleDIYPlyformMeshPositionCommand(_initialIndexes, _initialLocalPositions, Array.ConvertAll(_initialIndexes, index => Shape.Positions[index])));
    }
}
