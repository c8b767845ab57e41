namespace Vantrel.Core;

/// <summary>What a camera of the game takes part in.</summary>
public static class CameraPipelineBinder
{
    public static void Attach(Camera camera) => camera.PostProcess = true;

    public static void SetRenderShadows(Camera? camera, bool on)
    {
        if (camera.Exists())
            camera.Shadows = on;
    }
}
