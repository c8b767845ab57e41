namespace Vantrel.Core;

/// <summary>An area of the map made of points that lie close together.</summary>
public abstract class PointCluster
{
    /// <summary>The mean place of its points.</summary>
    public Vector3 Center { get; internal set; }

    /// <summary>Horizontal radius, in metres.</summary>
    public float Radius { get; internal set; }

    /// <summary>In the order in which they joined.</summary>
    public List<SceneObject> Points { get; } = [];
}

/// <summary>A cluster of spawn points of one side.</summary>
public sealed class SpawnZone : PointCluster;

/// <summary>A cluster of patrol points, which bots move between.</summary>
public sealed class PatrolZone : PointCluster;
