/*
 * Covers the economy of the war zone: what a vehicle costs, what kills and zones earn, how tickets
 * drain and what happens to a player or a side without vehicles. Some tests call the rules
 * directly with made-up vehicles; the others fight a battle and read Panel, Score and Results.
 * Begin prepares most of these battles with one queue, no friends and one enemy, and returns when
 * the player can be hurt. The numbers expected later in a test build on the earlier steps, so
 * their order matters.
 */
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.OB;
using Vantrel.Data;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

public sealed class WarZoneTests : ModeTests
{
    private WarZonePanel_ViewBinding Panel => Game.View<WarZonePanel_ViewBinding>();
    private static List<CaptureZoneInfo> Zones => CaptureZoneManager.Instance.GetCaptureZoneInfos();
    /// <summary>
    /// Single throws unless exactly one player is on the blue team, so this suits battles with one
    /// enemy that has not been removed.
    /// </summary>
    private static AbstractBattlePlayer Enemy => Players.Single(static player => player.GetTeam() == TeamManager.Team.blue);

    [Fact]
    public void Every_battle_map_has_a_war_zone_of_neutral_zones_and_serves_as_a_play_field()
    {
        WarZoneModeConfig[] configs = ConfigAPI.GetWarZoneConfigs();
        Assert.All(MapDataManager.Instance.GetMapList(MapData.Mode.HostRandom).Where(static map => map is not DIYMapData), map =>
        {
            // Single demands exactly one configuration for each map; a missing or doubled one
            // throws.
            WarZoneCaptureZone[] zones = configs.Single(config => config.mapGuid == map.GetGuid()).captureZones;
            Assert.InRange(zones.Length, 3, 5);
            Assert.All(zones, static zone => Assert.Equal(TeamManager.Team.none, zone.zoneCapturePoint.defaultOwner));
            Assert.Contains(MapData.Mode.PlayField, map.GetSupportModes());
        });
    }

    /// <summary>
    /// A tank costs 150 up to the average rank and 15 more for each rank above: rank 9 against 6
    /// gives 150 + 3 × 15 = 195. The coefficient comes last, and 195 × 1.5 = 292.5 ends as 292. For
    /// aircraft it is 500 and 30 a rank, so rank 8 gives 560, while rank 3 gets no discount.
    /// </summary>
    [Theory]
    [InlineData(VehicleInfo.Type.Ground, 6, 1f, 150)]
    [InlineData(VehicleInfo.Type.Ground, 9, 1f, 195)]
    [InlineData(VehicleInfo.Type.Ground, 9, 1.5f, 292)]
    [InlineData(VehicleInfo.Type.Aviation, 8, 1f, 560)]
    [InlineData(VehicleInfo.Type.Aviation, 3, 1f, 500)]
    public void The_price_rises_above_the_average_rank(VehicleInfo.Type type, int rank, float coefficient, int price) => Assert.Equal(price,
        WarZoneConst.CalcVehicleSPCost(new VehicleInfo { type = type, rank = rank, isSPCostOverride = coefficient != 1, spCostCoefficient = coefficient }, battleAvgRank: 6));

    [Fact]
    public void A_bot_has_one_aircraft_at_most()
    {
        VehicleInfo tank = new(), aircraft = new() { type = VehicleInfo.Type.Aviation };
        // The queue is drawn at random, so 200 draws are taken: the least must be none and the
        // most one, which shows that aircraft do come but not in pairs.
        int[] counts = [.. Enumerable.Range(0, 200).Select(_ => WarZoneGameMode.GenerateBotQueue([tank, aircraft], 5).Count(vehicle => vehicle == aircraft))];
        Assert.Equal((0, 1), (counts.Min(), counts.Max()));
        // With nothing but an aircraft to choose from, the limit goes before the wanted length,
        // and the queue has one entry instead of five.
        Assert.Single(WarZoneGameMode.GenerateBotQueue([aircraft], 5));
    }

