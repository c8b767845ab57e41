namespace Vantrel.Engine;

/// <summary>Blurs what is out of focus at half size, and blends the result over the sharp image.</summary>
internal sealed class DepthOfFieldPass : RenderPass
{
    private const int PassMeasure = 0, PassGather = 1, PassCombine = 2;

    // As fractions of the image's height.
    private const float MaxBlurRadius = 0.016f, GaussianRadius = 0.005f;

    /// <summary>Height of the film or sensor, in metres.</summary>
    private const float Film = 0.024f;

    private static readonly ShaderProperty Source = ShaderProperty.Id("_Source"), Blurred = ShaderProperty.Id("_Blurred");
    private static readonly ShaderProperty Focus = ShaderProperty.Id("_Focus");

    private readonly Material _material = new(Shaders.Get("depthoffield"));

    public override int Order => PassOrder.BeforePost + 20;
    public override string Name => "depth of field";
    public override PassInputs Inputs => PassInputs.SceneDepth;

    public override void Record(CommandList commands, CameraContext camera)
    {
        var half = new TextureInfo(Math.Max(1, camera.Color.Width / 2), Math.Max(1, camera.Color.Height / 2), PixelFormat.Rgba16F) { Wrap = TextureWrap.Clamp };
        RenderTexture measured = camera.Borrow(half), blurred = camera.Borrow(half);
        commands.SetView(camera.ViewBlock);
        commands.SetGlobal(Focus, Describe(camera.Post.DepthOfField!));
        commands.SetTexture(Source, camera.Color);
        commands.SetTarget(measured);
        commands.DrawFullscreen(_material, PassMeasure);
        commands.SetTexture(Source, measured);
        commands.SetTarget(blurred);
        commands.DrawFullscreen(_material, PassGather);
        commands.SetTexture(Blurred, blurred);
        camera.Filter(commands, _material, PassCombine);
    }

    /// <summary>
    /// The shader's values: distance in focus; distance of the full blur, or 0 to blur like a lens; radius far away; largest radius.
    /// </summary>
    private static Vector4 Describe(DepthOfField field)
    {
        if (field.Mode == DepthOfFieldMode.Gaussian)
            return new Vector4(field.Start, MathF.Max(field.End, field.Start + 0.01f), field.MaxRadius * GaussianRadius, field.MaxRadius * GaussianRadius);

        // The circle of confusion of a thin lens, for a point at infinity.
        float length = field.FocalLength / 1000, distance = MathF.Max(field.FocusDistance, length * 2);
        float radius = length * length / (MathF.Max(field.Aperture, 0.5f) * (distance - length)) / Film / 2;
        return new Vector4(distance, 0, radius, MaxBlurRadius);
    }
}
