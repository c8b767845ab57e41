namespace Vantrel.Protocol;

/// <summary>Where units enter a battle, offline and on a server.</summary>
public static class SpawnRules
{
    /// <summary>Metres above their place at which aircraft begin.</summary>
    public const float AircraftAltitude = 500;

    /// <summary>A place with a unit this near is taken. Boats are long, and get under way slowly.</summary>
    private const float OccupancyRadius = 10, BerthRadius = 40;

    /// <summary>So long a place rests after it was given away, or longer if its unit is not there yet.</summary>
    public const float RestSeconds = 10;

    /// <summary>So long a boat waits for a wide berth. Where starts lie close together, somebody who stays at one would keep all others out.</summary>
    private const float BerthSeconds = 15;

    /// <summary>How far from a place all others must be.</summary>
    /// <param name="isBoat">Who is to begin there.</param>
    /// <param name="waited">In seconds.</param>
    public static float RoomFor(bool isBoat, double waited) => isBoat && waited < BerthSeconds ? BerthRadius : OccupancyRadius;
}
