/*
 * Fights battles between bots in one headless game and counts, for each chosen map, victories,
 * length, and vehicles that got stuck or drowned. Run stores the settings of the modes once, then
 * calls Fight for one battle after another; Fight opens the map through Open, steps the game by
 * seconds and returns to the garage, where the next battle starts. During a battle a Life per
 * vehicle is fed once a second and judges at the end whether that vehicle was lost. The verdict
 * arrives through an event that is told from the player's side, so Fight translates it into red or
 * blue.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.World;

/// <summary>Lets bots fight even battles without the player, to find maps that favour a side or trap vehicles.</summary>
internal sealed class MapsBench : Benchmark
{
    /// <summary>A vehicle is stuck when it has stayed within some metres for this many seconds, mostly with the throttle open.</summary>
    private const int StuckSeconds = 45, StuckWithin = 6;

    public override string Name => "maps";
    public override string Summary => "even battles of bots on each map: who wins, who is stuck or drowned; --map ID, --mode capturezone|nvn|ffa|skirmish|warzone, --battles 2, --bots 6, --seconds 1800 at most, --seed";

    /// <summary>Chooses a map in the mode's form, and waits for the first screen of the battle.</summary>
    public static void Open(HeadlessGame game, BaseGameMode mode, MapData map)
    {
        // The name may occur in several text blocks of the form; the last one is clicked.
        game.ScrollAndClick(game.OpenForm(mode).ContentContainer.GetLogicalDescendants().OfType<TextBlock>().Last(label => label.Text == map.GetDisplayName()));
        game.Confirm();
        // Stops here if another map was loaded, as its results would otherwise be booked under the
        // wrong name.
        if (MapDataManager.Instance.currentMap != map)
            throw new InvalidOperationException($"{MapDataManager.Instance.GetMapName()} has come in place of {map.GetDisplayName()}.");
    }

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start((ulong)options.Number("--seed", 1));
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        float bots = (float)options.Number("--bots", 6);
        // The settings of five modes are written, although Fight plays only the one that --mode
        // names.
        BattleSteps.Choose("capturezone", ("FriendTankNum", bots), ("EnemyTankNum", bots), ("ScoreToEnd", 600));
        BattleSteps.Choose("nvn", ("FriendTankNum", bots), ("EnemyTankNum", bots), ("Sorties", 1));
        BattleSteps.Choose("skirmish", ("FriendTankNum", bots), ("EnemyTankNum", bots), ("FriendScoreToEnd", 15), ("EnemyScoreToEnd", 15));
        BattleSteps.Choose("warzone", ("FriendNum", bots), ("EnemyNum", bots));
        // A free-for-all has a single count of bots, so both sides are added up: 6 per side become
        // 12.
        BattleSteps.Choose("ffa", ("BotCount", 2 * bots));

        var metrics = new BenchMetrics(Name);
        // Without --map each map is compared with its own GUID and passes. Practice maps are left
        // out even when they are named.
        foreach (MapData map in MapDataManager.Instance.GetMapList(MapData.Mode.HostRandom).Where(map => !map.isForPractice && (options.Text("--map") ?? map.GetGuid()) == map.GetGuid()))
        {
            // The list is filled once, because six metrics read it; a lazy query would fight the
            // battles anew for each of them.
            List<Outcome> battles = [.. Enumerable.Range(0, (int)options.Number("--battles", 2)).Select(_ => Fight(game, map, options))];
            // A comparison of null with true or false is false, so an undecided battle falls into
            // neither count and the three counts add up to the number of battles.
            metrics.Add($"{map.GetGuid()}.won.red", battles.Count(static battle => battle.RedHasWon == true), "");
            metrics.Add($"{map.GetGuid()}.won.blue", battles.Count(static battle => battle.RedHasWon == false), "");
            metrics.Add($"{map.GetGuid()}.undecided", battles.Count(static battle => battle.RedHasWon is null), "");
            metrics.Add($"{map.GetGuid()}.length", battles.Average(static battle => battle.Seconds), "s");
            metrics.Add($"{map.GetGuid()}.lives", battles.Sum(static battle => battle.Lives), "");
            metrics.Add($"{map.GetGuid()}.lost", battles.Sum(static battle => battle.Lost), "stuck or drowned");
        }

        // Errors are raised after the last battle, with repeated texts joined into one.
        if (game.Errors.Count > 0)
            throw new InvalidOperationException(string.Join('\n', game.Errors.Distinct()));
    }

    /// <summary>
    /// Plays one battle until the verdict or the time limit. The game must be in the garage at the
    /// start, and is brought back there at the end.
    /// </summary>
    private static Outcome Fight(HeadlessGame game, MapData map, Options options)
    {
        bool? hasWon = null;
        var lives = new Dictionary<BaseInitSystem, Life>();
        // Listens before the map opens, so that no verdict is missed. The listener is removed
        // after the battle, because the game lives on and would keep calling it.
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Decided);
        // A missing or unknown mode means capture zone.
        BaseGameMode mode = options.Text("--mode") switch
        {
            "nvn" => new NvsNGameMode(),
            "ffa" => new FreeForAllGameMode(),
            "skirmish" => new TotalWarGameMode(),
            "warzone" => new WarZoneGameMode(),
            _ => new CaptureZoneGameMode()
        };
        Open(game, mode, map);
        if (mode is not SkirmishBaseGameMode)
        {
            // These modes begin only when the player has joined, so he joins and is killed at once.
            game.Deploy();
            game.RunUntil(static () => BattleSteps.Player.IsAlive, atMostSeconds: 20);
            BattleSteps.Player.Kill();
        }

        // The player's team is read while the battle still exists; it is needed to translate the
        // verdict below.
        bool isRed = BattleSteps.Player.GetTeam() == TeamManager.Team.red;
        int seconds = 0;
        for (; hasWon is null && seconds < options.Number("--seconds", 1800); seconds++)
        {
            // Lives belong to vehicles and not to players, so a player who returns in another
            // vehicle starts a new life. A dead tank is no longer watched and keeps its last
            // state.
            foreach (VehicleInitSystem tank in BattleSteps.Players.Where(static player => player.IsAlive).Select(static player => player.Vehicle).OfType<VehicleInitSystem>())
                (lives.TryGetValue(tank, out Life? life) ? life : lives[tank] = new Life()).Watch(tank);
            game.Run(1);
        }

        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Decided);
        foreach (Life life in lives.Values.Where(static life => life.IsLost))
            Console.Error.WriteLine($"{MapDataManager.Instance.GetMapName()}: {(life.IsDrowning ? "drowned" : "stuck")} at {life.Place:0}");
        GameModeManager.Instance.ExitGameMode();
        game.GoOnToGarage();
        // Victory and red must agree: if the player is blue (false) and is defeated (false), the
        // two are equal and red has won. Null stays null when time ran out.
        return new Outcome(hasWon is null ? null : hasWon == isRed, seconds, lives.Count, lives.Values.Count(static life => life.IsLost));

        void Decided(ModeShowVictoryOrDefeatEvent result) => hasWon = result.IsVictory;
    }

    private sealed record Outcome(bool? RedHasWon, int Seconds, int Lives, int Lost);

    /// <summary>
    /// Follows one vehicle. The state of the last second counts, so a tank that frees itself or
    /// leaves the water is not lost.
    /// </summary>
    private sealed class Life
    {
        /// <summary>
        /// Seconds since Place was set, and how many of them had the throttle open.
        /// </summary>
        private int _still, _trying;

        public Vector3 Place { get; private set; }
        public bool IsDrowning { get; private set; }
        /// <summary>
        /// After 45 seconds the throttle must have been open for at least 23, since 45 / 2 is
        /// rounded down to 22. A bot that waits on purpose is thereby not counted as stuck.
        /// </summary>
        public bool IsLost => IsDrowning || _still >= StuckSeconds && _trying > _still / 2;

        /// <summary>Counts the seconds for which a tank stands still. Called once a second.</summary>
        public void Watch(VehicleInitSystem tank)
        {
            // The distance is taken from where the stay began and not from the last second, so
            // slow creeping also ends the stay once it exceeds 6 metres.
            if (Vector3.Distance(tank.GetPosition(), Place) > StuckWithin)
                (Place, _still, _trying) = (tank.GetPosition(), 0, 0);
            _still++;
            // Reverse counts as well as forward. A tank that cannot drive does not count as
            // trying.
            _trying += tank.vehicleComponents.vehicleController is { CanDrive: true, vehicleInput.accelG: > 0.2f or < -0.2f } ? 1 : 0;
            IsDrowning = tank.Entity?.Get<PassiveWaterInteractComponent>()?.IsDrowning.Get() ?? false;
        }
    }
}
