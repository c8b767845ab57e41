namespace Vantrel.Core;

/// <summary>The navmesh of a map. It is baked when the map is built, and installed with its scene.</summary>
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
