namespace Vantrel.Core;

/// <summary>Puts simple shapes into the scene for modes and scripts, which know them by numbers.</summary>
public sealed class MeshManager : IManager<MeshManager>
{
    private readonly Dictionary<int, SceneObject> _meshMap = [];
    private int _meshId;

    /// <summary>Makes a closed wall that stands on an outline. It is invisible until it gets a material.</summary>
    /// <returns>Its number; -1 without any points.</returns>
    public int CreateMesh(IReadOnlyList<Vector3> points, float height)
    {
        if (points.Count == 0)
            return -1;

        Vector3 middle = points.Aggregate(Vector3.Zero, static (sum, point) => sum + point) / points.Count;
        SceneObject wall = Scene.Create("Mesh");
        wall.Transform.Position = middle;
        Mesh mesh = UVMapper.BoxUV(MakeWall([.. points.Select(point => point - middle)], height), wall.Transform, height);
        wall.Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.Shadows) = (mesh, ShadowMode.Off));
        _meshMap.Add(++_meshId, wall);
        return _meshId;
    }

    /// <summary>Makes an invisible sphere that reports what enters and leaves it.</summary>
    /// <returns>Its number.</returns>
    public int CreateSphereTriggerBox(float x, float y, float z, float radius, Action<Collider>? onEnter, Action<Collider>? onExit)
    {
        SceneObject trigger = Scene.Create("Trigger");
        trigger.Transform.Position = new Vector3(x, y, z);
        trigger.Add<SphereCollider>(ball => (ball.Radius, ball.IsTrigger) = (radius, true));
        TriggerProxy proxy = trigger.Add<TriggerProxy>();
        proxy.triggerEnterAction += onEnter;
        proxy.triggerExitAction += onExit;
        _meshMap.Add(++_meshId, trigger);
        return _meshId;
    }

    /// <summary>The shape with this number; null if there is none.</summary>
    public SceneObject? GetMesh(int id) => _meshMap.TryGetValue(id, out SceneObject? shape) && shape.Exists() ? shape : null;

    public void DeleteMesh(int id)
    {
        if (_meshMap.Remove(id, out SceneObject? shape))
            SceneNodeManager.ObjectDestroy(shape);
    }

    /// <summary>Forgets all shapes. Called on map unload, which removes them.</summary>
    public void Clear() => _meshMap.Clear();

    private static Mesh MakeWall(Vector3[] outline, float height)
    {
        int count = outline.Length;
        Vector3[] corners = [.. outline.Select(point => point + Vector3.UnitY * height), .. outline];
        int[] indices =
        [
            .. Enumerable.Range(0, count).SelectMany(i =>
            {
                int next = (i + 1) % count;
                return (int[])[i, next, count + i, next, count + next, count + i];
            })
        ];
        return new Mesh(corners, indices) { Normals = MeshNormals.Smooth(corners, indices) };
    }
}
