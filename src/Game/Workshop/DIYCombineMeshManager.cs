using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Merges meshes of a player-built vehicle. All copies of the vehicle share the result.</summary>
public sealed class DIYCombineMeshManager : IManager<DIYCombineMeshManager>
{
    private readonly Dictionary<(string Vehicle, string Key), Prototype> _cacheMap = [];
    private readonly List<Material> _ownedMaterials = [];

    /// <summary>Empty mesh for parts whose own mesh was merged into another one.</summary>
    public Mesh Empty { get; } = new([], []);

    public bool HasCombineMeshCache(string vehicleName, string meshKeyName) => _cacheMap.ContainsKey((vehicleName, meshKeyName));

    /// <summary>Adds the merged mesh next to the first part, with materials that belong to that part.</summary>
    /// <param name="caches">At least one. They are merged only if there is no mesh for this vehicle and key yet.</param>
    public SceneObject CombineMeshCaches(string vehicleName, string meshKeyName, IReadOnlyList<ProceduralMeshCache> caches)
    {
        DIYRuntimeBindingData first = caches[0].binding;
        SceneObject combined = Scene.Create("Combined-Mesh", first.attachedSlot);
        combined.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        if (!_cacheMap.TryGetValue((vehicleName, meshKeyName), out Prototype? prototype))
            _cacheMap.Add((vehicleName, meshKeyName), prototype = new Prototype(Merge(caches, combined.Transform), Copy(caches[0].sharedMaterials ?? [], _ownedMaterials)));

        Material[] materials = Copy(prototype.Materials, first.reference!.ownedMaterials);
        combined.Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.Materials) = (prototype.Mesh, materials));
        return combined;
    }

    /// <summary>Clears the cache. Existing vehicles keep their meshes.</summary>
    public void Clear()
    {
        _cacheMap.Clear();
        AssetShaderManager.DestroyOwnedMaterials(_ownedMaterials);
    }

    private static Material[] Copy(IEnumerable<Material> materials, List<Material> owner)
    {
        Material[] copies = [.. materials.Select(static material => material is null ? material! : new Material(material))];
        owner.AddRange(copies.OfType<Material>());
        return copies;
    }

    private static Mesh Merge(IReadOnlyList<ProceduralMeshCache> caches, Transform root)
    {
        Matrix4x4.Invert(root.Matrix, out Matrix4x4 toRoot);
        List<Vector3> positions = [], normals = [];
        List<Vector2> uv = [];
        List<int> indices = [];
        foreach (ProceduralMeshCache cache in caches)
        {
            Mesh mesh = cache.mesh;
            Matrix4x4 matrix = cache.meshTRS.Matrix * toRoot;

            // Skip parts that are scaled to zero.
            if (!Matrix4x4.Invert(matrix, out Matrix4x4 back))
                continue;

            int first = positions.Count, firstIndex = indices.Count;
            Matrix4x4 facing = Matrix4x4.Transpose(back);
            positions.AddRange(mesh.Positions.Select(corner => Vector3.Transform(corner, matrix)));
            normals.AddRange((mesh.Normals.Length > 0 ? mesh.Normals : MeshNormals.Smooth(mesh.Positions, mesh.Indices))
                .Select(normal => Vector3.Normalize(Vector3.TransformNormal(normal, facing))));
            uv.AddRange(mesh.Uv.Length > 0 ? mesh.Uv : new Vector2[mesh.Positions.Length]);
            indices.AddRange(mesh.Indices.Select(corner => corner + first));

            // Reverse the winding of mirrored parts, or their inside would be visible.
            if (matrix.GetDeterminant() < 0)
                indices.Reverse(firstIndex, mesh.Indices.Length);
        }

        Vector4[] tangents = MeshNormals.Tangents([.. positions], [.. normals], [.. uv], [.. indices]);
        return new Mesh([.. positions], [.. indices]) { Name = "Combined-Mesh", Normals = [.. normals], Tangents = tangents, Uv = [.. uv] };
    }

    private sealed record Prototype(Mesh Mesh, Material[] Materials);
}
