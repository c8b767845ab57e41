namespace Vantrel.Core;

/// <summary>Makes the renderer copy the depth of the scene for the readers of <see cref="SceneDepth"/>.</summary>
public sealed class OrvelSceneDepthRenderFeature : OrvelRenderFeature
{
    private DepthReadPass? _pass;

    public static int LastEnqueuedFrame { get; private set; } = -1;

    protected override void Enqueue(CameraContext camera, PassQueue passes)
    {
        if (!SceneDepth.Available || camera.Camera.SceneDepth == TextureNeed.Off)
            return;

        passes.Add(_pass ??= new DepthReadPass());
        LastEnqueuedFrame = GameTime.Frame;
    }

    protected override void Release() => _pass = null;

    /// <summary>An empty pass; only its request for the depth matters.</summary>
    private sealed class DepthReadPass : RenderPass
    {
        public override int Order => PassOrder.AfterSky;
        public override PassInputs Inputs => PassInputs.SceneDepth;
        public override void Record(CommandList commands, CameraContext camera) { }
    }
}
