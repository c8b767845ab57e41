/*
 * Records battles in a headless game and checks that the replay file tells what the game showed. A
 * recording option is chosen first, then RunRecorded drives the game so that the writer keeps up,
 * and the recording is ended before the file is read. The file is read as plain records through
 * Recording.Read, through ReplayPlaybackStream for poses and keyframes, or by playing it. The last
 * test records nothing: it guards the unit numbers by which poses are found.
 */
using System.Numerics;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.OB;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Vantrel.Tests.Replays;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests;

public sealed class RecorderTests : ModeTests
{
    [Theory, InlineData(EDamageMode.ModuleBased), InlineData(EDamageMode.HybridHealthModuleBased)]
    public void The_file_tells_the_battle_as_it_was_second_by_second(EDamageMode damageMode)
    {
        GameDataManager.DamageMode = damageMode;
        Recording.Choose(EReplayOption.replay_quality);
        // The score limits are high because a battle that ended early would leave nothing to
        // compare for the rest of the 90 seconds.
        Choose("skirmish", ("FriendTankNum", 6), ("EnemyTankNum", 7), ("FriendScoreToEnd", 99), ("EnemyScoreToEnd", 99));
        FightOn("proving-ground", new TotalWarGameMode());

        // Switch the depots off, since their supplies are not recorded.
        Vantrel.Engine.Scene.Collect<PointFunctions>().ForEach(static depot => depot.Enabled = false);

        // This orthographic camera sees the whole map, so that the hulls are interpolated.
        Vantrel.Engine.Scene.Create("satellite").Add<Camera>(static camera => camera.Orthographic = true).Transform.SetPose(Vector3.UnitY * 5000, Turn.Euler(90, 0, 0));

        // What the game showed after each second, with the recorder's clock at that moment. The
        // hulls are copied into an array at once, since DrawnHulls is lazy and would otherwise
        // tell later positions.
        var seconds = new List<(uint TimeMs, string[] State, (int Id, Vector3 Place)[] Hulls)>();
        for (int second = 0; second < 90; second++)
        {
            Game.RunRecorded(1);
            seconds.Add((ReplayRecordManager.Instance.ClockMs, BattleLog.Now(Score), [.. DrawnHulls()]));
        }

        // One more second gives the last sample poses that come after it, which interpolation
        // needs.
        Game.RunRecorded(1);
        GameModeManager.Instance.ExitGameMode();
        (ReplayHeader header, List<ReplayEnvelope> records) = Recording.Read();
        Assert.Equal(("Skirmish", "proving-ground", 100, (int)damageMode, (int)GameDataManager.PlayerTeam),
            (header.GameModeId, header.MapGuid, header.PoseIntervalMs, header.DamageMode, header.LocalPlayerTeam));

        var stream = new ReplayPlaybackStream();
        Assert.True(stream.Load(ReplayRecordManager.GetReplayFiles()[0].FullName));
        var told = new BattleLog();
        var errors = new List<float>();
        int next = 0, deaths = 0;
        foreach ((uint timeMs, string[] state, (int Id, Vector3 Place)[] hulls) in seconds)
        {
            // The index goes on from one sample to the next, so each record is taken once. This
            // relies on the records being in order of time; those at the very time of the sample
            // belong to it.
            for (; next < records.Count && records[next].TimeMs <= timeMs; next++)
            {
                told.Take(records[next]);
                deaths += records[next].MsgType == (uint)ReplayMsgType.ReplayMsgTypeVehicleRemoved ? 1 : 0;
            }

            Assert.Empty(told.Misses(state));
            foreach ((int id, Vector3 place) in hulls)
            {
                // The stream gives the two poses around the time and how far it lies between them.
                // With poses every 100 ms, a sample at 1030 between poses at 1000 and 1100 has
                // progress 0.3.
                Assert.True(stream.TrySampleTank(id, timeMs, out ReplayTankPose from, out ReplayTankPose to, out float progress));
                errors.Add(Vector3.Distance(place, Vector3.Lerp(BattleExtension.ToQuelt(from.Position!), BattleExtension.ToQuelt(to.Position!), progress)));
            }
        }

        stream.Clear();
        errors.Sort();
        // Without a few deaths the comparison would say little about removed vehicles.
        Assert.True(deaths > 2, "Hardly anybody died.");
        // One hull in a hundred may be further off: of 1000 sorted errors the one at index 990 is
        // checked, and the nine after it are ignored. With no hulls at all the index throws, so an
        // empty comparison can't pass.
        Assert.InRange(errors[errors.Count * 99 / 100], 0, 0.1f);
    }

