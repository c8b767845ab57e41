using System.Diagnostics;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Workshop;

/// <summary>What a player waits for while building a vehicle. Drawing is left out.</summary>
public sealed class WorkshopBench : Benchmark
{
    public override string Name => "workshop";
    public override string Summary => "the steps of building a vehicle";

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start(seed: 1);
        var figures = new Figures(Name);
        MeasureDrag(figures);
    }

    /// <summary>A corner of a large mesh is dragged, with its highlight.</summary>
    private static void MeasureDrag(Figures figures)
    {
        const int Corners = 20_000, Steps = 200;
        PolyMesh shape = PolyMesh.Prism([new(-1, -1), new(-1, 1), new(1, 1), new(1, -1)], 1);
        while (shape.Positions.Count < Corners)
            shape.ConnectFaces([.. shape.Faces.Take((Corners - shape.Positions.Count) / 12 + 1)]);

        SceneObject part = Scene.Create("part");
        part.Add<MeshRenderer>();
        PlyformMesh mesh = part.Add<PlyformMesh>();
        mesh.Rebuild(shape.Positions, shape.Faces.Select(static face => face.Copy()));
        var editor = new RuntimePlyformContainer();
        editor.Initialize();
        editor.PickMesh(mesh);
        editor.CurEditType.Set(EPlyformEditType.Face);
        editor.ReverseSelect();

        Vector3 from = editor.GetPosition();
        editor.OnPositionBeginDrag();
        var steps = new List<double>();
        for (int i = 0; i < Steps; i++)
        {
            long start = Stopwatch.GetTimestamp();
            editor.OnPositionDragging(from + Vector3.UnitY * (i * 0.001f));
            steps.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }

        editor.OnPositionEndDrag();
        editor.Dispose();
        figures.AddSpread("mesh.drag", steps, "ms");
    }
}
