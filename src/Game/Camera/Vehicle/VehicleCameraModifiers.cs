namespace Vantrel.Core;

/// <summary>Keeps the lens that <see cref="VehicleCameraLens"/> has set, whatever the mode says.</summary>
public sealed class VehicleCameraLensModifier(Camera camera) : IPlayerCameraModifier
{
    public void Modify(ref PlayerCameraControlState view, in PlayerCameraFrameContext frame)
    {
        view.FieldOfView = camera.FieldOfView;
        view.NearClipPlane = camera.Near;
    }
}

/// <summary>Shakes the views around the vehicle and from it, and moves the view to the commander's shoulder.</summary>
public sealed class VehicleCameraShakeModifier(VehicleCameraPlugin camera) : IPlayerCameraModifier
{
    public void Modify(ref PlayerCameraControlState view, in PlayerCameraFrameContext frame)
    {
        if (view.Mode is EPlayerCameraMode.GroundThirdPerson or EPlayerCameraMode.GroundTopOrbit && camera.TryGetCameraOffset(out Vector3 offset))
            view.Position += Vector3.Transform(offset, view.Rotation);
    }
}

/// <summary>Moves the intro camera nearer to the vehicle where hills and houses are in its way.</summary>
public sealed class VehicleCameraIntroModifier(VehicleCameraPlugin camera) : IPlayerCameraModifier
{
    public void Modify(ref PlayerCameraControlState view, in PlayerCameraFrameContext frame)
    {
        if (view.Mode != EPlayerCameraMode.Intro)
            return;

        Vector3 pivot = camera.GetCurrentTargetPosition(camera.CurrentInput.distance), offset = view.Position - pivot;
        if (offset.Length() is > 0 and var length)
            view.Position = pivot + offset / length * CameraClearance.GetClearDistance(pivot, offset / length, length, SceneLayers.NonWaterEnvironmentMasks, camera.VehicleInitSystem.Anchor);
    }
}
