namespace Vantrel.Engine;

/// <summary>Blurs each pixel along its motion vector.</summary>
internal sealed class MotionBlurPass : RenderPass
{
    private const float MaxShutterSeconds = 0.05f;

    private static readonly ShaderProperty Shutter = ShaderProperty.Id("_Shutter");

    private readonly Material _material = new(Shaders.Get("motionblur"));

    public override int Order => PassOrder.BeforePost + 25;
    public override string Name => "motion blur";
    public override PassInputs Inputs => PassInputs.Motion;

    public override void Record(CommandList commands, CameraContext camera)
    {
        // Length of the open shutter in frames, so that the blur is as long on a quick machine as on a slow one.
        float frames = camera.Post.MotionBlur!.Intensity * MaxShutterSeconds / MathF.Max((float)camera.Pipeline.Host.RealDelta, 0.002f);
        commands.SetGlobal(Shutter, new Vector4(frames));
        camera.Filter(commands, _material);
    }
}
