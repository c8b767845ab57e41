namespace Vantrel.Core;

/// <summary>Leads a helicopter along straight lines. It travels and sinks by leaning forward, and climbs by flying level.</summary>
public sealed class HelicopterPathFollower : FlightPathFollowerBase
{
    private const float GuidancePitchAngle = 45, GuidanceLookAhead = 200, ArrivalRadius = 50, WaypointSpacing = 150;

    /// <summary>Look-ahead for higher land: range and sample spacing, in metres.</summary>
    private const float LandAhead = 400, LandStep = 100;

    private static readonly float GuidanceTan = MathF.Tan(GuidancePitchAngle * Turn.ToRadians);

    protected override float SafetyMargin => 80;

    public override void PlanPath(Vector3 goal, Vector3 position, Vector3 forward, Vector3? destDirection = null)
    {
        Begin(goal);
        int count = Math.Max(1, (int)MathF.Ceiling(VectorMath.Horizontal(goal - position).Length() / WaypointSpacing));
        for (int i = 1; i <= count; i++)
            waypoints.Add(AtLeast(Vector3.Lerp(position, goal, (float)i / count), SafetyMargin));
    }

    public override Vector3 GetCurrentTarget(Vector3 position)
    {
        // A hovering helicopter only points its nose at the destination.
        if (directMode)
            return destination;

        while (HasWaypointsLeft && VectorMath.Horizontal(waypoints[currentIndex] - position).Length() <= ArrivalRadius)
            currentIndex++;
        return ComputeGuidance(position, HasWaypointsLeft ? waypoints[currentIndex] : destination);
    }

    private Vector3 ComputeGuidance(Vector3 position, Vector3 target)
    {
        float distance = VectorMath.Horizontal(target - position).Length();
        Vector3 offset = distance > 0.01f ? VectorMath.Horizontal(target - position) / distance : Vector3.UnitZ;

        // A helicopter cannot climb as steeply as mountains do, so land ahead counts as if it were already below.
        float land = GetTerrainHeight(position);
        for (float ahead = LandStep; ahead <= LandAhead; ahead += LandStep)
            land = MathF.Max(land, GetTerrainHeight(position + offset * ahead));

        // The nearer the ground, the flatter the descent: a helicopter needs long to pull out of a dive.
        float clearance = position.Y - land - SafetyMargin, lookAhead = clearance > 0 ? MathF.Min(distance, GuidanceLookAhead) : GuidanceLookAhead;
        return position + offset * lookAhead - Vector3.UnitY * Math.Clamp(clearance, 0, lookAhead * GuidanceTan);
    }
}
