/*
 * Measures physics steps and whole frames of a headless battle between two equal sides of 15
 * vehicles. Run enters a bare game mode on the chosen map, and Send brings in the bots one after
 * another, each made invulnerable so that the load stays the same throughout. FrameTimes then runs
 * the battle twice, and only the second run is reported.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Bench.Battles;

/// <summary>Many kinds of drives at once: bots fight on land and at sea, and none of them dies.</summary>
internal sealed class GroundBench : Benchmark
{
    private const float Approach = 40, LoadTimeout = 120;

    private static readonly string[] Side =
        ["s100", "elco80", "pr1124", "bastion", "kestrel", "m1a1", "leopard2a4", "t80u", "t72b", "gepard", "osa", "m901", "bm21", "vt1", "pt76"];

    public override string Name => "ground";
    public override string Summary => "30 bots on Coast without a window, 6 boats and 4 mechs among them; --seconds, --seed, --map";

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start((ulong)options.Number("--seed", 1));
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, LoadTimeout);
        game.Enter(new Skirmish(), MapDataManager.Instance.GetMapDataByGuid(options.Text("--map") ?? "coast"));

        // Index numbers the doubled list from 0 to 29. Numbers 0 to 14 are red and 15 to 29 blue,
        // so "s100" comes as red 0 and as blue 15.
        foreach ((int uid, string guid) in Side.Concat(Side).Index())
            Send(game, uid, guid, uid < Side.Length ? TeamManager.Team.red : TeamManager.Team.blue);

        var times = new FrameTimes(game);
        // Lets the sides meet. The next Run clears the lists first, so these 40 seconds leave no
        // trace in the metrics.
        times.Run(Approach);
        times.Run(options.Number("--seconds", 90));
        var metrics = new BenchMetrics(Name);
        metrics.AddSpread("step", times.Steps, "ms");
        metrics.AddSpread("frame", times.Frames, "ms");
    }

    /// <summary>Spawns an invulnerable bot at one of its side's spawn points.</summary>
    public static void Send(HeadlessGame game, int uid, string guid, TeamManager.Team team)
    {
        VehicleInfo vehicle = VehicleInfoManager.Instance.GetVehicleInfoByGuid(guid, checkKey: true)!;
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, guid, null);
        bot.BotTeam = team;
        GameModeManager.Instance.AddBattlePlayer(bot);
        PointManager.Instance.AsyncSpawn(vehicle.preferSpawnPoint, bot.BotTeam, point => bot.CreateVehicle(vehicle, point.Position, point.Rotation));
        // The spawn point arrives through a callback, so the vehicle is used only after the bot is
        // alive.
        game.RunUntil(() => bot.IsAlive, LoadTimeout);
        bot.Vehicle!.basePawn!.GodModeBuffCounter++;
    }

    private sealed class Skirmish : BaseGameMode
    {
        public override bool IsOfflineMode() => true;
        public override bool HasBattleReward() => false;
    }
}
