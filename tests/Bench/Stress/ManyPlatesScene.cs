using System.Numerics;
using Vantrel.Bench.Drawing;
using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

/// <summary>Sixty nameplates that follow their tanks: measures the interface when everything in it moves.</summary>
public sealed class ManyPlatesScene : BenchScene
{
    private const int Tanks = 60;

    private NameplateLayer _plates = null!;
    private DrawingFigures _figures = null!;

    public override string Name => "many-plates";
    public override string Summary => "sixty nameplates over moving tanks";

    public override void Build()
    {
        Scene.Create("Sun").Add<Light>(l => (l.Intensity, l.Color) = (2.6f, new Color(1, 0.95f, 0.87f))).Transform.LocalRotation = Turn.Euler(42, 35, 0);
        SceneObject eye = Scene.Create("Eye");
        Camera camera = eye.Add<Camera>();
        eye.Transform.Position = new Vector3(0, 14, -72);
        eye.Transform.LookAt(new Vector3(0, 2, 0));

        var ground = new MeshBuilder();
        ground.AddQuad(new Vector3(-500, 0, -500), Vector3.UnitX * 1000, Vector3.UnitZ * 1000);
        Scene.Create("Ground").Add<MeshRenderer>(r => (r.Mesh, r.Material) = (ground.Build(), BoxTank.Paint(new Color(0.5f, 0.46f, 0.32f))));

        Material paint = BoxTank.Paint(new Color(0.35f, 0.42f, 0.24f));
        var tanks = new List<SceneObject>();
        for (int i = 0; i < Tanks; i++)
        {
            SceneObject tank = BoxTank.Create(paint, new Vector3((i % 10 - 4.5f) * 14, 0, i / 10 * 19 - 28));
            tank.Add<CircleDrive>(drive => drive.Phase = i * 1.7f);
            tanks.Add(tank);
        }

        _plates = Scene.Create("Plates").Add<NameplateLayer>(plates => (plates.Camera, plates.Tanks) = (camera, tanks));
        _figures = DrawingFigures.Start();
    }

    public override void Report(BenchMetrics metrics)
    {
        metrics.AddSpread("place", _plates.Times, "ms");
        _figures.Report(metrics);
    }
}
