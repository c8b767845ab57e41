/*
 * Fills up to two borrowed, screen-sized textures, each only if the camera's needs ask for it, and
 * publishes them as global shader textures. It runs one step after the depth copy, so the depth
 * that its fullscreen draws rely on can be ready. Motion takes two steps into one target: a
 * fullscreen draw for the camera's own movement, then the moved items over it.
 */
namespace Vantrel.Engine;

/// <summary>
/// Makes the buffers of normals and motion vectors. Both are computed from the depth; only items that moved by themselves are drawn again.
/// </summary>
internal sealed class NormalsMotionPass : RenderPass
{
    private const int PassNormals = 0, PassStill = 1, PassMoving = 2;

    /// <summary>Items below this fraction of the frame's height leave no visible trail.</summary>
    private const float MinScreenHeight = 0.01f;

    private static readonly ShaderProperty Normals = ShaderProperty.Id("_SceneNormals"), Motion = ShaderProperty.Id("_SceneMotion");
    private static readonly ShaderProperty MatrixBefore = ShaderProperty.Id("_MatrixBefore"), Jitter = ShaderProperty.Id("_Jitter");

    private readonly Material _material = new(Shaders.Get("motionvectors"));
    private readonly List<RenderItem> _moved = [];

    public override int Order => PassOrder.DepthCopy + 1;
    public override string Name => "normals and motion";

    public override void Record(CommandList commands, CameraContext camera)
    {
        commands.SetView(camera.ViewBlock);
        if ((camera.Needs & PassInputs.Normals) != 0)
        {
            commands.SetTexture(Normals, Begin(commands, camera, PixelFormat.Rgba8));
            commands.DrawFullscreen(_material, PassNormals);
        }

        if ((camera.Needs & PassInputs.Motion) == 0)
            return;

        commands.SetTexture(Motion, Begin(commands, camera, PixelFormat.Rg16F));
        // Last frame's matrix is built for this frame's camera position, so that one set of
        // positions serves both frames.
        commands.SetGlobal(MatrixBefore, camera.PreviousView.MatrixFrom(camera.View.Position));
        commands.SetGlobal(Jitter, new Vector4(camera.Jitter / camera.View.Size, 0, 0));
        commands.DrawFullscreen(_material, PassStill);

        camera.Pipeline.World.FindMoved(camera.Camera.CullingMask, _moved);
        foreach (RenderItem item in _moved)
        {
            ref readonly CullEntry entry = ref item.Container!.Entries[item.Index];
            // Both sides are multiplied by the distance, which avoids a division by zero at the
            // camera. With radius 1 and magnification 1, an item is drawn when nearer than 200,
            // since 2 > 0.01 * 200 fails.
            if (2 * entry.Radius * camera.View.Magnification > MinScreenHeight * Vector3.Distance(entry.Center, camera.View.Position))
                commands.DrawInstanced(item.Mesh, [item.Transform!.Matrix],
                    [item.PreviousRecord.Row0, item.PreviousRecord.Row1, item.PreviousRecord.Row2], _material, PassMoving, item.SubMesh);
        }

        // Empties the reused list, so that it keeps no items alive between frames.
        _moved.Clear();
    }

    private static RenderTexture Begin(CommandList commands, CameraContext camera, PixelFormat format)
    {
        RenderTexture target = camera.Borrow(new TextureInfo(camera.View.Size.X, camera.View.Size.Y, format) { Wrap = TextureWrap.Clamp, Filter = TextureFilter.Nearest });
        commands.SetTarget(target);
        return target;
    }
}
