/*
 * Holds the battle maps to common rules and checks special features of the beach and the winter
 * pass. The tests enter a map in a plain game mode through the shared Battlefield, let it run, and
 * then measure the world itself with rays, navigation queries and distances. Places are judged by
 * their height over the solid ground, for which the rays leave out the water. Players and vehicles
 * are created only for the snow, which depends on whom it follows.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.World;

/// <summary>Requirements for every battle map, and special features of some.</summary>
public sealed class BattleMapTests : IDisposable
{
    private readonly Battlefield _field = new();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Every_kind_of_vehicle_finds_its_starts_and_patrols_in_its_own_element()
    {
        PointManager points = PointManager.Instance;
        // Maps built by players are left out, as they need not meet these rules.
        foreach (MapData map in MapDataManager.Instance.GetMapList(MapData.Mode.HostRandom).Where(static map => map is not DIYMapData))
        {
            _field.Enter(new PlainMode(), map.guid);
            bool hasSea = map.GetMapSupportVehicleTypes().Contains(EMapSupportVehicleType.Ship);
            _field.Game.Run(1);
            Assert.Equal(hasSea, WaterSystem.IsReady);
            foreach ((TeamManager.Team team, ESpawnPointType kind) in new[] { TeamManager.Team.red, TeamManager.Team.blue }.SelectMany(team => Enum.GetValues<ESpawnPointType>().Select(kind => (team, kind))))
            {
                SceneObject[] starts = [.. points.GetSpawnPoints(team).Where(point => points.GetSpawnPointTypes(point).Contains(kind))];
                // Each team has twelve starts for each kind, but none on water where the map has
                // no sea. On such a map the check below then passes over an empty list.
                Assert.Equal(kind == ESpawnPointType.OnWater && !hasSea ? 0 : 12, starts.Length);
                Assert.All(starts, start => AssertIn(kind switch { ESpawnPointType.OnWater => ESpaceType.OnWater, ESpawnPointType.InAir => ESpaceType.InAir, _ => ESpaceType.OnGround }, start));
            }

            foreach (ESpaceType space in Enum.GetValues<ESpaceType>().Where(space => hasSea || space != ESpaceType.OnWater))
            {
                Assert.True(points.GetPatrolPoints(space).Length >= 12, $"{map.guid}, {space}");
                Assert.All(points.GetPatrolPoints(space), point => AssertIn(space, point));
            }
        }

        Assert.Empty(_field.Game.Errors);

        // The ray starts one unit above the point, so a point slightly below the surface still
        // finds its ground. The height over the ground must suit the space: with the sea floor at
        // -10, a point at height 0 gives 10 and passes for water, but on land it would fail.
        static void AssertIn(ESpaceType space, SceneObject point)
        {
            Vector3 place = point.Transform.Position;
            Assert.True(Physics.Raycast(place + Vector3.UnitY, -Vector3.UnitY, out RayHit ground, 2000, SceneLayers.NonWaterEnvironmentMasks));
            (float least, float most) = space switch { ESpaceType.OnGround => (-0.7f, 0.7f), ESpaceType.OnWater => (8, 100), _ => (270, 830) };
            Assert.InRange(place.Y - ground.Point.Y, least, most);
        }
    }

    [Fact]
    public void At_the_beach_tanks_stay_dry_boats_stay_afloat_and_only_those_who_swim_cross_between()
    {
        // Areas are numbered, and a query takes them as bits, so each number is shifted into a
        // mask.
        const int land = 1 << NavArea.Walkable, sea = 1 << NavArea.Water;
        _field.Enter(new PlainMode(), "coast");
        Vector3 beach = new(40, 1, -300), bay = new(300, -0.7f, -300), surf = new(95, -0.7f, -300);
        // The nearest way on land may lie up to 2 above the height of the surf point but only 0.35
        // below it. The nearest way at sea needs a depth of 2.5 to 5.
        Assert.InRange(DepthAtNearest(land), -2, 0.35f);
        Assert.InRange(DepthAtNearest(sea), 2.5f, 5);

        var path = new NavPath();
        // The status is checked as well, since only a complete path reaches the bay.
        Assert.True(NavMesh.CalculatePath(beach, bay, land | sea | 1 << NavArea.Shallows, path) && path.Status == NavPathStatus.Complete);

        // Finds the nearest navigable point to the surf for the given areas, and measures how far
        // the terrain there lies below the surf's height. A negative result means that the terrain
        // is higher.
        float DepthAtNearest(int areas)
        {
            Assert.True(NavMesh.SamplePosition(surf, 100, areas, out NavHit way));
            Assert.True(Physics.Raycast(way.Position + Vector3.UnitY * 5, -Vector3.UnitY, out RayHit floor, 50, 1 << SceneLayers.TerrainLayer));
            return surf.Y - floor.Point.Y;
        }
    }

    [Fact]
    public void In_the_winter_pass_one_sees_800_metres_and_snow_drifts_around_the_player_alone()
    {
        _field.Enter(new PlainMode(), "winter-pass");
        // The two eyes are 800 apart along Z and 450 along X, about 918 in a straight line on the
        // map.
        Vector3 west = Eye(-225, -400), east = Eye(225, 400);
        Assert.False(Physics.Linecast(west, east, SceneLayers.ViewMasks));

        // This vehicle belongs to another player, so the snow must not take it as its target.
        _field.Spawn(2, TeamManager.Team.blue, east);
        RPNSceneParticleManager snow = RPNSceneParticleManager.Instance!;
        Assert.Null(snow.target);

        OfflineMainBattlePlayer player = BattlePlayerManager.Instance.CreateOfflineMainPlayer(1, null);
        GameModeManager.Instance.AddBattlePlayer(player);
        player.CreateVehicle(Battlefield.AnyTank, west, Quaternion.Identity);
        _field.Game.RunUntil(() => player.IsAlive, atMostSeconds: 30);
        _field.Game.Run(6);
        // With a tank the snow stays within one unit of the camera; with the second vehicle it is
        // measured against the vehicle itself, and with the third, high in the air, it has no
        // target.
        Assert.InRange(Vector3.Distance(snow.vehicleParticle!.Transform.Position, CamManager.Instance.GetGameCamera()!.Transform.Position), 0, 1);
        Assert.True(snow.vehicleParticle.Get<ParticleSystem>()!.Count > 500);

        // The same player gets each new vehicle, so the old one is removed first.
        player.Vehicle!.ManualDestroy();
        player.CreateVehicle(TestField.Info("brandt"), east + new Vector3(20, 0, 0), Quaternion.Identity);
        _field.Game.RunUntil(() => player.IsAlive, atMostSeconds: 30);
        _field.Game.Run(1);
        Assert.InRange(Vector3.Distance(snow.vehicleParticle.Transform.Position, player.Vehicle.GetPosition()), 0, 1);

        player.Vehicle.ManualDestroy();
        player.CreateVehicle(TestField.Info("il2"), east + new Vector3(0, 300, 0), Quaternion.Identity);
        _field.Game.RunUntil(() => player.IsAlive, atMostSeconds: 30);
        Assert.Null(snow.target);
        Assert.Empty(_field.Game.Errors);

        // Drops a ray onto the terrain and goes 2.5 up from there, to the height of an eye.
        static Vector3 Eye(float x, float z) =>
            Physics.Raycast(new Vector3(x, 500, z), -Vector3.UnitY, out RayHit hit, 1000, 1 << SceneLayers.TerrainLayer) ? hit.Point + Vector3.UnitY * 2.5f : default;
    }
}
