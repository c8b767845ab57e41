/*
 * Drives the garage, the list of replays and the playback controls with clicks and keys, and
 * checks what is left behind afterwards. One test records a battle, watches it with the controls
 * and deletes it; the other leaves a replay in several ways and then plays unsuitable files. Each
 * test gets a headless game and a home folder of its own. Both go through Record and
 * WaitForGarage, so that the next step begins in a garage that has loaded. Recording must be
 * switched on before Record is called.
 */
using System.Numerics;
using System.Text;
using System.Text.Json;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Replays;

/// <summary>From the garage into a replay and back, with a player's input.</summary>
public sealed class ReplayPlaythroughTests : IDisposable
{
    /// <summary>
    /// System.Text.Json leaves public fields out by default, and a change in them would go
    /// unnoticed in Traces.
    /// </summary>
    private static readonly JsonSerializerOptions WithFields = new() { IncludeFields = true };

    private readonly HeadlessGame _game;

    public ReplayPlaythroughTests()
    {
        // The folder must be set before the game begins, which then starts without replays from
        // other tests. Record relies on that: it expects a single file.
        GamePaths.Configure(["--home", TestHome.NewFolder()]);
        _game = GarageVisit.Begin();
    }

    private ReplayPanel_ViewBinding List => _game.View<ReplayPanel_ViewBinding>();
    private ReplayPlaybackOverlay_ViewBinding Bar => _game.View<ReplayPlaybackOverlay_ViewBinding>();
    /// <summary>
    /// Looked up in the current game mode at each use, so call it just while a replay runs.
    /// </summary>
    private static IReplayPlaybackControl Replay => GameModeManager.Instance.ReplayPlaybackControl!;

    public void Dispose()
    {
        // The game closes before the path changes, so that whatever it still writes lands in its
        // own folder.
        _game.Dispose();
        GamePaths.Configure(["--home", TestHome.Folder]);
    }

