namespace Vantrel.Core;

/// <summary>Where one can drive on a map. It is worked out when the map is built and comes with its scene.</summary>
public sealed class NavMeshSurface : SceneComponent
{
    /// <summary>A file "*.navmesh".</summary>
    public FileAsset? mesh;

    protected override void OnCreated()
    {
        if (mesh is not null)
            NavMesh.Install(NavMeshFile.Read(mesh.Content));
    }

    protected override void OnRemoved() => NavMesh.Install(null);
}
