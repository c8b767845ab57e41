namespace Vantrel.Core;

// Camera commands, and the vehicle menu.
public sealed partial class VehiclePlayerBehavior
{
    /// <summary>Id of the last shot of any gun.</summary>
    public long PlayerLastBulletUid { get; private set; }

    /// <summary>Whether the camera can follow a shot: it must still be in flight, and a missile must have a camera.</summary>
    public static bool CanFollowBullet(long bulletUid) =>
        BulletManager.Instance.TryGetBulletComponent(bulletUid, out BulletComponent? shot) && (shot.BulletData is not IRocketTpe rocket || rocket.GetIsTv());

    /// <summary>Switches between following the last shot and the default camera.</summary>
    public void ToggleFollowBullet()
    {
        if (_cameraPlugin?.GetCameraMode(EPlayerCameraMode.GroundFollowBullet) is not FollowBulletCameraController ride)
            return;

        if (_cameraPlugin.IsCameraControllerActive(ride))
        {
            _cameraPlugin.ResetToDefaultCameraController();
        }
        else if (CanFollowBullet(PlayerLastBulletUid))
        {
            ride.SetFollowTarget(PlayerLastBulletUid);
            _cameraPlugin.SetCameraMode(EPlayerCameraMode.GroundFollowBullet, restart: false);
        }
    }

    /// <summary>Shows a short note to the player.</summary>
    public void UpdateGameNote(string content) => InformationUtil.SendNote(content);

    /// <summary>Whether the sight is at the barrel anyway, so that the menu has no choice to offer.</summary>
    public bool IsZoomPointAtFirePointAsDefault() => Vehicle.vehicleTextData!.zoomPointType == EMainZoomPointType.FirePoint;

    public void ToggleTurretLockState(bool locked)
    {
        if (_cameraPlugin is not { IsAttached: true } camera)
            return;

        if (locked)
            camera.LockView();
        else
            camera.UnlockView();
    }

    /// <summary>Shows or hides the vehicle's own modules behind its armour. Optics never show them, since they would be in the way.</summary>
    private void ToggleXRay()
    {
        _isXRay = !_isXRay;
        if (_cameraPlugin is { IsAttached: true } camera)
            RefreshXRay(new CameraState(camera.inZoomState, camera.cameraZoomType));
    }

    private void RefreshXRay(CameraState state) => _cameraPlugin!.SetXRayLayerVisible(SceneLayers.XRay, _isXRay && !state.isInZoom);

    private void ToggleSight()
    {
        if (_cameraPlugin is { IsAttached: true } camera && !Vehicle.IsDestroyed)
            camera.ToggleZoomState();
    }

    private void NextZoom()
    {
        if (_cameraPlugin is { IsAttached: true } camera)
            camera.Zoom!.ZoomChange((IntMath.Round(camera.Input!.zoomInput.zoom) + 1) % (VehicleCameraPlugin.MAX_FOV_INDEX + 1));
    }

    private void HandleClientVehicleActionClickEvent(ClientVehicleActionClickEvent click)
    {
        switch (click.VehicleAction)
        {
            case EVehicleAction.ToggleStabilizer:
                ToggleStabilizer();
                break;
            case EVehicleAction.ToggleModuleXRay:
                ToggleXRay();
                break;
            case EVehicleAction.ToggleBinocular when _cameraPlugin is { IsAttached: true } camera:
                camera.Zoom!.ToggleCameraZoomType();
                break;
            case EVehicleAction.ToggleZoomPointType when _cameraPlugin is { IsAttached: true } camera:
                camera.ToggleZoomPointType();
                break;
            case EVehicleAction.ToggleAutoSupplyRack when Vehicle.VehicleBuffContainer?.GetBuff<VehicleAutoCheckSupplyRackBuff>() is { } supply:
                supply.enableAutoReload.Set(!supply.enableAutoReload.Get());
                TellState("ToggleAutoSupplyRack", supply.enableAutoReload.Get());
                SayState(CrewVoiceManager.CrewVoiceType.ReadyRackState, supply.enableAutoReload.Get());
                break;
            case EVehicleAction.ToggleCommanderPose:
                Entity.Get<VehicleCrewAttachment>()?.ToggleCrewPose();
                break;
            case EVehicleAction.ToggleHatch when Entity.Get<VehicleHatchManagementAttachment>() is { HasAnyHatch: true } hatches:
                hatches.ToggleHatch();
                SayState(CrewVoiceManager.CrewVoiceType.Hatch, hatches.IsHatchOpened);
                break;
            case EVehicleAction.ToggleInterior:
                Entity.Get<VehicleInteriorManagementAttachment>()?.ToggleInterior();
                break;
            case EVehicleAction.ToggleBeam:
                Entity.Get<VehicleLightInputComponent>()?.ToggleBeam();
                break;
            case EVehicleAction.ToggleLeftBlink or EVehicleAction.ToggleRightBlink:
                Entity.Get<VehicleLightInputComponent>()?.ToggleOneSideBlinker(isLeft: click.VehicleAction == EVehicleAction.ToggleLeftBlink);
                break;
        }
    }

    /// <summary>
    /// Points the gunner's eye along the view. While the player only looks around, the eye stays on the gun's target: missiles in
    /// flight continue there, and guns that point there may fire. While the camera follows a missile, the view steers the missile.
    /// </summary>
    private void PlaceGunnersEye(VehicleCameraPlugin camera)
    {
        Transform view = camera.CameraTransform;
        if (camera.GetCurrentCameraModule() is not IVehicleAimTargetDriver || !camera.isViewLock.Get() && CanUserControlGun())
        {
            Vehicle.eyeTransform.SetPositionAndRotation(view.Position, view.Rotation);
            return;
        }

        Vector3 muzzle = Parts.mainTankFire!.GetSightPoint()!.Position;
        Vehicle.eyeTransform.SetPositionAndRotation(muzzle, Turn.Look(camera.cameraTarget.Position - muzzle));
    }

    private void ToggleStabilizer()
    {
        bool isOn = !Parts.turretControllerList.Exists(static turret => turret.IsStabilizerActive);
        foreach (TurretController turret in Parts.turretControllerList)
            turret.SetStabilizerActivation(isOn);
        TellState("Stabilizer", isOn);
        SayState(CrewVoiceManager.CrewVoiceType.Stabilizer, isOn);
    }

    private static void TellState(string textKey, bool isOn) =>
        InformationUtil.SendInformation(LocalizationManager.Get(textKey), LocalizationManager.Get(isOn ? "Activated" : "Deactivated"));
}
