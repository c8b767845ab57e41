/*
 * Tests the play field's own tools: spawning and clearing bots, cheats, the shell log, trial
 * targets and the service pads. Each test opens the mode with FightOn or through its form, acts
 * through panel buttons or plugin calls, and lets game time run before it looks at the result.
 * Panel and Bots look up the current view and mode at each use, so they work only while a play
 * field is active. Run times are chosen against the game's own delays, so shortening one can
 * change what a test proves.
 */
using System.Numerics;
using System.Text.RegularExpressions;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

public sealed class PlayFieldTests : ModeTests
{
    private PlayFieldPanel_ViewBinding Panel => Game.View<PlayFieldPanel_ViewBinding>();
    private static BotSpawnPlugin Bots => GameModeManager.Instance.GetGameMode()!.GetPlugin<BotSpawnPlugin>()!;

    [Fact]
    public void Ten_bots_on_one_spot_settle_and_can_be_cleared_away_even_while_they_load()
    {
        FightOn("river-valley", new PlayFieldGameMode());
        Vector3 spot = PointManager.Instance.GetPatrolPoints(ESpaceType.OnGround)[0].Transform.Position;
        BaseInitSystem[] tanks = [.. Enumerable.Range(0, 10).Select(_ => Bots.SpawnBotNear(Battlefield.AnyTank, spot, Quaternion.Identity, TeamManager.Team.blue, aiAttack: false).Vehicle!)];
        // The anchors are noted before the tanks finish loading. Each tank must later stand within
        // 1.5 of its own anchor, so spreading out is settled at spawn and not by tanks pushing
        // each other apart.
        Vector3[] places = [.. tanks.Select(static tank => tank.Anchor.Position)];
        Game.RunUntil(() => tanks.All(static tank => tank.IsAlive), atMostSeconds: 10);
        Game.Run(4);
        Assert.All(tanks.Zip(places), static one => Assert.InRange(Vector3.Distance(one.First.GetPosition(), one.Second), 0, 1.5f));

        Game.ClickFreely(Panel.Count5Button);
        Game.ClickFreely(Panel.SpawnButton);
        BaseInitSystem unfinished = Bots.SpawnBotRandomRing(Battlefield.AnyTank, TeamManager.Team.red, aiAttack: true).Vehicle!;
        // The 10 tanks, 5 from the panel, the unfinished one and the player make 17. Bots count as
        // players as soon as they are requested.
        Assert.Equal(17, Players.Count);
        // Called without running the game after the last spawn, so that clearing meets a bot that
        // is still loading.
        Bots.ClearAllBots();
        // The wait gives a late load the chance to bring the bot back, which the next checks would
        // notice.
        Game.Run(6);
        Assert.True(unfinished.IsGone && Bots.SpawnedBots.Count == 0);
        Assert.Equal((Player, Player.Vehicle), (Assert.Single(Players), Assert.Single(Identity.GlobalTeamList).baseInitSystem));
    }

    [Fact]
    public void After_two_changes_of_vehicle_the_cheats_are_off_the_view_is_held_and_a_death_still_asks_for_the_next()
    {
        FightOn("proving-ground", new PlayFieldGameMode());
        float usual = Player.Gun().GetReloadTime();
        Game.ClickFreely(Panel.FastReloadToggle);
        // Fast reload divides the time by ten; the usual value is kept to show later that the
        // cheat is gone.
        Assert.Equal(usual / 10, Player.Gun().GetReloadTime(), 0.01f);

        Game.ClickFreely(Panel.SwitchVehicleButton);
        Game.Deploy();
        Game.RunUntil(() => Player.IsAlive, atMostSeconds: 10);
        // The second change skips the panel and raises the event that a pick would raise.
        VehiclePickEvent.Raise(Player.VehicleInfo);
        Game.Run(8);
        Assert.Equal((usual, false, true), (Player.Gun().GetReloadTime(), Panel.FastReloadToggle.Value, MouseLockManager.Instance.GetIsLock()));
        Assert.False(IsShown(UDocUIEnum.VEHICLE_PICK_PANEL));

        Player.Kill();
        Game.RunUntil(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 6);
        Game.Run(1);
        // Exactly one request may be open, the one of the pick panel. A higher count would mean
        // that an earlier change never gave its request back.
        Assert.Equal(1, MouseLockManager.Instance.RequestCount);

        // The player has lost three vehicles by now. On the play field, none of them brings a reward.
        Assert.Empty(BattleRewardData.battleRewardQueue);
    }

