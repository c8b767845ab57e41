namespace Vantrel.Engine;

/// <summary>
/// Where one can drive in this thread's scene. A mask of areas has the bit <c>1 &lt;&lt; area</c> for each <see cref="NavArea"/>.
/// </summary>
public static class NavMesh
{
    private static NavScene Scene => SceneHost.Current.Service<NavScene>();

    /// <summary>The installed mesh as plain arrays, for those who search it their own way; empty without one.</summary>
    public static NavMeshData Triangulation => Scene.Data;

    /// <summary>Makes a mesh over the fixed colliders of an area, whatever their height: only its sides along X and Z count.</summary>
    public static NavMeshData Build(in Bounds area, NavSettings settings) => NavBaker.Bake(CaptureGeometry(area, settings), settings);

    /// <summary>Like <see cref="Build"/>, in the background. Colliders may come, go and move meanwhile.</summary>
    public static Task<NavMeshData> BuildAsync(in Bounds area, NavSettings settings)
    {
        NavGeometry geometry = CaptureGeometry(area, settings);
        return Work.Run(() => NavBaker.Bake(geometry, settings), "baking a navigation mesh");
    }

    /// <summary>Puts a mesh into use, or takes the present one away.</summary>
    public static void Install(NavMeshData? data) => Scene.Install(data);

    /// <summary>The place on the mesh that is nearest to a point, in three dimensions: whoever is under a bridge stays there.</summary>
    public static bool SamplePosition(Vector3 point, float maxDistance, int areaMask, out NavHit hit) =>
        Scene.Graph.Sample(point, maxDistance, areaMask, out hit);

    /// <summary>Goes straight over the mesh. True if an edge stops it, which is where the hit lies then; otherwise the hit is the end.</summary>
    public static bool Raycast(Vector3 from, Vector3 to, int areaMask, out NavHit hit) => Scene.Graph.Raycast(from, to, areaMask, out hit);

    /// <summary>Finds a short way. True if there is one, be it only for a part.</summary>
    public static bool CalculatePath(Vector3 from, Vector3 to, int areaMask, NavPath path) => Scene.Graph.FindPath(from, to, areaMask, path);

    private static NavGeometry CaptureGeometry(in Bounds area, NavSettings settings)
    {
        var everyHeight = new Bounds(area.Min with { Y = -NavGeometry.MaxHeight }, area.Max with { Y = NavGeometry.MaxHeight });
        return new NavGeometry(SceneHost.Current.Service<QueryScene>(), everyHeight, settings.Layers);
    }
}
