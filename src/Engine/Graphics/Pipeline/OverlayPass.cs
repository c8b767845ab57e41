/*
 * Culls and draws each existing, active overlay with its own view and culling mask into the
 * camera's colour target. As this comes before post-processing, effects there apply to overlays
 * too. Later overlays in the list draw over earlier ones.
 */
namespace Vantrel.Engine;

/// <summary>Draws the camera's overlays, which are cameras themselves, over its frame.</summary>
internal sealed class OverlayPass(RenderPipeline pipeline) : RenderPass
{
    private readonly List<DrawList> _lists = [];

    public override int Order => PassOrder.BeforePost - 10;
    public override string Name => "overlays";

    public override void Record(CommandList commands, CameraContext camera)
    {
        for (int i = 0; i < camera.Camera.Overlays.Count; i++)
        {
            Camera overlay = camera.Camera.Overlays[i];
            if (!overlay.Exists() || !overlay.Object.ActiveInTree)
                continue;

            if (_lists.Count <= i)
                _lists.Add(new DrawList());
            CameraView view = overlay.ViewFor(camera.View.Size);
            ViewBlock block = default;
            pipeline.FillBlock(ref block, view, overlay);
            pipeline.Device.Allocate<ViewBlock>(1, out BufferRange range)[0] = block;
            pipeline.World.Cull(CameraContext.QueryFor(view, overlay, overlay.CullingMask, PassTag.Forward, pipeline.Quality), _lists[i]);

            commands.SetTarget(camera.Color);
            // Without the clear, the depth already in the target can hide the overlay. The colours
            // stay in either case, because the overlay is laid over them.
            if (overlay.Clear != ClearMode.Nothing)
                commands.ClearDepth();
            commands.SetView(range);
            commands.Draw(_lists[i]);
        }
    }
}
