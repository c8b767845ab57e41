namespace Vantrel.Core;

/// <summary>Switches the post-processing and the shadows of a game camera.</summary>
public static class CameraPipelineBinder
{
    public static void Attach(Camera camera) => camera.PostProcess = true;

    public static void SetRenderShadows(Camera? camera, bool on)
    {
        if (camera.Exists())
            camera.Shadows = on;
    }
}
