namespace Vantrel.Core;

/// <summary>Base of the views around a ground vehicle or ship: their lag, collision with the surroundings, and the aim of the guns.</summary>
public abstract class AbstractGroundCameraController : GroundCameraMode, ISetSightDirection, IVehicleAimTargetDriver
{
    /// <summary>
    /// Height above the sea, in metres, to which a lower eye is raised: through an optic, and in other views, which must stay above the waves.
    /// </summary>
    private const float waterDepth = 0.3f, WaveHeight = 1;

    /// <summary>Length of the line of sight, and distance of the aim point if none is found.</summary>
    private const float SightRange = 100_000;

    /// <summary>From this distance of the camera on, in metres, the view lags behind the vehicle to the full extent.</summary>
    private const float FullLagDistance = 10;

    /// <summary>Minimum distance of an aim point from the muzzle: for a nearer one, the gun would turn far away from the view.</summary>
    private const float MinVehicleAimDistance = 5, MinGroundAimDistance = 15;

    /// <summary>The input with which the gun was last aimed; null in a view that has not aimed yet.</summary>
    private CameraInputCache? _lastSightInput;

    /// <summary>The layers that the camera collides with.</summary>
    protected int _cameraCollisionLayer { get; private set; }

    private static MiscSetting Settings => CommonDataManager.Instance.GetMiscSetting();

    /// <summary>How the gun behaves while the view is locked.</summary>
    protected abstract EViewLockType ViewLockType { get; }

    public override void OnActivate()
    {
        base.OnActivate();
        RefreshCollisionLayer();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        CommonDataManager.SettingCallbacks.OnVehicleBlockCameraChanged += RefreshCollisionLayer;
    }

    public override void RemoveListeners()
    {
        CommonDataManager.SettingCallbacks.OnVehicleBlockCameraChanged -= RefreshCollisionLayer;
        base.RemoveListeners();
    }

    public override void Update()
    {
        if (_cameraController.IsInSight || _vehicleInitSystem.vehicleComponents.baseVehiclePawn is { } pawn && pawn.CanUserControlGun())
            _lastSightInput = _currentInput;

        // A player who fires while looking through the binoculars wants to hit what they show.
        if (!_cameraController.IsPlaybackControlled && InputActionManager.Instance.gameControl.Ground.MainGunFire.WasPerformedThisFrame)
            SetSightDirection();
    }

    /// <summary>Points the gun to where the binoculars look now.</summary>
    public void SetSightDirection()
    {
        if (_cameraController.IsInBinocular)
            _lastSightInput = _currentInput;
    }

    /// <summary>Sets the point at which the guns are aimed. Its distance matters, since the guns are not where the camera is.</summary>
    public void DriveAimTarget(Vector3 cameraPosition, Quaternion cameraRotation) =>
        _cameraController.cameraTarget.Position = HeldPoint ?? FindAim(cameraPosition, cameraRotation);

    public override void OnRecycled()
    {
        base.OnRecycled();
        _cameraCollisionLayer = 0;
        _lastSightInput = null;
    }

    /// <summary>The aim point that the gun keeps while the player only looks around.</summary>
    private Vector3? HeldPoint =>
        _cameraController.isViewLock.Get() && !_cameraController.isAutoAimLock ? _cameraController.GetHeldPoint(ViewLockType, Hull) : null;

    /// <summary>A transform that moves and turns with the hull.</summary>
    protected Transform Hull => _vehicleInitSystem.referenceManager!.CenterOfGravity?.Transform ?? _vehicleInitSystem.InstanceMesh!.Transform;

    protected bool IsSmoothMove() =>
        !_cameraController.inZoomState && _cameraController.GetCurrentTargetDistance(1) > 0 && Settings.isDirectionalIndicatorCameraSmoothMove.ToBool();

    protected abstract Vector3 FindAim(Vector3 cameraPosition, Quaternion cameraRotation);

    /// <summary>The direction in which the player wants to look, or wants the gun to point.</summary>
    protected Quaternion GetWantedRotation(ECameraZoomType zoomType, bool isTurretTarget, Vector3 reference)
    {
        if (_cameraController is { isAutoAimLock: true, autoAimLockTarget: { } target })
            return Turn.Look(target.Position + _cameraController.autoAimLockDelta + Vector3.UnitY - reference);
        if (isTurretTarget && HeldPoint is { } held)
            return Turn.Look(held - _cameraController.CameraTransform.Position);

        CameraInputCache input = zoomType == ECameraZoomType.Sight && _cameraController.IsInBinocular
            ? _lastSightInput ??= GetGunInput()
            : _currentInput;
        return Turn.Euler(input.y, input.x, 0);
    }

