/*
 * Tests the observer mode, in which a director picks camera shots and targets while
 * computer-controlled sides fight. Most tests enter through WatchSkirmish, advance the game in
 * small steps and read the director and the overlay; one drives a director of its own with made-up
 * damage to check exact values. The observer service exists only while someone watches, so its
 * Instance being null is how the tests see that watching has ended or was refused.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Network.Replay;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.OB;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests;

public sealed class ObserverTests : ModeTests
{
    /// <summary>
    /// Valid only while watching, as the service is null otherwise.
    /// </summary>
    private static OBCameraDirector Director => OBService.Instance!.Director;
    private static AutoOBOverlay_ViewBinding Overlay => PlayerHands.OpenView<AutoOBOverlay_ViewBinding>();

    [Fact]
    public void From_the_pick_screen_the_director_goes_where_the_hits_fall_until_the_player_takes_over()
    {
        WatchSkirmish();
        var cuts = new List<(float Time, OBCameraDirector.ShotType Shot, bool IsForced)>();
        (OBCameraDirector.ShotType shot, BaseInitSystem? target) = (Director.CurrentShot, null);
        // Counts the cuts made while there was something to see, for the comparison with the
        // number of cuts below.
        int hot = 0;
        for (float time = 0; time < 160; time += 0.1f)
        {
            Game.Run(0.1f);
            // A cut is a change of shot, of target or of both. Steps without one are skipped.
            if (shot == Director.CurrentShot && target == Director.CurrentTarget)
                continue;

            // When a target has died, has just been hidden or is the first to arrive, the cut is not the director's choice.
            bool isOccluded = shot != Director.CurrentShot && target == Director.CurrentTarget && target is not null;
            bool isFirst = shot == Director.CurrentShot && target is null;
            // Forced cuts are kept in the list with a mark, since they count for variety and for
            // the longest pause but not for the shortest one.
            cuts.Add((time, Director.CurrentShot, isFirst || isOccluded || target is { IsDestroyed: true }));
            // The && binds first: a cut counts if its new target has an interest above 20, or if
            // any hotspot exists at that moment.
            hot += Director.CurrentTarget is { } next && Director.GetInterest(next) > 20 || Director.Hotspots.Count > 0 ? 1 : 0;
            (shot, target) = (Director.CurrentShot, Director.CurrentTarget);
        }

        // Relies on the order of the enum, where the shots from HotspotOverview onwards are
        // compared as one group.
        Assert.Contains(cuts, static cut => cut.Shot >= OBCameraDirector.ShotType.HotspotOverview);
        Assert.True(cuts.Select(static cut => cut.Shot).Distinct().Count() > 5, "It is always the same picture.");
        Assert.True(hot > cuts.Count / 2, "It looks away from the fight.");
        float[] times = [.. cuts.Where(static cut => !cut.IsForced).Select(static cut => cut.Time)];
        // The director keeps a picture for about ten seconds when the choice is its own. The limit
        // is a little lower because time is sampled in steps of 0.1.
        Assert.All(times.Zip(times.Skip(1)), static pair => Assert.True(pair.Second - pair.First > 9.5f, $"{pair}"));

        // The picture changes at least once a minute.
        Assert.All(cuts.Zip(cuts.Skip(1)), static pair => Assert.True(pair.Second.Time - pair.First.Time < 60, $"{pair}"));

        // The camera follows the unit of a clicked row, and stays with it.
        AbstractBattlePlayer chosen = Players.First(player => player.IsAlive && player.Vehicle != Director.CurrentTarget);
        // Keeps the chosen vehicle alive for the 40 seconds below. Its death would force a cut and
        // hide whether the camera stays by itself.
        chosen.Vehicle!.basePawn!.GodModeBuffCounter++;
        Game.Click(Overlay.root.GetLogicalDescendants().OfType<Button>().First(row => row.Tag is int uid && uid == chosen.Uid));
        Game.Run(40);
        Assert.Equal((chosen.Vehicle, false), (Director.CurrentTarget, Director.IsAutoMode));
        Assert.Contains(chosen.NickName, Overlay.TargetName.Text);

        Game.Click(Overlay.ExitOBButton);
        Game.Run(0.5f);
        // Leaving by the button leads back to the pick screen, whereas the end of the battle in
        // the next test does not.
        Assert.Equal((null, true, false), (OBService.Instance, IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), GameDataManager.showEnemyTag));
        Assert.False(Game.Display.FullSpeedInBackground);
    }

    [Fact]
    public void Whoever_fights_cannot_watch_the_result_ends_it_and_what_was_seen_is_recorded()
    {
        Recording.Choose(EReplayOption.replay_performance);
        WatchSkirmish();

        // Kill messages, as a server reports them.
        for (int i = 0; i < 7; i++)
            VtrEventManager.DispatchEvent(new GameModeInformationEvent { Title = LocalizationManager.Get("KillInfo"), Information = $"{i}" });
        // Seven messages were sent, and the feed keeps six at a time.
        Assert.Equal(6, Overlay.KillFeedContainer.Children.Count);
        // Just over eight seconds are enough for the remaining messages to disappear.
        Game.Run(8.1f);
        Assert.Empty(Overlay.KillFeedContainer.Children);

        GameModeManager.Instance.ShowVictoryOrDefault(isVictory: true);
        Game.Run(0.5f);
        Assert.Equal((null, false), (OBService.Instance, IsShown(UDocUIEnum.VEHICLE_PICK_PANEL)));
        // The battle is left before the recording is read, so that the file is complete.
        Field.Leave();
        Assert.Contains(Recording.Read().Records, static record => record.MsgType == (uint)ReplayMsgType.ReplayMsgTypeCameraControl);

        Game.Fight(new TotalWarGameMode());
        // The player is in a fight of their own this time, so the command must not start the
        // observer.
        ConsoleCommandManager.Instance.ExecuteCommand("GM obs");
        Assert.Null(OBService.Instance);
    }

    [Fact]
    public void A_hit_makes_both_sides_and_the_place_interesting()
    {
        Field.Enter(new PlainMode());
        // The units stand 400 apart along one axis. The third takes no part in the hit and serves
        // as the control, whose interest has to stay at zero.
        BaseInitSystem[] units = [.. Enumerable.Range(1, 3).Select(i => Field.Spawn(i, TeamManager.Team.red, new Vector3(i * 400, 100, 0)).Vehicle!)];
        var director = new OBCameraDirector();
        director.Start(CamManager.Instance.backgroundCamera);
        director.RefreshVehicles([.. units]);
        var shot = new InternalModuleDamageInfo
        {
            fireOwner = units[0].GetBaseFireSystems().First(),
            hitOwner = units[1],
            knockdownType = ModuleKnockdownType.main_part,
            damagedModuleID = { 1, 2, 3 }
        };
        director.OnDamageEvent(shot);
        // The shooter gains more interest than the unit that was hit.
        Assert.Equal((127.5f, 45f, 0f), (director.GetInterest(units[0]), director.GetInterest(units[1]), director.GetInterest(units[2])));
        Assert.Equal(75, Assert.Single(director.Hotspots).Intensity);

        // Another hit nearby joins the hotspot. On a dead crewman, it does not count as a kill.
        shot.knockdownType = ModuleKnockdownType.dead_body;
        director.OnDamageEvent(shot);
        // The first hit gave 75 and this one adds 45, so the same damage is worth 30 less when it
        // is not a kill. Single shows that no second hotspot was opened.
        Assert.Equal(120, Assert.Single(director.Hotspots).Intensity);

        director.CycleShot(-1);
        Assert.Equal(OBCameraDirector.ShotType.TurretLevel, director.CurrentShot);
        director.Stop();
    }

    [Fact]
    public void The_overlay_names_the_wreck_as_long_as_it_is_shown_and_an_arrow_leads_from_a_place_to_a_vehicle()
    {
        WatchSkirmish();
        LockAllVehicles();
        Game.Run(3);
        BaseInitSystem target = Director.CurrentTarget!;
        target.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        // The wreck must still be shown after 2.3 seconds, and half a second later the director
        // must have moved on to a living unit.
        Game.Run(2.3f);
        Assert.Equal((target, true), (Director.CurrentTarget, Overlay.BottomPanel.IsVisible));
        Game.Run(0.5f);
        Assert.True(Director.CurrentTarget is { IsAlive: true });

        Director.OnDamageEvent(new InternalModuleDamageInfo { hitOwner = Director.CurrentTarget, damagedModuleID = { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10 } });
        // Repeats heavy hits on the last player's vehicle, one per second, until the director
        // shows a place, which it does without a target. The limit of 100 rounds keeps the test
        // from running forever, and the assertion below catches that case.
        for (int i = 0; i < 100 && Director.CurrentTarget is not null; i++)
        {
            Director.OnDamageEvent(new InternalModuleDamageInfo { hitOwner = Players[^1].Vehicle, damagedModuleID = { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10 } });
            Game.Run(1);
        }

        Assert.Null(Director.CurrentTarget);
        Game.Click(Overlay.ModeToggleButton);
        Game.Run(0.3f);
        // Stepping on from a shot of a place has to find a vehicle by itself, because there is no
        // current target to keep.
        Game.Click(Overlay.ShotNextButton);
        Assert.NotNull(Director.CurrentTarget);
        // Compares by enum order, so each shot from Chase to TurretLevel is accepted.
        Assert.InRange(Director.CurrentShot, OBCameraDirector.ShotType.Chase, OBCameraDirector.ShotType.TurretLevel);
    }

    /// <summary>
    /// Starts a skirmish and enters it as an observer through the button of the pick screen. The
    /// scores needed to end it are set to 99, so that it outlasts the minutes some tests watch.
    /// </summary>
    private void WatchSkirmish()
    {
        Choose("skirmish", ("FriendTankNum", 6), ("EnemyTankNum", 7), ("FriendScoreToEnd", 99), ("EnemyScoreToEnd", 99));
        Game.OpenForm(new TotalWarGameMode());
        Game.Confirm();
        Game.Click(Game.View<VehiclePickPanel_ViewBinding>().VPObserverButton);
        Game.Run(1);
        Assert.NotNull(OBService.Instance);
        Assert.True(Game.Display.FullSpeedInBackground);
    }
}
