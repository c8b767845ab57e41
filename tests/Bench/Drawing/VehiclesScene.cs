/*
 * Sets up a sun, a camera and a ground, then places the built-in vehicle models in rows of four.
 * Build returns before the models are read: PlaceAll runs on by itself and adds them one after
 * another, so early frames show only some of them.
 */
using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Bench.Drawing;

/// <summary>Built-in vehicles side by side, to look at paint, light and shadows.</summary>
public sealed class VehiclesScene : BenchScene
{
    // Layers of armour plates, modules and x-ray models.
    private static readonly LayerMask Hidden = LayerMask.Of(12, 13, 14, 15, 17);

    public override string Name => "vehicles";
    public override string Summary => "the built-in vehicles side by side";

    public override void Build()
    {
        Scene.Create("Sun").Add<Light>(l => (l.Intensity, l.Color) = (2.6f, new Color(1, 0.95f, 0.87f))).Transform.LocalRotation = Turn.Euler(42, 35, 0);
        SceneObject eye = Scene.Create("Eye");
        // The camera skips the hidden layers, which would otherwise be drawn over the vehicles'
        // visible surfaces.
        eye.Add<Camera>(c => (c.FieldOfView, c.CullingMask) = (40, LayerMask.All.Without(Hidden)));
        eye.Transform.Position = new Vector3(-9, 5, 21);
        eye.Transform.LookAt(new Vector3(0, 1, 2));

        var ground = new MeshBuilder();
        ground.AddQuad(new Vector3(-500, 0, -500), Vector3.UnitX * 1000, Vector3.UnitZ * 1000);
        Scene.Create("Ground").Add<MeshRenderer>(r => (r.Mesh, r.Material) = (ground.Build(), BoxTank.Paint(new Color(0.5f, 0.46f, 0.32f))));
        PlaceAll().Forget("vehicles");
    }

    private static async Task PlaceAll()
    {
        var reader = new AssetReader();
        string[] files = Directory.GetFiles(Path.Combine(GamePaths.GameData, "BuiltInRes", "vehicles"), "*_pre.clientextramesh");
        for (int i = 0; i < files.Length; i++)
        {
            Bundle bundle = await reader.ReadAsync(files[i]);
            // A bundle without a model is skipped, but its index still counts, so its place in the
            // row stays empty.
            if (bundle.Main<SceneObject>() is not { } model)
                continue;

            SceneObject vehicle = Scene.Instantiate(model);
            // Without its body, physics cannot move the vehicle out of its pose.
            vehicle.Get<RigidBody>()?.Remove();
            // The division comes first and is whole: vehicle 5 is second in the second row, at X
            // -3.25 and Z -4.
            vehicle.Transform.SetPose(new Vector3((i % 4 - 1.5f) * 6.5f, 0, i / 4 * -9 + 5), Turn.Euler(0, 20, 0));
        }
    }
}
