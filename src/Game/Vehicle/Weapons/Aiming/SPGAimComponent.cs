namespace Vantrel.Core;

public struct SPGAimConfig
{
    public VehicleInitSystem? vehicle;
    public TurretController? turretController;
    /// <summary>How far the view from above may go from the gun.</summary>
    public float maxDistance;
}

/// <summary>
/// Artillery seen from above: lays the gun on the ground in the middle of the view, and shows where a shell would go from the
/// barrel as it points now.
/// </summary>
public sealed class SPGAimComponent : GameComponent<SPGAimConfig>, IUpdatable
{
    private const float ViewReach = 1000;
    /// <summary>The turret is given a point so far along the way that the barrel must point.</summary>
    private const float LayingDistance = 100;
    /// <summary>An arc that never comes down on the aim is drawn for so many times the gun's range.</summary>
    private const float MaxArcRangeFactor = 1.5f;
    /// <summary>In steps so small that the landing stays the last piece of the arc.</summary>
    private const float FlownOn = 1.02f;

    /// <summary>A shell that is too fast to fly on at all has landed.</summary>
    private const int MaxSimulatedSteps = 500;

    private ArtilleryArc _arc = new();
    private ArtilleryArcView? _view;

    /// <summary>Something stands in the arc, well before its end.</summary>
    public bool hasObstacles { get; private set; }
    /// <summary>The way of a shell, while the player looks from above.</summary>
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

        // From the pivot, not from the muzzle: the turret points its gun at the target, and a degree costs many metres.
        TurretController turret = Config.turretController!;
        if (gun.TryGetBarrelDirectionFromCaliberPoint(aim, out Quaternion barrel))
            turret.SetTargetPosition(turret.gunTransform!.Position + Vector3.Transform(Vector3.UnitZ * LayingDistance, WithinReach(barrel)));

        Transform muzzle = gun.GetFireEffectPoint()!;
        Vector3 velocity = muzzle.Forward * shell.velocity;
        float speed = (velocity with { Y = 0 }).Length();
        float seconds = BallisticSolver.TimeAtDistance(((aim - muzzle.Position) with { Y = 0 }).Length(), speed, shell.GetDrag());
        if (seconds is <= 0 or >= BallisticSolver.Unreachable)
            seconds = speed > 1 ? MathF.Min(shell.GetMaxLifeTime(), MaxArcRangeFactor * Config.maxDistance / speed) : shell.GetMaxLifeTime();

        // What is too near for a steep arc lies below it: the shell flies on.
        for (int i = 0; i < MaxSimulatedSteps && seconds < shell.GetMaxLifeTime() && muzzle.Position.Y + BallisticSolver.Position(seconds, shell.GetGravityDamper(), velocity, shell.GetDrag()).Y > aim.Y + 1; i++)
            seconds *= FlownOn;

        _arc.Predict(muzzle.Position, velocity, shell.GetGravityDamper(), shell.GetDrag(), seconds);
        hasObstacles = _arc.ClearFraction < 1;
    }

    /// <summary>No steeper than the gun goes. On a slope, a turret that is to point nearly straight up would turn away from the aim.</summary>
    private Quaternion WithinReach(Quaternion barrel)
    {
        Vector3 angles = Turn.Angles(barrel);
        Vector3 up = Vector3.Transform(Vector3.UnitY, Config.vehicle!.GetRotation()), ahead = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, angles.Y, 0));
        float steepest = Config.turretController!.turretParams.UpMaxDegree + Turn.Between(up, ahead) - 90;
        return Turn.Euler(MathF.Max(angles.X, -steepest), angles.Y, 0);
    }
}
