namespace Vantrel.Engine;

/// <summary>Navigation mesh of this thread's scene. A mask of areas has the bit <c>1 &lt;&lt; area</c> for each <see cref="NavArea"/>.</summary>
public static class NavMesh
{
    private static NavScene Scene => SceneHost.Current.Service<NavScene>();

    /// <summary>The installed mesh as plain arrays; empty without one.</summary>
    public static NavMeshData Triangulation => Scene.Data;

    /// <summary>Bakes a mesh over the fixed colliders of an area. The height of the area does not count.</summary>
    public static NavMeshData Build(in Bounds area, NavSettings settings) => NavBaker.Bake(CaptureGeometry(area, settings), settings);

    /// <summary>Like <see cref="Build"/>, in the background. Colliders may come, go and move meanwhile.</summary>
    public static Task<NavMeshData> BuildAsync(in Bounds area, NavSettings settings)
    {
        NavGeometry geometry = CaptureGeometry(area, settings);
        return Work.Run(() => NavBaker.Bake(geometry, settings), "baking a navigation mesh");
    }

    /// <summary>Installs a mesh; null removes the present one.</summary>
    public static void Install(NavMeshData? data) => Scene.Install(data);

    /// <summary>Finds the point on the mesh that is nearest to a given one, in three dimensions.</summary>
    public static bool SamplePosition(Vector3 point, float maxDistance, int areaMask, out NavHit hit) =>
        Scene.Graph.Sample(point, maxDistance, areaMask, out hit);

    /// <summary>
    /// Casts a straight line over the mesh. True if an edge stops it, or if it begins far from the mesh: the hit lies there, otherwise at the
    /// end.
    /// </summary>
    public static bool Raycast(Vector3 from, Vector3 to, int areaMask, out NavHit hit) => Scene.Graph.Raycast(from, to, areaMask, out hit);

    /// <summary>Finds a short path. True if there is one, even if it covers only a part of the way.</summary>
    public static bool CalculatePath(Vector3 from, Vector3 to, int areaMask, NavPath path) => Scene.Graph.FindPath(from, to, areaMask, path);

    private static NavGeometry CaptureGeometry(in Bounds area, NavSettings settings)
    {
        var everyHeight = new Bounds(area.Min with { Y = -NavGeometry.MaxHeight }, area.Max with { Y = NavGeometry.MaxHeight });
        return new NavGeometry(SceneHost.Current.Service<QueryScene>(), everyHeight, settings.Layers);
    }
}
