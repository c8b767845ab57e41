namespace Vantrel.Core;

/// <summary>Leads an aeroplane, usually along wide turns and gentle slopes high above the land.</summary>
public sealed class FlighterPathFollower : FlightPathFollowerBase
{
    public const float TurnRadius = 1200;

    /// <summary>Below this height above the ground the aeroplane usually leaves its path and climbs.</summary>
    public const float EmergencyMargin = 150;

    private const float EmergencyClimbHeight = 500;
    private const float WaypointSpacing = 250, CloseEnough = 75;

    /// <summary>Usual maximum slopes of a path, in metres of height for each metre of distance.</summary>
    private const float MaxClimbRate = 0.3f, MaxDescentRate = 0.5f;

    /// <summary>Start of the path, from which the first leg leads to the first waypoint.</summary>
    private Vector3 _planOrigin;
    private bool _smoothPath;

    /// <summary>Added to the minimum height of the paths: on one level, aircraft with the same destination would collide there.</summary>
    public float Separation { get; init; }

    protected override float SafetyMargin => 800 + Separation;

    public bool IsNearDestination(Vector3 position, float threshold) => Vector3.Distance(position, destination) < threshold;

    public override void PlanPath(Vector3 goal, Vector3 position, Vector3 forward, Vector3? destDirection = null)
    {
        Begin(goal);
        (_planOrigin, _smoothPath) = (position, true);
        bool hasDirection = destDirection is { } given && VectorMath.Horizontal(given).LengthSquared() > 0.001f;
        if (hasDirection || VectorMath.Horizontal(goal - position).LengthSquared() >= 1)
        {
            float arrival = DubinsPath.ToHeading(OnMap(hasDirection ? destDirection!.Value : goal - position));
            DiscretizeDubinsPath(DubinsPath.SolveDubins(OnMap(position), DubinsPath.ToHeading(OnMap(FlatHeading(forward))), OnMap(goal), arrival, TurnRadius));
        }

        if (waypoints.Count == 0 || VectorMath.Horizontal(waypoints[^1] - goal).Length() > CloseEnough)
            waypoints.Add(AtLeast(goal, SafetyMargin));

        static Vector2 OnMap(Vector3 point) => new(point.X, point.Z);
    }

    public override void SetWaypoints(ReadOnlySpan<Vector3> points, Vector3 origin, bool clampTerrain)
    {
        base.SetWaypoints(points, origin, clampTerrain);
        (_planOrigin, _smoothPath) = (origin, false);
    }

    public override Vector3 GetCurrentTarget(Vector3 position)
    {
        if (position.Y - GetTerrainHeight(position) < Floor)
            return position + Vector3.UnitY * EmergencyClimbHeight;
        if (directMode)
            return destination;

        while (HasWaypointsLeft && HasPassed(currentIndex, position))
            currentIndex++;
        if (!HasWaypointsLeft)
            return destination;
        return _smoothPath && currentIndex + 1 < waypoints.Count ? (waypoints[currentIndex] + waypoints[currentIndex + 1]) / 2 : waypoints[currentIndex];
    }

    /// <summary>Whether the aeroplane has flown past a waypoint, at any distance to the side.</summary>
    private bool HasPassed(int index, Vector3 position)
    {
        Vector3 leg = VectorMath.Horizontal(waypoints[index] - (index == 0 ? _planOrigin : waypoints[index - 1]));
        return leg.LengthSquared() < 0.001f || Vector3.Dot(position - waypoints[index], leg) >= 0;
    }

    private void DiscretizeDubinsPath(DubinsPath path)
    {
        if (path.totalLength < 1)
            return;

        float before = 0;
        foreach (float length in (ReadOnlySpan<float>)[path.len0, path.len1, path.len2])
        {
            int count = length < 0.1f ? 0 : (int)MathF.Ceiling(length / WaypointSpacing);
            for (int i = 1; i <= count; i++)
            {
                float flown = before + length * i / count;
                float climb = Math.Clamp((destination.Y - _planOrigin.Y) * flown / path.totalLength, -MaxDescentRate * flown, MaxClimbRate * flown);
                Vector2 position = path.GetPointAt(flown);
                waypoints.Add(AtLeast(new Vector3(position.X, _planOrigin.Y + climb, position.Y), SafetyMargin));
            }

            before += length;
        }
    }
}
