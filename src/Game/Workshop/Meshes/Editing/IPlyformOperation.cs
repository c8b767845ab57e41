using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core;

/// <summary>The elements of a mesh that the player edits.</summary>
public enum EPlyformEditType { None = 0, Vert = 1, Edge = 2, Face = 3 }

/// <summary>Selects vertices, edges or faces of a mesh, moves them with the gizmo, and models with them.</summary>
public interface IPlyformOperation : IDisposable
{
    /// <summary>Centre of the selection in world space. Setting it moves the selection.</summary>
    Vector3 Position { get; set; }

    /// <summary>Rotation of the selection. Setting it rotates the selection.</summary>
    Quaternion Rotation { get; set; }

    /// <summary>Setting it scales the selection, relative to the start of the drag. Getting it returns 1.</summary>
    Vector3 Scale { get; set; }

    /// <summary>Number of selected vertices, edges or faces.</summary>
    int SelectedCount { get; }

    void Activate();
    void Inactivate();
    void Extrude(float distance);
    void BevelEdges(float amount);
    void Subdivide();
    void SmoothFace(int smoothingGroup);

    /// <param name="collapseToFirst">Merges into the position of the first vertex, and not into the centre.</param>
    void Merge(bool collapseToFirst);

    void Delete();
    void OnPositionBeginDrag();
    void OnPositionEndDrag();
    void OnRotationBeginDrag();
    void OnRotationEndDrag();
    void OnScaleBeginDrag();
    void OnScaleEndDrag();
    void Tick(float deltaTime);

    /// <param name="isMultiple">Whether to add the clicked element to the selection, or to remove it if it is selected already.</param>
    void Select(Camera camera, Vector3 screenPosition, bool isMultiple);

    void ReverseSelect();
    void ClearSelect();
    void RebuildHighlightMesh();

    /// <summary>Indices of the vertices of all selected elements.</summary>
    List<int> GetSelectedIndexes();

    /// <summary>Remembers the mesh before it is modelled.</summary>
    VehicleDIYPlyformMeshOperationCommand PrepareMeshOperationCommand();

    /// <summary>Adds the changes made since <see cref="PrepareMeshOperationCommand"/> to the undo history.</summary>
    void DoMeshOperationCommand(VehicleDIYPlyformMeshOperationCommand command);

    void FlipNormal();
    List<PolyFace> GetSelectedFace();
}
