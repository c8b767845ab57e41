namespace Vantrel.Core;

/// <summary>Converts a start point into the position where a unit spawns.</summary>
public static class SpawnPosition
{
    /// <summary>In metres, added to the height of the start point.</summary>
    public const float Aircraft = SpawnRules.AircraftAltitude;

    /// <summary>Distance in metres at which aircraft begin behind a start point that faces the other side.</summary>
    private const float Approach = 1500;

    /// <summary>Aircraft begin in flight, other units at the start point.</summary>
    public static Vector3 For(VehicleInfo vehicle, Vector3 position, float altitude = Aircraft) =>
        vehicle.type == VehicleInfo.Type.Aviation ? position + new Vector3(0, altitude, 0) : position;

    /// <summary>The position where a unit spawns, given a start point that is directed towards the other side.</summary>
    public static Vector3 Facing(VehicleInfo vehicle, Transform start) => vehicle.type == VehicleInfo.Type.Aviation ? GetAircraftStart(start) : start.Position;

    /// <summary>
    /// The position of an aircraft: above the start point and far behind it. Directly
    /// above it, aircraft of both sides would begin with each other in range.
    /// </summary>
    public static Vector3 GetAircraftStart(Transform start) =>
        FlightPathFollowerBase.AtLeast(start.Position + new Vector3(0, Aircraft, 0) - FlightPathFollowerBase.FlatHeading(start.Forward) * Approach, Aircraft);

    /// <summary>
    /// Raises a position that lies below the ground or the water. That happens in zones
    /// on a slope, since a zone has a single height, and after changes to the map.
    /// </summary>
    public static Vector3 SnapToSurface(Vector3 position)
    {
        // The margin leaves positions on the surface unchanged.
        const float reach = 1000, touch = 0.01f;
        bool isBelow = Physics.Raycast(position + Vector3.UnitY * reach, -Vector3.UnitY, out RayHit surface, reach - touch, 1 << SceneLayers.TerrainLayer | 1 << SceneLayers.WaterLayer);
        return isBelow ? surface.Point : position;
    }
}
