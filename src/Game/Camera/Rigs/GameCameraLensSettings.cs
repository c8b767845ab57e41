namespace Vantrel.Core;

/// <summary>What a kind of unit asks of the shared camera.</summary>
/// <param name="nearClip">Things closer than this are left out.</param>
/// <param name="fieldOfView">In degrees, from the lower to the upper edge.</param>
/// <param name="cullingMask">The layers that it shows.</param>
public readonly record struct GameCameraLensSettings(float nearClip, float fieldOfView, int cullingMask)
{
    public void Apply(Camera camera)
    {
        camera.Near = nearClip;
        camera.FieldOfView = fieldOfView;
        CameraCullingMaskComponent.Of(camera).SetBase(cullingMask);
        camera.Orthographic = false;
    }
}
