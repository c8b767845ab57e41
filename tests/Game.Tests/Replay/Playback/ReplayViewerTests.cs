/*
 * Checks that a viewer sees in a replay what happened in the battle. The tests stage a battle,
 * cause an event and, where the moment matters, note the recorder's clock together with what the
 * scene shows. After leaving the battle, they play its file through RecordedBattle.Play and
 * compare at the same time of the replay. The recorder's milliseconds divided by 1000 and the
 * replay's tick are thus used as one scale. The battle must be left before its file is fetched.
 */
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.Replays;

/// <summary>What the viewer of a replay sees, in the recorded view and outside of it.</summary>
public sealed class ReplayViewerTests : ModeTests
{
    [Fact]
    public void Whoever_follows_an_enemy_stays_with_him_to_his_end_and_sees_him_repaired()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        Choose("skirmish", ("FriendTankNum", 1), ("EnemyTankNum", 2), ("IsInfinite", 1));
        FightOn("proving-ground", new TotalWarGameMode());
        LockAllVehicles();
        AbstractBattlePlayer enemy = Players.First(static player => player.GetTeam() != Player.GetTeam());
        // The index is the link between battle and replay, where the same unit carries it as its
        // EntityId.
        int id = (int)enemy.Vehicle!.GetIndex();
        string name = Player.Vehicle!.PlayerName;
        IPawn pawn = enemy.Vehicle.basePawn!;
        int whole = pawn.defaultHP;
        Game.RunRecorded(2);
        // Half strength lasts for about one recorded second. With the hit at 2.0 s, the replay is
        // checked at 2.5 s, before the repair at about 3.0 s, and at 3.5 s, after it.
        pawn.hp.Set(whole / 2);
        float hurt = ReplayRecordManager.Instance.ClockMs / 1000f;
        Game.RunRecorded(1);
        pawn.hp.Set(whole);
        // The player dies and deploys again before the enemy falls, so his second vehicle is there
        // for the last part of the test.
        Player.Kill();
        Game.RunUntil(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 20);
        Game.Deploy();
        Game.RunUntil(() => Player.IsAlive, atMostSeconds: 20);
        Game.RunRecorded(1);
        float end = ReplayRecordManager.Instance.ClockMs / 1000f;
        enemy.Kill();
        Game.RunRecorded(4);
        Field.Leave();

        ReplayPlaybackGameMode replay = RecordedBattle.Play(Game, ReplayRecordManager.GetReplayFiles()[0]);
        BaseInitSystem seen = replay.Vehicles.Vehicles.Single(unit => unit.EntityId == id).Vehicle;
        // The loop may end without having found the enemy; the checks of the focus further down
        // would then fail.
        for (int i = 0; i < 5 && replay.FocusVehicle.Get() != seen; i++)
        {
            replay.ToNextVehicle();
            Game.Run(0.1f);
        }

        Game.RunUntil(() => replay.GetCurrentTick() > hurt + 0.5f, atMostSeconds: 5);
        Assert.Equal(whole / 2, seen.basePawn!.hp.Get());
        Game.RunUntil(() => replay.GetCurrentTick() > hurt + 1.5f, atMostSeconds: 5);
        Assert.Equal(whole, seen.basePawn!.hp.Get());
        while (replay.GetCurrentTick() < end + 2.3f)
        {
            Game.Run(0.1f);
            Assert.True(replay.FocusVehicle.Get() == seen, $"{replay.GetCurrentTick()} of {end}");
        }

        Game.Run(1);
        // The focus had to stay for 2.3 s after the death, and must have gone on to another
        // vehicle one second later.
        Assert.NotEqual(seen, replay.FocusVehicle.Get());

        // A viewer who follows the player continues with the player's next vehicle.
        replay.AsyncJumpToTick(1);
        Game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
        Game.Run(0.1f);
        // The player is sought by name, since a new life brings a new vehicle. Up to four steps
        // back and then four forward try both directions.
        for (int i = 0; i < 8 && replay.FocusVehicle.Get()?.PlayerName != name; i++)
        {
            if (i < 4)
                replay.ToPreVehicle();
            else
                replay.ToNextVehicle();
            Game.Run(0.1f);
        }

