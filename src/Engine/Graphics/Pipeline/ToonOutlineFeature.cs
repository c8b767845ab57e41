namespace Vantrel.Engine;

/// <summary>
/// Outlines of cartoon figures: draws the pass "ToonOutline" of every shader that has one. While one is seen, the whole scene is culled
/// once more.
/// </summary>
public sealed class ToonOutlineFeature : RenderFeature
{
    private readonly EdgePass _pass = new();

    protected override void Enqueue(CameraContext camera, PassQueue passes)
    {
        if (camera.Camera.Profile == RenderProfile.Forward)
            passes.Add(_pass);
    }

    private sealed class EdgePass : RenderPass
    {
        private static readonly PassTag Tag = PassTag.Id("ToonOutline");

        private readonly DrawList _figures = new();

        public override int Order => PassOrder.Opaque + 10;
        public override string Name => "toon outline";

        public override void Record(CommandList commands, CameraContext camera)
        {
            if (!camera.Scene.HasAny(Tag))
                return;

            camera.Cull(camera.Camera.CullingMask, Tag, _figures);
            commands.SetTarget(camera.Color);
            commands.SetView(camera.ViewBlock);
            commands.Draw(_figures);
        }
    }
}
