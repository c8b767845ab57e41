/*
 * Takes maps from the workshop into actual play. A test builds a field in the editor, changes an
 * item or the ground, saves, then leaves and restarts the game before it enters a battle, the
 * garage or the campaign editor with that map. What it finds there therefore has to come from the
 * saved map. MapHome carries the game through these stages, and its list of errors has to be empty
 * at the end.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Campaign;
using Vantrel.Tests.Garage;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

public sealed class MapBattleTests
{
    [Fact]
    public void A_battle_is_fought_on_ground_that_a_player_has_shaped()
    {
        const float hill = 12;
        var barn = new Vector3(60, 0, 0);
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        ((DIYMapPropItemComponentJson)home.Place("Barn", barn).GetJson()).isSnapTerrain = true;
        DIYMapTerrainItemComponent ground = mode.RegisteredItems.OfType<DIYMapTerrainItemComponent>().Single();
        // The heights are read first to get an array of the right size; the loop then overwrites
        // each value, which gives a level table 12 high.
        float[,] heights = ground.GetHeights(0, 0, 251, 251);
        for (int x = 0; x < heights.GetLength(0); x++)
        {
            for (int z = 0; z < heights.GetLength(1); z++)
                heights[x, z] = hill;
        }

        ground.SetHeights(0, 0, heights);
        // The mesh and its collider are rebuilt once, after the heights are set and before the map
        // is saved.
        ground.UpdateMesh(isColliderUpdate: true);
        // The "is var" pattern matches whatever comes back. It is there to keep the answer, so
        // that its message can be shown on failure.
        Assert.True(mode.SaveMapChecked("Table Land", overwrite: false) is var saved && saved.Ok, saved.Message);
        home.Leave();
        home.Restart();

        // The map's name loses the space of "Table Land", while its display name keeps it.
        MapData map = Assert.Single(MapDataManager.Instance.GetMapList(MapData.Mode.InfiniteMode), static map => map is DIYMapData && map.GetMapName() == "TableLand");
        Assert.Equal("Table Land", map.GetDisplayName());
        home.Game.Enter(new PlainMode(), map);
        Vector3 start = Assert.Single(PointManager.Instance.GetSpawnZones(TeamManager.Team.red, ESpawnPointType.OnGround)).Center;

        // Nobody has turned the spawn points, so the sides face each other.
        Assert.Equal(-1, Assert.Single(PointManager.Instance.GetTeamBPoints()).Transform.Forward.Z, 3);

        var way = new NavPath();
        // The mask ~0 admits all areas. Both ends must lie within 5 of the mesh at the new height,
        // and a path that ends halfway does not count.
        Assert.True(NavMesh.SamplePosition(start, 5, ~0, out NavHit from) && NavMesh.SamplePosition(new Vector3(0, hill, 80), 5, ~0, out NavHit to)
            && NavMesh.CalculatePath(from.Position, to.Position, ~0, way) && way.Status == NavPathStatus.Complete);

        // The barn has risen with the ground, and paths lead around it.
        Assert.False(NavMesh.SamplePosition(barn with { Y = hill }, 2, ~0, out _));
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(7, "Bot", null);
        bot.BotTeam = TeamManager.Team.red;
        GameModeManager.Instance.AddBattlePlayer(bot);
        bot.CreateVehicle(TestField.Info("is3"), start, Quaternion.Identity);
        home.Game.RunUntil(() => bot.IsAlive, atMostSeconds: 60);
        home.Game.Run(12);
        // The tank has to stand on the raised ground: below 11.7 it has sunk in, above 15 it is in
        // the air.
        Assert.InRange(bot.Vehicle!.GetPosition().Y, hill - 0.3f, hill + 3);
        Assert.True(Vector3.Distance(start, bot.Vehicle.GetPosition()) > 10, "It never drove off.");
        Assert.Empty(home.Game.Errors);
    }

    [Fact]
    public void A_vehicle_on_show_stands_above_ground_that_was_raised_since()
    {
        const string map = "Hill";
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        Assert.True(mode.SaveMapChecked(map, overwrite: false).Ok);
        home.Leave();
        home.Restart();
        home.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        // Instead of raising the ground after the fact, the test stores a start that lies 5 below
        // it, which is what an old entry looks like once the ground has risen.
        CommonDataManager.Instance.GetGarageMapInfoList().Add(new() { mapGuid = map, isSelected = true, isOverridePosition = true, groundStartPosition = new Vector3(0, -5, 20) });
        home.Game.RunUntilCompleted(GarageManager.Instance.AsyncReloadScene());
        GarageVisit.WaitForVehicle(home.Game);
        // Without this check, the height below could be right on some other map.
        Assert.Equal(map, MapDataManager.Instance.currentMap?.GetGuid());
        Assert.InRange(GarageManager.Instance.GetVehicle()!.GetPosition().Y, -0.3f, 0.5f);
        Assert.Empty(home.Game.Errors);
    }

    [Fact]
    public void A_spawner_brings_as_many_bots_as_it_may_but_none_to_the_garage_and_to_who_writes_a_campaign()
    {
        const string map = "Ambush";
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        // The spawner's values are set before saving, so that the later stages find them in the
        // map: at most 3 bots, one every 2 seconds.
        var values = (DIYMapSpawnVehicleItemComponentJson)home.Place("Spawner", new Vector3(60, 2, 60)).GetJson();
        (values.spawnVehicles, values.maxCntLimit, values.interval, values.sameTeam, values.isIdle) = ([TestField.Info("t34_85").vehicleName], 3, 2, false, true);
        Assert.True(mode.SaveMapChecked(map, overwrite: false).Ok);
        // A spawner at work brings its first bot within a second, as the battle below shows, so 5
        // seconds without one prove that it rests in the editor.
        home.Game.Run(5);
        Assert.Equal(0, CountBots());
        home.Leave();

        home.Restart();
        home.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        var campaign = new HistoricalGameMode();
        home.Game.EnterEditor(campaign, map);
        home.Game.Run(8);
        Assert.Equal(0, CountBots());
        home.Leave();

        CommonDataManager.Instance.GetGarageMapInfoList().Add(new() { mapGuid = map, isSelected = true });
        home.Game.RunUntilCompleted(GarageManager.Instance.AsyncReloadScene());
        home.Game.Run(8);
        // The map is compared along with the count, since 0 bots would mean nothing if the garage
        // had loaded another map.
        Assert.Equal((map, 0), (MapDataManager.Instance.currentMap?.GetGuid(), CountBots()));

        home.Game.Enter(new PlainMode(), MapDataManager.Instance.GetMapDataByGuid(map));
        home.Game.Run(1);
        Assert.Equal(1, CountBots());
        // Twelve seconds have room for six intervals, so a count of 3 shows that the limit holds
        // and not that time ran out.
        home.Game.Run(12);
        Assert.Equal(3, CountBots());

        // No bot spawned inside the previous one.
        Vector3[] places = [.. Bots().Select(static bot => bot.GetPosition())];
        // One bot stands at the spawner itself. Putting the bot's own Y into the second point
        // leaves height out of the distance.
        Assert.Contains(places, static place => (place - new Vector3(60, place.Y, 60)).Length() < 0.5f);
        // Compares the bots pairwise; equal places are let through because each bot also meets
        // itself.
        Assert.All(places, place => Assert.All(places, other => Assert.True(place == other || Vector3.Distance(place, other) > 8)));
        Assert.Empty(home.Game.Errors);

        static int CountBots() => Bots().Count;

        static List<VehicleInitSystem> Bots() =>
            Scene.Collect<VehicleInitSystem>().FindAll(static unit => unit.InstanceNetType == InstanceNetType.Bot);
    }
}
