/*
 * Checks that boats and water are kept apart from tanks and land when bots spawn, when the player
 * picks again and when random bots are drawn. Each test owns a Battlefield and disposes of it at
 * the end. BeginOnCoast takes a mode through the setup form onto the Coast map; one test enters
 * the map directly with PlainMode instead. The expectations rest on Roster.Boats and
 * BotVehiclePicker.IsBoat to tell a boat from a tank, since both can have the vehicle type Ground.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.GameMode;

public sealed class SeaBattleTests
{
    [Fact]
    public void On_the_coast_boats_start_afloat_put_to_sea_and_fight()
    {
        using var field = new Battlefield();
        // The choices are stored before the form opens, so that it starts from them: rank 8 alone
        // and 4 vehicles on either side.
        BattleSteps.Choose("capturezone", ("FriendMinRank", 8), ("FriendMaxRank", 8), ("EnemyMinRank", 8), ("EnemyMaxRank", 8), ("FriendTankNum", 4), ("EnemyTankNum", 4));
        BeginOnCoast(field.Game, new CaptureZoneGameMode());
        field.Game.Deploy();
        field.Game.RunUntil(() => BattleSteps.Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 20);

        AbstractBattlePlayer[] captains = [.. BattleSteps.Players.Where(static player => !player.IsLocalPlayer())];
        // The berths are noted once everybody is alive, as the starting points for the distance
        // check below.
        Vector3[] berths = [.. captains.Select(static captain => captain.Vehicle!.GetPosition())];
        Assert.All(captains, static captain => Assert.Contains(captain.VehicleInfo!.GetLoadGUID(), Roster.Boats));
        // Afloat means that the boat's position lies 0.5 to 2 below sea level. A larger value
        // would be a sunken boat, a negative one a boat above the water.
        Assert.All(berths, static berth => Assert.InRange(OceanManager.Instance.GetSeaLevel() - berth.Y, 0.5f, 2));

        field.Game.Run(45);
        // After 45 seconds each boat must be at least 80 from its berth, so one that is stuck
        // fails; the upper bound of 1200 catches one that was flung away.
        Assert.All(captains, (captain, i) => Assert.InRange(Vector3.Distance(berths[i], captain.Vehicle!.GetPosition()), 80, 1200));
        field.Game.RunUntil(() => captains.Any(static captain => captain.GetTotalDamage() > 0), atMostSeconds: 200);
        Assert.Empty(field.Game.Errors);
    }

    /// <summary>
    /// Runs both modes with a boat and with a tank as the first pick. That pick decides which
    /// ground vehicles the pool offers afterwards.
    /// </summary>
    [Theory]
    [InlineData(typeof(NvsNGameMode), "pr1124")]
    [InlineData(typeof(NvsNGameMode), "t72b")]
    [InlineData(typeof(FreeForAllGameMode), "pr1124")]
    [InlineData(typeof(FreeForAllGameMode), "t72b")]
    public void Who_returns_may_take_what_the_bots_can_reach(Type kind, string first)
    {
        using var field = new Battlefield();
        var mode = (TimedBattleGameMode)Activator.CreateInstance(kind)!;
        BeginOnCoast(field.Game, mode);
        VehiclePickEvent.Raise(TestField.Info(first));

        VehicleInfo[] onGround = [.. mode.PlayerVehiclePool.Where(static vehicle => vehicle.type == VehicleInfo.Type.Ground)];
        Assert.Contains(onGround, vehicle => vehicle.GetLoadGUID() == first);
        // Both sides must agree: after a first pick from Roster.Boats the ground vehicles are all
        // boats, otherwise none is.
        Assert.All(onGround, vehicle => Assert.Equal(Roster.Boats.Contains(first), Roster.Boats.Contains(vehicle.GetLoadGUID())));
        // Aircraft can reach either kind of bot, so they stay on offer in all four cases.
        Assert.Contains(mode.PlayerVehiclePool, static vehicle => vehicle.type == VehicleInfo.Type.Aviation);
    }

    /// <summary>Players build such maps: ships are allowed, but every spawn point is for ground or air units.</summary>
    [Fact]
    public void Where_no_boat_can_start_none_is_offered()
    {
        using var field = new Battlefield();
        field.Enter(new PlainMode(), "coast");
        // Shows that boats are offered before the change; without this, the check after it could
        // pass on a map that never had any.
        Assert.Contains(VehicleInfoManager.Instance.GetFilteredVehicles(VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank), BotVehiclePicker.IsBoat);
        // Takes the water type from the starts of both teams, because a single one left over would
        // still let a boat in.
        foreach (SceneObject start in PointManager.Instance.GetTeamAPoints().Concat(PointManager.Instance.GetTeamBPoints()))
            start.Get<SpawnPointAttributeComponent>()!.spawnPointTypes.Remove(ESpawnPointType.OnWater);

        Assert.DoesNotContain(VehicleInfoManager.Instance.GetFilteredVehicles(VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank), BotVehiclePicker.IsBoat);
        Assert.False(BotVehiclePicker.HasBots(isAtSea: true));
    }

    [Fact]
    public void Random_bots_of_the_play_field_suit_the_place_that_the_player_points_at()
    {
        using var field = new Battlefield();
        BeginOnCoast(field.Game, new PlayFieldGameMode());
        // Sixty draws for each place, since the pick is random and a single vehicle would show
        // little.
        VehicleInfo[] onLand = Draw(ESpawnPointType.OnGround), atSea = Draw(ESpawnPointType.OnWater);
        Assert.DoesNotContain(onLand, BotVehiclePicker.IsBoat);
        // Aircraft may also be drawn at sea, so only the presence of some boat is required here;
        // the next check excludes tanks.
        Assert.Contains(atSea, BotVehiclePicker.IsBoat);
        Assert.All(atSea, static vehicle => Assert.True(BotVehiclePicker.IsBoat(vehicle) || vehicle.type == VehicleInfo.Type.Aviation));
        // The three answers in order: a land pick is fine on land, the same pick drowns at the
        // water point, and a boat does not.
        Assert.Equal((false, true, false), (SpawnPlacement.WouldDrown(onLand[0], PlaceOf(ESpawnPointType.OnGround)),
            SpawnPlacement.WouldDrown(onLand[0], PlaceOf(ESpawnPointType.OnWater)), SpawnPlacement.WouldDrown(TestField.Info("pr1124"), PlaceOf(ESpawnPointType.OnWater))));

        static Vector3 PlaceOf(ESpawnPointType kind) => PointManager.Instance.GetSpawnZones(TeamManager.Team.red, kind)[0].Points[0].Transform.Position;
        static VehicleInfo[] Draw(ESpawnPointType kind) => [.. Enumerable.Range(0, 60).Select(_ => BotSpawnPlugin.PickFor(PlaceOf(kind))!)];
    }

    /// <summary>
    /// Finds the map by the first text that contains "Coast", lets the layout run for a moment and
    /// scrolls it into view, because the click needs a place on screen. The mode has begun when
    /// this returns.
    /// </summary>
    private static void BeginOnCoast(HeadlessGame game, BaseGameMode mode)
    {
        BattleConfig_ViewBinding form = game.OpenForm(mode);
        TextBlock coast = form.ContentContainer.GetLogicalDescendants().OfType<TextBlock>().First(static text => text.Text?.Contains("Coast") == true);
        game.Run(0.1f);
        coast.BringIntoView();
        game.Click(coast);
        game.Confirm();
    }
}
