namespace Vantrel.Core;

/// <summary>The planned path of a bot's aircraft, and the point on it to steer at.</summary>
public abstract class FlightPathFollowerBase
{
    public const int TerrainMask = SceneLayers.NonWaterEnvironmentMasks;

    private const float TerrainProbeHeight = 1000, TerrainProbeDistance = 2000;

    public readonly List<Vector3> waypoints = [];
    public int currentIndex;
    public Vector3 destination;

    /// <summary>Whether to ignore the waypoints and steer at <see cref="destination"/>.</summary>
    public bool directMode;

    private float _directFloor;

    public bool HasWaypointsLeft => currentIndex < waypoints.Count;

    /// <summary>Below this height above the ground an aeroplane climbs instead of following its path.</summary>
    public float Floor => directMode ? _directFloor : FlighterPathFollower.EmergencyMargin;

    /// <summary>Usual minimum height of planned paths above the land.</summary>
    protected abstract float SafetyMargin { get; }

    /// <summary>Height of the land or the sea below a point. Where no land is found, its average height counts.</summary>
    public static float GetTerrainHeight(Vector3 point) => MathF.Max(
        OceanManager.Instance.GetSeaLevel(),
        Physics.Raycast(point + Vector3.UnitY * TerrainProbeHeight, -Vector3.UnitY, out RayHit hit, TerrainProbeDistance, TerrainMask)
            ? hit.Point.Y
            : PointManager.Instance.AverageTerrainHeight);

    /// <summary>The point, raised to this height above the land or the sea if it is lower.</summary>
    public static Vector3 AtLeast(Vector3 point, float clearance) => point with { Y = MathF.Max(point.Y, GetTerrainHeight(point) + clearance) };

    /// <summary>The horizontal direction; north for vertical offsets.</summary>
    public static Vector3 FlatHeading(Vector3 offset) => VectorMath.Horizontal(offset).LengthSquared() < 0.001f ? Vector3.UnitZ : Vector3.Normalize(VectorMath.Horizontal(offset));

    /// <param name="goal">The destination.</param>
    /// <param name="position">Position of the aircraft.</param>
    /// <param name="forward">Direction of its nose.</param>
    /// <param name="destDirection">Wanted direction of flight on arrival; null for any.</param>
    public abstract void PlanPath(Vector3 goal, Vector3 position, Vector3 forward, Vector3? destDirection = null);

    public virtual void SetWaypoints(ReadOnlySpan<Vector3> points, Vector3 origin, bool clampTerrain)
    {
        Begin(points.IsEmpty ? destination : points[^1]);
        foreach (Vector3 point in points)
            waypoints.Add(clampTerrain ? AtLeast(point, SafetyMargin) : point);
    }

    /// <summary>The point to steer at now. Called every physics step.</summary>
    public abstract Vector3 GetCurrentTarget(Vector3 position);

    /// <summary>Flies straight at a point and ignores the waypoints.</summary>
    /// <param name="point">The destination.</param>
    /// <param name="floor">Below this height above the ground, an aeroplane climbs instead.</param>
    public void FlyDirect(Vector3 point, float floor = FlighterPathFollower.EmergencyMargin) => (destination, directMode, _directFloor) = (point, true, floor);

    protected void Begin(Vector3 goal)
    {
        (destination, directMode, currentIndex) = (goal, false, 0);
        waypoints.Clear();
    }
}
