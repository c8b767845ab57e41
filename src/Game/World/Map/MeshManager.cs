namespace Vantrel.Core;

/// <summary>Puts simple shapes into the scene for modes and scripts, which know them by numbers.</summary>
public sealed class MeshManager : IManager<MeshManager>
{
    private readonly Dictionary<int, SceneObject> _meshMap = [];
    private int _meshId;

    /// <summary>Makes a closed wall that stands on an outline. It can be seen once somebody gives it a material.</summary>
    /// <returns>Its number; -1 without any points.</returns>
    public int CreateMesh(IReadOnlyList<Vector3> points, float height)
    {
        if (points.Count == 0)
            return -1;

        Vector3 middle = points.Aggregate(Vector3.Zero, static (sum, point) => sum + point) / points.Count;
        SceneObject wall = Scene.Create("Mesh");
        wall.Transform.Position = middle;
        wall.Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.Shadows) = (MakeWall([.. points.Select(point => point - middle)], height), ShadowMode.Off));
        _meshMap.Add(++_meshId, wall);
        return _meshId;
    }

    /// <summary>Null once the shape has gone, with its scene or by itself.</summary>
    public SceneObject? GetMesh(int id) => _meshMap.TryGetValue(id, out SceneObject? shape) && shape.IsAlive() ? shape : null;

    public void DeleteMesh(int id)
    {
        if (_meshMap.Remove(id, out SceneObject? shape))
            SceneNodeManager.ObjectDestroy(shape);
    }

    private static Mesh MakeWall(Vector3[] outline, float height)
    {
        int count = outline.Length;
        Vector3[] corners = [.. outline.Select(point => point + Vector3.UnitY * height), .. outline];
        Vector3[] normals = [.. Enumerable.Range(0, 2 * count).Select(i => OutwardAt(outline, i % count))];
        int[] indices =
        [
            .. Enumerable.Range(0, count).SelectMany(i =>
            {
                int next = (i + 1) % count;
                return (int[])[i, next, count + i, next, count + next, count + i];
            })
        ];
        return new Mesh(corners, indices) { Normals = normals, Uv = [.. Enumerable.Range(0, 2 * count).Select(i => new Vector2((float)(i % count) / count, i < count ? 1 : 0))] };
    }

    /// <summary>Across the way from the corner before to the one after.</summary>
    private static Vector3 OutwardAt(Vector3[] outline, int corner)
    {
        Vector3 along = outline[(corner + 1) % outline.Length] - outline[(corner + outline.Length - 1) % outline.Length];
        Vector3 across = Vector3.Cross(along, Vector3.UnitY);
        return across.LengthSquared() > 1e-6f ? Vector3.Normalize(across) : Vector3.UnitY;
    }
}
