/*
 * Builds one small map in memory with at most one fault in it and runs the sea and runway checks
 * of MapChecks over it. The faultless map must pass; a faulty one must raise a ContentException
 * whose message contains the given text. Land, plan and navigation come from the same MapFile, and
 * the plan gets its points before the checks read it.
 */
using System.Numerics;
using Vantrel.ContentBuilder;
using Xunit;

namespace Vantrel.Tests.Content;

/// <summary>The content builder must refuse a small coast with one of several faults.</summary>
public sealed class MapCheckTests
{
    [Theory, InlineData("nothing", null), InlineData("island", "A lane is only"), InlineData("rock", "No ship gets"), InlineData("hangar", "is obstructed"), InlineData("spire", "is obstructed")]
    public void Ships_and_aircraft_must_have_their_way_free(string fault, string? complaint)
    {
        var file = new MapFile("small", 1, Size: 1400, Relief: 3, Trees: 1, 12, 50, 180, Roads: [], Zones: [new("A", new(-300, -200), 40, Base: true), new("B", new(-300, 0), 60), new("C", new(-300, 200), 40, Base: true)])
        {
            // The lane runs along x 400, and the island's centre at x 480 lies only 80 beside it.
            Sea = new SeaFile([new(0, -700), new(0, 700)], [], fault == "island" ? [new RiseFile(new(480, 0), 30, 10)] : [], [[new(400, -400), new(400, 400)]]),
            Runways = [new RunwayFile(new(-500, 0), 0, 4), new RunwayFile(new(-620, 0), 180, 4)],

            // The rock lies beyond the end of the lane, in a ship's spawn area.
            Levels = fault == "rock" ? [new LevelFile(new(505, -505), new(12, 12), 2, Shoulder: 2)] : [],
            Structures = fault switch { "hangar" => [new StructureFile("Hangar", new(-470, 100))], "spire" => [new StructureFile("Church", new(-500, 680))], _ => [] }
        };
        var land = new Land(file);
        var plan = new MapPlan(file, land);
        using var ways = new MapNavigation(file, land, plan, new GroundMaps(new ScalarGrid(file.Size, 350, land.Height), texels: 1, static (_, _) => default));
        plan.AddPoints(static (_, _) => true);

        // Both checks share one recording, so a fault found at sea ends the run before the runways
        // are looked at.
        Exception? problem = Record.Exception(() =>
        {
            MapChecks.CheckSea(file, plan);
            MapChecks.CheckRunways(file, plan);
        });
        if (complaint is null)
            Assert.Null(problem);
        else
            Assert.Contains(complaint, Assert.IsType<ContentException>(problem).Message);
    }
}
