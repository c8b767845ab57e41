namespace Vantrel.Engine;

/// <summary>Prepares the picture and draws what hides things behind it.</summary>
internal sealed class OpaquePass : RenderPass
{
    public const int FirstTransparentQueue = 2500;

    public override int Order => PassOrder.Opaque;
    public override string Name => "opaque";

    public override void Record(CommandList commands, CameraContext camera)
    {
        Camera owner = camera.Camera;
        commands.SetTarget(camera.Color);
        commands.Fill(owner.Clear == ClearMode.Color ? (Vector4)owner.Background.Linear : new Vector4(0, 0, 0, 1));
        commands.ClearDepth();
        commands.SetView(camera.ViewBlock);
        commands.Draw(camera.Scene, belowQueue: FirstTransparentQueue);
    }
}

/// <summary>Fills what is still free behind everything.</summary>
internal sealed class SkyPass(SceneLighting lighting) : RenderPass
{
    public override int Order => PassOrder.Sky;
    public override string Name => "sky";

    public override void Record(CommandList commands, CameraContext camera)
    {
        Material sky = lighting.Sky;
        int pass = sky.Shader.PassFor(camera.Camera.Profile.Tag);
        if (camera.Camera.Clear != ClearMode.Sky || pass < 0)
            return;

        commands.SetTarget(camera.Color);
        commands.SetView(camera.ViewBlock);
        commands.DrawScreen(sky, pass);
    }
}

/// <summary>Draws glass, smoke and whatever else shows what is behind it.</summary>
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
