/*
 * Checks that another map, loaded through a SubScene item, serves only as land: its ground and
 * blocks come and go with the item, while the player's map keeps its own light, camera, game mode
 * and start points. A test names the landscape in the item's properties, then calls
 * InvokeMethod(0) to load it and waits until something of it can be found in the scene. Way and
 * LengthOf measure the bots' route through the valley. The class has no base that checks the log,
 * so each test does it.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

/// <summary>River Valley and other maps as the landscape of a player's own map.</summary>
public sealed class MapSubSceneTests
{
    /// <summary>Positions on the road through the valley, before the bridge and behind it.</summary>
    private static readonly Vector3 South = new(-140, 0, -150), North = new(60, 0, 230);

    [Fact]
    public void Only_the_land_comes_and_goes()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        // Taken before the valley is loaded, like the number of lights, so that anything added
        // later must have come from the valley.
        Atmosphere ours = SceneAtmosphere.Find()!;
        int lights = Scene.Collect<Light>().Count(static light => light.IsWorking);
        DIYMapItemComponent item = PlaceValley(home);
        Assert.True(HasLand());
        Assert.Equal([ours], Scene.Collect<Atmosphere>());
        Assert.Equal(lights, Scene.Collect<Light>().Count(static light => light.IsWorking));
        Assert.Empty(Scene.WithTag(nameof(eTag.TeamAStartPoint)));
        // The valley's patrol points stay, unlike its start points, which would compete with the
        // player's own.
        Assert.NotEmpty(Scene.WithTag(nameof(eTag.PatorlPoint)));

        // The landscape's river sets the sea level until the map has a sea of its own.
        float river = OceanManager.Instance.GetSeaLevel();
        Assert.InRange(river, -50, 50);
        // Three above the river, so that the map's own sea can be told from the river's level.
        MapDIYGameMode.ApplyOceanState(enabled: true, river + 3);
        Assert.Equal(river + 3, OceanManager.Instance.GetSeaLevel());
        DIYMapCreateUtil.BuildNavigation();
        NavMeshData ways = NavMesh.Triangulation;
        Assert.NotEmpty(ways.Vertices);
        mode.DeleteItems([item]);
        home.Game.Run(0.2f);
        Assert.False(HasLand());
        // Deleting the land must not touch the ways that were built: the same object is still in
        // place.
        Assert.Same(ways, NavMesh.Triangulation);
        Assert.Equal(river + 3, OceanManager.Instance.GetSeaLevel());

        // Switched off first, so that the sea found after the undo must have come back with the
        // river.
        MapDIYGameMode.ApplyOceanState(enabled: false, 0);
        mode.RollCommand();
        // Undoing the deletion loads the landscape again, which takes time.
        home.Game.RunUntil(HasLand, atMostSeconds: 60);
        home.Game.RunUntil(static () => OceanManager.Instance.IsOceanEnabled, atMostSeconds: 5);
        mode.ReDoCommand();
        home.Game.Run(0.2f);
        Assert.False(OceanManager.Instance.IsOceanEnabled);
        Assert.Empty(home.Game.Errors);
    }

    [Fact]
    public void Bots_go_round_a_wall_that_stands_across_the_road()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        PlaceValley(home);
        DIYMapCreateUtil.BuildNavigation();
        List<Vector3> before = Way();
        (Vector3 from, Vector3 to) = before.Zip(before.Skip(1)).MaxBy(static leg => Vector3.Distance(leg.First, leg.Second));
        // Turns the wall's long side across the longest leg of the route. A leg along Z gives 0
        // degrees and one along X gives 90; the wall is 40 wide and 4 thick.
        var across = new Vector3(0, MathF.Atan2(to.X - from.X, to.Z - from.Z) * Turn.ToDegrees, 0);
        home.Ask(mode.PlaceAsync(MapHome.Item("AirWall"), (from + to) / 2, across, new Vector3(40, 60, 4)));
        home.Place("RedStart", OnLand(South));
        home.Place("BlueStart", OnLand(North));
        home.Place("Patrol", OnLand(new Vector3(0, 0, 150)));
        Assert.True(mode.SaveMapChecked("Blocked", overwrite: false) is var saved && saved.Ok, saved.Message);
        home.Leave();

        // Played from the saved map in another mode, so the wall must have been saved and must
        // count when the ways are built.
        home.Game.Enter(new PlainMode(), MapDataManager.Instance.GetMapData("Blocked"));
        // The only start is the player's own; the valley's must not have come along.
        Assert.Single(Scene.WithTag(nameof(eTag.TeamAStartPoint)));
        List<Vector3> after = Way();
        // The margin of 5 keeps small differences between two calculations from passing as a
        // detour.
        Assert.True(LengthOf(after) > LengthOf(before) + 5, $"{LengthOf(before)} m without the wall, {LengthOf(after)} m with it.");
        Assert.Empty(home.Game.Errors);
    }

    [Fact]
    public void The_stage_of_the_rewards_is_land_too()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Open();
        Camera view = CamManager.Instance.GetGameCamera()!;
        DIYMapItemComponent item = home.Place("SubScene");
        Assert.True(home.Ask(mode.SetItemPropertiesAsync(item.ruleGuid, """{"pickMapDataName":"battlereward"}""")).Ok);
        item.InvokeMethod(0);
        // Either a sea or more than 50 meshes is taken as the sign that the stage has arrived.
        home.Game.RunUntil(static () => Scene.Collect<SceneOceanComponent>().Count > 0 || Scene.Collect<MeshRenderer>().Count > 50, atMostSeconds: 30);
        // Gives the stage time to start a mode, camera or screen of its own, which the checks
        // below would notice.
        home.Game.Run(5);
        Assert.Same(mode, GameModeManager.Instance.GetGameMode());
        Assert.Same(view, CamManager.Instance.GetGameCamera());
        Assert.False(UIManager.Instance.IsUIShown(UIEnum.BATTLE_REWARD_UI));
        Assert.Empty(home.Game.Errors);
    }

    [Fact]
    public void A_map_in_a_single_file_is_land_too()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        // The file has to be registered before an item can name it.
        RvlResourceManager.Instance.AddFileInfo(new FileInfo(Path.Combine(GamePaths.GameData, "samples", "yard.rfl")));
        DIYMapItemComponent item = home.Place("SubScene");
        Assert.True(home.Ask(mode.SetItemPropertiesAsync(item.ruleGuid, """{"pickMapDataName":"yard.rfl"}""")).Ok);
        item.InvokeMethod(0);
        home.Game.RunUntil(HasWall, atMostSeconds: 30);
        home.Place("RedStart", new Vector3(0, 1, -100));
        home.Place("BlueStart", new Vector3(0, 1, 100));
        home.Place("Patrol", new Vector3(60, 1, 0));

        // The player's own ground beside the landscape does not remove the landscape's blocks.
        home.Place("Meadow", new Vector3(250, 0, -250));
        Assert.True(mode.SaveMapChecked("Yard", overwrite: false) is var saved && saved.Ok, saved.Message);
        home.Leave();

        home.Game.Enter(new PlainMode(), MapDataManager.Instance.GetMapData("Yard"));
        Assert.True(HasWall());
        Assert.Single(Scene.WithTag(nameof(eTag.TeamAStartPoint)));
        var way = new NavPath();
        // A straight path has two corners, so more than two means that it goes round the wall.
        Assert.True(NavMesh.CalculatePath(new Vector3(0, 0, -100), new Vector3(0, 0, 100), 1, way) && way.Status == NavPathStatus.Complete && way.Corners.Count > 2);
        Assert.Empty(home.Game.Errors);
        home.Leave();

        // While the landscape's file is missing, the item stays unchanged.
        home.Restart();
        // The restart has dropped the file's registration but kept the saved map, so loading must
        // name the missing file.
        mode = home.Enter();
        home.Ask(mode.LoadMapByNameAsync("Yard"));
        Assert.Contains("yard.rfl", GameDialog.Question);
        // Saved while the file is missing. The wall found after the next load proves that the item
        // still names its landscape.
        Assert.True(mode.SaveMapChecked("Yard", overwrite: true).Ok);
        RvlResourceManager.Instance.AddFileInfo(new FileInfo(Path.Combine(GamePaths.GameData, "samples", "yard.rfl")));
        home.Ask(mode.LoadMapByNameAsync("Yard"));
        Assert.True(HasWall());
        // The points were placed at X = 0, 0 and 60, and must still be there after saving and
        // loading, within 1.
        Assert.All(mode.RegisteredItems.OfType<DIYMapTagItemComponent>(), static point => Assert.InRange(point.Transform.Position.X, -1, 61));

        // A line of 40 through the middle at height 2, which only objects on the building layer
        // can block.
        static bool HasWall() => Physics.Linecast(new Vector3(0, 2, -20), new Vector3(0, 2, 20), 1 << SceneLayers.BuildingLayer);
    }

    /// <summary>
    /// Counts ground of any origin, so it tells something about the landscape only while the player
    /// has placed no ground.
    /// </summary>
    private static bool HasLand() => Scene.Collect<TerrainCollider>().Count > 0;

    private static DIYMapItemComponent PlaceValley(MapHome home)
    {
        DIYMapItemComponent item = home.Place("SubScene");
        WorkshopOpResult answer = home.Ask(home.Mode.SetItemPropertiesAsync(item.ruleGuid, """{"pickMapDataName":"river-valley"}"""));
        Assert.True(answer.Ok, answer.Message);

        // An impatient player presses twice, and the landscape still loads.
        item.InvokeMethod(0);
        item.InvokeMethod(0);
        home.Game.RunUntil(HasLand, atMostSeconds: 60);
        home.Game.Run(0.2f);
        return item;
    }

    /// <summary>
    /// Looks straight down from height 300 to -300. Where there is no terrain, the place is
    /// returned unchanged.
    /// </summary>
    private static Vector3 OnLand(Vector3 place) => Physics.Raycast(place with { Y = 300 }, -Vector3.UnitY, out RayHit hit, 600, 1 << SceneLayers.TerrainLayer) ? hit.Point : place;

    /// <summary>
    /// Needs the land and the built ways. Both ends may be moved by up to 10 to reach a way, and a
    /// route that is only partial fails the test.
    /// </summary>
    private static List<Vector3> Way()
    {
        var way = new NavPath();
        Assert.True(NavMesh.SamplePosition(OnLand(South), 10, 1, out NavHit from));
        Assert.True(NavMesh.SamplePosition(OnLand(North), 10, 1, out NavHit to));
        Assert.True(NavMesh.CalculatePath(from.Position, to.Position, 1, way) && way.Status == NavPathStatus.Complete);
        return [.. way.Corners];
    }

    /// <summary>
    /// Pairs each corner with the next one; a route with fewer than two corners has length 0.
    /// </summary>
    private static float LengthOf(List<Vector3> way) => way.Zip(way.Skip(1), Vector3.Distance).Sum();
}
