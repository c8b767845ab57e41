/*
 * Adds ambient occlusion and bounced light to a camera's image in two full-screen draws. Enqueue
 * decides for each camera whether the pass runs; Record then gathers light into a borrowed
 * half-size texture and applies it to the scene's colour. The pass comes before the sky in the
 * order and asks for normals as an input.
 */
namespace Vantrel.Engine;

/// <summary>
/// Screen-space ambient occlusion and one bounce of global illumination. Computed at half size, where a volume has an
/// <see cref="IndirectLight"/>.
/// </summary>
public sealed class IndirectLightFeature : RenderFeature
{
    /// <summary>
    /// Made for the first camera that needs it and then kept, so the material is created only once.
    /// </summary>
    private Pass? _pass;

    protected override void Enqueue(CameraContext camera, PassQueue passes)
    {
        // PostSettings.Add takes over only active settings, so Active needs no test here. Record
        // relies on the null check.
        if (camera.Post.IndirectLight is not null && camera.Camera.Profile == RenderProfile.Forward && !camera.View.IsOrthographic)
            passes.Add(_pass ??= new Pass());
    }

    private sealed class Pass : RenderPass
    {
        private const int PassGather = 0, PassApply = 1;

        private static readonly ShaderProperty Source = ShaderProperty.Id("_Source"), Bounced = ShaderProperty.Id("_Bounced");
        private static readonly ShaderProperty Values = ShaderProperty.Id("_Indirect");

        private readonly Material _material = new(Shaders.Get("ssgi"));

        public override int Order => PassOrder.Sky - 10;
        public override string Name => "indirect light";
        public override PassInputs Inputs => PassInputs.Normals;

        public override void Record(CommandList commands, CameraContext camera)
        {
            IndirectLight light = camera.Post.IndirectLight!;
            RenderTexture bounced = camera.Borrow(
                new TextureInfo(Math.Max(1, camera.Color.Width / 2), Math.Max(1, camera.Color.Height / 2), PixelFormat.Rgba16F) { Wrap = TextureWrap.Clamp });
            commands.SetView(camera.ViewBlock);
            // Keeps the distance at 1 cm or more, even if the setting is 0 or negative.
            commands.SetGlobal(Values, new Vector4(light.Intensity, MathF.Max(light.OccluderDistance, 0.01f), 0, 0));
            commands.SetTexture(Source, camera.Color);
            commands.SetTarget(bounced);
            commands.DrawFullscreen(_material, PassGather);
            commands.SetTexture(Bounced, bounced);
            // Draws onto the scene's colour itself, so later passes find the result without a
            // change of camera.Color.
            commands.SetTarget(camera.Color);
            commands.DrawFullscreen(_material, PassApply);
        }
    }
}
