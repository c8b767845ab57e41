/*
 * Draws one battle for each chosen scene and graphics level and reports how many million pixels
 * each pass shaded. Run keeps the same battle throughout, so a scene starts from what the one
 * before it left: the weather scenes change the sky of the first map, and the built scene moves to
 * another map and parks new tanks. Count measures a single frame for each pair. The rows by
 * program collect in a table that reaches the disk only with --sources.
 */
using System.Numerics;
using Vantrel.Bench.World;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.World.Weather;

namespace Vantrel.Bench.Drawing;

/// <summary>
/// Counts the shaded pixels of a frame by shader program, without a GPU. Multiplied by the cost of each program for a pixel, this is nearly all that
/// a weak GPU spends its time on.
/// </summary>
internal sealed class GpuCostBench : Benchmark
{
    private const int Tanks = 10;

    /// <summary>
    /// The order matters: "fair" sets nothing and relies on the battle's first state, and "built"
    /// leaves the first map for good, so it has to stay last.
    /// </summary>
    private static readonly string[] Scenes = ["fair", "cloudy", "rain", "built"];
    private static readonly EGraphicLevel[] Levels = [EGraphicLevel.low, EGraphicLevel.middle, EGraphicLevel.high];

    public override string Name => "card";
    public override string Summary => "pixels shaded for a picture, by pass: --only fair|cloudy|rain|built, --level low|middle|high, --sources FOLDER for the programs and a table of who shades how much, --picture FOLDER";

    public override void Run(Options options)
    {
        using var battle = new DrawnBattle(new Int2(1920, 1080), hasSamples: true, prepare: static () => BuiltMapSheets.Countryside("Meadow").Offer());
        Stand(battle, new Vector2(14, -118), facing: 278);
        var metrics = new BenchMetrics(Name);
        var table = new List<string>();
        // Without --only a scene is compared with itself and passes; the level filter below works
        // the same way.
        foreach (string scene in Scenes.Where(scene => (options.Text("--only") ?? scene) == scene))
        {
            if (scene == "built")
            {
                battle.MoveOnTo(BuiltMapSheets.MapName);
                Stand(battle, new Vector2(0, -40), facing: 340);
            }
            else if (scene != "fair")
                battle.Show(scene == "rain" ? WeatherAPI.HeavyRain : WeatherAPI.Cloudy1);

            foreach (EGraphicLevel level in Levels.Where(level => (options.Text("--level") ?? $"{level}") == $"{level}"))
            {
                IReadOnlyList<PixelCount> counts = Count(battle, level);
                metrics.Add($"{scene}.{level}.pixels", counts.Sum(static count => count.Pixels) / 1e6, "million");
                // A pass in which no program shaded a pixel gets no metric, though its rows still
                // go into the table.
                foreach (IGrouping<string, PixelCount> pass in counts.GroupBy(static count => count.Pass).Where(static pass => pass.Any(static count => count.Pixels > 0)))
                    metrics.Add($"{scene}.{level}.{pass.Key.Replace(' ', '-')}", pass.Sum(static count => count.Pixels) / 1e6, "million");
                table.AddRange(counts.Select(count => $"{scene}\t{level}\t{count.Pass}\t{count.Program}\t{count.Pixels}"));
                if (options.Text("--picture") is { } folder)
                    File.WriteAllBytes(Path.Combine(Directory.CreateDirectory(folder).FullName, $"{scene}-{level}.png"), battle.Capture().ToPng());
            }
        }

        if (options.Text("--sources") is not { } sources)
            return;

        battle.Pipeline.Device.WritePrograms(sources);
        File.WriteAllLines(Path.Combine(sources, "pixels.tsv"), table);
    }

    /// <summary>Places the camera at the height of a turret, with ten tanks in front.</summary>
    private static void Stand(DrawnBattle battle, Vector2 at, float facing)
    {
        Vector3 eye = DrawnBattle.OnGround(at.X, at.Y) + new Vector3(0, 3.2f, 0), ahead = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, facing, 0));
        for (int i = 0; i < Tanks; i++)
        {
            // Tanks alternate between the two sides, each 9 units farther away: the first is 14
            // ahead and 6 aside, the second 23 ahead and 7 to the other side, the tenth 95 ahead.
            // Only X and Z are used, since OnGround finds the height.
            Vector3 place = eye + ahead * (14 + 9 * i) + Vector3.Cross(ahead, Vector3.UnitY) * (i % 2 == 0 ? 6 : -7);
            battle.Park(DrawnBattle.OnGround(place.X, place.Z), heading: 60 + 31 * i);
        }

        battle.Look(eye, eye + ahead * 100 + Vector3.UnitY);
    }

    private static IReadOnlyList<PixelCount> Count(DrawnBattle battle, EGraphicLevel level)
    {
        DrawnBattle.Choose(level);

        // Not counted: the first frames after a change also draw what later frames reuse.
        battle.Draw(frames: 2);
        GraphicsDevice device = battle.Pipeline.Device;
        // Counting is on for one frame only, and the result is read before it is turned off.
        device.CountsPixels = true;
        battle.Draw(frames: 1);
        IReadOnlyList<PixelCount> counts = device.PixelCounts;
        device.CountsPixels = false;
        return counts;
    }
}
