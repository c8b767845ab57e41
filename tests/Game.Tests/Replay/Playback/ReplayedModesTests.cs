/*
 * Fights a recorded battle in each mode of a table, then plays the replay and compares it with the
 * battle. RecordedBattle keeps a moment for each sampled second of the fight, and the same moments
 * judge the replay at its own speed, after jumps and at speed 8. Differences are gathered in one
 * list and asserted at the end, so that a failure shows which of the three ways went wrong.
 */
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests.Campaign;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.Replays;

/// <summary>Battles of many modes, watched at their own speed, fast and by jumps.</summary>
public sealed class ReplayedModesTests : ModeTests
{
    /// <summary>
    /// The jumps go to seconds 11 to 40, which must lie within the battle: Single throws when no
    /// moment has that second.
    /// </summary>
    private const int Seconds = 45;

    private static readonly Dictionary<string, Action<HeadlessGame>> Modes = new()
    {
        ["skirmish"] = static game => game.Fight(new TotalWarGameMode()),
        ["blitz"] = static game => game.Fight(new NvsNGameMode()),
        ["everybody for himself"] = static game => game.Fight(new FreeForAllGameMode()),
        ["capture zones"] = static game => game.Fight(new CaptureZoneGameMode()),
        ["war zone"] = static game => game.Fight(new WarZoneGameMode()),
        ["waves"] = static game => game.Fight(new RoguelikeGameMode()),
        ["commander"] = static game =>
        {
            CommanderGameMode mode = game.Command();
            mode.LineUp(Team.red, CommanderSteps.HomeOf(Team.red), 5, "t34_85", "is3");
            mode.LineUp(Team.blue, CommanderSteps.HomeOf(Team.blue), 5, "m26", "m60a1");
            game.StartBattle(mode);
        },
        ["campaign"] = static game =>
        {
            var mode = new HistoricalGameMode();
            // The battle is started only after the preset is confirmed and the mode has reached
            // its editor stage with the form shown, hence the wait.
            mode.LoadPreset(CommonDataManager.Instance.GetHistoricalPresets()[0]);
            game.Click(game.OpenForm(mode).ConfirmButton);
            game.RunUntil(() => mode.CurStage.Get() == HistoricalGameModeStage.Editor && IsShown(UDocUIEnum.HISTORICAL_GAME_MODE), atMostSeconds: 120);
            game.StartBattle(mode);
        }
    };

    public static TheoryData<string> Names => [.. Modes.Keys];

    [Theory, MemberData(nameof(Names))]
    public void The_battle_is_the_same_at_every_speed_and_after_jumps(string mode)
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        Modes[mode](Game);
        var battle = new RecordedBattle();
        // One death each at seconds 10, 22 and 34. The queue is asked after the second is checked,
        // so that no other second uses up a death.
        var deaths = new Queue<EDeadActionType>([EDeadActionType.AmmoShellExploded, EDeadActionType.CrewKnockdown, EDeadActionType.Normal]);
        battle.Fight(Field, Seconds, () => Score, second =>
        {
            // Act between two full seconds: the state is sampled at each, and an event there could lie on either side.
            if (second % 12 != 10 || !deaths.TryDequeue(out EDeadActionType death))
                return;

            Game.Run(0.4f);
            Players.Last(static player => player.IsAlive).Vehicle!.basePawn!.OnDeadActionCalled(death);
        });

        ReplayPlaybackGameMode replay = battle.Play(Game);
        List<string> problems = [.. battle.Watch(Game, replay, () => Score).Select(static text => $"played: {text}")];
        // The order goes back and forth, and 11 is the first full second after the death at about
        // 10.4.
        foreach (int second in (int[])[20, 12, 40, 15, 30, 11])
        {
            replay.AsyncJumpToTick(second);
            // Speed 0 holds the replay at the second jumped to while its vehicles load; otherwise
            // it would have moved past the moment it is compared with.
            replay.ChangeReplaySpeed(0, isClamp: false);
            Game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
            Game.Run(0.1f);
            problems.AddRange(RecordedBattle.Compare(battle.Moments.Single(moment => moment.Second == second), Game, replay, () => Score).Select(static text => $"jumped: {text}"));
        }

        problems.AddRange(battle.Watch(Game, replay, () => Score, speed: 8).Select(static text => $"fast: {text}"));
        Assert.True(problems.Count == 0, $"{problems.Count} differences:\n{string.Join('\n', problems.Take(40))}");
        Field.Leave();
    }
}