    /// <summary>Distance from the camera to the aim point; null for none.</summary>
    protected float? FindAimDistance(Vector3 cameraPosition, Quaternion cameraRotation, float range)
    {
        Vector3 forward = Vector3.Transform(Vector3.UnitZ, cameraRotation);
        TankFire gun = _vehicleInitSystem.vehicleComponents.mainTankFire!;
        float? marked = _vehicleInitSystem.Entity?.Get<FireLockComponent>()?.FindMarkedDistance(cameraPosition, forward, gun.currentBullet);
        if (!RayUtil.isLineCastHitCamp(_vehicleInitSystem.OwnerTeam, cameraPosition, forward * range, out RayHit hit, out bool isVehicle) ||
            !isVehicle && marked < hit.Distance)
            return marked;

        // Aim at the armour, not at the box around the vehicle, which is larger: a gun laid on the edge of the box could fire over
        // the roof. The ray starts before the box, since some plates lie in its face.
        const float before = 0.1f;
        float distance = hit.Distance;
        if (isVehicle && Physics.Raycast(hit.Point - forward * before, forward, out RayHit plate, RayUtil.ArmourReach, 1 << SceneLayers.HitBoxLayer))
            distance += plate.Distance - before;

        Vector3 muzzle = gun.GetFFPoint()!.Position;
        return Vector3.Distance(cameraPosition + forward * distance, muzzle) > (isVehicle ? MinVehicleAimDistance : MinGroundAimDistance) ? distance : null;
    }

    /// <summary>
    /// The sight's own gun points parallel to the view. All other guns converge at the point where it hits, or they would miss
    /// the point under the crosshair by their distance from the sight.
    /// </summary>
    protected Vector3 FindAimThroughSight(Vector3 eye, Quaternion rotation)
    {
        float distance = FindAimDistance(eye, rotation, SightRange) ?? SightRange;
        return SightPivot + Vector3.Transform(Vector3.UnitZ, rotation) * distance;
    }

    /// <summary>
    /// Reference point for aiming, at the height of the gun's trunnion and no further to the side than its turret: guns laid on a
    /// point ahead of it stay parallel to the view.
    /// </summary>
    private Vector3 SightPivot
    {
        get
        {
            TankFire gun = _vehicleInitSystem.vehicleComponents.mainTankFire!;
            return gun.GetTurretController() is { turretTransform: { } turret, gunTransform: { } trunnion }
                ? turret.ToWorld(turret.ToLocal(trunnion.Position) with { X = 0 })
                : gun.GetFFPoint()!.Position;
        }
    }

    /// <summary>Lets the point that the view turns about follow the vehicle softly, but never far behind.</summary>
    protected Vector3 SmoothMoveCamera(Vector3 from, Vector3 to)
    {
        float distance = _cameraController.GetCurrentTargetDistance(_currentInput.distance), dt = _cameraController.FrameDeltaTime;
        float fraction = Math.Clamp(distance / FullLagDistance, 0, 1);

        Vector3 lag = (from - to) with { Y = 0 } * (1 - Math.Clamp(7 * dt, 0, 1));
        float limit = fraction * _cameraController.cameraHorizontalSmoothMoveMagnitude, length = lag.Length();
        if (length > limit)
            lag *= limit / length;

        float height = _cameraController.GetCurrentTargetPosition(distance).Y;
        float y = float.Lerp(from.Y, to.Y, Math.Clamp(2 * dt, 0, 1));
        return (to + lag) with { Y = Math.Clamp(y, height - 0.2f * fraction, height + 0.4f * fraction) };
    }

    protected void ClampPositionFromWater(ref Vector3 position)
    {
        OceanManager ocean = OceanManager.Instance;
        bool isInOptic = _cameraController.inZoomState;
        if (ocean.IsOceanEnabled && !(isInOptic && ocean.HasUnderWater()))
            position.Y = MathF.Max(position.Y, ocean.GetSeaLevel() + (isInOptic ? waterDepth : WaveHeight));
    }

    private CameraInputCache GetGunInput()
    {
        var input = new CameraInputCache();
        VehicleCameraInput.LookAlong(ref input, _cameraController.GunPoint - _cameraController.CameraTransform.Position);
        return input;
    }

    private void RefreshCollisionLayer() => _cameraCollisionLayer = SceneLayers.NonWaterEnvironmentMasks |
        (Settings.isVehicleBlockCamera_v2.ToBool() ? 1 << SceneLayers.HitBoxLayer : 0);
}
