using System.Numerics;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Network.Battle;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;
using Vector3 = System.Numerics.Vector3;

namespace Vantrel.Tests;

public sealed class BattleScenesTests
{
    /// <summary>
    /// A battle server has no map, and spawns aircraft at a fixed height above the spawn points. On this map, there are mountains behind these
    /// points, and no aircraft may start inside them.
    /// </summary>
    [Fact]
    public void Aircraft_begin_far_apart_and_above_the_land()
    {
        using var field = new Battlefield();
        field.Enter(new PlainMode(), "winter-pass");
        BattleScenePoint scene = SpawnPointCollector.Collect();
        Vector3[] tanks = [PlacesOf(scene.TeamAPoints, Network.Lobby.ESpawnPointType.ESpawnPointTypeOnGround)[0], PlacesOf(scene.TeamBPoints, Network.Lobby.ESpawnPointType.ESpawnPointTypeOnGround)[0]];
        Vector3[] red = PlacesOf(scene.TeamAPoints, Network.Lobby.ESpawnPointType.ESpawnPointTypeInAir), blue = PlacesOf(scene.TeamBPoints, Network.Lobby.ESpawnPointType.ESpawnPointTypeInAir);
        Assert.All(red, place => Assert.All(blue, other => Assert.InRange(Vector3.Distance(place, other), Vector3.Distance(tanks[0], tanks[1]) + 2000, 10_000)));
        Assert.All(red.Concat(blue), static place =>
            Assert.False(Physics.Raycast(place + new Vector3(0, SpawnRules.AircraftAltitude, 0), -Vector3.UnitY, out _, SpawnRules.AircraftAltitude - 1, 1 << SceneLayers.TerrainLayer)));
    }

    private static Vector3[] PlacesOf(List<Point> points, Network.Lobby.ESpawnPointType kind) =>
        [.. points.Where(point => point.SpawnPointTypes.Contains(kind)).Select(static point => point.Transform!.Position!).Select(static place => new Vector3(place.X, place.Y, place.Z))];
}
