namespace Vantrel.Engine;

/// <summary>Clears the frame and draws the opaque queues.</summary>
internal sealed class OpaquePass : RenderPass
{
    public const int FirstTransparentQueue = 2500;

    public override int Order => PassOrder.Opaque;
    public override string Name => "opaque";

    public override void Record(CommandList commands, CameraContext camera)
    {
        Camera owner = camera.Camera;
        commands.SetTarget(camera.Color);
        commands.ClearColor(owner.Clear == ClearMode.Color ? (Vector4)owner.Background.Linear : new Vector4(0, 0, 0, 1));
        commands.ClearDepth();
        commands.SetView(camera.ViewBlock);
        commands.Draw(camera.Scene, belowQueue: FirstTransparentQueue);
    }
}

/// <summary>
/// Draws the sky behind everything. Clouds are the most expensive pixels of a frame and have the softest edges: if the sky's shader has a
/// pass for them, they are drawn at half size, and the shader reads the result as "_SoftSky".
/// </summary>
internal sealed class SkyPass(SceneLighting lighting) : RenderPass
{
    private static readonly ShaderProperty SoftSky = ShaderProperty.Id("_SoftSky");

    public override int Order => PassOrder.Sky;
    public override string Name => "sky";

    public override void Record(CommandList commands, CameraContext camera)
    {
        Material sky = lighting.Sky;
        int pass = sky.Shader.PassFor(camera.Camera.Profile.Tag);
        if (camera.Camera.Clear != ClearMode.Sky || pass < 0)
            return;

        commands.SetView(camera.ViewBlock);
        if (camera.Camera.Profile.Tag == PassTag.Forward && sky.Shader.PassFor(PassTag.Soft) is >= 0 and var softPass)
        {
            Int2 size = camera.View.Size;
            RenderTexture soft = camera.Borrow(new TextureInfo((size.X + 1) / 2, (size.Y + 1) / 2, PixelFormat.Rgba16F) { Wrap = TextureWrap.Clamp });
            commands.SetTarget(soft);
            commands.DrawFullscreen(sky, softPass);
            commands.SetTexture(SoftSky, soft);
        }

        commands.SetTarget(camera.Color);
        commands.DrawFullscreen(sky, pass);
    }
}

/// <summary>Draws the transparent queues, such as glass and smoke.</summary>
internal sealed class TransparentPass : RenderPass
{
    public override int Order => PassOrder.Transparent;
    public override string Name => "transparent";

    public override void Record(CommandList commands, CameraContext camera)
    {
        commands.SetTarget(camera.Color);
        commands.SetView(camera.ViewBlock);
        commands.Draw(camera.Scene, fromQueue: OpaquePass.FirstTransparentQueue);
    }
}
