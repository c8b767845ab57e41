using Vantrel.Core;
using Vantrel.Tests.AI;

namespace Vantrel.Bench.Battles;

/// <summary>Lets bots fight, to see who kills whom, and who flies into the ground by himself.</summary>
internal sealed class AirBotsBench : Benchmark
{
    private const string Squadrons = "bf109g,il2,mig29,mi24,t34_85,t34_85,t55,gepard/bf109g,ju88,f4f,mi24,panther_g,m4a3e8,leopard1,osa";

    public override string Name => "air-bots";
    public override string Summary => "ten minutes of flying bots: kills and crashes; --map coast, --seeds 5, --seconds 600, --rules ModuleBased|HealthBased, --sides A,B/C,D, --trace ID";

    public override void Run(Options options)
    {
        var lives = new List<AirWar.Life>();
        string[] sides = (options.Text("--sides") ?? Squadrons).Split('/');
        float farthest = 0;
        for (ulong seed = 1; seed <= options.Number("--seeds", 5); seed++)
        {
            using var war = new AirWar(seed, Enum.Parse<EDamageMode>(options.Text("--rules") ?? nameof(EDamageMode.ModuleBased)), options.Text("--map") ?? "coast");
            war.Add(TeamManager.Team.red, sides[0].Split(','));
            war.Add(TeamManager.Team.blue, sides[1].Split(','));
            for (int second = 0; second < options.Number("--seconds", 600); second += 2)
            {
                war.Run(2);
                if (war.Flights.FirstOrDefault(life => life.Vehicle == options.Text("--trace") && life.Unit.IsAlive)?.Unit is FlightInitSystem traced)
                    Console.Error.WriteLine($"{second} s {traced.GetPosition():0} {traced.GetRigidbody()!.Velocity.Length():0} m/s {traced.GetBotTasks()?.GetDebugLabel()}");
            }

            if (war.Game.Errors.Count > 0)
                throw new InvalidOperationException(string.Join('\n', war.Game.Errors.Distinct()));
            lives.AddRange(war.Lives);
            farthest = MathF.Max(farthest, war.FarthestFlight);
        }

        foreach (AirWar.Life life in lives.Where(static life => life.HasCrashed))
            Console.Error.WriteLine($"{life.Vehicle} crashed at {life.End:0}");

        var metrics = new BenchMetrics(Name);
        foreach (string id in lives.Select(static life => life.Vehicle).Distinct().Order())
        {
            Count($"{id}.lives", life => life.Vehicle == id);
            Count($"{id}.crashes", life => life.Vehicle == id && life.HasCrashed);
            Count($"{id}.kills.air", life => life.Killer == id && life.Flies);
            Count($"{id}.kills.ground", life => life.Killer == id && !life.Flies);
            metrics.Add($"{id}.hits.taken", lives.Where(life => life.Vehicle == id).Sum(static life => life.HitsTaken), "");
        }

        metrics.Add("crashed", 100.0 * lives.Count(static life => life.HasCrashed) / lives.Count(static life => life.Flies), "%");
        metrics.Add("farthest", farthest, "m");

        void Count(string name, Func<AirWar.Life, bool> counts)
        {
            if (lives.Count(counts) is > 0 and var count)
                metrics.Add(name, count, "");
        }
    }
}
