namespace Vantrel.Core;

/// <summary>An area of the map made of points that lie close together.</summary>
public abstract class PointCluster
{
    /// <summary>The mean place of its points.</summary>
    public Vector3 Center { get; internal set; }

    /// <summary>So far it reaches along the ground, in metres.</summary>
    public float Radius { get; internal set; }

    /// <summary>In the order in which they joined.</summary>
    public List<SceneObject> Points { get; } = [];
}

/// <summary>Where units of a side may appear.</summary>
public sealed class SpawnZone : PointCluster;

/// <summary>Between these, bots go on patrol.</summary>
public sealed class PatrolZone : PointCluster;
