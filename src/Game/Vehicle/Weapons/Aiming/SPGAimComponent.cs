namespace Vantrel.Core;

public struct SPGAimConfig
{
    public VehicleInitSystem? vehicle;
    public TurretController? turretController;
    /// <summary>Maximum distance of the top view from the gun.</summary>
    public float maxDistance;
}

/// <summary>Artillery aiming in the top view: lays the gun on the ground at the centre of the view, and shows the arc of a shot.</summary>
public sealed class SPGAimComponent : GameComponent<SPGAimConfig>, IUpdatable
{
    private const float ViewReach = 1000;
    /// <summary>Distance from the gun to the point that is set as the turret's target.</summary>
    private const float LayingDistance = 100;
    /// <summary>An arc that never comes down on the aim is drawn up to this multiple of the gun's range.</summary>
    private const float MaxArcRangeFactor = 1.5f;
    /// <summary>Growth of the flight time in each step: small enough for the landing to stay in the last piece of the arc.</summary>
    private const float FlownOn = 1.02f;

    /// <summary>Maximum number of steps in which the flight time grows.</summary>
    private const int MaxSimulatedSteps = 500;

    private ArtilleryArc _arc = new();
    private ArtilleryArcView? _view;

    /// <summary>Whether something blocks the arc well before its end.</summary>
    public bool hasObstacles { get; private set; }
    /// <summary>The predicted arc while the player uses the top view.</summary>
    public ArtilleryArc Arc => _arc;
    public bool IsPlayerControlled => Config.vehicle!.basePawn is { IsPlayerControlled: true };
    public bool IsInAimView => PlayerCamera is { ActiveMode: EPlayerCameraMode.GroundGodView, inZoomState: false };
    public override int UpdateOrder => ComponentOrder.Controller;

    private VehicleCameraPlugin? PlayerCamera => Config.vehicle!.vehicleComponents.playerCamera;

    public void ToggleGodView() => PlayerCamera?.SetCameraMode(
        PlayerCamera.ActiveMode == EPlayerCameraMode.GroundGodView ? EPlayerCameraMode.GroundThirdPerson : EPlayerCameraMode.GroundGodView, restart: false);

    public void Update(float dt)
    {
        if (Config.vehicle!.vehicleComponents.tankfireList is not [{ currentBullet: { } shell } gun, ..])
            return;

        if (IsPlayerControlled && !GameDataManager.isMobile && InputActionManager.Instance.gameControl.Ground.GodEye.WasPerformedThisFrame)
            ToggleGodView();

        if (IsPlayerControlled)
            GodViewCameraController.OnUpdatePlayerPos?.Invoke(gun.GetFFPoint()!.Position, Config.maxDistance);

        bool isAiming = Config.turretController!.IsLaidFromAbove = IsPlayerControlled && IsInAimView;
        if (isAiming && PlayerCamera!.mainCamera is { } camera)
        {
            Aim(gun, shell, camera.Transform);
            (_view ??= new ArtilleryArcView(Config.vehicle)).Show(_arc);
            return;
        }

        hasObstacles = false;
        _view?.Hide();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_arc, _view, hasObstacles) = (new ArtilleryArc(), null, false);
    }

    private void Aim(TankFire gun, BulletData shell, Transform eye)
    {
        Vector3 aim = Physics.Raycast(eye.Position, eye.Forward, out RayHit ground, ViewReach, SceneLayers.EnvironmentMasks)
            ? ground.Point
            : eye.Position + eye.Forward * ViewReach;

        // Aim from the gun's pivot, not from the muzzle: an error of one degree would be many metres at the target.
        TurretController turret = Config.turretController!;
        if (gun.TryGetBarrelDirectionFromCaliberPoint(aim, out Quaternion barrel))
            turret.SetTargetPosition(turret.gunTransform!.Position + Vector3.Transform(Vector3.UnitZ * LayingDistance, WithinReach(barrel)));

        Transform muzzle = gun.GetFireEffectPoint()!;
        Vector3 velocity = muzzle.Forward * shell.velocity;
        float speed = (velocity with { Y = 0 }).Length();
        float seconds = BallisticSolver.TimeAtDistance(((aim - muzzle.Position) with { Y = 0 }).Length(), speed, shell.GetDrag());
        if (seconds is <= 0 or >= BallisticSolver.Unreachable)
            seconds = speed > 1 ? MathF.Min(shell.GetMaxLifeTime(), MaxArcRangeFactor * Config.maxDistance / speed) : shell.GetMaxLifeTime();

        // If the aim is too near for a high arc, the solution ends above the aim. Extend the flight then.
        for (int i = 0; i < MaxSimulatedSteps && seconds < shell.GetMaxLifeTime() && muzzle.Position.Y + BallisticSolver.Position(seconds, shell.GetGravityDamper(), velocity, shell.GetDrag()).Y > aim.Y + 1; i++)
            seconds *= FlownOn;

        _arc.Predict(muzzle.Position, velocity, shell.GetGravityDamper(), shell.GetDrag(), seconds);
        hasObstacles = _arc.ClearFraction < 1;
    }

    /// <summary>Limits the elevation to that of the gun. On a slope, a turret aimed nearly straight up would turn away from the target.</summary>
    private Quaternion WithinReach(Quaternion barrel)
    {
        Vector3 angles = Turn.Angles(barrel);
        Vector3 up = Vector3.Transform(Vector3.UnitY, Config.vehicle!.GetRotation()), ahead = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, angles.Y, 0));
        float steepest = Config.turretController!.turretParams.UpMaxDegree + Turn.Between(up, ahead) - 90;
        return Turn.Euler(MathF.Max(angles.X, -steepest), angles.Y, 0);
    }
}
