namespace Vantrel.Core;

/// <summary>An area of the map made of points that lie close together.</summary>
public abstract class PointCluster
{
    /// <summary>Mean position of the cluster's points.</summary>
    public Vector3 Center { get; internal set; }

    /// <summary>Horizontal radius, in metres.</summary>
    public float Radius { get; internal set; }

    /// <summary>The points, in the order in which they joined the cluster.</summary>
    public List<SceneObject> Points { get; } = [];
}

/// <summary>A cluster of spawn points.</summary>
public sealed class SpawnZone : PointCluster;

/// <summary>A cluster of patrol points, which bots move between.</summary>
public sealed class PatrolZone : PointCluster;
