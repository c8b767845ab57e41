namespace Vantrel.Core;

// The camera as host of the intro and the killcam.
public sealed partial class VehicleCameraPlugin : IDeathCameraHost, IIntroCameraHost
{
    private CameraInputCache _introInput;
    private TurretSpecificAngleTargetProvider? _introGunHold;
    private TurretController? _introTurret;

    Transform? ICinematicCameraHost.CameraTransform => Controller?.Transform;
    Transform? IIntroCameraHost.IntroBodyTransform => VehicleInitSystem.InstanceMesh!.Transform;

    public void DetachCameraForCinematic() { }

    public Transform? GetPawnAnchor() => VehicleInitSystem.GetBotPoint();
    public void ToggleXRay(bool enabled) => SetXRayLayerVisible(SceneLayers.XRay, enabled);
    public void ToggleReplayXRay(bool enabled) => SetXRayLayerVisible(SceneLayers.InternalReplay, enabled);

    /// <summary>Points the gun straight ahead during the intro.</summary>
    public void OnIntroEnter()
    {
        _introInput = CurrentInput;
        _introTurret = VehicleInitSystem.vehicleComponents.mainTurretController;
        _introGunHold = new TurretSpecificAngleTargetProvider(traverseAngle: 0, elevationAngle: 0);
        _introTurret?.AddTargetProvider(_introGunHold);
    }

    public float GetIntroStartDistance() => GetCurrentTargetDistance(_introInput.distance);

    /// <summary>The initial pose of the view around the vehicle.</summary>
    public void GetIntroEndPose(out Vector3 position, out Quaternion rotation)
    {
        rotation = Turn.Euler(_introInput.y, _introInput.x, 0);
        float distance = GetIntroStartDistance();
        position = GetCurrentTargetPosition(distance) - Vector3.Transform(Vector3.UnitZ, rotation) * distance;

        // End at the commander's shoulder if the view begins there, or the view would jump when the intro ends.
        if (fpCameraType.Get() == EFpCameraType.CrewPelvis)
            position += Vector3.Transform(ShoulderOffset, rotation);
    }

    public void OnIntroExit()
    {
        if (_introGunHold is not null)
            _introTurret?.RemoveTargetProvider(_introGunHold);
        _introGunHold = null;
        _introTurret = null;
    }

    public void OnIntroCompleted()
    {
        OnIntroExit();
        LookAheadOfCamera();
        Input!.commonInput.distance = _introInput.distance;
        ModeStack!.ResetMode();
    }
}