    [Fact]
    public void Points_and_tickets_add_up_and_who_can_afford_nothing_watches()
    {
        (TestField.Info("m1a1").isSPCostOverride, TestField.Info("m1a1").spCostCoefficient) = (true, 2);
        WarZoneGameMode mode = Begin("t34_85", "is3", "leopard1", "m1a1");
        Assert.Equal((10, "SP: 300"), (mode.BattleAvgRank, Panel.PlayerSpLabel.Text));

        // Ranks above the average of 10 raise the reward and the loss, lower ones change nothing.
        // For an enemy of rank 12 this is 2: the player rises from 300 to 300 + 150 + 40 = 490
        // points, and the enemies fall to 1000 - 5 - 4 = 991 tickets.
        int above = Math.Max(0, Enemy.VehicleInfo!.GetRank() - 10);
        Enemy.Vehicle!.basePawn!.ApplyHitBoxDamage(Player.Gun(), 1, 1);
        Enemy.Kill();
        Assert.Equal(($"SP: {450 + 20 * above}", 1000, 995 - 2 * above), (Panel.PlayerSpLabel.Text, Score.Friends, Score.Enemies));

        // The player can afford two more vehicles for 150 points each, but not the last one, which costs 240 × 2.
        for (int life = 0; life < 2; life++)
        {
            Player.Kill();
            Game.RunUntil(() => Game.IsSeen(Panel.PickBar), atMostSeconds: 7);
            // The list is opened just to read the price and closed again; the vehicle is deployed
            // afterwards with the choice unchanged.
            Game.Click(Panel.ChangeVehicleButton);
            Game.RunUntil(static () => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 5);
            VehiclePickPanel_ViewBinding list = Game.View<VehiclePickPanel_ViewBinding>();
            Assert.EndsWith("SP: 150", list.VPVehicleNameLabel.Text);
            Game.Click(list.VPCloseButton);
            Game.Deploy();
            Game.RunUntil(() => Player.IsAlive, atMostSeconds: 15);
        }

        // The queue was used in its order, so the second replacement is the third entry. The two
        // losses cost 5 tickets each, which leaves 990.
        Assert.Equal("leopard1", Player.VehicleInfo!.GetLoadGUID());
        Assert.Equal(990, Score.Friends);
        Player.Kill();
        Game.RunUntil(() => IsShown(UDocUIEnum.AUTO_OB_OVERLAY), atMostSeconds: 7);
        Game.Run(0.3f);

        // A player who stops watching can only leave.
        Game.Click(Game.View<AutoOBOverlay_ViewBinding>().ExitOBButton);
        Game.Run(0.3f);
        // Cancelling the dialog must leave the player watching; the button to the garage then ends
        // the mode.
        Game.Click(Game.View<GameDialog_ViewBinding>().CancelButton);
        Assert.NotNull(OBService.Instance);
        Game.Click(Panel.ReturnToGarageButton);
        Assert.False(GameModeManager.HasActiveGameMode);
    }

    [Fact]
    public void A_queue_whose_vehicles_are_gone_still_leads_into_the_battle()
    {
        // No vehicle has this name, so the queue is empty in effect, and the player must still get
        // one from the default ranks.
        Begin("deleted since");
        Assert.InRange(Player.VehicleInfo!.GetRank(), VehicleInfoManager.DefaultMinRank, VehicleInfoManager.DefaultMaxRank);
    }

    [Fact]
    public void Who_brings_only_aircraft_can_afford_the_first()
    {
        ChooseQueue("warzone", AircraftQueue, "FriendQueueGuid");
        Begin("mig29", "bf109g");
        // The first entry of the queue is passed over here, so the order alone does not decide
        // what the player starts with.
        Assert.Equal("bf109g", Player.VehicleInfo!.GetLoadGUID());
        Assert.Equal(VehicleInfo.Type.Aviation, Enemy.VehicleInfo!.type);
    }

