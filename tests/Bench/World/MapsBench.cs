using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.World;

/// <summary>Lets bots fight even battles while the player stays out, to find maps that favour a side or trap vehicles.</summary>
internal sealed class MapsBench : Benchmark
{
    private const float LongestBattle = 1800;

    /// <summary>Who has stayed within some metres for so long, mostly with the throttle open, is stuck.</summary>
    private const int StuckSeconds = 45, StuckWithin = 6;

    public override string Name => "maps";
    public override string Summary => "even battles of bots on each map: who wins, who is stuck or drowned; --map ID, --mode capturezone|nvn|ffa, --battles 2, --bots 6, --seed";

    /// <summary>Makes it the one that forms propose.</summary>
    public static void Choose(string guid)
    {
        foreach (MapData map in MapDataManager.Instance.GetMapList(MapData.Mode.HostRandom))
            MapDataManager.Instance.SetMapDisabled(map, map.guid != guid);
    }

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start((ulong)options.Number("--seed", 1));
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        float bots = (float)options.Number("--bots", 6);
        BattleRoad.Choose("capturezone", ("FriendTankNum", bots), ("EnemyTankNum", bots), ("ScoreToEnd", 600));
        BattleRoad.Choose("nvn", ("FriendTankNum", bots), ("EnemyTankNum", bots), ("Sorties", 1));
        BattleRoad.Choose("ffa", ("BotCount", 2 * bots));

        var figures = new Figures(Name);
        foreach (MapData map in MapDataManager.Instance.GetMapList(MapData.Mode.HostRandom).Where(map => !map.isForPractice && (options.Text("--map") ?? map.guid) == map.guid))
        {
            Choose(map.guid);
            List<Outcome> battles = [.. Enumerable.Range(0, (int)options.Number("--battles", 2)).Select(_ => Fight(game, options.Text("--mode")))];
            figures.Add($"{map.guid}.won.red", battles.Count(static battle => battle.RedHasWon == true), "");
            figures.Add($"{map.guid}.won.blue", battles.Count(static battle => battle.RedHasWon == false), "");
            figures.Add($"{map.guid}.undecided", battles.Count(static battle => battle.RedHasWon is null), "");
            figures.Add($"{map.guid}.length", battles.Average(static battle => battle.Seconds), "s");
            figures.Add($"{map.guid}.lives", battles.Sum(static battle => battle.Lives), "");
            figures.Add($"{map.guid}.lost", battles.Sum(static battle => battle.Lost), "stuck or drowned");
        }

        if (game.Errors.Count > 0)
            throw new InvalidOperationException(string.Join('\n', game.Errors.Distinct()));
    }

    private static Outcome Fight(HeadlessGame game, string? mode)
    {
        bool? hasWon = null;
        var lives = new Dictionary<BaseInitSystem, Life>();
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Decided);
        if (mode is null or "capturezone")
        {
            game.OpenForm(new CaptureZoneGameMode());
            game.Confirm();
        }
        else
        {
            // These begin only when the player has come.
            game.Fight<BaseGameMode>(mode == "nvn" ? new NvsNGameMode() : new FreeForAllGameMode());
            BattleRoad.Player.Kill();
        }

        bool isRed = BattleRoad.Player.GetTeam() == TeamManager.Team.red;
        int seconds = 0;
        for (; hasWon is null && seconds < LongestBattle; seconds++)
        {
            foreach (VehicleInitSystem tank in BattleRoad.Players.Where(static player => player.IsAlive).Select(static player => player.Vehicle).OfType<VehicleInitSystem>())
                (lives.TryGetValue(tank, out Life? life) ? life : lives[tank] = new Life()).Watch(tank);
            game.Run(1);
        }

        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Decided);
        foreach (Life life in lives.Values.Where(static life => life.IsLost))
            Console.Error.WriteLine($"{MapDataManager.Instance.GetMapName()}: {(life.IsDrowning ? "drowned" : "stuck")} at {life.Place:0}");
        GameModeManager.Instance.ExitGameMode();
        game.GoOnToGarage();
        return new Outcome(hasWon is null ? null : hasWon == isRed, seconds, lives.Count, lives.Values.Count(static life => life.IsLost));

        void Decided(ModeShowVictoryOrDefeatEvent result) => hasWon = result.IsVictory;
    }

    private sealed record Outcome(bool? RedHasWon, int Seconds, int Lives, int Lost);

    private sealed class Life
    {
        private int _still, _trying;

        public Vector3 Place { get; private set; }
        public bool IsDrowning { get; private set; }
        public bool IsLost => IsDrowning || _still >= StuckSeconds && _trying > _still / 2;

        /// <summary>Once a second.</summary>
        public void Watch(VehicleInitSystem tank)
        {
            if (Vector3.Distance(tank.GetPosition(), Place) > StuckWithin)
                (Place, _still, _trying) = (tank.GetPosition(), 0, 0);
            _still++;
            _trying += tank.vehicleComponents.vehicleController is { CanDrive: true, vehicleInput.accelG: > 0.2f or < -0.2f } ? 1 : 0;
            IsDrowning = tank.Entity?.Get<PassiveWaterInteractComponent>()?.IsDrowning.Get() ?? false;
        }
    }
}
