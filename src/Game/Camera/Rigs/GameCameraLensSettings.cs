namespace Vantrel.Core;

/// <summary>Lens settings of the shared camera for one kind of unit.</summary>
/// <param name="nearClip">Distance of the near clip plane.</param>
/// <param name="fieldOfView">Vertical, in degrees.</param>
/// <param name="cullingMask">The visible layers.</param>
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
