namespace Vantrel.Engine;

/// <summary>
/// Draws some layers over the finished frame, with a depth buffer of their own. The scene does not hide them, and grading does not change
/// their colours.
/// </summary>
public sealed class LateLayersFeature(string name, LayerMask layers) : RenderFeature
{
    private Pass? _pass;

    public override string Name => name;

    /// <summary>Layers of this camera that are drawn late.</summary>
    internal LayerMask TakenFrom(Camera camera) => Active && !IsBroken && camera.PostProcess ? camera.CullingMask.Bits & layers.Bits : 0;

    protected override void Enqueue(CameraContext camera, PassQueue passes)
    {
        if (TakenFrom(camera.Camera) != LayerMask.None)
            passes.Add(_pass ??= new Pass(this));
    }

    private sealed class Pass(LateLayersFeature owner) : RenderPass
    {
        private static readonly ShaderProperty Source = ShaderProperty.Id("_Source");

        private readonly Material _lay = new(Shaders.Get("latelayers"));
        private readonly DrawList _list = new();

        public override int Order => PassOrder.AfterPost;
        public override string Name => owner.Name;

        public override void Record(CommandList commands, CameraContext camera)
        {
            camera.Cull(owner.TakenFrom(camera.Camera), PassTag.Forward, _list);
            if (_list.CommandCount == 0)
                return;

            // The texture is as large as the scene, whose depth soft particles read.
            Int2 size = camera.View.Size;
            int samples = Math.Clamp(camera.Pipeline.Quality.MsaaSamples, 1, camera.Pipeline.Device.Limits.Samples);
            RenderTexture layers = camera.Borrow(
                new TextureInfo(size.X, size.Y, PixelFormat.Rgba16F) { Wrap = TextureWrap.Clamp, Samples = samples }, PixelFormat.Depth32F);
            commands.SetTarget(layers);
            commands.ClearColor(Vector4.Zero);
            commands.ClearDepth();
            commands.SetView(camera.UnjitteredViewBlock);
            commands.Draw(_list);

            commands.SetTexture(Source, layers);
            commands.SetTarget(camera.Camera.Target);
            commands.SetViewport(camera.TargetArea);
            commands.DrawFullscreen(_lay);
        }
    }
}