    /// <summary>
    /// Types instead of instances, so that each case creates a mode of its own.
    /// </summary>
    public static TheoryData<Type> Modes =>
        [typeof(CaptureZoneGameMode), typeof(FreeForAllGameMode), typeof(NvsNGameMode), typeof(WarZoneGameMode), typeof(RoguelikeGameMode), typeof(CommanderGameMode)];

    [Theory, MemberData(nameof(Modes))]
    public void Each_mode_leaves_one_file_that_can_be_played(Type mode)
    {
        Recording.Choose(EReplayOption.replay_performance);
        // The commander mode needs units lined up before its battle starts. The others are created
        // by their parameterless constructor and fought as they are.
        if (mode == typeof(CommanderGameMode))
        {
            CommanderGameMode commander = Game.Command("coast");
            commander.LineUp(TeamManager.Team.blue, CommanderSteps.HomeOf(TeamManager.Team.blue), 2, "is3");
            commander.LineUp(TeamManager.Team.red, CommanderSteps.HomeOf(TeamManager.Team.red), 2, "is3");
            Game.StartBattle(commander);
        }
        else
        {
            Game.Fight((BaseGameMode)Activator.CreateInstance(mode)!);
        }

        Game.RunRecorded(11);
        // The name is taken while the mode is still the current one, and compared with the header
        // afterwards.
        string name = GameModeManager.Instance.GetGameMode()!.GetModeName();
        GameModeManager.Instance.ExitGameMode();

        (ReplayHeader header, List<ReplayEnvelope> records) = Recording.Read();
        // This option stores poses every 150 ms, while replay_quality stores them every 100 ms.
        Assert.Equal((name, 150), (header.GameModeId, header.PoseIntervalMs));
        Assert.Contains(records, static record => record.MsgType == (uint)ReplayMsgType.ReplayMsgTypeTankPose);
        var stream = new ReplayPlaybackStream();
        Assert.True(stream.Load(ReplayRecordManager.GetReplayFiles()[0].FullName));
        // Asking for the end of the replay gives its last keyframe, from which a jump there would
        // start.
        ReplayKeyframe keyframe = stream.GetKeyframeAt(stream.TotalMs, out _)!;
        Assert.Equal(CaptureZoneManager.Instance.GetCaptureZoneInfos().Count, keyframe.CaptureZones.Count);
        Assert.NotNull(keyframe.CameraState);
        // The stream lets go of the file before the same replay is played in the game.
        stream.Clear();

        RecordedBattle.PlayToItsEnd(Game);
    }

    [Fact]
    public void Asked_for_on_the_form_it_begins_on_the_battlefield_and_ends_with_the_game()
    {
        Recording.Choose(EReplayOption.replay_quality);
        var mode = new PlainMode();
        GameModeManager.Instance.StartGameMode(mode);
        // There is no battlefield yet, so the request must not start a recording at once. It is
        // remembered: the first of the two files comes from it.
        mode.BeginBattleRecording();
        Assert.False(ReplayRecordManager.Instance.IsRecording);

        bool stands = false;
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid("coast"), () => stands = true);
        Game.RunUntil(() => stands, atMostSeconds: 60);
        Field.Spawn(1, TeamManager.Team.red, new Vector3(0, 50, 0));
        OBService.Toggle();
        Game.RunRecorded(1);

        // A second replay within the same second has the same title.
        mode.EndBattleRecording();
        mode.BeginBattleRecording();
        // Asking again during a recording must not open another file; the count of two below would
        // show it.
        mode.BeginBattleRecording();
        Game.RunRecorded(1);
        // The second recording is never ended by the mode. Disposing of the game must finish its
        // file, or its metadata could not be read.
        Game.Host.Dispose();