    [Fact]
    public void The_log_tells_why_a_shell_failed_while_its_window_is_open()
    {
        FightOn("proving-ground", new PlayFieldGameMode());
        Game.Run(3);
        Transform hull = Player.Vehicle!.GetRigidbody()!.Transform;
        // The target stands 14 units ahead and faces the player, so the shots meet its front.
        Bots.SpawnBotAt(TestField.Info("m1a1"), hull.Position + hull.Forward * 14, Turn.Look(-hull.Forward), TeamManager.Team.blue, aiAttack: false);
        Game.ClickFreely(Panel.BulletLogToggle);
        Game.ClickFreely(Panel.FastReloadToggle);
        // Each pass fires and then reads the log, until one line gives both armour and penetration
        // and ends in "stopped". Shells with another outcome are simply followed by the next
        // click.
        Game.RunUntil(() =>
        {
            Game.Click(new Vector2(900, 400));
            return Panel.BulletLogList.Items.Cast<CheatBulletLog>().Any(static line => Regex.IsMatch(line.Log, @": armour [\d.]+ mm, penetration [\d.]+ mm, stopped$"));
        }, atMostSeconds: 20);

        for (int i = 0; i < 300; i++)
            BulletManager.OnBulletLog(i, "Test", "line");
        Game.Run(0.3f);
        // Of the entries 0 to 299 the list shows no more than 200, with the newest, 299, on top.
        Assert.Equal((200, 299L), (Panel.BulletLogList.ItemCount, ((CheatBulletLog)Panel.BulletLogList.Items[0]!).BulletUid));
        Game.ClickFreely(Panel.BulletLogCloseButton);
        // Closing the window must also stop the logging.
        Assert.False(BulletManager.IsBulletLogOn);
    }

    [Fact]
    public void A_vehicle_on_trial_gets_new_targets_of_about_its_rank_with_each_life()
    {
        Game.OpenForm(new PlayFieldGameMode(TestField.Info("t34_85")));
        Game.Click(Game.View<BattleConfig_ViewBinding>().ConfirmButton);
        Game.RunUntil(() => Players.Count > 1, atMostSeconds: 60);
        int[] first = [.. Targets().Select(static target => target.Uid)];
        // Target ids run on from 5001 without a gap: three targets would be 5001, 5002 and 5003.
        Assert.Equal(Enumerable.Range(5001, first.Length), first);
        Assert.All(Targets(), static target => Assert.InRange(target.VehicleInfo!.GetRank(), 3, 7));

        VehiclePickEvent.Raise(Player.VehicleInfo);
        Game.RunUntil(() => Player.IsAlive, atMostSeconds: 15);
        // The second life needs fresh targets, so their lowest id lies above the last of the first
        // set. After 5001 to 5003 it must be between 5004 and 5006.
        Assert.InRange(Targets().Min(static target => target.Uid), first[^1] + 1, 5006);

        static IEnumerable<AbstractBattlePlayer> Targets() => Players.Where(static player => !player.IsLocalPlayer());
    }

    [Fact]
    public void A_pad_serves_who_stays_and_then_rests_and_a_mire_swallows()
    {
        // Set before the battle opens, because the test works with hit points throughout.
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        FightOn("proving-ground", new PlayFieldGameMode());
        List<PointFunctions> pads = Scene.Collect<PointFunctions>();
        // One of the points has no item in the scene's interface, hence the difference of one.
        Assert.Equal(pads.Count - 1, SceneItemUISystem.Instance.Items.Count);

        (Vector3 away, IPawn pawn) = (Player.Vehicle!.GetPosition(), Player.Vehicle.basePawn!);
        pawn.hp.Set(10);
        // Two visits of 10 and 12 seconds add up to more than the 16 that suffice below. No repair
        // may follow, since leaving the pad loses the time already served.
        Visit(PointFunctions.Function.RepairTank, seconds: 10);
        Visit(PointFunctions.Function.RepairTank, seconds: 12);
        Assert.Equal(10, pawn.hp.Get());
        Visit(PointFunctions.Function.RepairTank, seconds: 16);
        Assert.Equal(pawn.defaultHP, pawn.hp.Get());

        pawn.hp.Set(10);
        // The same 16 seconds now do nothing, because the pad is resting after its service.
        Visit(PointFunctions.Function.RepairTank, seconds: 16);
        Assert.Equal(10, pawn.hp.Get());

        // The counts are copied before the shot, so the comparison is not made with the list that
        // the gun changes.
        int[] racks = [.. Player.Gun().bulletCountList];
        Player.Gun().ConsumeBullet();
        Visit(PointFunctions.Function.SupplyAmmo, seconds: 16);
        Assert.Equal(racks, Player.Gun().bulletCountList);
        // The ammunition pad must fill the racks without healing: the hit points are still at 10.
        Assert.Equal(10, pawn.hp.Get());

        Visit(PointFunctions.Function.Water, seconds: 16);
        Assert.False(Player.IsAlive);

        // Goes back to the starting place for half a second first, so that two visits to the same
        // pad count as separate arrivals.
        void Visit(PointFunctions.Function function, float seconds)
        {
            Player.MoveTo(away);
            Game.Run(0.5f);
            Player.MoveTo(pads.Find(pad => pad.PointFunction == function)!.Transform.Position);
            Game.Run(seconds);
        }
    }
}
