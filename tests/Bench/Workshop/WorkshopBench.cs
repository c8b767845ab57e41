/*
 * Times four kinds of edit: dragging mesh faces, refreshing the inspector, and incremental and
 * full rebuilds. The drag works on a scene object of its own and runs first. The others need the
 * loaded runtime and an open workshop, so Run waits for both before it calls them. Each of the two
 * loads its own design through Load, and takes samples in a loop whose pauses lie outside the
 * timed part.
 */
using System.Diagnostics;
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.VehicleWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Workshop;

/// <summary>Measures what a player waits for while building a vehicle. Drawing is left out.</summary>
public sealed class WorkshopBench : Benchmark
{
    public override string Name => "workshop";
    public override string Summary => "the steps of building a vehicle";

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start(seed: 1);
        var metrics = new BenchMetrics(Name);
        // Builds its mesh and editor itself, so it does not wait for the runtime to load.
        MeasureDrag(metrics);
        game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        CommonDataManager.Instance.SetPropertyValue(VehicleDIYSettingKeys.Group, VehicleDIYSettingKeys.BackgroundMap, "proving-ground");
        var mode = new VehicleDIYGameMode();
        GameModeManager.Instance.StartGameMode(mode);
        game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_WORKSHOP_UI), atMostSeconds: 30);
        MeasureInspector(game, mode, metrics);
        MeasureRebuilds(game, mode, metrics);
        GameModeManager.Instance.ExitGameMode();
    }

    private static DIYUserDefined.Rule RuleOf<T>(string parent = "") where T : DIYBaseData => new()
    {
        // A new id for each rule keeps parts apart that share the same item. First throws if the
        // catalogue has no item of the type, so the data must be loaded.
        ruleGuid = Guid.NewGuid().ToString(),
        itemGuid = DIYDataManager.Instance.datas.OfType<T>().First().itemGUID,
        parentRuleGuid = parent
    };

    private static void Load(HeadlessGame game, VehicleDIYGameMode mode, params IEnumerable<DIYUserDefined.Rule> rules)
    {
        Task loading = mode.AsyncLoadNewUserDefined(new DIYUserDefined { rules = [.. rules] });
        // A completed task is not enough: the mode must also have stopped being busy before
        // anything is picked or timed.
        game.RunUntil(() => loading.IsCompleted && !mode.IsBusy, atMostSeconds: 60);
    }

    /// <summary>Measures the form of a running gear, which has more values than any other part.</summary>
    private static void MeasureInspector(HeadlessGame game, VehicleDIYGameMode mode, BenchMetrics metrics)
    {
        const int Times = 100;
        DIYUserDefined.Rule chassis = RuleOf<DIYProceduralTrackData>();
        Load(game, mode, chassis);
        // Selects the chassis, so that the refreshes below concern its form.
        mode.PickInHierarchy(chassis.ruleGuid);
        game.Run(0.5f);
        VehicleWorkshopInspectorUIComponent inspector = PlayerHands.Part<VehicleWorkshopInspectorUIComponent>();
        Control form = PlayerHands.OpenView<VehicleWorkshopMainWindow_ViewBinding>().InspectorPanel;
        var times = new List<double>();
        for (int i = 0; i < Times; i++)
        {
            long start = Stopwatch.GetTimestamp();
            inspector.RefreshInspector();
            // Runs the pending layout at once; otherwise it would fall into the untimed frames
            // that follow.
            form.UpdateLayout();
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            game.Run(0.02f);
        }

        metrics.AddSpread("inspector.refresh", times, "ms");
    }

    /// <summary>Changes one value of a large design, and measures the rebuild.</summary>
    private static void MeasureRebuilds(HeadlessGame game, VehicleDIYGameMode mode, BenchMetrics metrics)
    {
        const int Parts = 200, Times = 30;
        DIYUserDefined.Rule hull = RuleOf<DIYHullData>();
        // 199 parts, all direct children of the hull, make 200 rules together with it.
        DIYUserDefined.Rule[] parts = [.. Enumerable.Range(1, Parts - 1).Select(_ => RuleOf<DIYItemData>(hull.ruleGuid))];
        Load(game, mode, [hull, .. parts]);
        // Both kinds run on the same loaded design, so their times can be compared.
        foreach ((string name, bool isIncrement) in (ReadOnlySpan<(string, bool)>)[("rebuild.incremental", true), ("rebuild.full", false)])
        {
            var times = new List<double>();
            // Each round moves another part, so Times must not exceed the 199 parts.
            for (int i = 0; i < Times; i++)
            {
                parts[i].deltaPos = new SerializeVector3(0, i * 0.01f, 0);
                long start = Stopwatch.GetTimestamp();
                Task rebuild = mode.AsyncApplyRuleChanges(isIncrement);
                // The rebuild goes on while frames are stepped, so the sample includes those
                // frames.
                game.RunUntil(() => rebuild.IsCompleted, atMostSeconds: 30);
                times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
                game.Run(0.1f);
            }

            metrics.AddSpread(name, times, "ms");
        }
    }

    /// <summary>Measures the time for each step while all faces of a large mesh are dragged, including their highlight.</summary>
    private static void MeasureDrag(BenchMetrics metrics)
    {
        const int Corners = 20_000, Steps = 200;
        PolyMesh shape = PolyMesh.Prism([new(-1, -1), new(-1, 1), new(1, 1), new(1, -1)], 1);
        // Grows the mesh to at least 20,000 corners. The number of faces to split shrinks with
        // what is missing, to avoid a large overshoot: at 19,940 corners it is 60 / 12 + 1 = 6.
        // The added one keeps the loop going when fewer than 12 are missing.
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
        // Nothing is selected yet, so reversing the selection takes all faces.
        editor.ReverseSelect();

        Vector3 from = editor.GetPosition();
        editor.OnPositionBeginDrag();
        var steps = new List<double>();
        for (int i = 0; i < Steps; i++)
        {
            long start = Stopwatch.GetTimestamp();
            // The target counts from the start of the drag, not from the last step: step 50 lies
            // 0.05 above it, and step 0 does not move at all.
            editor.OnPositionDragging(from + Vector3.UnitY * (i * 0.001f));
            steps.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }

        // Ending the drag is left out of the samples, which cover the dragging calls alone.
        editor.OnPositionEndDrag();
        editor.Dispose();
        metrics.AddSpread("mesh.drag", steps, "ms");
    }
}
