namespace Vantrel.Core;

/// <summary>What a commander's units can see, as the renderer needs it.</summary>
public interface IRtsFogOfWar
{
    /// <summary>Laid over the finished scene.</summary>
    Material OverlayMaterial { get; }

    /// <summary>The fog is not suspended, and this is its camera.</summary>
    bool CanRender(Camera camera);

    /// <summary>Draws the masks that the overlay reads.</summary>
    void RenderMasks(CommandList commands);
}

/// <summary>Hides what a commander's units cannot see: their masks early in the frame, the fog over the finished scene.</summary>
public sealed class RtsFogOfWarRenderFeature : OrvelRenderFeature
{
    private readonly MaskPass _maskPass;
    private readonly FogPass _fogPass;

    public RtsFogOfWarRenderFeature() => (_maskPass, _fogPass) = (new MaskPass(this), new FogPass(this));

    public Shader? FogShader { get; init; } = Shaders.Find("rtsfog");
    public Shader? MaskShader { get; init; } = Shaders.Find("rtsfogmask");

    /// <summary>The fog of the running mode, which puts itself here while it is active.</summary>
    public IRtsFogOfWar? Fog { get; set; }

    protected override void Enqueue(CameraContext camera, PassQueue passes)
    {
        if (Fog is null || !Fog.CanRender(camera.Camera))
            return;

        passes.Add(_maskPass);
        passes.Add(_fogPass);
    }

    private sealed class MaskPass(RtsFogOfWarRenderFeature owner) : RenderPass
    {
        public override int Order => PassOrder.BeforeScene;
        public override string Name => "RTS Fog Masks";
        public override void Record(CommandList commands, CameraContext camera) => owner.Fog!.RenderMasks(commands);
    }

    private sealed class FogPass(RtsFogOfWarRenderFeature owner) : RenderPass
    {
        private static readonly ShaderProperty SceneId = ShaderProperty.Id("_FogScene");

        /// <summary>After the haze of the distance, which would make the unexplored land pale.</summary>
        public override int Order => PassOrder.AfterTransparent + 5;
        public override string Name => "RTS Fog Of War";
        public override PassInputs Inputs => PassInputs.SceneDepth;

        public override void Record(CommandList commands, CameraContext camera)
        {
            // No blending can take the colour out of what it covers, so the overlay reads a copy.
            RenderTexture scene = camera.Borrow(camera.Color.Info with { Samples = 1 });
            commands.Copy(camera.Color, scene);
            commands.SetTexture(SceneId, scene);
            DeclareCameraColorTarget(commands, camera);
            commands.DrawFullscreen(owner.Fog!.OverlayMaterial);
        }
    }
}
