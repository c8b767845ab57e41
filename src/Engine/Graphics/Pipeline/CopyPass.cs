namespace Vantrel.Engine;

/// <summary>
/// Copies the scene's depth or colours, because a shader cannot read the target that it draws into. Makes no copy that the frame does
/// not need.
/// </summary>
internal sealed class CopyPass(PassInputs what) : RenderPass
{
    private static readonly ShaderProperty SceneDepth = ShaderProperty.Id("_SceneDepth");
    private static readonly ShaderProperty SceneColor = ShaderProperty.Id("_SceneColor");

    public override int Order => what == PassInputs.SceneDepth ? PassOrder.DepthCopy : PassOrder.ColorCopy;
    public override string Name => what == PassInputs.SceneDepth ? "depth copy" : "colour copy";

    public override void Record(CommandList commands, CameraContext camera)
    {
        ShaderProperty global = what == PassInputs.SceneDepth ? SceneDepth : SceneColor;
        if ((camera.Needs & what) == 0)
        {
            commands.SetTexture(global, null);
            return;
        }

        Texture source = what == PassInputs.SceneDepth ? camera.Color.Depth! : camera.Color;
        RenderTexture copy = camera.Borrow(source.Info with { Samples = 1 });
        commands.Copy(source, copy);
        commands.SetTexture(global, copy);
    }
}
