using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>
/// Base of render features such as sky, sea and fog of war. If the passes of one throw, it logs that once and stays off
/// until it is disposed or added again; the others go on.
/// </summary>
public abstract class OrvelRenderFeature : RenderFeature
{
    /// <summary>Begins a pass over the whole picture: sets the camera's colour and depth as target, and its view.</summary>
    public static void DeclareCameraColorTarget(CommandList commands, CameraContext camera)
    {
        commands.SetTarget(camera.Color);
        commands.SetView(camera.ViewBlock);
    }

    /// <summary>Whether the player sees the game through this camera.</summary>
    public static bool IsMainGameCamera(Camera camera) => CamManager.IsValid && CamManager.Instance.GetGameCamera() == camera;

    /// <summary>Recreates a texture unless it already matches.</summary>
    /// <returns>True if it was recreated, and its content is lost.</returns>
    public static bool ReAlloc([NotNull] ref RenderTexture? texture, in TextureInfo info, string name)
    {
        if (texture is not null && texture.Info == info && texture.Name == name)
            return false;

        texture?.Dispose();
        texture = new RenderTexture(info, depth: null) { Name = name };
        return true;
    }

    public static void Free(ref RenderTexture? texture)
    {
        texture?.Dispose();
        texture = null;
    }

    protected override void Report(Exception reason) =>
        GameLog.Error(LogModule.Resource, $"[{Name}] render pass threw, feature disabled until the renderer is rebuilt: {reason}");
}