        List<FileInfo> files = ReplayRecordManager.GetReplayFiles();
        Assert.Equal(2, files.Count);
        Assert.All(files, static file =>
        {
            Assert.True(ReplayRecordManager.TryReadMetadata(file, out ReplayMetadata replay));
            Assert.Equal("coast", replay.MapName);
            // Each recording ran for about one second, given here in milliseconds.
            Assert.InRange(replay.DurationMs, 800u, 1100u);
        });
    }

    [Fact]
    public void It_ends_with_the_result_while_those_who_live_are_still_in_the_field()
    {
        Recording.Choose(EReplayOption.replay_quality);
        PlainMode mode = Field.Enter(new PlainMode());
        Field.Spawn(1, TeamManager.Team.red, new Vector3(0, 50, 0));
        // The one that will die; the red unit stays alive to the end.
        BaseInitSystem loser = Field.Spawn(2, TeamManager.Team.blue, new Vector3(20, 50, 0)).Vehicle!;
        OBService.Toggle();
        mode.BeginBattleRecording();
        Game.RunRecorded(2);

        // The mode learns of a death before the recorder does. The replay must still contain the death that ends the battle.
        loser.OnVehicleDestroyed.AddListener(static () => ModeAPI.ShowVictoryOrDefeat(isVictory: true));
        loser.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        // The game goes on for five seconds after the result. A recording that did not end with
        // the result would have records up to about 7000 ms, far beyond the range checked at the
        // end.
        Game.Run(5);
        GameModeManager.Instance.ExitGameMode();

        List<ReplayEnvelope> records = Recording.Read().Records;
        // Exactly one removal: the survivor must not be recorded as removed when the recording
        // ends or the mode is left.
        ReplayEnvelope gone = Assert.Single(records, static record => record.MsgType == (uint)ReplayMsgType.ReplayMsgTypeVehicleRemoved);
        Assert.True(ReplayFileFormat.DecodeBody<ReplayVehicleRemoved>(gone).IsDestroyed);
        Assert.InRange(records[^1].TimeMs, 1900u, 2200u);
    }

    /// <summary>Replays contain no soldiers, so a soldier's view is recorded without its owner.</summary>
    [Fact]
    public void The_view_of_a_soldier_stands_for_itself()
    {
        Recording.Choose(EReplayOption.replay_quality);
        PlainMode mode = Field.Enter(new PlainMode());
        BaseInitSystem soldier = CreateVehicleUtility.CreateArmyPlayer(TestField.Info("brandt"), new Vector3(0, 50, 0), Quaternion.Identity);
        // The camera has to follow the soldier before the recording begins, or there would be no
        // view of his to compare.
        Game.RunUntil(() => soldier.IsLoaded && LocalPlayerController.Instance?.CameraManager.CurrentCameraSource is not null, atMostSeconds: 20);
        mode.BeginBattleRecording();
        Game.RunRecorded(2);
        // Read before the mode is left, while the camera still stands where the last record saw
        // it.
        Vector3 eye = CameraAPI.GetCameraTransform()!.Position;
        GameModeManager.Instance.ExitGameMode();

        ReplayCameraControlFrame view = ReplayFileFormat.DecodeBody<ReplayCameraControlFrame>(
            Recording.Read().Records.Last(static record => record.MsgType == (uint)ReplayMsgType.ReplayMsgTypeCameraControl));
        // The view is free and has -1 instead of a target, so playback need not look for a unit
        // that the replay doesn't have.
        Assert.Equal((ReplayCameraMode.ReplayCameraModeFree, -1), (view.Mode, view.ViewTargetEntityId));
        Assert.InRange(Vector3.Distance(eye, BattleExtension.ToQuelt(view.WorldPosition!)), 0, 1);
    }

    [Fact]
    public void No_unit_gets_the_number_of_one_that_died_in_the_same_battle()
    {
        Field.Enter(new PlainMode());
        OfflineBotBattlePlayer bot = Field.Spawn(1, TeamManager.Team.red, new Vector3(0, 50, 0));
        long first = bot.Vehicle!.GetIndex();
        bot.Vehicle.ManualDestroy();
        Game.Run(0.1f);
        // The next number is taken although the first unit is gone. Were the number used again,
        // the poses of two units would run together in one replay.
        Assert.Equal(first + 1, Field.Spawn(2, TeamManager.Team.red, new Vector3(20, 50, 0)).Vehicle!.GetIndex());

        Field.Leave();
        Field.Enter(new PlainMode());
        // A new battle counts from the start again. If the count went on, this unit would get at
        // least first + 2.
        Assert.InRange(Field.Spawn(1, TeamManager.Team.red, new Vector3(0, 50, 0)).Vehicle!.GetIndex(), 0, first);
    }

    /// <summary>The rendered positions. Some kinds of units are never interpolated.</summary>
    private static IEnumerable<(int Id, Vector3 Place)> DrawnHulls() =>
        from player in Players
        where player is { IsAlive: true, Vehicle: { } unit } && unit.GetRigidbody()!.Interpolation == Interpolation.Interpolate
        select ((int)player.Vehicle!.GetIndex(), player.Vehicle.GetRigidbody()!.Transform.Position);
}
