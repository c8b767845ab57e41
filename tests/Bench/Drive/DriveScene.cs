using Vantrel.Engine;

namespace Vantrel.Bench.Drive;

/// <summary>One tank on open land.</summary>
public sealed class DriveScene : BenchScene
{
    public override string Name => "drive";
    public override string Summary => "one tank on terrain, with keys and sound";

    public override void Build()
    {
        Scene.Create("Sun").Add<Light>().Transform.LocalRotation = Turn.Euler(42, 35, 0);
        SceneObject eye = Scene.Create("Eye");
        eye.Add<Camera>();
        eye.Transform.Position = new System.Numerics.Vector3(0, 3, -10);
    }
}
