namespace Vantrel.Core;

/// <summary>The lens is not the modes' business: it stays as <see cref="VehicleCameraLens"/> has set it.</summary>
public sealed class VehicleCameraLensModifier(Camera camera) : IPlayerCameraModifier
{
    public void Modify(ref PlayerCameraControlState view, in PlayerCameraFrameContext frame)
    {
        view.FieldOfView = camera.FieldOfView;
        view.NearClipPlane = camera.Near;
    }
}

/// <summary>Shakes the view of the player who sits in the vehicle.</summary>
public sealed class VehicleCameraShakeModifier(VehicleCameraPlugin camera) : IPlayerCameraModifier
{
    public void Modify(ref PlayerCameraControlState view, in PlayerCameraFrameContext frame)
    {
        if (view.Mode is EPlayerCameraMode.GroundThirdPerson or EPlayerCameraMode.GroundTopOrbit && camera.TryGetCameraOffset(out Vector3 offset))
            view.Position += Vector3.Transform(offset, view.Rotation);
    }
}

/// <summary>The flight to a fresh vehicle knows nothing of hills and houses. Where they are in its way, it goes nearer to the vehicle.</summary>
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
