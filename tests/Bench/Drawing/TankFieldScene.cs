/*
 * Builds a field of box tanks under one sun and one fixed camera, and measures what drawing them
 * costs. Each tank gets a CircleDrive that keeps it moving. Build starts the figures as its last
 * step, and Report hands them on, so Build has to run first.
 */
using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Bench.Drawing;

/// <summary>Sixty tanks that drive in circles, without game rules or physics: measures the renderer alone.</summary>
public sealed class TankFieldScene : BenchScene
{
    private const int Tanks = 60;

    private DrawingFigures _figures = null!;

    public override string Name => "tanks";
    public override string Summary => "sixty plain tanks with all their links; what drawing costs; --passes tells more";

    public override void Build()
    {
        Scene.Create("Sun").Add<Light>(l => (l.Intensity, l.Color) = (2.6f, new Color(1, 0.95f, 0.87f))).Transform.LocalRotation = Turn.Euler(42, 35, 0);
        SceneObject eye = Scene.Create("Eye");
        eye.Add<Camera>();
        eye.Transform.Position = new Vector3(0, 4, -62);
        eye.Transform.LookAt(new Vector3(0, 2, 0));

        var ground = new MeshBuilder();
        ground.AddQuad(new Vector3(-500, 0, -500), Vector3.UnitX * 1000, Vector3.UnitZ * 1000, parts: 64);
        Scene.Create("Ground").Add<MeshRenderer>(r => (r.Mesh, r.Material) = (ground.Build(), BoxTank.Paint(new Color(0.5f, 0.46f, 0.32f))));

        Material[] coats = [BoxTank.Paint(new Color(0.35f, 0.42f, 0.24f)), BoxTank.Paint(new Color(0.6f, 0.55f, 0.35f)), BoxTank.Paint(new Color(0.36f, 0.4f, 0.33f))];
        for (int i = 0; i < Tanks; i++)
        {
            // Ten tanks to a row, centred on X from -76.5 to 76.5. The whole-number division i /
            // 10 gives rows 0 to 5, at Z from -28 to 67, all in front of the camera at -62.
            SceneObject tank = BoxTank.Create(coats[i % coats.Length], new Vector3((i % 10 - 4.5f) * 17, 0, i / 10 * 19 - 28));
            // A phase of its own for each tank keeps neighbours from moving in step.
            tank.Add<CircleDrive>(drive => drive.Phase = i * 1.7f);
        }

        _figures = DrawingFigures.Start();
    }

    public override void Report(BenchMetrics metrics) => _figures.Report(metrics);
}
