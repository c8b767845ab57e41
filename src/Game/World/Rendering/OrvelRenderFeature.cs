using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>
/// The base of the game's own parts of the picture: sky, sea, fog of war. One whose passes throw says so once and stays out until the
/// renderer is rebuilt; the others go on.
/// </summary>
public abstract class OrvelRenderFeature : RenderFeature
{
    /// <summary>What a pass over the whole picture begins with: the camera's colour and depth as the target, and its view.</summary>
    public static void DeclareCameraColorTarget(CommandList commands, CameraContext camera)
    {
        commands.SetTarget(camera.Color);
        commands.SetView(camera.ViewBlock);
    }

    /// <summary>The camera that the player looks through. Whatever is kept from frame to frame is made for it alone.</summary>
    public static bool IsMainGameCamera(Camera camera) => CamManager.IsValid && CamManager.Instance.GetGameCamera() == camera;

    /// <summary>Makes a texture anew unless it is as wanted already.</summary>
    /// <returns>True if it is new, and what it held is lost.</returns>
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
