namespace Vantrel.Core;

/// <summary>The space in which units move.</summary>
[LuaApi]
public enum ESpaceType { OnGround = 0, OnWater = 1, InAir = 2 }

/// <summary>The unit types that may spawn at a spawn point. A point without it takes all.</summary>
public sealed class SpawnPointAttributeComponent : SceneComponent
{
    public static readonly IReadOnlyList<ESpawnPointType> DefaultSpawnPointTypes =
        [ESpawnPointType.OnGround, ESpawnPointType.OnWater, ESpawnPointType.InAirport, ESpawnPointType.InAir];

    public List<ESpawnPointType> spawnPointTypes = [];

    public void Init(IEnumerable<ESpawnPointType> types) => spawnPointTypes = [.. types];

    public static IReadOnlyList<ESpawnPointType> GetSpawnPointTypes(SpawnPointAttributeComponent? component) =>
        component?.spawnPointTypes ?? DefaultSpawnPointTypes;
}

/// <summary>The unit types that may patrol by way of a point. A point without it serves all.</summary>
public sealed class WayPointAttributeComponent : SceneComponent
{
    public static readonly IReadOnlyList<ESpaceType> DefaultWayPointTypes = [ESpaceType.OnGround, ESpaceType.OnWater, ESpaceType.InAir];

    public List<ESpaceType> spaceType = [];

    public static IReadOnlyList<ESpaceType> GetSpaceTypes(WayPointAttributeComponent? component) => component?.spaceType ?? DefaultWayPointTypes;

    /// <summary>The kind of space in which such a spawn point lies.</summary>
    public static ESpaceType SpaceOf(ESpawnPointType start) => start switch
    {
        ESpawnPointType.OnWater => ESpaceType.OnWater,
        ESpawnPointType.InAir => ESpaceType.InAir,
        _ => ESpaceType.OnGround
    };
}

/// <summary>Where the vehicle workshop puts what is being built.</summary>
public sealed class VehicleDIYPointAttributeComponent : SceneComponent;
