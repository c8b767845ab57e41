namespace Vantrel.Core;

/// <summary>Simple shapes on the map, each with a number. They are removed with the map.</summary>
[LuaApi]
public static class MeshAPI
{
    /// <summary>Makes a closed wall that stands on an outline. It can be seen once it has a material.</summary>
    /// <returns>Its number; -1 without any points.</returns>
    public static int CreateMesh(IReadOnlyList<Vector3> points, float height)
    {
        int id = MeshManager.Instance.CreateMesh(points, height);
        if (MeshManager.Instance.GetMesh(id) is { } wall)
            ScriptObjectQuota.Add(wall, LuaOwner.Current, ScriptObjectQuota.Model + points.Count / 10);
        return id;
    }

    /// <summary>The shape with this number; null if there is none.</summary>
    public static SceneObject? GetMesh(int id) => MeshManager.Instance.GetMesh(id);

    /// <summary>Takes a shape off the map.</summary>
    public static void DeleteMesh(int id)
    {
        LuaOwner.RemoveCleanup(("trigger", id));
        MeshManager.Instance.DeleteMesh(id);
    }

    /// <summary>Makes an invisible sphere that reports what enters and leaves it.</summary>
    /// <param name="x">Position of the centre.</param>
    /// <param name="y">Position of the centre.</param>
    /// <param name="z">Position of the centre.</param>
    /// <param name="radius">In metres.</param>
    /// <param name="onEnter">Gets the collider that has come in. VehicleAPI.TryGetBaseInitSystemFromSceneNode finds its unit.</param>
    /// <param name="onExit">Gets the collider that has left. Colliders that are removed inside the sphere are not reported, such as those of
    /// a destroyed vehicle.</param>
    /// <returns>Its number.</returns>
    public static int CreateSphereTriggerBox(float x, float y, float z, float radius, Action<Collider>? onEnter, Action<Collider>? onExit)
    {
        int id = MeshManager.Instance.CreateSphereTriggerBox(x, y, z, radius, onEnter, onExit);
        LuaOwner.RegisterCleanup(("trigger", id), () => MeshManager.Instance.DeleteMesh(id));
        return id;
    }
}
