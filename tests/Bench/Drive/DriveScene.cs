using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Drive;

/// <summary>One tank on River Valley, with nothing of the game around it but keys, camera and sound.</summary>
public sealed class DriveScene : BenchScene
{
    private static readonly Vector3 Start = new(0, 60, -120);

    public override string Name => "drive";
    public override string Summary => "one tank on terrain, with keys and sound";

    public override void Build()
    {
        Scene.Create("Sun").Add<Light>(l => (l.Intensity, l.Color) = (2.6f, new Color(1, 0.95f, 0.87f)))
            .Transform.LocalRotation = Turn.Euler(42, 35, 0);
        Scene.Create("Eye").Add<Camera>(c => c.CullingMask = LayerMask.All.Without(LayerMask.Of(SceneLayers.HitBoxLayer, SceneLayers.WheelHitBoxLayer, SceneLayers.InternalHitBoxLayer, SceneLayers.InternalReplay, SceneLayers.XRay)));
        Begin().Forget("drive");
    }

    private static async Task Begin()
    {
        var reader = new AssetReader();
        Bundle map = await reader.ReadAsync(Path.Combine(GamePaths.GameData, "BuiltInRes", "maps", "river-valley.client"));
        Scene.Instantiate(map.Main<SceneObject>()!);

        string vehicles = Path.Combine(GamePaths.GameData, "BuiltInRes", "vehicles");
        Bundle model = await reader.ReadAsync(Path.Combine(vehicles, "panther_g_pre.clientextramesh"));
        Bundle numbers = await reader.ReadAsync(Path.Combine(vehicles, "panther_g.data"));
        SceneObject tank = Scene.Instantiate(model.Main<SceneObject>()!, GroundBelow(Start) + Vector3.UnitY);
        SceneObject wheel = numbers.Find<SceneObject>("wheel.node.json")!;
        tank.Add<RunningWheels>(w => w.Template = wheel);
        TrackedDrive drive = tank.Add<TrackedDrive>();
        tank.Add<DriverKeys>();
        Scene.Find("Eye")!.Add<ChaseView>(v => v.Target = tank.Transform);
        Scene.Create("HUD").Add<DriveHud>(h =>
        {
            h.Speed = () => drive.Speed;
            h.Hints = "W A S D  drive     Space  brake     Mouse  look     Escape  free the mouse";
        });
    }

    private static Vector3 GroundBelow(Vector3 place) =>
        Physics.Raycast(place with { Y = 500 }, -Vector3.UnitY, out RayHit hit, 1000, SceneLayers.NonWaterEnvironmentMasks) ? hit.Point : place;
}
