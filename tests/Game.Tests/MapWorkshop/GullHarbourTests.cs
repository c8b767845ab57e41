/*
 * Checks one finished map as a place to fight on and as a design to edit. Most tests enter it in a
 * plain mode on a Battlefield of their own, then ask the game's managers, physics rays and the
 * navigation mesh about it. Some also let game time run, to see how a boat, a barrel or an
 * aircraft behaves. The last test copies the map's file among the player's maps and opens it in
 * the workshop instead. Two helpers at the end judge the depth below a point and the length of a
 * way on land.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

/// <summary>The example map that comes with the game.</summary>
public sealed class GullHarbourTests
{
    private const string Map = "Gull Harbour";

    /// <summary>
    /// Y is 0 whatever the height of the ground there, which works because LengthOfWay searches for
    /// walkable ground within 30 of its goal. Pass serves to compare the two sides, the other four
    /// must merely be reachable, and Square also picks the house that is shot at.
    /// </summary>
    private static readonly Vector3 Pass = new(9, 0, -62), Wood = new(45, 0, 20), Track = new(-215, 0, -62), Square = new(38, 0, 106), Shore = new(236, 0, 160);

    [Fact]
    public void Both_sides_start_on_even_ground_with_equal_ways_to_all_places()
    {
        // The first is an angle in degrees, the second a ratio between the sides' mean ways: 400 m
        // against 450 m passes (1.125), 400 m against 470 m does not (1.175).
        const float steepest = 12, longestDetour = 1.15f;
        using var field = new Battlefield();
        field.Enter(new PlainMode(), Map);
        var means = new List<float>();
        foreach (TeamManager.Team team in (TeamManager.Team[])[TeamManager.Team.red, TeamManager.Team.blue])
        {
            SceneObject[] starts = PointManager.Instance.GetSpawnPoints(team);
            Assert.Equal(12, starts.Length);
            Assert.All(Enum.GetValues<ESpawnPointType>().Where(static type => type != ESpawnPointType.InAirport), type => Assert.True(PointManager.Instance.HasSpawnPoint(type, team), $"{team} {type}"));

            // A spawn point can have several types; it belongs here as soon as OnGround is among
            // them.
            Vector3[] onGround = [.. starts.Where(static start => PointManager.Instance.GetSpawnPointTypes(start).Contains(ESpawnPointType.OnGround)).Select(static start => start.Transform.Position)];
            foreach (Vector3 start in onGround)
            {
                // The ray reaches 5 down, so a start that hangs higher than that above the ground
                // fails. The hit also gives the height and slope for the next check.
                Assert.True(Physics.Raycast(start, -Vector3.UnitY, out RayHit ground, 5, SceneLayers.EnvironmentMasks), $"{start} is in the air.");
                // The Y of a unit normal is the cosine of the slope. With 12 degrees it has to
                // exceed about 0.978, and the ground has to lie more than half a metre above the
                // sea.
                Assert.True(ground.Point.Y > OceanManager.Instance.GetSeaLevel() + 0.5f && ground.Normal.Y > MathF.Cos(steepest * MathF.PI / 180), $"{start} is wet or steep.");
                Assert.All([Wood, Track, Square, Shore], place => Assert.True(float.IsFinite(LengthOfWay(start, place)), $"There is no way from {start} to {place}."));
            }

            // These are the starts without OnGround among their types, for boats and aircraft, so
            // they need free depth below them rather than a floor.
            Assert.All(starts.Except(starts.Where(static start => PointManager.Instance.GetSpawnPointTypes(start).Contains(ESpawnPointType.OnGround))), AssertAfloatOrAloft);
            // Without a way to the pass, a length is infinite and so is the mean, and the
            // comparison after the loop then fails.
            means.Add(onGround.Average(static start => LengthOfWay(start, Pass)));
        }

        // The pattern turns down null as well as a single zone, so a space needs at least two.
        Assert.All(Enum.GetValues<ESpaceType>(), static space => Assert.True(PointManager.Instance.GetPatrolZones(space) is { Length: > 1 }, $"{space}"));
        Assert.All(PointManager.Instance.GetPatrolPoints(ESpaceType.OnWater), AssertAfloatOrAloft);
        // Red comes first in the loop above, hence index 0 for red and 1 for blue.
        Assert.True(means.Max() < means.Min() * longestDetour, $"Red has {means[0]:0} m to the pass, blue {means[1]:0} m.");
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void A_boat_sails_the_bay_a_house_collapses_a_barrel_rolls_and_the_minimap_fits_the_ground()
    {
        using var field = new Battlefield();
        field.Enter(new PlainMode(), Map);
        SceneObject berth = PointManager.Instance.GetSpawnPoints(TeamManager.Team.red).First(static point => PointManager.Instance.GetSpawnPointTypes(point).Contains(ESpawnPointType.OnWater));
        OfflineBotBattlePlayer captain = BattlePlayerManager.Instance.CreateOfflineBotPlayer(9, "Captain", null);
        captain.BotTeam = TeamManager.Team.red;
        GameModeManager.Instance.AddBattlePlayer(captain);
        captain.CreateVehicle(TestField.Info("elco80"), berth.Transform.Position, berth.Transform.Rotation);
        field.Game.RunUntil(() => captain.IsAlive, atMostSeconds: 30);

        // Of the houses that swap their model when destroyed, the one nearest to the square is
        // taken, so that both models can be checked after the hit.
        Building house = Scene.Collect<Building>().Where(static building => building.DestroyType == BuildingDestroyType.ByModelReplace)
            .MinBy(static building => Vector3.Distance(building.Transform.Position, Square))!;
        house.ApplyAmmoHit(house.Health);
        Assert.True(house.isDestroyed && house.DestroyedModel!.Active && !house.MainModel!.Active);

        RigidBody barrel = Scene.Collect<RigidBody>().First(static body => body.Object.Get<DIYMapItemComponent>()?.baseData.Name == "map-item-Barrel");
        Vector3 stood = barrel.Position;
        // An impulse of 3.5 times the mass changes the speed by 3.5 m/s, however heavy the barrel
        // is. It acts 0.85 above the barrel's position.
        barrel.AddForceAtPosition(new Vector3(3.5f * barrel.Mass, 0, 0), stood + Vector3.UnitY * 0.85f, ForceMode.Impulse);
        field.Game.Run(4);
        // Less than 1 means that the barrel stayed put, more than 30 that it shot away or fell
        // through the ground, since height counts in the distance too.
        Assert.InRange(Vector3.Distance(stood, barrel.Position), 1, 30);

        MiniMapData map = MiniMapGenManager.RenderMap();
        // A picture 800 wide that starts at -400 ends at 400, which is the same square that the
        // boat must not leave.
        Assert.Equal((800, -400, -400), (map.batchSize, map.batchs[0].startPoint.X, map.batchs[0].startPoint.Z));

        // The search starts at the berth with a distance of 0. It keeps the farthest place instead
        // of the last one, so a boat that has turned back by the end still counts.
        Vector3 farthest = berth.Transform.Position;
        for (int second = 0; second < 90; second++)
        {
            field.Game.Run(1);
            Vector3 boat = captain.Vehicle!.GetPosition();
            Assert.True(MathF.Max(MathF.Abs(boat.X), MathF.Abs(boat.Z)) < 400, $"The boat has left the map at {boat}.");
            farthest = Vector3.Distance(boat, berth.Transform.Position) > Vector3.Distance(farthest, berth.Transform.Position) ? boat : farthest;
        }

        Assert.True(Vector3.Distance(farthest, berth.Transform.Position) > 150, $"The boat came no farther than {farthest}.");
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void Aircraft_start_in_the_air_since_there_is_no_airfield()
    {
        using var field = new Battlefield();
        field.Enter(new PlainMode(), Map);
        OfflineBotBattlePlayer pilot = BattleSteps.Join(9, TeamManager.Team.red, TestField.Info("il2"));
        field.Game.RunUntil(() => pilot.IsAlive, atMostSeconds: 30);
        field.Game.Run(5);
        Assert.True(pilot.IsAlive && pilot.Vehicle!.GetPosition().Y > OceanManager.Instance.GetSeaLevel() + 100);
    }

    [Fact]
    public void Its_grass_comes_and_goes_with_the_setting()
    {
        // The grass is switched off before the map is entered, so the first check covers loading
        // with the setting, and the later ones cover changing it on a running map.
        using var field = new Battlefield();
        Choose(EToggleDefaultOption.closed);
        field.Enter(new PlainMode(), Map);
        Assert.Equal(0, Meadows());
        Choose(EToggleDefaultOption.opened);
        Assert.NotEqual(0, Meadows());
        Choose(EToggleDefaultOption.closed);
        Assert.Equal(0, Meadows());

        static void Choose(EToggleDefaultOption grass)
        {
            RPNGraphicSetting picture = CommonDataManager.Instance.GetRPNGraphic();
            picture.isFoliage = grass;
            picture.ApplyGraphic(EGraphicLevel.custom);
        }

        // Renderers that exist but are disabled do not count, so 0 does not require that they are
        // gone.
        static int Meadows() => Scene.Collect<AbstractGrassRenderer>().Count(static meadow => meadow.Enabled);
    }

    [Fact]
    public void Its_design_opens_in_the_workshop_like_one_of_the_player_s_own()
    {
        using var home = new MapHome();
        string maps = Path.Combine(GamePaths.Saves, "maps");
        Directory.CreateDirectory(maps);
        // The copy's file name has no space while the map is later asked for by its name with one,
        // so loading cannot rely on the two being equal.
        File.Copy(Path.Combine(GamePaths.GameData, "examples", "maps", $"{Map}.yaml"), Path.Combine(maps, "GullHarbour.yaml"));
        home.Restart();
        MapDIYGameMode mode = home.Enter();
        WorkshopOpResult answer = home.Ask(mode.LoadMapByNameAsync(Map));
        Assert.True(answer.Ok, answer.Message);
        DIYMapUserDefined design = UserDIYMapDataManager.Instance.GetUserDefine(Map)!;
        Assert.InRange(mode.RegisteredItems.Count, 1500, 2000);
        Assert.False(mode.HasUnsavedWork());
        // Both lists are sorted because their order is of no interest here. A lost, doubled or
        // foreign item still makes them differ.
        Assert.Equal(design.rules.Select(static rule => rule.ruleGuid).Order(StringComparer.Ordinal), mode.RegisteredItems.Select(static item => item.ruleGuid).Order(StringComparer.Ordinal));
        // The folders together have as many members as there are rules, so an item that was left
        // out of the folders shows as a shortfall.
        Assert.Equal(design.rules.Count, design.folders.Sum(static folder => folder.memberRuleGuids.Count));
        Assert.Empty(home.Game.Errors);
    }

    /// <summary>
    /// Casts a ray 3.5 down that ignores water: a hit means that the bottom is too close for a
    /// boat. A point high in the air passes for the same reason, as nothing solid is near below it.
    /// </summary>
    private static void AssertAfloatOrAloft(SceneObject point)
    {
        const float draught = 3.5f;
        Assert.False(Physics.Raycast(point.Transform.Position, -Vector3.UnitY, out _, draught, SceneLayers.NonWaterEnvironmentMasks), $"{point.Transform.Position} is aground.");
    }

    /// <summary>
    /// Moves both ends onto the navigation mesh, within 5 of the start and 30 of the goal, and adds
    /// up the legs of the path. For corners A, B and C, the list paired with itself shifted by one
    /// gives AB + BC. If an end finds no mesh or the path is just partial, the result is infinity,
    /// which callers read as "no way".
    /// </summary>
    private static float LengthOfWay(Vector3 from, Vector3 to)
    {
        const int walkable = 1 << NavArea.Walkable;
        var way = new NavPath();
        return NavMesh.SamplePosition(from, 5, walkable, out NavHit start) && NavMesh.SamplePosition(to, 30, walkable, out NavHit end)
            && NavMesh.CalculatePath(start.Position, end.Position, walkable, way) && way.Status == NavPathStatus.Complete
            ? way.Corners.Zip(way.Corners.Skip(1), Vector3.Distance).Sum() : float.PositiveInfinity;
    }
}
