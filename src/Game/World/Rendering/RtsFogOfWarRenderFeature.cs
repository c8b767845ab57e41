namespace Vantrel.Core;

/// <summary>The renderer's interface to a mode's fog of war.</summary>
public interface IRtsFogOfWar
{
    /// <summary>The material of the fog, which is drawn over the finished scene.</summary>
    Material OverlayMaterial { get; }

    /// <summary>Whether the fog is active and visible in this camera.</summary>
    bool CanRender(Camera camera);

    /// <summary>Draws the masks that the overlay reads.</summary>
    void RenderMasks(CommandList commands);
}

/// <summary>Fog of war: renders the visibility masks of a commander's units early in the frame, and the fog over the finished scene.</summary>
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

        /// <summary>After the distance haze, which would brighten the unexplored land.</summary>
        public override int Order => PassOrder.AfterTransparent + 5;
        public override string Name => "RTS Fog Of War";
        public override PassInputs Inputs => PassInputs.SceneDepth;

        public override void Record(CommandList commands, CameraContext camera)
        {
            // Blending cannot remove the colour below, so the overlay reads a copy.
            RenderTexture scene = camera.Borrow(camera.Color.Info with { Samples = 1 });
            commands.Copy(camera.Color, scene);
            commands.SetTexture(SceneId, scene);
            DeclareCameraColorTarget(commands, camera);
            commands.DrawFullscreen(owner.Fog!.OverlayMaterial);
        }
    }
}
