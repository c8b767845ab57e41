namespace Vantrel.Core;

/// <summary>Rays through the world.</summary>
[LuaApi]
public static class PhysicsAPI
{
    /// <summary>The ground, buildings and water: what vehicles stand and swim on.</summary>
    public static int EnvironmentMasks => SceneLayers.EnvironmentMasks;

    /// <summary>The ground alone, also below buildings and water.</summary>
    public static int GroundMasks => 1 << SceneLayers.TerrainLayer;

    /// <summary>Finds the first collider that a ray hits.</summary>
    /// <param name="from">Where the ray begins.</param>
    /// <param name="direction">Of length 1.</param>
    /// <param name="distance">In metres.</param>
    /// <param name="layerMask">A bit for each layer that the ray can hit, such as GroundMasks.</param>
    /// <param name="hit">What was hit, and where.</param>
    public static bool Raycast(Vector3 from, Vector3 direction, float distance, int layerMask, out RayHit hit) => Physics.Raycast(from, direction, out hit, distance, layerMask);
}
