using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core;

/// <summary>Models the mesh of one part. It delegates to the operations for vertices, edges or faces, whichever is active.</summary>
public sealed class RuntimePlyformContainer
{
    private VertPlyformOperation? _vertOperation;
    private EdgePlyformOperation? _edgeOperation;
    private FacePlyformOperation? _faceOperation;

    /// <summary>The mesh that the selection belongs to, also after its modelling has ended.</summary>
    private PlyformMesh? _selectionMesh;

    /// <summary>
    /// Updates the highlight whenever the player switches between vertices, edges and faces, since each has its own selection.
    /// </summary>
    public RuntimePlyformContainer() => CurEditType.OnValueChanged += (_, _) => RefreshHighlight();

    /// <summary>Raised when the selected elements may have changed.</summary>
    public StableEvent OnSelectionObjectChanged { get; } = new();

    /// <summary>Raised when the selected elements may have moved.</summary>
    public StableEvent OnSelectionPositionChanged { get; } = new();

    public PropValue<EPlyformEditType> CurEditType { get; } = new(EPlyformEditType.None);

    /// <summary>The mesh being modelled. Null while whole parts are edited, or if its part was removed.</summary>
    public PlyformMesh? selectedMesh { get => field.Exists() ? field : null; private set; }

    public void Initialize()
    {
        _vertOperation = new VertPlyformOperation(this);
        _edgeOperation = new EdgePlyformOperation(this);
        _faceOperation = new FacePlyformOperation(this);
    }

    public void Dispose()
    {
        _vertOperation?.Dispose();
        _edgeOperation?.Dispose();
        _faceOperation?.Dispose();
    }

    /// <summary>Sets the mesh to model. The selection in another mesh is cleared.</summary>
    public void PickMesh(PlyformMesh? mesh)
    {
        selectedMesh?.IsModelled = false;
        selectedMesh = mesh;
        mesh?.IsModelled = true;
        if (mesh is null || mesh == _selectionMesh)
            return;

        _selectionMesh = mesh;
        foreach (IPlyformOperation? operation in (ReadOnlySpan<IPlyformOperation?>)[_vertOperation, _edgeOperation, _faceOperation])
        {
            operation?.ClearSelect();
            operation?.RebuildHighlightMesh();
        }

        OnSelectionObjectChanged.Invoke();
    }

    public void Tick(float deltaTime)
    {
        if (TryGetOperation(out IPlyformOperation? operation))
            operation.Tick(deltaTime);
    }

