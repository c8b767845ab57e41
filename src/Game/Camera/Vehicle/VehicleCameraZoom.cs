namespace Vantrel.Core;

/// <summary>Whether the player looks through the gun's sight, the binoculars or neither, and how far that magnifies.</summary>
public sealed class VehicleCameraZoom(VehicleCameraPlugin camera, Transform topTrans)
{
    /// <summary>Raised whenever a state is applied, changed or not.</summary>
    public event Action<CameraState>? OnZoomStateChanged;

    /// <summary>Raised by <see cref="ToggleCameraZoomType"/>, with the new optic.</summary>
    public event Action<ECameraZoomType>? OnUserToggleCameraZoomType;

    /// <summary>The present optic, or the last one used: the player returns to the same optic.</summary>
    public ECameraZoomType cameraZoomType { get; private set; }
    public bool inZoomState { get; private set; }

    /// <summary>The pivot of the view around the vehicle.</summary>
    public Transform topTrans { get; } = topTrans;

    /// <summary>Positions of the optics, which only some vehicles define.</summary>
    public Transform? sightTrans { get; init; }
    public Transform? binocularTrans { get; init; }

    /// <summary>The present pivot.</summary>
    public Transform curTargetTrans { get; private set; } = topTrans;

    public bool IsInSight() => inZoomState && cameraZoomType == ECameraZoomType.Sight;
    public bool IsInBinocular() => inZoomState && cameraZoomType == ECameraZoomType.Binocular;

    /// <summary>The position of the sight.</summary>
    public Transform GetGunner() => camera.GetGunnerTransform();

    public void ToggleZoomState() => ApplyState(new CameraState(!inZoomState, cameraZoomType));

    /// <summary>Switches between sight and binoculars. Without an optic, takes the binoculars.</summary>
    public void ToggleCameraZoomType()
    {
        ApplyState(new CameraState(true, IsInBinocular() ? ECameraZoomType.Sight : ECameraZoomType.Binocular));
        OnUserToggleCameraZoomType?.Invoke(cameraZoomType);
    }

    /// <param name="zoomState">From 0 to <see cref="VehicleCameraPlugin.MAX_FOV_INDEX"/>.</param>
    public void ZoomChange(int zoomState) => camera.Input!.zoomInput.zoom = zoomState;

    public void HandleZoomStateChanged(CameraState state)
    {
        inZoomState = state.isInZoom;
        cameraZoomType = state.zoomType;
        if (state.isInZoom)
            EnterGunZoom();
        else
            ExitGunZoom();
        camera.Lens!.RefreshCameraClipPlane();
        camera.ChangeThermalVision(state.isInZoom && camera.ShouldInThermalVision);
        camera.VehicleInitSystem.Entity?.Get<VehicleDynamicVisibleManageAttachment>()?.RequestImmediateCheck();
        OnZoomStateChanged?.Invoke(state);
    }

    /// <summary>Updates the position from which the gunner aims, which depends on the gun.</summary>
    public void SetTargetToGunnerTransform() => curTargetTrans = GetGunner();

    /// <summary>Sets the field of view from the zoom. Called only while the player looks through an optic.</summary>
    public void CheckCamZoom()
    {
        (float low, float high) = camera.VehicleInitSystem.vehicleComponents.baseVehiclePawn!.GetZoomRatio(cameraZoomType);
        float fraction = Math.Clamp(MathF.Floor(camera.CurrentInput.zoom) / VehicleCameraPlugin.MAX_FOV_INDEX, 0, 1);
        float across = float.Lerp(VehicleCameraLens.defaultHozFov / low, VehicleCameraLens.defaultHozFov / high, fraction);
        camera.Lens!.currentCameraFov = VehicleCameraLens.ToVertical(across, camera.mainCamera!.PixelSize);
    }

    private void ApplyState(CameraState state)
    {
        // Optics belong to the usual view.
        if (camera.ActiveMode != EPlayerCameraMode.GroundThirdPerson)
            camera.SetCameraMode(EPlayerCameraMode.GroundThirdPerson, restart: false);
        HandleZoomStateChanged(state);
    }

    /// <summary>Changes to the view through the optic, and keeps the aim point.</summary>
    private void EnterGunZoom()
    {
        SetTargetToGunnerTransform();
        if (camera.isAutoAimLock)
            return;

        ref CameraInputCache input = ref camera.Input!.zoomInput;
        VehicleCameraInput.LookAlong(ref input, camera.cameraTarget.Position - camera.GetCurrentTargetPosition(0));
        input.distance = 0;
    }

    private void ExitGunZoom()
    {
        camera.Lens!.currentCameraFov = camera.Lens.commonCameraFov;
        curTargetTrans = topTrans;
    }
}
