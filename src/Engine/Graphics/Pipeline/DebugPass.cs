namespace Vantrel.Engine;

/// <summary>Debug images that replace the frame.</summary>
public enum DebugView
{
    None,
    /// <summary>Near things are dark.</summary>
    Depth,
    /// <summary>Which way surfaces face.</summary>
    Normals,
    /// <summary>How many opaque surfaces and particles cover each pixel: the brighter, the more.</summary>
    Overdraw,
    /// <summary>Which shadow cascade covers a point.</summary>
    Cascades
}

/// <summary>Covers the frame with a debug image.</summary>
internal sealed class DebugPass : RenderPass
{
    private static readonly PassTag OverdrawTag = PassTag.Id("Overdraw");

    private readonly Material _depth = new(Shaders.Get("debugview"));
    private readonly Material _layer = new(Shaders.Get("overdraw"));
    private readonly DrawList _everything = new();

    public override int Order => PassOrder.AfterPost + 40;
    public override string Name => "debug view";
    public override PassInputs Inputs => PassInputs.SceneDepth;

    public override void Record(CommandList commands, CameraContext camera)
    {
        commands.SetTarget(camera.Camera.Target);
        commands.SetViewport(camera.TargetArea);
        commands.SetView(camera.ViewBlock);
        DebugView view = camera.Pipeline.DebugView;
        if (view != DebugView.Overdraw)
        {
            commands.DrawFullscreen(_depth, pass: (int)view - 1);
            return;
        }

        commands.ClearColor(new Vector4(0, 0, 0, 1));
        CullQuery query = CameraContext.QueryFor(camera.View, camera.Camera, camera.Camera.CullingMask, OverdrawTag, camera.Pipeline.Quality);
        camera.Pipeline.World.Cull(query with { ReplacementMaterial = _layer }, _everything);
        commands.Draw(_everything);
    }
}
