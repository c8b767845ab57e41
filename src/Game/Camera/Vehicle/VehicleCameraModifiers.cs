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
