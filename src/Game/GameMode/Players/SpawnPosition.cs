namespace Vantrel.Core;

/// <summary>Where modes let a unit begin, given the place on the ground that it was granted.</summary>
public static class SpawnPosition
{
    /// <summary>In metres above the place.</summary>
    public const float Aircraft = SpawnRules.AircraftAltitude;

    /// <summary>So far behind their start aircraft begin where two sides fight.</summary>
    private const float Approach = 1500;

    /// <summary>Aircraft begin in flight, everything else on the spot.</summary>
    public static Vector3 For(VehicleInfo vehicle, Vector3 position, float altitude = Aircraft) =>
        vehicle.type == VehicleInfo.Type.Aviation ? position + new Vector3(0, altitude, 0) : position;

    /// <summary>At a start that faces the other side's.</summary>
    public static Vector3 Facing(VehicleInfo vehicle, Transform start) => vehicle.type == VehicleInfo.Type.Aviation ? GetAircraftStart(start) : start.Position;

    /// <summary>For aircraft. Over the start itself, they would meet the enemy's nose to nose, with all guns in range.</summary>
    public static Vector3 GetAircraftStart(Transform start) =>
        FlightPathFollowerBase.AtLeast(start.Position + new Vector3(0, Aircraft, 0) - FlightPathFollowerBase.FlatHeading(start.Forward) * Approach, Aircraft);

    /// <summary>A place below the ground or the water comes up: a zone lies at one height and slopes do not, and maps change.</summary>
    public static Vector3 SnapToSurface(Vector3 position)
    {
        // What stands on it stays as it is.
        const float reach = 1000, touch = 0.01f;
        bool isBelow = Physics.Raycast(position + Vector3.UnitY * reach, -Vector3.UnitY, out RayHit surface, reach - touch, 1 << SceneLayers.TerrainLayer | 1 << SceneLayers.WaterLayer);
        return isBelow ? surface.Point : position;
    }
}