    [Fact]
    public void The_first_replay_from_the_setting_to_its_deletion()
    {
        OpenList();
        Assert.True(_game.IsSeen(List.NotEnabledOverlay) && _game.IsSeen(List.EmptyNotice));
        _game.Click(List.EnableButton);
        _game.Run(0.5f);
        GarageVisit.Step(_game, _game.View<SettingPanel_ViewBinding>().Content, "RecordReplays");
        _game.Press(Key.Escape);
        _game.Run(0.5f);
        Assert.False(_game.IsSeen(List.NotEnabledOverlay));
        _game.Press(Key.Escape);

        string path = Record(seconds: 20).FullName;
        OpenList();
        Assert.False(_game.IsSeen(List.NotEnabledOverlay) || _game.IsSeen(List.EmptyNotice));
        Control row = Assert.Single(List.ReplayContainer.Children);
        // Twenty seconds were asked for; the pattern accepts 19 to 23.
        Assert.Matches("^00:(19|2[0-3])$", Label("replay-duration"));
        Assert.Equal(("River Valley", DateTime.UtcNow.ToLocalTime().Year.ToString()), (Label("replay-map"), Label("replay-date")![..4]));

        Watch();
        _game.Click(Bar.PlayPauseButton);
        float before = Replay.GetCurrentTick();
        _game.Run(1);
        Assert.Equal((0, before), (GameTime.Scale, Replay.GetCurrentTick()));
        _game.Click(new Vector2(_game.MiddleOf(Bar.TimelineTrack).X, _game.MiddleOf(Bar.TimelineTrack).Y));
        // The middle of the track stands for half the length: about 10 s in a replay of 20 s, give
        // or take 0.6 s.
        Assert.Equal(Replay.GetTotalTick() / 2, Replay.GetCurrentTick(), 0.6f);
        _game.Run(0.3f);
        Assert.Equal($"00:{(int)Replay.GetCurrentTick():00}", _game.View<GameModePanel_ViewBinding>().TimerLabel.Text);
        // The handle is near the middle after the click, so a point 200 units to its left must
        // lead back by more than a second, but not to the very start.
        _game.Drag(_game.MiddleOf(Bar.TimelineTrack), _game.MiddleOf(Bar.TimelineHandle) - Vector2.UnitX * 200);
        Assert.InRange(Replay.GetCurrentTick(), 1, Replay.GetTotalTick() / 2 - 1);

        // Wait, because the recorded view starts anew, and its HUD ignores a press in the frame in which it opens.
        _game.Run(1);

        // The order matters: the recorded view is left on for the rest of the playback, and its
        // tuning button must be gone again after two views that show it.
        foreach ((Button button, EReplayCameraType type) in ((Button, EReplayCameraType)[])
            [(Bar.FollowCameraButton, EReplayCameraType.PlayerFollowCamera), (Bar.FreeCameraButton, EReplayCameraType.FreeCamera), (Bar.RecordedCameraButton, EReplayCameraType.RecordedPlayerCamera)])
        {
            _game.Click(button);
            _game.Run(0.3f);
            Assert.Equal(type, Replay.ReplayCameraType.Get());
            Assert.Equal(type != EReplayCameraType.RecordedPlayerCamera, _game.IsSeen(Bar.ReplayCameraTuneButton));
            if (type != EReplayCameraType.FreeCamera)
                continue;

            _game.Click(Bar.ReplayCameraTuneButton);
            _game.Run(0.2f);
            Assert.True(_game.IsSeen(Bar.CameraTuneCard));

            // After a photo, the exposure returns to its default, and the card must show that.
            GameSlider exposure = Bar.CameraTuneCard.Part<GameSlider>("camtune-exposure-slider");
            float usual = exposure.Value;
            exposure.Value = usual + 1;
            PhotoModePlugin photo = GameModeManager.Instance.GetGameMode()!.GetPlugin<PhotoModePlugin>()!;
            // Taken before photo mode changes the same camera. If Exit did not restore them, the
            // viewer would go on with a field of view of 20 and a tilted picture.
            FreeCamera.ViewSettings handling = photo.Camera!.CurrentViewSettings;
            photo.Enter();
            _game.Run(0.3f);
            photo.Camera.CurrentViewSettings = new FreeCamera.ViewSettings(FieldOfView: 20, Roll: 30, MoveScale: 2, RotateScale: 2);
            photo.Exit();
            _game.Run(0.3f);
            Assert.Equal((usual, handling), (exposure.Value, photo.Camera.CurrentViewSettings));

            // The map shows the teams, but gives no orders.
            GameModePanel_ViewBinding hud = _game.View<GameModePanel_ViewBinding>();
            _game.Click(hud.TacticalMapOpenButton);
            _game.Run(0.3f);
            Assert.InRange(hud.TacticalMapContainer.GetLogicalDescendants().OfType<Control>().Count(static icon => icon.Classes.Contains("tm-unit") && icon.IsVisible), 4, 6);
            _game.Click(hud.TacticalMapVehicleList.ContainerFromIndex(0)!);
            Assert.Equal((true, false), (_game.IsSeen(hud.TacticalMapSelectedCard), _game.IsSeen(hud.TacticalMapCommandPanel)));
            _game.Click(hud.TacticalMapCloseButton);
            _game.Run(0.3f);
        }

        _game.Click(Bar.PlayPauseButton);
        for (int i = 0; i < 4; i++)
            _game.Click(Bar.IncreaseSpeedButton);
        Assert.Equal((8, 8), (Replay.GetReplaySpeed(), GameTime.Scale));
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.GAME_DIALOG), atMostSeconds: 10);
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
        WaitForGarage();
        Assert.Equal(1, GameTime.Scale);

        File.Copy(path, path.Replace(".threc", " again.threc"));
        // Both copies end in " again" and the recording itself does not, so the count of two below
        // shows that the rows carry the names of their files.
        File.Copy(path, path.Replace(".threc", " and again.threc"));
        OpenList();
        Assert.Equal(2, List.ReplayContainer.Children.Count(static given => given.Part<TextBlock>("replay-name").Text!.EndsWith(" again")));
        _game.Click(List.ReplayContainer.Children[0].Part<Button>("delete-btn"));
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
        Assert.Equal(2, List.ReplayContainer.Children.Count);
        _game.Click(List.DeleteAllButton);
        _game.Run(0.3f);
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
        _game.Run(0.1f);
        Assert.True(_game.IsSeen(List.EmptyNotice));
        Assert.Empty(ReplayRecordManager.GetReplayFiles());
        Assert.Empty(_game.Errors);

        string? Label(string name) => row.Part<TextBlock>(name).Text;
    }

    [Fact]
    public void A_replay_leaves_no_trace_however_it_is_left_and_a_bad_one_only_a_message()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_performance;
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        FileInfo file = Record(seconds: 6);
        // The replay was recorded under other damage rules than the ones set now. Playback must
        // switch to its own and put these back, which the comparison of Traces checks.
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        (string, TeamManager.Team, EDamageMode) before = Traces();

        // Way 0 leaves after 0.04 s without waiting for the camera, 1 leaves the replay paused, 2
        // at eightfold speed and 3 from photo mode. These are states that could leak into the
        // garage as a wrong time scale or wrong rules.
        for (int way = 0; way < 4; way++)
        {
            var replay = new ReplayPlaybackGameMode(file.FullName);
            GameModeManager.Instance.StartGameMode(replay);
            if (way == 0)
                _game.Run(0.04f);
            else
                _game.RunUntil(() => replay.GetFreeCamera() is not null, atMostSeconds: 60);
            if (way == 1)
                replay.ChangeReplaySpeed(0, isClamp: false);
            else if (way == 2)
                replay.ChangeReplaySpeed(8, isClamp: true);
            else if (way == 3)
                EnterPhotoMode();
            // Way 0 may leave before the replay has set its rules, so nothing is asked of it here.
            if (way > 0)
                Assert.Equal(EDamageMode.ModuleBased, GameDataManager.DamageMode);

            _game.Run(0.3f);
            GameModeManager.Instance.ExitGameMode();
            WaitForGarage();
            Assert.Equal(before, Traces());
            Assert.Equal((1, false), (GameTime.Scale, GameDataManager.showEnemyTag));
        }

        // The replay's map has another version on this machine.
        MapData map = MapDataManager.Instance.GetMapDataByGuid("river-valley")!;
        // The change is made to the loaded map data, not to the replay, which goes on naming the
        // older version. Refusing must lead to the garage, accepting to the replay.
        map.version++;
        foreach (bool isWanted in (bool[])[false, true])
        {
            var replay = new ReplayPlaybackGameMode(file.FullName);
            GameModeManager.Instance.StartGameMode(replay);
            Assert.Equal(LocalizationManager.Format("ReplayMapChanged", map.GetDisplayName()), WaitForMessage());
            _game.Click(isWanted ? _game.View<GameDialog_ViewBinding>().ConfirmButton : _game.View<GameDialog_ViewBinding>().CancelButton);
            if (isWanted)
            {
                _game.RunUntil(() => replay.GetFreeCamera() is not null, atMostSeconds: 60);
                GameModeManager.Instance.ExitGameMode();
            }

            WaitForGarage();
            Assert.Equal(before, Traces());
        }

        // Checked before the damaged files are played; whether those log errors is left open.
        Assert.Empty(_game.Errors);

        // The replay's map is not installed; then a byte in the middle of the file has changed.
        byte[] sound = File.ReadAllBytes(file.FullName), broken = [.. sound];
        // Exclusive or with a value other than zero surely changes the byte. The spread above made
        // a copy, so the sound bytes stay whole for the next step.
        broken[sound.Length / 2] ^= 0x55;
        // Latin-1 turns each byte into one character and back, so binary data survives the
        // replacement. The new name has as many letters as the old one, so no length or offset in
        // the file shifts.
        byte[] elsewhere = Encoding.Latin1.GetBytes(Encoding.Latin1.GetString(sound).Replace("river-valley", "river-vallez"));
        foreach (byte[] bad in (byte[][])[elsewhere, broken])
        {
            File.WriteAllBytes(file.FullName, bad);
            GameModeManager.Instance.StartGameMode(new ReplayPlaybackGameMode(file.FullName));
            // The arrays are compared by reference. The first file must still be readable far
            // enough to name its missing map, while the second gives the general message.
            Assert.Equal(bad == elsewhere ? LocalizationManager.Format("ReplayMapMissing", "river-vallez") : LocalizationManager.Get("ReplayLoadFailed"), WaitForMessage());
            _game.Run(0.3f);
            _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
            Assert.False(_game.View<GameDialog_ViewBinding>().Overlay.IsVisible);
            WaitForGarage();
            Assert.Equal(before, Traces());
        }

        Assert.True(ReplayRecordManager.TryDeleteReplay(file));
        Assert.Empty(ReplayRecordManager.GetReplayFiles());
    }

    /// <summary>The player's progress (but not the playing time) and settings, the team, and the damage rules.</summary>
    private static (string Profile, TeamManager.Team Team, EDamageMode Rules) Traces()
    {
        AchievementData progress = new PlayerFile<AchievementData>(AchievementManager.Storage).Record;
        progress.totalPlayTime = 0;
        // The settings file is read as text, so a change to a single value in it counts. Strings
        // and enums in a tuple compare by value, which lets the callers use a plain Equal.
        return (JsonSerializer.Serialize(progress, WithFields) + File.ReadAllText(Path.Combine(GamePaths.Saves, "common.json")), GameDataManager.PlayerTeam, GameDataManager.DamageMode);
    }

    private string? WaitForMessage()
    {
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.GAME_DIALOG) && _game.View<GameDialog_ViewBinding>().Overlay.IsVisible, atMostSeconds: 60);
        return _game.View<GameDialog_ViewBinding>().MessageLabel.Text;
    }

    private void EnterPhotoMode()
    {
        // Photo mode uses the free camera, so the check starts from a different one to show that
        // leaving brings it back.
        Replay.ReplayCameraType.Set(EReplayCameraType.PlayerFollowCamera);
        PhotoModePlugin photo = GameModeManager.Instance.GetGameMode()!.GetPlugin<PhotoModePlugin>()!;
        Assert.True(photo.CanEnter());
        photo.Enter();
        _game.Run(0.3f);
        Assert.Equal((0, EReplayCameraType.FreeCamera, false), (GameTime.Scale, Replay.ReplayCameraType.Get(), _game.IsSeen(Bar.PlayPauseButton)));
        _game.Press(Key.Escape);
        _game.Run(0.3f);
        Assert.Equal((1, EReplayCameraType.PlayerFollowCamera, true), (GameTime.Scale, Replay.ReplayCameraType.Get(), _game.IsSeen(Bar.PlayPauseButton)));
        // Enters once more and stays there, because the caller is to leave the replay straight
        // from photo mode.
        photo.Enter();
    }

    private void OpenList()
    {
        _game.Click(_game.View<GaragePanel_ViewBinding>().ReplayButton);
        _game.Run(0.3f);
    }

    /// <summary>Plays the first replay of the list.</summary>
    private void Watch()
    {
        _game.Click(List.ReplayContainer.Children[0].Part<Button>("play-btn"));
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.REPLAY_PLAYBACK_OVERLAY) && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 60);
        _game.Run(1);
    }

    private FileInfo Record(int seconds)
    {
        BattleSteps.Choose("skirmish", ("FriendTankNum", 2), ("EnemyTankNum", 2), ("IsInfinite", 1));
        BattleSteps.ChooseMap("river-valley");
        _game.Fight(new TotalWarGameMode());
        _game.RunRecorded(seconds);
        GameModeManager.Instance.ExitGameMode();
        WaitForGarage();
        // A second call in the same home would fail here, unless the first recording was deleted
        // before.
        return Assert.Single(ReplayRecordManager.GetReplayFiles());
    }

    private void WaitForGarage()
    {
        _game.GoOnToGarage();
        // The panel can be there before the vehicle is, so both are awaited.
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        GarageVisit.WaitForVehicle(_game);
        _game.Run(0.5f);
    }
}
