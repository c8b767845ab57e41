namespace Vantrel.Core;

/// <summary>Owns the navmesh of a map, which is removed together with this object.</summary>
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