    /// <summary>The operation for the active element type. Only its highlight is shown.</summary>
    public bool TryGetOperation([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out IPlyformOperation? operation)
    {
        operation = selectedMesh is null ? null : CurEditType.Get() switch
        {
            EPlyformEditType.Vert => _vertOperation,
            EPlyformEditType.Edge => _edgeOperation,
            EPlyformEditType.Face => _faceOperation,
            _ => null
        };
        foreach (IPlyformOperation? other in (ReadOnlySpan<IPlyformOperation?>)[_vertOperation, _edgeOperation, _faceOperation])
        {
            if (other != operation)
                other?.Inactivate();
        }

        operation?.Activate();
        return operation is not null;
    }

    /// <param name="screenPosition">In pixels from the lower left corner.</param>
    /// <param name="isAdditive">Whether to add the clicked element to the selection, or to remove it if it is selected already.</param>
    public void Select(Vector2 screenPosition, bool isAdditive)
    {
        if (!TryGetOperation(out IPlyformOperation? operation) || CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        operation.Select(camera, new Vector3(screenPosition, 0), isAdditive);
        RefreshSelection();
    }

    public void ReverseSelect()
    {
        if (!TryGetOperation(out IPlyformOperation? operation))
            return;

        operation.ReverseSelect();
        RefreshSelection();
    }

    public void Extrude(float distance) => Model(operation => operation.Extrude(distance));
    public void BevelEdges(float amount) => Model(operation => operation.BevelEdges(amount));
    public void Subdivide() => Model(static operation => operation.Subdivide(), isSelectionUsedUp: true);
    public void SmoothFace(int smoothingGroup) => Model(operation => operation.SmoothFace(smoothingGroup));
    public void Delete() => Model(static operation => operation.Delete(), isSelectionUsedUp: true);
    public void Merge(bool collapseToFirst) => Model(operation => operation.Merge(collapseToFirst), isSelectionUsedUp: true);
    public void FlipNormal() => Model(static operation => operation.FlipNormal());

    /// <summary>Closes openings. Only available with edges.</summary>
    public void FillHoles()
    {
        if (CurEditType.Get() == EPlyformEditType.Edge)
            Model(operation => ((EdgePlyformOperation)operation).FillHoles());
    }

    public void OnPositionBeginDrag() => With(static operation => operation.OnPositionBeginDrag());
    public void OnPositionDragging(Vector3 position) => Drag(operation => operation.Position = position);
    public void OnPositionEndDrag() => With(static operation => operation.OnPositionEndDrag());
    public void OnRotationBeginDrag() => Drag(static operation => operation.OnRotationBeginDrag());
    public void OnRotationDragging(Quaternion rotation) => Drag(operation => operation.Rotation = rotation);
    public void OnRotationEndDrag() => With(static operation => operation.OnRotationEndDrag());
    public void OnScaleBeginDrag() => With(static operation => operation.OnScaleBeginDrag());
    public void OnScaleDragging(Vector3 scale) => Drag(operation => operation.Scale = scale);
    public void OnScaleEndDrag() => With(static operation => operation.OnScaleEndDrag());

    public Vector3 GetPosition() => TryGetOperation(out IPlyformOperation? operation) ? operation.Position : selectedMesh?.Transform.Position ?? Vector3.Zero;
    public Quaternion GetRotation() => TryGetOperation(out IPlyformOperation? operation) ? operation.Rotation : Quaternion.Identity;
    public List<PolyFace> GetSelectedFace() => TryGetOperation(out IPlyformOperation? operation) ? operation.GetSelectedFace() : [];

    /// <summary>Shows the selection, and notifies the listeners.</summary>
    public void RefreshSelection()
    {
        RefreshHighlight();
        OnSelectionObjectChanged.Invoke();
    }

    /// <summary>The face under a point of the screen.</summary>
    internal PolyFace? PickFace(Camera camera, Vector3 screenPosition)
    {
        Ray ray = camera.ScreenRay(new Vector2(screenPosition.X, screenPosition.Y));
        return selectedMesh is { } mesh && Matrix4x4.Invert(mesh.Transform.Matrix, out Matrix4x4 toMesh)
            ? mesh.Shape.Pick(new Ray(Vector3.Transform(ray.Origin, toMesh), Vector3.TransformNormal(ray.Direction, toMesh)))
            : null;
    }

    private void RefreshHighlight()
    {
        With(static operation => operation.RebuildHighlightMesh());
        OnSelectionPositionChanged.Invoke();
    }

    /// <summary>
    /// Executes an undoable modelling step. If it makes the mesh too large for a design, it is reverted at once and the player is told why.
    /// </summary>
    private void Model(Action<IPlyformOperation> change, bool isSelectionUsedUp = false)
    {
        if (!TryGetOperation(out IPlyformOperation? operation))
            return;

        int faces = selectedMesh!.Shape.Faces.Count;
        VehicleDIYPlyformMeshOperationCommand command = operation.PrepareMeshOperationCommand();
        change(operation);

        // A mesh from an earlier version may be too large already. It can still be reduced.
        if (selectedMesh!.Shape.Faces.Count > faces && !DIYPlyformData.IsSerializable(selectedMesh.Shape))
        {
            command.Revert();
            GameDialog.ShowToast(LocalizationManager.Get("VertexOverflow"));
            RefreshSelection();
            return;
        }

        operation.DoMeshOperationCommand(command);
        if (isSelectionUsedUp)
            operation.ClearSelect();
        RefreshSelection();
    }

    private void Drag(Action<IPlyformOperation> step)
    {
        if (!TryGetOperation(out IPlyformOperation? operation))
            return;

        step(operation);
        OnSelectionPositionChanged.Invoke();
    }

    private void With(Action<IPlyformOperation> action)
    {
        if (TryGetOperation(out IPlyformOperation? operation))
            action(operation);
    }
}
