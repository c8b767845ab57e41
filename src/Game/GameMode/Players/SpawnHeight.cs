namespace Vantrel.Core;

/// <summary>Where modes let a unit begin, given the place on the ground that it was granted.</summary>
public static class SpawnHeight
{
    /// <summary>In metres above the place.</summary>
    public const float Aircraft = SpawnRules.AircraftAltitude;

    /// <summary>Aircraft begin in flight, everything else on the spot.</summary>
    public static Vector3 For(VehicleInfo vehicle, Vector3 place, float altitude = Aircraft) =>
        vehicle.type == VehicleInfo.Type.Aviation ? place + new Vector3(0, altitude, 0) : place;
}
