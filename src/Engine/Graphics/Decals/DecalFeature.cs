namespace Vantrel.Engine;

/// <summary>
/// Draws decals: each receiver near a projector's box is drawn once more, with the decal's material. That needs neither a copy of the depth
/// nor a stencil, and edges stay as smooth as the receiver's own.
/// </summary>
public sealed class DecalFeature : RenderFeature
{
    private readonly Pass _pass = new();

    private static List<DecalProjector> Projectors => SceneHost.Current.Service<DecalService>().Projectors;

    protected override void Enqueue(CameraContext camera, PassQueue passes)
    {
        if (Projectors.Count > 0)
            passes.Add(_pass);
    }

    private sealed class Pass : RenderPass
    {
        private static readonly Bounds UnitCube = Bounds.FromCenter(Vector3.Zero, Vector3.One);

        public override int Order => PassOrder.Decals;
        public override string Name => "decals";

        public override void Record(CommandList commands, CameraContext camera)
        {
            commands.SetTarget(camera.Color);
            commands.SetView(camera.ViewBlock);
            foreach (DecalProjector projector in Projectors)
                Draw(projector, commands, camera);
        }

        private static void Draw(DecalProjector projector, CommandList commands, CameraContext camera)
        {
            Matrix4x4 box = projector.Box;
            float left = 1 - Vector3.Distance(box.Translation, camera.View.Position) / projector.DrawDistance;
            if (left <= 0 || projector.Material is not { } material || material.Shader.PassFor(camera.Camera.Profile.Tag) is not (>= 0 and var pass))
                return;
            if (!Matrix4x4.Invert(box with { Translation = Vector3.Zero }, out Matrix4x4 intoBox))
                return;

            Bounds reach = UnitCube.Transformed(box);
            var direction = new Vector4(projector.Transform.Forward, projector.FadeFactor * MathF.Min(1, left / MathF.Max(1 - projector.FadeScale, 1e-4f)));
            var angles = new Vector4(MathF.Cos(projector.EndAngleFade / 2 * Turn.ToRadians), MathF.Cos(projector.StartAngleFade / 2 * Turn.ToRadians) + 1e-3f, 0, 0);
            foreach (MeshRenderer receiver in projector.Receivers)
            {
                if (!IsShown(receiver, camera) || !receiver.Bounds.Overlaps(reach))
                    continue;

                // Subtract the two positions first: far from the world's origin the decal would tremble.
                Matrix4x4 matrix = receiver.Transform.Matrix;
                var into = new InstanceRecord((matrix with { Translation = matrix.Translation - box.Translation }) * intoBox, default);
                for (int part = 0; part < receiver.Mesh!.SubMeshes.Length; part++)
                    commands.DrawInstanced(receiver.Mesh, [matrix], [into.Row0, into.Row1, into.Row2, direction, angles], material, pass, part);
            }
        }

        /// <summary>Whether this camera may show the receiver, at its current LOD.</summary>
        private static bool IsShown(MeshRenderer receiver, CameraContext camera)
        {
            if (receiver is not { IsVisible: true } || !camera.Camera.CullingMask.Has(receiver.Object.Layer))
                return false;

            CameraView view = camera.View;
            int level = receiver.Detail?.SelectLevel(view.Position, view.Magnification * camera.Pipeline.Quality.LodBias, view.IsOrthographic) ?? 0;
            return level >= 0 && (receiver.DetailLevels >> level & 1) != 0;
        }
    }
}