        // Kept because the focus moves on: by the time of the enemy's death this vehicle is
        // destroyed, and the focused one must bear the player's name.
        BaseInitSystem first = replay.FocusVehicle.Get()!;
        Game.RunUntil(() => replay.GetCurrentTick() > end, atMostSeconds: 20);
        Assert.Equal((true, name), (first.IsDestroyed, replay.FocusVehicle.Get()!.PlayerName));
        Field.Leave();
    }

    [Fact]
    public void The_recorded_view_shows_commander_interior_range_and_end_as_the_player_saw_them()
    {
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        (settings.replay_v2, settings.deathReplaySpeedRatio) = (EReplayOption.replay_quality, 1);
        PlayerGameData.SelectedVehicleInfo = TestField.Info("t34_85");
        CommanderAssignments.Assign(PlayerGameData.SelectedVehicleInfo, CrewManager.Instance.GetCrews()[0]);
        Choose("skirmish", ("FriendTankNum", 1), ("EnemyTankNum", 1), ("IsInfinite", 1));
        FightOn("proving-ground", new TotalWarGameMode());
        LockAllVehicles();
        Game.RunRecorded(3);
        // An empty Seen means that just the position of the eye counts, as in the notes after the
        // player's death.
        var moments = new List<(float Second, string Seen, Vector3 Eye)>();
        var tank = (VehicleInitSystem)Player.Vehicle!;
        VehicleCameraPlugin camera = tank.vehicleComponents.playerCamera!;
        Note("standing True inside False cross 0");
        tank.Entity!.Get<VehicleInteriorManagementAttachment>()!.ToggleInterior();
        Note("standing True inside True cross 0");
        tank.Entity!.Get<VehicleInteriorManagementAttachment>()!.ToggleInterior();
        camera.ToggleZoomState();
        // The crosshair reports the angle with the opposite sign, hence -2 in the note. The
        // interior was closed again before, so zoom and angle are what differs from the first
        // note.
        camera.CameraTransform.Object.Get<GunElevationController>()!.FireAngle = 2;
        Note("standing True inside False cross -2");
        Player.KillWithFilm(Players.First(static player => player.GetTeam() != Player.GetTeam()));
        Note("");
        Note("");
        Field.Leave();

        ReplayPlaybackGameMode replay = RecordedBattle.Play(Game, ReplayRecordManager.GetReplayFiles()[0]);
        // Compare waits for a time and cannot go back, so the moments must stay in the order of
        // recording.
        moments.ForEach(Compare);

        // The view is the same after a jump.
        replay.AsyncJumpToTick(1);
        Game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
        // The cast drops the fraction, so the jump ends up to a second early and Compare plays the
        // rest: for 9.4 s it jumps to 9 and waits for 0.4 s.
        replay.AsyncJumpToTick((int)moments[^1].Second);
        Compare(moments[^1]);
        Field.Leave();

        void Compare((float Second, string Seen, Vector3 Eye) was)
        {
            Game.RunUntil(() => replay.GetCurrentTick() >= was.Second, atMostSeconds: 8);
            Assert.Equal(was.Seen, was.Seen.Length == 0 ? "" : Look((VehicleInitSystem)replay.FocusVehicle.Get()!));
            Assert.InRange(Vector3.Distance(was.Eye, CamManager.Instance.GetGameCamera()!.Transform.Position), 0, 1);
        }

        void Note(string seen)
        {
            // The second before the note lets the change settle. The 0.2 s after it keep the state
            // in place, as playback may stop a frame late.
            Game.RunRecorded(1);
            Assert.Equal(seen, seen.Length == 0 ? "" : Look(tank));
            moments.Add((ReplayRecordManager.Instance.ClockMs / 1000f, seen, CamManager.Instance.GetGameCamera()!.Transform.Position));
            Game.RunRecorded(0.2f);
        }

        // The three sections of the number format print a value that rounds to zero as 0, where a
        // small negative angle could otherwise read -0.
        static string Look(VehicleInitSystem unit) =>
            $"standing {unit.Entity!.Get<VehicleCrewAttachment>()!.IsCharacterVisible()} inside {unit.Entity.Get<VehicleInteriorManagementAttachment>()!.IsInteriorEnabled.Get()} cross {unit.vehicleComponents.vehicleFireCrossEffect!.fireAngle:0;-0;0}";
    }

    [Fact]
    public void Whoever_jumps_to_just_after_an_aircrafts_death_sees_it_fall()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        PlayerGameData.SelectedVehicleInfo = TestField.Info("il2");
        Choose("skirmish", ("FriendTankNum", 1), ("EnemyTankNum", 1), ("IsInfinite", 1));
        FightOn("river-valley", new TotalWarGameMode());
        Game.RunRecorded(7);
        Player.Kill();
        Game.RunRecorded(2);
        (float second, Vector3 eye) = (ReplayRecordManager.Instance.ClockMs / 1000f, CamManager.Instance.GetGameCamera()!.Transform.Position);
        Game.RunRecorded(1);
        Field.Leave();

        ReplayPlaybackGameMode replay = RecordedBattle.Play(Game, ReplayRecordManager.GetReplayFiles()[0]);
        // The note was taken two seconds after the death, so dropping the fraction still lands
        // about a second or more after it. The fall must then be under way without its beginning
        // having been played.
        replay.AsyncJumpToTick((int)second);
        Game.RunUntil(() => replay.GetCurrentTick() >= second, atMostSeconds: 8);
        Assert.InRange(Vector3.Distance(eye, CamManager.Instance.GetGameCamera()!.Transform.Position), 0, 15);
        Field.Leave();
    }

    [Fact]
    public void The_camera_card_tells_what_the_viewers_own_lens_shows()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        Choose("skirmish", ("FriendTankNum", 1), ("EnemyTankNum", 1), ("IsInfinite", 1));
        FightOn("proving-ground", new TotalWarGameMode());
        LockAllVehicles();
        Game.RunRecorded(2);
        var tank = (VehicleInitSystem)Player.Vehicle!;
        // A notch is queued and then needs a frame to be handled. Forty of them, 4 s in all, are
        // the limit; with the 2 s before, the sight is in use by about 6 s, the time at which the
        // replay is examined.
        for (int i = 0; i < 40 && !tank.vehicleComponents.playerCamera!.IsInSight; i++)
        {
            SceneHost.Current.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseWheel) { Delta = new Vector2(0, 1) });
            Game.Run(0.1f);
        }

        Assert.True(tank.vehicleComponents.playerCamera!.IsInSight);
        Game.RunRecorded(6);
        Field.Leave();

        ReplayPlaybackGameMode replay = RecordedBattle.Play(Game, ReplayRecordManager.GetReplayFiles()[0]);
        Game.RunUntil(() => replay.GetCurrentTick() > 6, atMostSeconds: 8);
        ReplayPlaybackOverlay_ViewBinding bar = Game.View<ReplayPlaybackOverlay_ViewBinding>();
        float before = replay.GetFreeCamera()!.Camera.FieldOfView;
        Game.Click(bar.FreeCameraButton);
        Game.Run(0.1f);
        // The value was read before the switch to the free camera, and shows that the replay did
        // have the narrow lens of the sight until then.
        Assert.InRange(before, 1, 30);
        Assert.Equal((60, replay.GetFreeCamera()!.Camera.FieldOfView), (60, bar.CameraTuneCard.Part<GameSlider>("camtune-fov-slider").Value));
        Field.Leave();
    }

    [Fact]
    public void Craters_are_there_from_the_moment_at_which_they_were_dug()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        CommonDataManager.Instance.GetBaseGraphic().isTerrainDeform = EToggleOption.opened;
        Choose("skirmish", ("FriendTankNum", 1), ("EnemyTankNum", 1), ("IsInfinite", 1));
        FightOn("coast", new TotalWarGameMode());
        LockAllVehicles();
        float built = Look().Point.Y;
        Game.RunRecorded(3);
        // Gives whole seconds on both sides of the crater: dug at 3.4 s, it is 3, so tick 2 lies
        // before the crater and tick 4 after it. The last jump returns to tick 2, where the ground
        // must be whole again.
        int dug = (int)(ReplayRecordManager.Instance.ClockMs / 1000);
        Look().Collider!.Object.Get<TerrainManager>()!.DestroyTerrain(Look().Point, 6);
        float depth = built - Look().Point.Y;
        Game.RunRecorded(3);
        Field.Leave();

        // Craters appear as in the battle, whatever the current settings.
        CommonDataManager.Instance.GetBaseGraphic().isTerrainDeform = EToggleOption.closed;
        ReplayPlaybackGameMode replay = RecordedBattle.Play(Game, ReplayRecordManager.GetReplayFiles()[0]);
        foreach ((int tick, float deep) in (ValueTuple<int, float>[])[(dug - 1, 0), (dug + 1, depth), (dug - 1, 0)])
        {
            replay.AsyncJumpToTick(tick);
            Game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
            Game.Run(0.1f);
            Assert.Equal(deep, built - Look().Point.Y, 0.01f);
        }

        // A crater without depth would pass the loop, as its three comparisons would be of zero
        // with zero.
        Assert.True(depth > 0.1f);
        Field.Leave();

        static RayHit Look() => Physics.Raycast(new Vector3(-460, 200, 790), -Vector3.UnitY, out RayHit hit, 400, 1 << SceneLayers.TerrainLayer) ? hit : default;
    }

    /// <summary>
    /// At height 0 the shell flies down into the surface. From 100 m up it would need a path of
    /// about 270 m to come down as far, but its life is cut to 0.2 s, so it ends in the air and
    /// leaves no effect.
    /// </summary>
    [Theory]
    [InlineData(-460, 0, 790, "ground")]
    [InlineData(500, 0, -50, "water")]
    [InlineData(-460, 100, 790, "")]
    public void A_shell_that_misses_ends_in_what_it_met(float x, float height, float z, string met)
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        Choose("skirmish", ("FriendTankNum", 1), ("EnemyTankNum", 1), ("IsInfinite", 1));
        FightOn("coast", new TotalWarGameMode());
        LockAllVehicles();
        Game.RunRecorded(2);
        BulletData shell = Player.Gun().bulletDataList[0];
        BulletVFX look = shell.bulletVFX!;
        string[] ground = [look.hitGround, .. look.overrideHitGrounds], armour = [look.hitArmor, .. look.overrideHitArmors], water = ["BigSplash-Size-S", "BigSplash-Size-M", "BigSplash-Size-B"];
        PoolManager.Warm([.. ground, .. armour, .. water]);
        Game.Run(1);
        Assert.True(Physics.Raycast(new Vector3(x, 200, z), -Vector3.UnitY, out RayHit place, 400, SceneLayers.EnvironmentMasks));
        (shell.isOverrideLifeTime, shell.overrideLifetime) = (height > 0, 0.2f);
        FiringRange.Launch(Player.Gun(), shell, place.Point + Vector3.UnitY * height, Vector3.Normalize(new Vector3(0, -0.4f, 1)), distance: 50, shot: 1);
        Game.RunRecorded(0.3f);
        float at = ReplayRecordManager.Instance.ClockMs / 1000f;
        Assert.Equal(met, Seen());
        shell.isOverrideLifeTime = false;
        Game.RunRecorded(3);
        Field.Leave();

        ReplayPlaybackGameMode replay = RecordedBattle.Play(Game, ReplayRecordManager.GetReplayFiles()[0]);
        PoolManager.Warm([.. ground, .. armour, .. water]);
        Game.RunUntil(() => replay.GetCurrentTick() > at, atMostSeconds: 8);
        Assert.Equal(met, Seen());
        Field.Leave();

        // A kind counts as seen if one of its effects is in the scene. Armour is expected in none
        // of the three cases, but is listed so that a wrong effect shows.
        string Seen() => string.Join(' ', new[] { ("ground", ground), ("armour", armour), ("water", water) }
            .Where(static kind => kind.Item2.Any(static name => Scene.Find(name) is not null)).Select(static kind => kind.Item1));
    }
}
