namespace Vantrel.Protocol;

/// <summary>Rules for spawn points, offline and on a server.</summary>
public static class SpawnRules
{
    /// <summary>Metres added to the height of a spawn point for aircraft, which begin in flight.</summary>
    public const float AircraftAltitude = 500;

    /// <summary>Metres within which another unit blocks a spawn point. Boats are long, and get under way slowly.</summary>
    private const float OccupancyRadius = 10, BerthRadius = 40;

    /// <summary>Cool-down of a spawn point; offline it lasts at least until the unit has arrived.</summary>
    public const float RestSeconds = 10;

    /// <summary>
    /// Seconds for which a boat waits for a wide berth. After that, less space is enough: otherwise a player who stays at a spawn point would
    /// block all others close to it.
    /// </summary>
    private const float BerthSeconds = 15;

    /// <summary>Distance in metres that all other units must have from a spawn point.</summary>
    /// <param name="isBoat">Whether a boat is to begin there.</param>
    /// <param name="waited">Seconds that the unit has waited.</param>
    public static float RoomFor(bool isBoat, double waited) => isBoat && waited < BerthSeconds ? BerthRadius : OccupancyRadius;
}
