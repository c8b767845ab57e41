using System.Numerics;
using Vantrel.Bench.Drawing;
using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

/// <summary>Sixty of the game's own tanks on the move, with shadows. Nearby ones have every link of their tracks.</summary>
public sealed class ManyTanksScene : BenchScene
{
    private const int Tanks = 60;

    // Layers of armour plates, modules and x-ray models.
    private static readonly LayerMask Hidden = LayerMask.Of(12, 13, 14, 15, 17);

    private DrawingFigures _figures = null!;

    public override string Name => "many-tanks";
    public override string Summary => "sixty built vehicles on the move, with every link of their tracks nearby";

    public override void Build()
    {
        Scene.Create("Sun").Add<Light>(l => (l.Intensity, l.Color) = (2.6f, new Color(1, 0.95f, 0.87f))).Transform.LocalRotation = Turn.Euler(42, 35, 0);
        SceneObject eye = Scene.Create("Eye");
        eye.Add<Camera>(c => c.CullingMask = LayerMask.All.Without(Hidden));
        eye.Transform.Position = new Vector3(2, 3.5f, -46);
        eye.Transform.LookAt(new Vector3(0, 1, 0));

        var ground = new MeshBuilder();
        ground.AddQuad(new Vector3(-500, 0, -500), Vector3.UnitX * 1000, Vector3.UnitZ * 1000, parts: 64);
        Scene.Create("Ground").Add<MeshRenderer>(r => (r.Mesh, r.Material) = (ground.Build(), BoxTank.Paint(new Color(0.5f, 0.46f, 0.32f))));

        Waiting.For(PlaceAll());
        _figures = DrawingFigures.Start();
    }

    public override void Report(BenchMetrics metrics) => _figures.Report(metrics);

    private static async Task PlaceAll()
    {
        var reader = new AssetReader();
        var models = new List<SceneObject>();
        foreach (string file in Directory.GetFiles(Path.Combine(GamePaths.GameData, "BuiltInRes", "vehicles"), "*_pre.clientextramesh").Order(StringComparer.Ordinal))
        {
            if ((await reader.ReadAsync(file)).Main<SceneObject>() is { } model && model.Transform.Find("VehicleDynamics/TrackLink") is not null)
                models.Add(model);
        }

        for (int i = 0; i < Tanks; i++)
        {
            SceneObject tank = Scene.Instantiate(models[i % models.Count], new Vector3((i % 10 - 4.5f) * 17, 0, i / 10 * 19 - 28));
            tank.Get<RigidBody>()?.Remove();
            tank.Add<RunningTank>(t => t.Phase = i * 1.7f);
        }
    }
}
