/*
 * Gives each camera that has an upscaler one pass, which draws the camera's colour image and the
 * earlier accumulated image into a history buffer. That buffer then becomes the camera's colour,
 * so passes recorded later work on it.
 */
namespace Vantrel.Engine;

/// <summary>Runs the temporal upscaling of cameras that have a <see cref="TemporalUpscaler"/>.</summary>
public sealed class TemporalUpscalingFeature : RenderFeature
{
    /// <summary>
    /// Made for the first camera that needs it and then shared, which works because the history
    /// stays in each camera's upscaler.
    /// </summary>
    private Pass? _pass;

    protected override void Enqueue(CameraContext camera, PassQueue passes)
    {
        if (camera.Upscaler is not null)
            passes.Add(_pass ??= new Pass());
    }

    private sealed class Pass : RenderPass
    {
        private static readonly ShaderProperty Source = ShaderProperty.Id("_Source"), History = ShaderProperty.Id("_History");
        private static readonly ShaderProperty Values = ShaderProperty.Id("_Upscale");

        private readonly Material _material = new(Shaders.Get("temporalupscale"));

        public override int Order => PassOrder.BeforePost + 10;
        public override string Name => "temporal upscaling";
        public override PassInputs Inputs => PassInputs.Motion;

        /// <summary>
        /// SwapHistory exchanges the buffers at every call, so a second call for the same frame
        /// would mix up old and new.
        /// </summary>
        public override void Record(CommandList commands, CameraContext camera)
        {
            (RenderTexture? before, RenderTexture now) = camera.Upscaler!.SwapHistory(camera.TargetArea.Size);
            // The third number is 0 when the buffers are new or the camera has no history, which
            // tells the shader that there is no earlier image to use.
            commands.SetGlobal(Values, new Vector4(camera.Jitter, before is not null && camera.HasHistory ? 1 : 0, camera.Upscaler.Scale));
            commands.SetTexture(Source, camera.Color);
            commands.SetTexture(History, before);
            commands.SetTarget(now);
            commands.SetView(camera.ViewBlock);
            commands.DrawFullscreen(_material);
            camera.Color = now;
        }
    }
}
