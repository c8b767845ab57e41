/*
 * Plays campaigns as battles in a headless game and checks arrivals, results, the change of
 * vehicles, recording and what remains after leaving. Begin runs through GoToPick, which opens the
 * editor, lays a sample campaign on the map and adds the forces; it then deploys and locks the
 * vehicles, so that the test alone decides who dies. Note collects the results of the battle,
 * which lets a test check the outcome and that it comes just once. A test that enters the mode
 * again leaves the field first and creates a new mode.
 */
using System.Numerics;
using Network.Replay;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Vantrel.Tests.Replays;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;
using Team = Vantrel.Core.TeamManager.Team;
using VehiclePreset = Vantrel.Core.CommonData.HistoricalPreset.VehiclePreset;

namespace Vantrel.Tests.Campaign;

public sealed class CampaignBattleTests : IDisposable
{
    private readonly Battlefield _field = new();
    /// <summary>
    /// True stands for victory and false for defeat, in order of arrival. An empty list means that
    /// the battle is undecided, and a second entry would mean that it ended twice.
    /// </summary>
    private readonly List<bool> _results = [];
    private HistoricalGameMode _mode = new();

    public CampaignBattleTests() => VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Note);

    private HeadlessGame Game => _field.Game;
    /// <summary>
    /// Evaluated at each use, so it follows units that arrive later; copy it to an array where the
    /// set must stay fixed.
    /// </summary>
    private static IEnumerable<AbstractBattlePlayer> Reds => Players.Where(static player => player.GetTeam() == Team.red);
    private static IEnumerable<AbstractBattlePlayer> Blues => Players.Where(static player => player.GetTeam() == Team.blue);

    public void Dispose()
    {
        // The event manager outlives the test, so the listener must go, or results of later
        // battles would still reach this instance.
        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Note);
        _field.Dispose();
    }

    /// <summary>
    /// Leads the player through the four stages in order: reach the area, take the point, destroy
    /// the group that arrives, and then destroy the rest of the enemies. Two tanks on each side
    /// give the four players with the numbers 1 to 4.
    /// </summary>
    [Fact]
    public void All_four_objectives_lead_to_victory()
    {
        SampleCampaign campaign = Begin(("is3", Team.red, 2), ("is3", Team.blue, 2));
        Assert.Equal([1, 2, 3, 4], Players.Select(static player => player.Uid));

        // The first message must wait until the intro flight has ended at the player's tank.
        Game.RunUntil(() => Toast == "Reach the area", atMostSeconds: 5);
        Assert.NotEqual(EPlayerCameraMode.Intro, LocalPlayerController.Instance!.CameraManager.CurrentRig!.CameraMode);
        Assert.False(Game.IsSeen(Game.View<GameModePanel_ViewBinding>().ScoreBar));

        // One stage ends at the moment when the next begins. The player must see the messages of both.
        Player.MoveTo(campaign.Area.data.position.ToVector3() + Vector3.UnitY * SampleCampaign.Depth);
        Game.RunUntil(() => Toast == "Reached", atMostSeconds: 3);
        Game.RunUntil(() => Toast == "Take the point", atMostSeconds: 3);

        // The menu also shows the objective.
        Game.Press(Key.Escape);
        Game.Run(0.1f);
        Assert.True(Game.IsSeen(Game.View<GameModeMenu_ViewBinding>().MenuObjectiveLabel));
        Assert.Equal("Take the point", Game.View<GameModeMenu_ViewBinding>().MenuObjectiveLabel.Text);
        Game.Press(Key.Escape);

        Player.MoveTo(campaign.Point.data.position.ToVector3() + Vector3.UnitY * SampleCampaign.Depth);
        Game.Run(5);
        // Five seconds at the point are not enough to bring the group. Then two spawn actions with
        // three vehicles each add six players: 4 + 6 = 10.
        Assert.Equal(4, Players.Count);
        Game.RunUntil(() => Players.Count == 10, atMostSeconds: 10);
        // New players are appended, so the group begins after the four initial ones.
        AbstractBattlePlayer[] group = [.. Players.Skip(4)];
        Game.RunUntil(() => Array.TrueForAll(group, static player => player.IsAlive), atMostSeconds: 30);
        Assert.All(group, static player => Assert.Equal(Team.blue, player.GetTeam()));
        AssertApart(group);

        // One of the two initial blue tanks dies here, before its loss is asked for. The other one
        // must survive the group, so that the last stage stays open until it is killed.
        Blues.First().Kill();
        foreach (AbstractBattlePlayer one in group.Skip(1))
            one.Kill();

        // A unit that is removed from the field counts as lost, like one that was shot.
        group[0].Vehicle!.ManualDestroy();
        Game.Run(1);
        // The group is gone, but one initial blue tank still lives, so there must be no result
        // yet.
        Assert.Empty(_results);
        Blues.First(static player => player.IsAlive).Kill();
        Assert.Equal([true], _results);
        // Time for a second result to arrive by mistake; the list must still hold one entry.
        Game.Run(3);
        Assert.Equal([true], _results);
        Assert.Empty(CaptureZoneAPI.GetCaptureZoneInfoList());
        AssertNoErrors();
    }

    /// <summary>
    /// Three red tanks are the player and two friends. After each death the player takes over the
    /// next friend, and defeat may come only when the last one is lost.
    /// </summary>
    [Fact]
    public void The_player_takes_over_friends_until_none_is_left()
    {
        Begin(("is3", Team.red, 3), ("is3", Team.blue, 1));
        int locks = MouseLockManager.Instance.RequestCount;
        // Copied before the first death, because the query would change with the player list and
        // with who counts as the local player.
        AbstractBattlePlayer[] friends = [.. Reds.Where(static player => !player.IsLocalPlayer())];
        Player.Kill();
        foreach (AbstractBattlePlayer friend in friends)
        {
            // Too early on purpose: the call must have no effect until CanTakeOverVehicle turns
            // true.
            _mode.TakeOverVehicle((VehicleInitSystem)friend.Vehicle!);
            Assert.False(friend.Vehicle!.basePawn!.IsPlayerControlled);   // the player still looks at the wreck
            Game.RunUntil(_mode.CanTakeOverVehicle, atMostSeconds: 6);
            Game.Run(1);
            // An enemy must be refused, and the refusal must not use up the chance to take over a
            // friend.
            _mode.TakeOverVehicle((VehicleInitSystem)Blues.First().Vehicle!);
            Assert.True(_mode.CanTakeOverVehicle());

            _mode.TakeOverVehicle((VehicleInitSystem)friend.Vehicle!);
            Assert.True(friend.Vehicle.basePawn.IsPlayerControlled);
            // The view that follows the death must have ended, so that the camera belongs to the
            // new tank.
            Assert.False(ViewSessionService.HasAnySession);
            Game.Run(1);
            Assert.Same(friend.Vehicle, LocalPlayerController.Instance!.Pawn!.InitSystem);
            Assert.Same(friend.Vehicle, BaseInitSystem.MainPlayer);
            Assert.Empty(_results);
            ExpectToFightFrom((VehicleInitSystem)friend.Vehicle);
            // Brings the player back to the state at the start of the loop, without a tank, for
            // the next friend.
            friend.Kill();
        }

        Assert.Equal([false], _results);
        Game.Run(8);
        Assert.False(_mode.CanTakeOverVehicle());
        _field.Leave();
        Assert.Equal(0, MouseLockManager.Instance.RequestCount);
        // Without this, the zero above would prove nothing: locks must have been held during the
        // battle to be given back.
        Assert.True(locks > 0);
        AssertNoErrors();
    }

    /// <summary>
    /// After the player's death, red has one aircraft left, flown by a bot. The battle must stay
    /// undecided for 290 s and end in defeat within the next 20 s, so the limit lies between 290
    /// and 310 s.
    /// </summary>
    [Fact]
    public void A_side_of_which_only_bots_in_aircraft_are_left_gives_up_after_a_while()
    {
        Begin(("is3", Team.red, 1), ("bf109g", Team.red, 1), ("is3", Team.blue, 1));
        Player.Kill();
        Game.Run(290);
        Assert.Empty(_results);
        Game.RunUntil(() => _results.Count > 0, atMostSeconds: 20);
        Assert.Equal([false], _results);
        AssertNoErrors();
    }

    /// <summary>
    /// Places a spawn point on the water by a click, lets a group of boats arrive there, and checks
    /// that they float near height 0 without lying inside each other.
    /// </summary>
    [Fact]
    public void Boats_arrive_on_the_water_that_the_author_has_clicked()
    {
        Game.EnterEditor(_mode, "coast");
        HistoricalGameMode_ViewBinding view = PlayerHands.OpenView<HistoricalGameMode_ViewBinding>();
        Game.Click(view.CampaignAdvancedModeButton);
        Game.Click(view.CampaignPlaceSpawnButton);
        Game.Click(CommanderSteps.OnScreen(new Vector3(340, 0, -11)));
        Game.Run(0.1f);
        CampaignDocument campaign = _mode.CurCampaign.Get();
        CampaignForceGroupDefinition group = CampaignDocumentUtility.CreateReinforcement("Boats");
        group.data.spawnObjectId = Assert.Single(campaign.sceneObjects).objectId;
        group.vehicles.Add(CampaignDocumentUtility.CreateVehicle("s100"));
        CampaignStageActionDefinition arrival = CampaignDocumentUtility.CreateAction(CampaignStageActionType.SpawnReinforcement);
        arrival.data.targetId = group.groupId;
        campaign.reinforcements.Add(group);
        // The same action stands in the list twice, so the group arrives twice. With one initial
        // boat on each side, that makes the four players awaited below.
        campaign.stages[0].startActions.AddRange([arrival, arrival]);
        _mode.CurPreset.Get().vehiclePresets.AddRange(((Team[])[Team.red, Team.blue]).Select(static team => new VehiclePreset { vehicleGuid = "s100", ownerTeam = team, count = 1 }));
        Game.StartBattle(_mode);
        Game.RunUntil(static () => Players.Count == 4 && Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 60);
        BaseInitSystem[] boats = [.. Players.Take(2).Select(static player => player.Vehicle!)];
        Assert.All(boats, static boat => Assert.InRange(boat.GetPosition().Y, -3, 3));
        // At least 5 apart keeps the hulls from overlapping; at most 60 keeps them together.
        Assert.InRange(Vector3.Distance(boats[0].GetPosition(), boats[1].GetPosition()), 5, 60);
        AssertNoErrors();
    }

    /// <summary>
    /// Asks the formation for eight places directly, without a campaign. They must differ, lie
    /// within 25 of the zone and be free of buildings.
    /// </summary>
    [Fact]
    public void A_group_that_arrives_between_houses_stays_together_and_out_of_them()
    {
        _field.Enter(new PlainMode(), "old-town");
        var zone = new Vector3(80, 6, -80);
        var hull = new Vector2(3, 6);
        Vector3[] places = new SpawnFormation(zone, Quaternion.Identity).Arrange([.. Enumerable.Repeat((TestField.Info("t34_85"), hull), 8)], []);
        Assert.Equal(8, places.Distinct().Count());
        Assert.All(places, place =>
        {
            Assert.InRange(Vector3.Distance(place, zone), 0, 25);
            // The call takes half sizes: the hull of 3 by 6 becomes 1.5 by 3, and the box reaches
            // from 1 to 2 above the ground. The mask holds just the building layer, so other
            // objects do not count.
            Assert.Equal(0, Physics.OverlapBox(place + Vector3.UnitY * 1.5f, new Vector3(hull.X, 1, hull.Y) / 2, Quaternion.Identity, new Collider[1], 1 << SceneLayers.BuildingLayer));
        });
    }

    /// <summary>
    /// In the first battle, the ship does not appear beside the tank of its side, and the fight
    /// goes on without it. In the second, blue has nothing but the ship, so the start is refused
    /// and the message names the vehicle.
    /// </summary>
    [Fact]
    public void A_ship_that_finds_no_water_stays_away_and_a_side_of_ships_is_refused_by_name()
    {
        Begin(("is3", Team.red, 1), ("is3", Team.blue, 1), ("s100", Team.blue, 1));
        Assert.Equal(2, Players.Count);
        Player.Kill();
        Assert.Equal([false], _results);

        _field.Leave();
        _mode = new HistoricalGameMode();
        Game.EnterEditor(_mode, "proving-ground");
        _mode.LoadCampaign(new CampaignDocument());
        // Leaves the two forces added next as the only ones, whatever the editor brought along.
        _mode.CurPreset.Get().vehiclePresets.Clear();
        _mode.CurPreset.Get().vehiclePresets.AddRange([Force("is3", Team.red), Force("s100", Team.blue)]);
        Game.Click(PlayerHands.OpenView<HistoricalGameMode_ViewBinding>().StartBattleButton);
        Assert.Equal((HistoricalGameModeStage.Editor, LocalizationManager.Label(TestField.Info("s100").GetDisplayName(), LocalizationManager.Get("VehicleNotForMap"))), (_mode.CurStage.Get(), Toast));
        AssertNoErrors();

        static VehiclePreset Force(string vehicle, Team team) => new() { vehicleGuid = vehicle, ownerTeam = team, count = 1 };
    }

    /// <summary>
    /// Records a battle, plays it back, and then loads the preset saved during it from the editor
    /// of another map. Loading must change the map, keep the listeners of the mode and leave the
    /// saved preset independent of the edited copy.
    /// </summary>
    [Fact]
    public void A_campaign_is_recorded_and_saved_and_comes_back_on_its_own_map()
    {
        Recording.Choose(EReplayOption.replay_performance);
        Begin(("is3", Team.red, 1), ("is3", Team.blue, 1));
        _mode.WritePreset("Mine");
        Game.RunRecorded(1);
        // Leaving ends the recording, so it is read only after this.
        _field.Leave();
        (ReplayHeader header, List<ReplayEnvelope> records) = Recording.Read();
        Assert.Equal(("History", "proving-ground"), (header.GameModeId, header.MapGuid));
        Assert.NotEmpty(records);
        RecordedBattle.PlayToItsEnd(Game, _ => Assert.False(Game.IsSeen(Game.View<GameModePanel_ViewBinding>().ScoreBar)));

        CommonData.HistoricalPreset saved = CommonDataManager.Instance.GetHistoricalPresets().Single(static preset => preset.presetName == "Mine");
        var mode = new HistoricalGameMode();
        Game.EnterEditor(mode, "river-valley");
        // Counted before loading, so that both a lost and a doubled listener would show after the
        // change of map.
        int listeners = GameEventManager.OnNewVehicleSpawned.Count;
        mode.LoadPreset(saved);
        // The mode waits in the stage Set while the other map loads and returns to Editor when it
        // is there.
        Assert.Equal(HistoricalGameModeStage.Set, mode.CurStage.Get());
        Game.RunUntil(() => mode.CurStage.Get() == HistoricalGameModeStage.Editor, atMostSeconds: 60);
        Assert.Equal("proving-ground", MapDataManager.Instance.currentMap!.GetGuid());
        Assert.Equal(listeners, GameEventManager.OnNewVehicleSpawned.Count);   // without this listener, no unit would be spotted on the new map
        Assert.Equal(("Mine", 4, 2), (mode.CurCampaign.Get().displayName, mode.CurCampaign.Get().stages.Count, mode.CurPreset.Get().vehiclePresets.Count));

        // The saved preset must not change.
        mode.CurCampaign.Get().stages.Clear();
        Assert.Equal(4, saved.campaign.stages.Count);
        AssertNoErrors();
    }

    /// <summary>
    /// Goes into the mode to a different depth each time, from the open form to the view after
    /// death, then leaves and looks for the same remains. A new way into the mode can be covered by
    /// one more entry in the list.
    /// </summary>
    [Fact]
    public void Leaving_at_any_moment_leaves_nothing_behind()
    {
        (string, Team, int)[] forces = [("is3", Team.red, 2), ("is3", Team.blue, 1)];
        Action[] moments =
        [
            () => Game.OpenForm(_mode),
            () => Game.EnterEditor(_mode, "proving-ground"),
            () => GoToPick(forces),
            () => Begin(forces),
            () =>
            {
                Begin(forces);
                Player.Kill();
                Game.RunUntil(_mode.CanTakeOverVehicle, atMostSeconds: 6);
                Game.Run(1);
            }
        ];
        foreach (Action lead in moments)
        {
            // The actions read the field when they run, not when the array is built, so each one
            // works with the mode created here.
            _mode = new HistoricalGameMode();
            lead();
            _field.Leave();
            Assert.Equal((0, false), (MouseLockManager.Instance.RequestCount, ViewSessionService.HasAnySession));
            Assert.Empty(CaptureZoneAPI.GetCaptureZoneInfoList());
            // Objects that are switched off count too, since they would also stay in the scene.
            Assert.Empty(Scene.Collect<FreeCameraInitSystem>(inactive: true));
            Assert.Empty(Scene.Collect<TriggerProxy>(inactive: true));
        }

        AssertNoErrors();
    }

    /// <summary>
    /// Gives an empty text while the toast is hidden, because the label may still hold an earlier
    /// message.
    /// </summary>
    private string Toast => Game.View<GameDialog_ViewBinding>() is { Toast.IsVisible: true } view ? view.ToastLabel.Text! : "";

    /// <summary>Goes from the form to the battle, whose initial forces neither move nor shoot.</summary>
    private SampleCampaign Begin(params (string Vehicle, Team Team, int Count)[] forces)
    {
        SampleCampaign campaign = GoToPick(forces);
        Game.Deploy();
        Game.RunUntil(() => Players.Count > 0, atMostSeconds: 2);
        // Locks the vehicles as soon as the players exist, before the wait for the last to come
        // alive, so that early ones cannot fight meanwhile.
        LockAllVehicles();
        // The ship s100 is left out of the sum, since it finds no place on this map: one tank on
        // each side and one ship give 2, not 3.
        Game.RunUntil(() => Players.Count(static player => player.IsAlive) == forces.Where(static force => force.Vehicle != "s100").Sum(static force => force.Count), atMostSeconds: 40);
        return campaign;
    }

    /// <summary>
    /// Ends at the vehicle choice, before deployment. The returned campaign is the one that was
    /// loaded, so callers can find its area and its point.
    /// </summary>
    private SampleCampaign GoToPick(params (string Vehicle, Team Team, int Count)[] forces)
    {
        Game.EnterEditor(_mode, "proving-ground");
        var campaign = new SampleCampaign();
        // Keeps ground points that are more than 40 from the start points of both teams, so that
        // no tank begins the battle inside an objective.
        Vector3[] places = [.. PointManager.Instance.GetPatrolPoints(ESpaceType.OnGround).Select(static point => point.Transform.Position)
            .Where(static place => Array.TrueForAll([.. PointManager.Instance.GetTeamAPoints(), .. PointManager.Instance.GetTeamBPoints()], start => Vector3.Distance(start.Transform.Position, place) > 40))];
        // The second and third place are searched from opposite ends of the list, and both keep
        // more than 40 from the first.
        campaign.PutOn(places[0], places.First(place => Vector3.Distance(place, places[0]) > 40), places.Last(place => Vector3.Distance(place, places[0]) > 40));
        campaign.Document.mapGuid = _mode.CurCampaign.Get().mapGuid;

        // The group arrives in two halves at the same time, in the same zone.
        campaign.Group.vehicles[0].count = 3;
        campaign.Stages[2].startActions.Add(campaign.Stages[2].startActions[0]);
        _mode.LoadCampaign(campaign.Document);
        _mode.StartBattleFromCampaignEditor();
        Assert.Equal(HistoricalGameModeStage.Editor, _mode.CurStage.Get());   // there would be no fight

        // The forces are added after the refused start; the second attempt then leads to the
        // vehicle choice.
        _mode.CurPreset.Get().vehiclePresets.AddRange(forces.Select(static force => new VehiclePreset { vehicleGuid = force.Vehicle, ownerTeam = force.Team, count = force.Count }));
        _mode.StartBattleFromCampaignEditor();
        Game.RunUntil(static () => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 10);
        return campaign;
    }

    /// <summary>Checks that HUD, sound, view and gun belong to this tank.</summary>
    private void ExpectToFightFrom(VehicleInitSystem tank)
    {
        // The tank must already be the player's. Begin has locked it, so it is released for the
        // test and locked again at the end, where the loop expects it to stand still.
        ModeAPI.ToggleVehicleLockState(isLock: false, tank);
        Game.Run(1);
        Assert.Same(tank, Game.Screen<TankUICtrl>().vehicleInitSystem);
        // Exactly one listener may be active in the whole scene; one left on at the old tank would
        // make a second.
        AudioListener ears = Assert.Single(Scene.Collect<AudioListener>(inactive: true), static listener => listener is { Enabled: true, Object.ActiveInTree: true });
        Assert.InRange(Vector3.Distance(ears.Transform.Position, tank.GetPosition()), 0, 25);

        Game.Press(Key.LeftShift);
        Game.RunUntil(() => tank.vehicleComponents.playerCamera!.IsInSight, atMostSeconds: 2);
        int shots = 0;
        tank.vehicleComponents.mainTankFire!.OnBulletFired.AddListener(_ => shots++);
        // The button stays down until a shot leaves the gun, for 20 s at most, since the gun need
        // not be ready at once.
        Game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseDown));
        Game.RunUntil(() => shots > 0, atMostSeconds: 20);
        Game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseUp));
        ModeAPI.ToggleVehicleLockState(isLock: true, tank);
    }

    private static void AssertApart(AbstractBattlePlayer[] group)
    {
        for (int i = 0; i < group.Length; i++)
        {
            for (int j = 0; j < i; j++)
            {
                // Turns the distance into the frame of the first tank, so that X is its side and Z
                // its length. For a tank turned by 90 degrees, 7 along the world's X becomes 7
                // along its own Z and passes, whereas 4 would fail. Being apart on one of the two
                // axes is enough, and height does not count.
                Vector3 apart = Vector3.Transform(group[i].Vehicle!.GetPosition() - group[j].Vehicle!.GetPosition(), Quaternion.Inverse(group[i].Vehicle!.GetRotation()));
                Assert.True(MathF.Abs(apart.X) > 3 || MathF.Abs(apart.Z) > 6.5f, $"{apart} lies between two of a group.");
            }
        }
    }

    /// <summary>
    /// Called at the end, so that errors logged at any point of the test fail it even if the other
    /// checks passed.
    /// </summary>
    private void AssertNoErrors() => Assert.Empty(Game.Errors);

    private void Note(ModeShowVictoryOrDefeatEvent result) => _results.Add(result.IsVictory);
}
