using System.Numerics;
using Vantrel.Bench.Drawing;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

/// <summary>More shells than any battle has, over a real map. Each looks ahead with a ray in every physics step and leaves a trail.</summary>
public sealed class ManyShellsScene : BenchScene
{
    private const int Shells = 2048;

    private ShellStorm _storm = null!;
    private DrawingFigures _figures = null!;

    public override string Name => "many-shells";
    public override string Summary => $"{Shells} shells over River Valley, each with a trail and a ray a step";

    public override void Build()
    {
        SceneObject eye = Scene.Create("Eye");
        eye.Add<Camera>();
        eye.Transform.Position = new Vector3(0, 110, -420);
        eye.Transform.LookAt(new Vector3(0, 40, 0));

        Waiting.For(LoadMap());
        _storm = Scene.Create("Shells").Add<ShellStorm>(storm => storm.Count = Shells);
        _figures = DrawingFigures.Start();
    }

    public override void Report(BenchMetrics metrics)
    {
        metrics.AddSpread("rays", _storm.RayTimes, "ms/step");
        metrics.Add("hits", _storm.Hits, "");
        _figures.Report(metrics);
    }

    private static async Task LoadMap()
    {
        string maps = Path.Combine(GamePaths.GameData, "BuiltInRes", "maps");
        Bundle countryside = await new AssetReader().ReadAsync(Path.Combine(maps, "countryside"));
        Bundle buildings = await new AssetReader().ReadAsync(Path.Combine(maps, "buildings"));
        Bundle map = await new AssetReader(name => name == "buildings" ? buildings : countryside).ReadAsync(Path.Combine(maps, "river-valley.client"));
        Scene.Create("Waters").Add<OceanManager>();

        // Switch off depots and craters: without the game, nothing can tick the depots or load the brush for craters.
        SceneObject land = map.Main<SceneObject>()!;
        land.Collect<PointFunctions>(inactive: true).ForEach(static depot => depot.Object.Active = false);
        Scene.Instantiate(land).GetBelow<TerrainManager>()!.Remove();
    }
}
