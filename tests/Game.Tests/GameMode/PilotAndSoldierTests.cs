/*
 * Takes a fighter and a soldier through the play field and the war zone, both as the player's own
 * unit and as bots. Pick only raises the choice, so tests then run the game until the unit is
 * alive. AssertObeysThePlayer is the shared proof of control: it moves, fires and opens the map,
 * and so it uses up ammunition and changes the position. The war zone tests also follow the points
 * and tickets, partly through Score, which ModeTests fills from events.
 */
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;
using Vantrel.Data;
using Vantrel.Engine;
using Vantrel.Tests.Infantry;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

/// <summary>The play field and the war zone work for aircraft and soldiers, too.</summary>
public sealed class PilotAndSoldierTests : ModeTests
{
    private const string Fighter = "bf109g", Soldier = "brandt", Tank = "t34_85";

    /// <summary>
    /// Both settings are read by battles that start later, so they are made before any test calls
    /// FightOn.
    /// </summary>
    public PilotAndSoldierTests()
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
    }

    private PlayFieldPanel_ViewBinding Sandbox => Game.View<PlayFieldPanel_ViewBinding>();
    private WarZonePanel_ViewBinding War => Game.View<WarZonePanel_ViewBinding>();
    private static BaseGameMode Mode => GameModeManager.Instance.GetGameMode()!;
    /// <summary>
    /// This is looked up at each use and becomes another object after every change of vehicle. Keep
    /// a local copy, as with tank below, where one particular unit is meant.
    /// </summary>
    private static BaseInitSystem Own => Player.Vehicle!;

    [Theory]
    [InlineData(Fighter)]
    [InlineData(Soldier)]
    public void In_the_play_field_they_cheat_call_bots_take_photos_and_hand_over_to_a_tank(string id)
    {
        FightOn("proving-ground", new PlayFieldGameMode());
        Change(id);
        AssertObeysThePlayer();

        // A new unit can still be invulnerable for a while. The toggle is tried only after that
        // has run out, or the first check would pass without it.
        Game.RunUntil(() => !GodModeUtil.IsGodMode(Own), atMostSeconds: 20);
        Game.ClickFreely(Sandbox.InvincibleToggle);
        Assert.True(GodModeUtil.IsGodMode(Own));
        Game.ClickFreely(Sandbox.InvincibleToggle);
        Assert.False(GodModeUtil.IsGodMode(Own));
        foreach (Control cheat in new Control[] { Sandbox.FastReloadToggle, Sandbox.SupplyButton, Sandbox.RepairButton, Sandbox.AiAttackToggle, Sandbox.SpawnButton })
            Game.ClickFreely(cheat);
        // The pattern wants exactly two players with the second alive, so one click on the spawn
        // button must bring one bot and no more.
        Game.RunUntil(() => Players is [_, { IsAlive: true }], atMostSeconds: 10);

        PhotoModePlugin photo = Mode.GetPlugin<PhotoModePlugin>()!;
        photo.Enter();
        Game.RunUntil(() => IsShown(UDocUIEnum.PHOTO_MODE_PANEL), atMostSeconds: 2);
        // The position is compared without tolerance, which holds for a fighter in mid-flight only
        // if time really stands still.
        Vector3 posed = Own.GetPosition();
        Game.Run(1);
        Assert.Equal(posed, Own.GetPosition());
        Assert.Equal(20, Vector3.Distance(CameraAPI.GetCameraTransform()!.Position, posed), 3f);
        photo.Exit();
        AssertObeysThePlayer();

        // However late the old unit dies, its death neither requests another unit nor takes the view.
        Change(Tank);
        // The unit is kept so that the check after 30 seconds shows that it is still this very
        // tank that the player has.
        BaseInitSystem tank = Own;
        Game.Run(30);
        Assert.Equal((tank, true, false), (BaseInitSystem.MainPlayer, MouseLockManager.Instance.GetIsLock(), IsShown(UDocUIEnum.VEHICLE_PICK_PANEL)));
        Assert.InRange(Vector3.Distance(CameraAPI.GetCameraTransform()!.Position, tank.GetPosition()), 0, 30);

        Change(id);
        // This death is of the current unit, so here the choice of vehicle has to appear, unlike
        // after the late death of a replaced one.
        Player.Kill();
        Game.RunUntil(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 6);

        // The id is checked after the wait because the old unit could also satisfy IsAlive.
        void Change(string next)
        {
            Pick(next);
            Game.RunUntil(() => Player.IsAlive, atMostSeconds: 15);
            Assert.Equal(next, Player.VehicleInfo!.GetLoadGUID());
        }
    }

    [Theory]
    [InlineData(Fighter)]
    [InlineData(Soldier)]
    public void As_targets_of_the_play_field_they_last_hold_their_fire_and_can_be_cleared_away(string id)
    {
        FightOn("proving-ground", new PlayFieldGameMode());
        BotSpawnPlugin bots = Mode.GetPlugin<BotSpawnPlugin>()!;
        Vector3 ahead = Own.GetPosition() + Vector3.Transform(Vector3.UnitZ * 40, Own.GetRotation());
        BaseInitSystem[] targets = [.. Enumerable.Range(0, 3).Select(_ => bots.SpawnBotNear(TestField.Info(id), ahead, Quaternion.Identity, TeamManager.Team.blue, aiAttack: false).Vehicle!)];
        Game.RunUntil(() => targets.All(static target => target.IsAlive), atMostSeconds: 10);
        // The counts are read into an array now. Left as a lazy query, they would be read only at
        // the comparison and always match.
        int[] rounds = [.. targets.Select(RoundsOf)];
        Game.Run(30);
        Assert.All(targets, static target => Assert.True(target.IsAlive));
        // One check serves both rows: a fighter must still be more than 200 above the spawn height
        // after 30 seconds, and a soldier must not be.
        Assert.All(targets, target => Assert.Equal(id == Fighter, target.GetPosition().Y > ahead.Y + 200));
        Assert.Equal(rounds, targets.Select(RoundsOf));

        Game.ClickFreely(Sandbox.ClearFieldButton);
        Game.RunUntil(() => targets.All(static target => target.IsGone), atMostSeconds: 60);
        Assert.Single(Players);
    }

    [Fact]
    public void A_soldier_gets_ammunition_on_a_pad()
    {
        FightOn("proving-ground", new PlayFieldGameMode());
        Pick(Soldier);
        Game.RunUntil(() => Player.IsAlive, atMostSeconds: 15);
        List<PointFunctions> pads = Scene.Collect<PointFunctions>();
        // The full count has to be taken before AssertObeysThePlayer, which fires at least one
        // round and so gives the pad something to refill.
        int full = RoundsOf(Own);
        AssertObeysThePlayer();
        ((ArmyInitSystem)Own).PutAt(pads.Find(static pad => pad.PointFunction == PointFunctions.Function.SupplyAmmo)!.Transform.Position + Vector3.UnitY);
        Game.Run(16);
        Assert.Equal(full, RoundsOf(Own));
    }

    [Fact]
    public void In_a_war_zone_a_soldier_earns_with_two_zones_the_aircraft_that_he_could_not_afford()
    {
        // The queue offers just these two, and the fighter costs more than the player has at the
        // start.
        CommonDataManager.Instance.GetWarZoneQueues()[0].vehicleGuids = [Fighter, Soldier];
        Choose("warzone", ("FriendNum", 0), ("EnemyNum", 1), ("BotLowerOffset", 0), ("BotUpperOffset", 0));
        var mode = new WarZoneGameMode();
        Game.OpenForm(mode);
        Game.Confirm();
        Pick(Fighter);
        Assert.True(!War.SpawnButton.IsEnabled && Game.IsSeen(War.SpInsufficientHint));
        Pick(Soldier);
        Game.Deploy();
        Game.RunUntil(() => Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 20);
        // With no friends and one enemy, index 1 is that enemy. He is locked so that he does not
        // disturb the captures.
        ModeAPI.ToggleVehicleLockState(isLock: true, Players[1].Vehicle);
        AssertObeysThePlayer();

        foreach (CaptureZoneInfo zone in CaptureZoneManager.Instance.GetCaptureZoneInfos().Take(2))
        {
            ((ArmyInitSystem)Own).PutAt(Troops.GroundNear(zone.point, spread: 5));
            Game.RunUntil(() => zone.IsHeldBy(TeamManager.Team.red), atMostSeconds: 12);
        }

        // The label must match this sum exactly: the starting points, less the soldier, plus the
        // reward for two zones. Any other income on the way would break it.
        int points = WarZoneConst.InitialSP - PriceOf(Soldier) + 2 * WarZoneConst.CaptureSP;
        Assert.Equal($"SP: {points}", War.PlayerSpLabel.Text);
        Lose();
        Game.RunUntil(() => Game.IsSeen(War.PickBar), atMostSeconds: 15);
        // Nothing is picked here, yet the type check below expects the fighter, so it must already
        // be the selected vehicle when the bar returns.
        Game.Deploy();
        Game.RunUntil(() => Player.IsAlive, atMostSeconds: 15);
        Assert.Equal($"SP: {points - PriceOf(Fighter)}", War.PlayerSpLabel.Text);
        Assert.InRange(Assert.IsType<FlightInitSystem>(Own).GetPosition().Y - PointManager.Instance.GetTeamSpawnCenter(TeamManager.Team.red).Y, 450, 1000);
        AssertObeysThePlayer();

        Lose();
        Game.RunUntil(() => Game.IsSeen(War.ReturnToGarageButton), atMostSeconds: 14);
        Game.Click(War.ReturnToGarageButton);
        // Two lives were played, one as a soldier and one as a pilot.
        Assert.Equal(2, Game.GoOnToGarage());

        int PriceOf(string id) => WarZoneConst.CalcVehicleSPCost(TestField.Info(id), mode.BattleAvgRank);

        // The expected score is worked out before the kill, from the rank of the unit that is
        // about to die. It is compared straight afterwards without running the game, so the score
        // event has to be sent within Kill.
        void Lose()
        {
            int left = Score.Friends - WarZoneConst.CalcKillTicketCost(Player.VehicleInfo!.GetRank(), mode.BattleAvgRank);
            Player.Kill();
            Assert.Equal(left, Score.Friends);
        }
    }

    [Theory]
    [InlineData(Fighter)]
    [InlineData(Soldier)]
    public void Bots_of_a_war_zone_buy_them_from_their_queue_and_cost_tickets(string id)
    {
        (TestField.Info(Fighter).isSPCostOverride, TestField.Info(Fighter).spCostCoefficient) = (true, 0.3f);
        ClientUserVehicleQueue queue = CommonDataManager.Instance.GetRoomPresetQueues()[0];
        queue.vehicleGuids = [id];
        Choose("warzone", ("FriendNum", 0), ("EnemyNum", 2), ("StrategyType", (int)VehicleStrategyType.Queue));
        StorageAPI.SetStringValue("warzone_queue", "FriendQueueGuid", queue.guid);
        StorageAPI.SetStringValue("warzone_queue__0", "FriendQueueGuid", queue.guid);
        Game.Fight(new WarZoneGameMode());
        // The local player is first in the list, so the rest are the bots.
        AbstractBattlePlayer[] bots = [.. Players.Skip(1)];
        Vector3[] starts = [.. bots.Select(static bot => bot.Vehicle!.GetPosition())];
        Game.Run(15);
        // Each bot must use the queued unit, be alive and have moved more than 10 from its start,
        // which shows that it acts and does not just stand there.
        Assert.All(bots.Zip(starts), one => Assert.Equal((id, true, true),
            (one.First.VehicleInfo!.GetLoadGUID(), one.First.IsAlive, Vector3.Distance(one.Second, one.First.Vehicle!.GetPosition()) > 10)));

        // The soldier comes back, the aircraft does not: a bot's queue holds one aircraft at most.
        bots[0].Kill();
        Assert.InRange(Score.Enemies, 970, 995);
        Game.Run(13);
        Assert.Equal(id == Soldier, bots[0].IsAlive);
    }

    /// <summary>
    /// The choice is only announced here. The unit appears later, while the game runs.
    /// </summary>
    private static void Pick(string id) => VehiclePickEvent.Raise(TestField.Info(id));

    /// <summary>
    /// For a soldier this counts only the clip in hand, for an aircraft the rounds of all its
    /// weapons. Any other unit, such as a tank, fails at the cast.
    /// </summary>
    private static int RoundsOf(BaseInitSystem unit) => unit is ArmyInitSystem soldier
        ? soldier.Weapon.GetClipCurBulletCount()
        : ((FlightInitSystem)unit).flightComponents.fireSystems.Sum(static weapon => weapon.bulletCountList.Sum());

    /// <summary>
    /// Needs a soldier or an aircraft with at least one round left. With 30 rounds before the
    /// burst, 0 to 29 may remain, so at least one shot must have left the weapon. The upper limit
    /// of 400 leaves room for a fast aircraft and still catches a unit that was moved elsewhere.
    /// </summary>
    private void AssertObeysThePlayer()
    {
        Game.Run(2);
        (Vector3 start, int rounds) = (Own.GetPosition(), RoundsOf(Own));
        Game.Hold(Key.W);
        Game.Run(1);
        Game.LetGo(Key.W);
        Game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseDown));
        Game.Run(0.3f);
        Game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseUp));
        Game.Run(0.1f);
        Assert.InRange(RoundsOf(Own), 0, rounds - 1);
        Assert.InRange(Vector3.Distance(start, Own.GetPosition()), 1, 400);
        Assert.InRange(Vector3.Distance(CameraAPI.GetCameraTransform()!.Position, Own.GetPosition()), 0, 50);
        Assert.True(MouseLockManager.Instance.GetIsLock() && Own == BaseInitSystem.MainPlayer);

        // The second press closes the map again, so that the caller goes on with a free view.
        foreach (bool isOpen in new[] { true, false })
        {
            Game.Press(Key.M);
            Assert.Equal(isOpen, PlayerHands.Part<GameModeTacticalMapXmlComponent>().IsVisible);
        }

        Game.Run(0.3f);
    }
}
