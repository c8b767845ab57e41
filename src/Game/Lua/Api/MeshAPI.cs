namespace Vantrel.Core;

/// <summary>Simple shapes on the map.</summary>
public static class MeshAPI
{
    /// <inheritdoc cref="MeshManager.CreateMesh"/>
    public static int CreateMesh(IReadOnlyList<Vector3> points, float height) => MeshManager.Instance.CreateMesh(points, height);

    public static SceneObject? GetMesh(int id) => MeshManager.Instance.GetMesh(id);
}
