namespace Vantrel.Core;

public enum EFpCameraType { None = 0, CrewPelvis = 1, CrewEye = 2, InteriorEye = 3 }

/// <summary>Switches between the views over the commander's shoulder, from his eyes and from inside, and computes their pivot.</summary>
public sealed class VehicleCameraFpView(VehicleCameraPlugin camera)
{
    /// <summary>At a shorter distance than this, the view changes from the commander's shoulder to his eyes.</summary>
    private const float EyeDistance = 2.5f;

    /// <summary>Height of the binoculars above the view's target, for vehicles that define no position for an optic.</summary>
    private const float BinocularHeight = 1.5f;

    /// <summary>Maximum offset of the eye from its seat, as shots shake it.</summary>
    private const float SeatReach = 0.3f;

    private VehicleCrewAttachment? _crewAttachment;
    private VehicleInteriorManagementAttachment? _interiorManagement;

    public PropValue<EFpCameraType> fpCameraType { get; } = new(EFpCameraType.None);

    private VehicleCameraZoom Zoom => camera.Zoom!;

    public void ResolveAttachments()
    {
        _crewAttachment ??= camera.VehicleInitSystem.Entity?.Get<VehicleCrewAttachment>();
        _interiorManagement ??= camera.VehicleInitSystem.Entity?.Get<VehicleInteriorManagementAttachment>();
    }

    public void RefreshFpType()
    {
        if (_interiorManagement is { } inside && inside.IsInteriorEnabled.Get())
            fpCameraType.Set(inside.GetCameraSlots().Count > 0 ? EFpCameraType.InteriorEye : EFpCameraType.None);
        else if (_crewAttachment?.IsCharacterVisible() != true || Zoom.IsInSight())
            fpCameraType.Set(EFpCameraType.None);
        else
            fpCameraType.Set(Zoom.IsInBinocular() || camera.commonInput.distance < EyeDistance ? EFpCameraType.CrewEye : EFpCameraType.CrewPelvis);
    }

    /// <summary>Shows the vehicle from inside if the recorded view was there. The view over the commander's shoulder has the same mode.</summary>
    /// <returns>Whether the recorded view was inside.</returns>
    public bool ShowSeat(in PlayerCameraControlState recorded)
    {
        ResolveAttachments();
        if (_interiorManagement is not { } inside)
            return false;

        bool isInSeat = false;
        foreach (VehicleInteriorCameraSlot seat in inside.GetCameraSlots())
            isInSeat |= recorded.Mode == EPlayerCameraMode.GroundInterior && Vector3.Distance(seat.transform!.Position, recorded.Position) < SeatReach;
        inside.IsInteriorEnabled.Set(isInSeat);
        return isInSeat;
    }

    /// <summary>The camera's distance from its pivot when the player has chosen this distance; 0 for views through the eyes of the crew.</summary>
    public float GetCurrentTargetDistance(float distance) => fpCameraType.Get() is EFpCameraType.CrewEye or EFpCameraType.InteriorEye ? 0 : distance;

    /// <summary>The pivot of the view at this distance.</summary>
    public Vector3 GetCurrentTargetPosition(float distance)
    {
        Vector3 target = Zoom.curTargetTrans.Position;
        float fraction = Math.Clamp(distance / camera.Lens!.maxDistance, 0, 1);
        switch (fpCameraType.Get())
        {
            // The sight looks along the gun, wherever the player sat before.
            case EFpCameraType.InteriorEye when !Zoom.IsInSight() && _interiorManagement!.GetCameraSlots() is [{ transform: { } seat }, ..]:
                return seat.Position;
            case EFpCameraType.CrewEye when _crewAttachment!.TryGetEyePosition(out Vector3 eyes):
                return eyes;
            case EFpCameraType.CrewPelvis when _crewAttachment!.TryGetPelvisPosition(out Vector3 hips):
                return Vector3.Lerp(hips, target, fraction);
        }

        if (Zoom.IsInBinocular())
            return (Zoom.binocularTrans ?? Zoom.sightTrans)?.Position ?? target + Vector3.UnitY * BinocularHeight;
        return Zoom.inZoomState || Zoom.sightTrans is not { } sight ? target : Vector3.Lerp(sight.Position, target, fraction);
    }
}
