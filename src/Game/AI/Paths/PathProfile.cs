namespace Vantrel.Core;

/// <summary>
/// Path settings for one kind of unit. Cost weights are in metres: a sharp turn of weight 1 is
/// worth a detour of up to a metre.
/// </summary>
public sealed record PathProfile
{
    // Vehicles that turn badly avoid turns, and wide ones keep farther from walls.
    public static readonly PathProfile HeavyTank = new() { turnWeight = 1.5f, cornerRadius = 5, vehicleRadius = 3 };
    public static readonly PathProfile MBT = new() { turnWeight = 1, cornerRadius = 4.5f, vehicleRadius = 2.8f };
    public static readonly PathProfile MediumTank = new() { turnWeight = 0.8f, cornerRadius = 4, vehicleRadius = 2.5f };
    public static readonly PathProfile LightTank = new() { turnWeight = 0.5f, cornerRadius = 3, vehicleRadius = 2 };
    public static readonly PathProfile TD = new() { turnWeight = 1.2f, cornerRadius = 4.5f, vehicleRadius = 2.5f };
    public static readonly PathProfile SPG = TD;
    public static readonly PathProfile Wheels = new() { turnWeight = 0.3f, cornerRadius = 3, vehicleRadius = 2 };
    public static readonly PathProfile Default = MediumTank;
    public static readonly PathProfile Infantry = new()
    {
        turnWeight = 0.2f,
        cornerRadius = 1,
        vehicleRadius = 0.5f,
        shoreClearance = 2,
        crowdingWeight = 15,
        noiseWeight = 4,
        heuristicWeight = 1.2f
    };

    /// <summary>Cost of turning round.</summary>
    public float turnWeight { get; init; } = 1;

    /// <summary>Cost of squeezing past a wall.</summary>
    public float wallWeight { get; init; } = 0.8f;

    /// <summary>Discount of a wide passage.</summary>
    public float widthWeight { get; init; } = 0.3f;

    /// <summary>Cost of crowded places.</summary>
    public float crowdingWeight { get; init; } = 30;

    /// <summary>Cost of random noise. It differs between vehicles, so that not all take the same road.</summary>
    public float noiseWeight { get; init; } = 8;

    /// <summary>Weight of the A* heuristic. Above 1 the search is faster, but may miss the best path.</summary>
    public float heuristicWeight { get; init; } = 1.3f;

    /// <summary>The search crosses no edge between two triangles that is shorter than this, in metres.</summary>
    public float minClearance => 2;

    /// <summary>Half the width that a path allows for the vehicle, in metres.</summary>
    public float vehicleRadius { get; init; } = 2;

    /// <summary>Preferred distance from the shore, in metres. The mesh keeps its distance from walls, but not from water.</summary>
    public float shoreClearance { get; init; } = 8;

    /// <summary>Corners are rounded from at most this many metres before them.</summary>
    public float cornerRadius { get; init; } = 4;

    /// <summary>Straight segments longer than this, in metres, are bent a little.</summary>
    public float maxSegmentLength { get; init; } = 50;

    public static PathProfile FromVehicleType(VehicleType type) => type switch
    {
        VehicleType.LT => LightTank,
        VehicleType.HT => HeavyTank,
        VehicleType.TD => TD,
        VehicleType.SPG => SPG,
        VehicleType.MBT => MBT,
        VehicleType.Wheels => Wheels,
        _ => Default
    };
}