    [Fact]
    public void A_zone_pays_its_captor_drains_the_enemy_and_refills_a_tank_that_waits_there()
    {
        Begin("t34_85");
        Player.MoveTo(Zones[0].point);
        // Low health and one spent round give the zone two things to restore. The counts are
        // copied beforehand, as the check needs them from before the shot.
        Player.Vehicle!.basePawn!.hp.Set(10);
        int[] racks = [.. Player.Gun().bulletCountList];
        Player.Gun().ConsumeBullet();
        Game.RunUntil(() => Zones[0].IsHeldBy(TeamManager.Team.red), atMostSeconds: 12);
        // The capture pays 150 points on top of the 300 at the start.
        Assert.Equal("SP: 450", Panel.PlayerSpLabel.Text);

        // The refill needs a wait of between 14 and 15.5 seconds: nothing may happen before the
        // first limit, and health and ammunition must be full after the second.
        Game.Run(14);
        Assert.Equal(10, Player.Vehicle.basePawn.hp.Get());
        Game.Run(1.5f);
        Assert.Equal(Player.Vehicle.basePawn.defaultHP, Player.Vehicle.basePawn.hp.Get());
        Assert.Equal(racks, Player.Gun().bulletCountList);
        // A held zone takes about 1.8 tickets a second, which makes 27.9 in 15.5 seconds. The
        // bounds leave room for rounding and for the frames around the capture.
        Assert.InRange(1000 - Score.Enemies, 1.8f * 15.5f - 1, 1.8f * 15.5f + 2);
        Assert.Equal(1000, Score.Friends);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void The_clock_starts_with_the_battle_and_a_side_that_has_lost_its_vehicles_bleeds_out_unless_the_player_is_choosing_one(int enemies)
    {
        Choose("warzone", ("FriendNum", 0), ("EnemyNum", enemies));
        var mode = new WarZoneGameMode();
        Game.OpenForm(mode);
        // The form stays open for 20 seconds. The time passed must still be at most 1 after
        // confirming, so waiting there does not count.
        Game.Run(20);
        Game.Confirm();
        Assert.InRange(mode.GetPassTime(), 0, 1);
        if (enemies > 0)
            GameModeManager.Instance.RemoveBattlePlayer(Enemy.Uid);
        Game.Run(14);
        // The loss begins only after a delay: 14 seconds in, the enemies still have all their
        // tickets, yet 12 seconds later they must have lost.
        Assert.Equal(1000, Score.Enemies);
        Game.Run(12);
        // The test never deploys the player, and the friends must not lose a ticket for that.
        Assert.Equal(1000, Score.Friends);
        Assert.Equal(enemies > 0, Results is [true]);
    }

    [Fact]
    public void A_bot_that_the_player_has_driven_goes_for_zones_again()
    {
        Choose("warzone", ("FriendNum", 1), ("EnemyNum", 0));
        Game.Fight(new WarZoneGameMode());
        var friend = (VehicleInitSystem)Players.Single(static player => !player.IsLocalPlayer()).Vehicle!;
        Game.Run(1);
        Assert.True(PossessionService.Possess((VehicleInitSystem)Player.Vehicle!, friend));
        Game.Run(1);
        PossessionService.Unpossess();
        // Having been driven must not leave the bot without a goal: within 11 seconds it needs a
        // capture task that names a zone.
        Game.RunUntil(() => ((TankBotTaskLogic)friend.thinkLogic!).GetContainer()!.TryGetTask(out CaptureZoneTask? task) && task.ZoneId > 0, atMostSeconds: 11);
    }

    private WarZoneGameMode Begin(params string[] queue)
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        CommonDataManager.Instance.GetWarZoneQueues()[0].vehicleGuids = [.. queue];
        // No friends and one enemy make points and tickets predictable, and offsets of 0 keep the
        // bot's rank from being spread around the chosen one.
        Choose("warzone", ("FriendNum", 0), ("EnemyNum", 1), ("BotLowerOffset", 0), ("BotUpperOffset", 0));
        WarZoneGameMode mode = Game.Fight(new WarZoneGameMode());
        LockAllVehicles();
        // Fresh vehicles cannot be hurt for a while. Without this wait, the kills and hits of the
        // tests could come to nothing.
        Game.RunUntil(() => !GodModeUtil.IsGodMode(Player.Vehicle), atMostSeconds: 20);
        return mode;
    }
}
