/*
 * Measures frame time, allocation and heap growth while 40 soldier bots fight, and then the cost
 * of one soldier's appearance. Listeners on the soldiers count deaths, and that count, not time,
 * decides when warm-up and measurement end. MeasureSpawn must come after the battle's frames are
 * measured, because it clears the field of all players' vehicles. Both parts time their frames
 * through Step.
 */
using System.Diagnostics;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Infantry;

namespace Vantrel.Bench.Battles;

/// <summary>Twenty soldiers against twenty, who come back after they have fallen.</summary>
internal sealed class InfantryBench : Benchmark
{
    private const int Soldiers = 40, DeathsBeforeMeasuring = 100;

    /// <summary>Distance in metres between the places where the two sides appear.</summary>
    private const float Front = 70;

    public override string Name => "infantry";
    public override string Summary => "40 soldier bots fight without a window; --deaths 500, --seed";

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start((ulong)options.Number("--seed", 1));
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        game.Enter(new PlainMode(), MapDataManager.Instance.GetMapDataByGuid("proving-ground"));

        Vector3 middle = PointManager.Instance.GetTeamSpawnCenter(TeamManager.Team.red);
        int deaths = 0;
        for (int uid = 1; uid <= Soldiers; uid++)
        {
            // Odd numbers are blue and start 70 metres along X from the middle, even numbers are
            // red and start at the middle itself.
            Vector3 home = middle + Vector3.UnitX * Front * (uid % 2);
            Troops.Enlist(uid, uid % 2 == 0 ? TeamManager.Team.red : TeamManager.Team.blue, () => Troops.GroundNear(home, 20)).OnVehicleDestroyed.AddListener(() => deaths++);
        }

        game.RunUntil(() => deaths >= DeathsBeforeMeasuring, atMostSeconds: 1200);
        // Counts from the start of the battle, warm-up included: with the default of 500,
        // measuring spans about the last 400 deaths.
        double lastDeath = options.Number("--deaths", 500);
        // Room for 131072 frames, about 36 minutes of game time. The loop stops at this capacity,
        // so the list never grows and its own growth cannot show up as allocation, and a battle
        // without deaths still ends.
        var frames = new List<double>(1 << 17);
        // The forced collection comes first, so that the heap figure holds only live objects. The
        // frame list is already part of it.
        long heap = GC.GetTotalMemory(forceFullCollection: true), allocated = GC.GetTotalAllocatedBytes(precise: true);
        while (deaths < lastDeath && frames.Count < frames.Capacity)
            frames.Add(Step(game));

        var metrics = new BenchMetrics(Name);
        metrics.Add("frame.alloc", (GC.GetTotalAllocatedBytes(precise: true) - allocated) / 1024.0 / frames.Count, "KiB");
        metrics.Add("heap.growth", (GC.GetTotalMemory(forceFullCollection: true) - heap) / 1e6, "MB");
        metrics.Add("seconds", frames.Count / 60.0, "s");
        metrics.AddSpread("frame", frames, "ms");
        metrics.Add("spawn.longest", MeasureSpawn(game, middle), "ms");
        metrics.Add("deaths", deaths, "");
        metrics.Add("errors", game.Errors.Count, "");
        foreach (string error in game.Errors.Distinct().Take(5))
            Console.Error.WriteLine(error);
    }

    private static double Step(HeadlessGame game)
    {
        long start = Stopwatch.GetTimestamp();
        game.Host.StepFrame(1 / 60f);
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    /// <summary>Milliseconds of the longest frame while one soldier appears on an empty field: the median of several tries.</summary>
    private static double MeasureSpawn(HeadlessGame game, Vector3 place)
    {
        // Listeners go before the vehicles, so that those on this event do not react to the
        // clearing of the field.
        foreach (AbstractBattlePlayer player in BattleSteps.Players)
        {
            player.OnSceneNodeDestroyed.RemoveAllListeners();
            player.Vehicle?.ManualDestroy();
        }

        var longest = new List<double>();
        for (int i = 0; i < 21; i++)
        {
            // Gives the game time to finish the previous removal before the clock starts.
            game.Run(0.2f);
            long start = Stopwatch.GetTimestamp();
            BaseInitSystem soldier = CreateVehicleUtility.CreateArmyBot(TestField.Info(Roster.Soldiers[0]), place + Vector3.UnitY, Quaternion.Identity, TeamManager.Team.red, isAttack: true);
            // The creation call counts as a candidate too, since it runs outside the frames that
            // Step times.
            double worst = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            while (!soldier.IsLoaded)
                worst = Math.Max(worst, Step(game));
            longest.Add(worst);
            soldier.ManualDestroy();
        }

        // With 21 tries, index 10 of the sorted list has ten values on either side.
        return longest.Order().ElementAt(longest.Count / 2);
    }
}
