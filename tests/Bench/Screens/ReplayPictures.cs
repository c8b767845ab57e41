/*
 * Fights a short scripted battle, replays it, and keeps pictures of both at the same clock times,
 * along with the replay list and the replay's controls. Fight drives the tank by queued input, and
 * Note pauses at each of the Moments and appends its name and clock to the times file. Watch reads
 * that file and stops the replay at the same times, so the file links the two halves, even across
 * runs that share a home folder. Begin and Open start a battle and a replay, and also serve
 * ShowWorld.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Keeps pictures of a battle and of its replay at the same moments, and of the screens of replays.</summary>
internal sealed partial class ReplayPictures : PictureTour
{
    /// <summary>Moments at which the battle is photographed, in milliseconds after all vehicles have arrived.</summary>
    private static readonly (string Name, int Ms)[] Moments = [("standing", 1000), ("driving", 4000), ("turning", 6000), ("shot", 9000), ("sight", 10000)];

    /// <summary>
    /// Reading of the recorder's clock when all vehicles had arrived; the times in Moments count
    /// from here.
    /// </summary>
    private uint _start;

    public override string Name => "replay-pictures";
    public override string Summary => $"a battle and its replay side by side, and the screens around it ({CommonOptions}, --map river-valley, --vehicle il2, --only screens,world, --moments 30)";

    /// <summary>The times of the pictures, saved beside the replays.</summary>
    private static string TimesFile => Path.Combine(ReplayRecordManager.ReplayFolder, "times.txt");

    private static void Send(InputEventKind kind, int code = 0) => SceneHost.Current.Service<InputDevices>().Queue(new InputEvent(kind) { Code = code });

    protected override async Task Show(Options options)
    {
        // Applied before either part begins, because both record a battle under these settings.
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        settings.replay_v2 = EReplayOption.replay_quality;
        settings.isIntroCameraEnabled = false.ToOption();
        settings.isSkipBattleResult = true.ToOption();
        if (IsWanted(options, "screens"))
            await ShowScreens(options);
        if (IsWanted(options, "world"))
            await ShowWorld(options.Text("--map") ?? "coast", (int)options.Number("--moments", 30));
    }

    private async Task ShowScreens(Options options)
    {
        await ShowList("empty");

        // Fight a battle, unless that of the last run is still there, as with a fixed home folder.
        if (options.Text("--vehicle") is { } vehicle)
            PlayerGameData.SelectedVehicleInfo = TestField.Info(vehicle);
        // A replay from an earlier run is used again together with its times file; otherwise both
        // are made now.
        if (ReplayRecordManager.GetReplayFiles().Count == 0)
            await Fight(options.Text("--map") ?? "river-valley");
        await Until(() => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true });
        // Adds an unreadable replay for the list to show. With its 7 bytes it falls below the size
        // limit by which Watch picks a file.
        File.WriteAllText(Path.Combine(ReplayRecordManager.ReplayFolder, "Damaged.threc"), "nothing");
        await ShowList("list");
        await Watch();
    }

    private async Task ShowList(string name)
    {
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.REPLAY_PANEL);
        await Until(() => BattleSteps.IsShown(UDocUIEnum.REPLAY_PANEL));
        await Keep(name);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.REPLAY_PANEL);
    }

    /// <summary>
    /// Returns when all players are alive, so callers may use the player's vehicle at once. Each
    /// button is pressed after its screen is shown, and the vehicle choice also waits for the scene
    /// to load.
    /// </summary>
    private static async Task Begin(string map)
    {
        BattleSteps.Choose("skirmish", ("FriendTankNum", 3), ("EnemyTankNum", 3), ("IsInfinite", 1));
        BattleSteps.ChooseMap(map);
        GameModeManager.Instance.StartGameMode(new TotalWarGameMode());
        await Until(() => BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG));
        Press(PlayerHands.OpenView<BattleConfig_ViewBinding>().ConfirmButton);
        await Until(() => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) && !AssetBundleManager.IsLoadingScene);
        Press(PlayerHands.OpenView<VehiclePickPanel_ViewBinding>().VPConfirmButton);
        await Until(() => BattleSteps.Players.TrueForAll(static player => player.IsAlive));
    }

    private async Task Fight(string map)
    {
        await Begin(map);
        // Note appends, so times of an earlier battle have to go first.
        File.Delete(TimesFile);
        _start = ReplayRecordManager.Instance.ClockMs;
        await Note(0);
        // W is held from the first picture to the third and D from the second to the third, so
        // "driving" shows straight travel and "turning" a curve.
        Send(InputEventKind.KeyDown, (int)Key.W);
        await Note(1);
        Send(InputEventKind.KeyDown, (int)Key.D);
        await Note(2);
        Send(InputEventKind.KeyUp, (int)Key.D);
        Send(InputEventKind.KeyUp, (int)Key.W);
        Send(InputEventKind.KeyDown, (int)Key.LeftShift);
        Send(InputEventKind.KeyUp, (int)Key.LeftShift);
        // The third picture is at 6,000 ms, so the trigger goes down at about 8,700 ms, some 300
        // ms before the "shot" picture at 9,000 ms.
        await Frame.Delay(2.7f);
        Send(InputEventKind.MouseDown);
        await Note(3);
        Send(InputEventKind.MouseUp);
        await Note(4);
        // Lets the recording run on past the last picture, so that the replay can reach that time.
        await Frame.Delay(3);
        GameModeManager.Instance.ExitGameMode();
    }

    /// <summary>Opens a replay, pauses it, and waits until all vehicles are there.</summary>
    private static async Task<ReplayPlaybackGameMode> Open(FileInfo file)
    {
        var replay = new ReplayPlaybackGameMode(file.FullName);
        GameModeManager.Instance.StartGameMode(replay);
        // The free camera appears once the replay mode has started; the speed is changed after
        // that. The vehicles may still be loading, hence the second wait.
        await Until(() => replay.GetFreeCamera() is not null);
        replay.ChangeReplaySpeed(0, isClamp: false);
        await Until(() => !replay.Vehicles.IsLoading && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL));
        return replay;
    }

    private async Task Watch()
    {
        // The size limit passes over the damaged file that ShowScreens has written.
        ReplayPlaybackGameMode replay = await Open(ReplayRecordManager.GetReplayFiles().First(static file => file.Length > 100));
        replay.ChangeReplaySpeed(1, isClamp: true);
        // Lines are in the order of time, so playing forwards reaches them all. For "shot 14012"
        // the replay plays until its tick times 1000 reaches 14012, and stops for the picture.
        foreach (string line in File.ReadAllLines(TimesFile))
        {
            string name = line.Split(' ')[0];
            int ms = int.Parse(line.Split(' ')[1]);
            await Until(() => replay.GetCurrentTick() * 1000 >= ms);
            replay.ChangeReplaySpeed(0, isClamp: false);
            await Keep($"{name}-replayed");
            replay.ChangeReplaySpeed(1, isClamp: true);
        }

        replay.ToNextVehicle();
        await Frame.DelayReal(2);
        await Keep("follow");
        replay.ReplayCameraType.Set(EReplayCameraType.FreeCamera);
        Press(PlayerHands.OpenView<ReplayPlaybackOverlay_ViewBinding>().ReplayCameraTuneButton);
        await Frame.DelayReal(1);
        await Keep("free");
        replay.ReplayCameraType.Set(EReplayCameraType.RecordedPlayerCamera);
        await Frame.DelayReal(1);
        Press(PlayerHands.OpenView<ReplayPlaybackOverlay_ViewBinding>().CollapseButton);
        await Keep("collapsed");
        // Tick 1000 lies beyond a battle that Fight leaves some 13 seconds after the vehicles
        // arrive. The wait ends three ticks past the total, when the replay is over.
        replay.AsyncJumpToTick(1000);
        replay.ChangeReplaySpeed(1, isClamp: true);
        await Until(() => replay.GetCurrentTick() >= replay.GetTotalTick() + 3);
        await Frame.DelayReal(1);
        await Keep("ended");
        GameModeManager.Instance.ExitGameMode();
        await Frame.DelayReal(1);
    }

    /// <summary>
    /// Takes an index into Moments and saves the clock as it really is, not as planned: with a
    /// start at 5,000, "shot" is due at 14,000 but may be written as 14,012. The pause comes first,
    /// so that the saved time fits the picture.
    /// </summary>
    private async Task Note(int moment)
    {
        (string name, int ms) = Moments[moment];
        await Until(() => ReplayRecordManager.Instance.ClockMs >= _start + ms);
        TimeScaleManager.Instance.AddTimeScale(this, 0, ETimeScaleType.Pause);
        File.AppendAllText(TimesFile, $"{name} {ReplayRecordManager.Instance.ClockMs}\n");
        await Keep($"{name}-live");
        TimeScaleManager.Instance.RemoveTimeScale(this);
    }
}
