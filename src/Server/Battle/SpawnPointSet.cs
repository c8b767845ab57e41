using Network.Battle;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>Spawn points of the map. The server has no maps, so a game in the room sends them.</summary>
internal sealed class SpawnPointSet
{
    private const int MaxPoints = 1024;

    private SpawnPoint[] _red = [], _blue = [];

    public bool IsKnown { get; private set; }

    public void Learn(BattleScenePoint scene)
    {
        _red = Read(scene.TeamAPoints);
        _blue = Read(scene.TeamBPoints);
        IsKnown = true;
    }

    /// <summary>Spawn points of a side, or those of the other if it has none.</summary>
    public SpawnPoint[] Of(ETeam team)
    {
        (SpawnPoint[] own, SpawnPoint[] others) = team == ETeam.ETeamRed ? (_red, _blue) : (_blue, _red);
        return own.Length > 0 ? own : others;
    }

    /// <summary>Finds the free spawn point that was used least recently, so that nobody appears in another vehicle; null if there is none.</summary>
    public static SpawnPoint? FindFree(IEnumerable<SpawnPoint> places, ESpawnPointType kind, IEnumerable<BattleVehicle> vehicles, double askedAt, double now)
    {
        float room = SpawnRules.RoomFor(isBoat: kind == ESpawnPointType.ESpawnPointTypeOnWater, now - askedAt);
        return places
            .Where(place => place.Suits(kind) && now - place.UsedAt >= SpawnRules.RestSeconds
                && !vehicles.Any(vehicle => Vector3.Distance(vehicle.Pose.Position!, place.Transform.Position!) < room))
            .MinBy(static place => place.UsedAt);
    }

    private static SpawnPoint[] Read(List<Point> points) =>
    [
        .. points.Take(MaxPoints).Where(static point => point.Transform is { Position: not null, Rotation: not null })
            .Select(static point => new SpawnPoint(point.Transform!, [.. point.SpawnPointTypes]))
    ];
}

/// <param name="Kinds">Empty if all vehicles may enter there.</param>
internal sealed record SpawnPoint(Transform Transform, ESpawnPointType[] Kinds)
{
    public double UsedAt { get; set; } = double.NegativeInfinity;

    /// <summary>
    /// Whether the spawn point suits a vehicle that asks for this kind. Aircraft ask for an airfield, but many maps only have points in the
    /// air. Vehicles without a preference start on the ground.
    /// </summary>
    public bool Suits(ESpawnPointType kind) => Kinds.Length == 0 || Kinds.Contains(kind)
        || kind == ESpawnPointType.ESpawnPointTypeInAirport && Kinds.Contains(ESpawnPointType.ESpawnPointTypeInAir)
        || kind == ESpawnPointType.ESpawnPointTypeUnspecified && Kinds.Contains(ESpawnPointType.ESpawnPointTypeOnGround);
}
