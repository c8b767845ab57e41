/*
 * Chooses a point for a launcher's turret and gun to face, and turns them towards it step by step.
 * The launcher's events drive the state: a priority target starts Tracking, and once it is gone
 * the turret goes to Hold if a shot left hold time, otherwise to Patrol. Update counts the timers
 * down, which ends Hold or moves the patrol point, and then lays on AimPoint.
 */
namespace Vantrel.Core;

/// <summary>The turret looks around (Patrol), follows the most urgent threat (Tracking), or keeps facing its last shot (Hold).</summary>
public enum EApsTurretState { Patrol = 0, Tracking = 1, Hold = 2 }

public readonly record struct ApsTurretComponentConfig(VehicleApsAttachmentComponent ApsComponent, APSTurretProfile TurretProfile);

/// <summary>Turns a launcher, for its looks only. Its direction does not affect what it hits.</summary>
public sealed class ApsTurretComponent : GameComponent<ApsTurretComponentConfig>, IUpdatable
{
    private const float HoldDurationMin = 3, HoldDurationMax = 5, PatrolDwellMin = 1.5f, PatrolDwellMax = 3.5f;
    private const float PatrolScanRadius = 30, PatrolPitchRange = 10, PatrolPitchAbove = 3, PatrolShareOfTraverse = 0.8f;

    private TurretLaying? _laying;
    private Vector3 _trackTarget, _holdTarget, _patrolTarget;
    private float _holdRemaining, _patrolDwellRemaining;

    public EApsTurretState State { get; private set; }
    public override int UpdateOrder => ComponentOrder.Module;

    public Vector3 AimPoint => State switch
    {
        EApsTurretState.Hold => _holdTarget,
        EApsTurretState.Tracking => _trackTarget,
        _ => _patrolTarget
    };

    private VehicleApsAttachmentComponent Launcher => Config.ApsComponent;
    private TurretParameter Limits => Config.TurretProfile.turretParameter;

    public override void OnActivate()
    {
        base.OnActivate();
        APSTurretProfile profile = Config.TurretProfile;
        profile.turret?.LocalRotation *= Turn.Euler(0, Limits.offset, 0);
        // One part may be missing, and the other then stands in for it; VehicleApsAttachment adds
        // this component only if there is at least one. Must precede PickPatrolPoint, which reads
        // Rest.
        _laying = new TurretLaying((profile.turret ?? profile.gun)!, (profile.gun ?? profile.turret)!);
        PickPatrolPoint();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Launcher.OnThreatsUpdated, HandleThreatsUpdated);
        Listen(Launcher.OnIntercepted, HandleIntercepted);
    }

    public void Update(float dt)
    {
        // The turret of a wreck does not move.
        if (!Launcher.Enabled)
            return;

        // The hold time runs only in Hold, because && skips the subtraction in other states. If a
        // threat interrupts Hold with 2 seconds left and no shot follows, those 2 seconds remain
        // for afterwards.
        if (State == EApsTurretState.Hold && (_holdRemaining -= dt) <= 0)
            BeginPatrol();
        else if (State == EApsTurretState.Patrol && (_patrolDwellRemaining -= dt) <= 0)
            PickPatrolPoint();

        LayingSpeeds speeds = LayingSpeeds.Of(Limits);
        APSTurretProfile profile = Config.TurretProfile;
        _laying!.LayOn(AimPoint, Limits, speeds with { Turret = profile.turret is null ? 0 : speeds.Turret, Gun = profile.gun is null ? 0 : speeds.Gun }, dt);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _laying = null;
        _trackTarget = _holdTarget = _patrolTarget = default;
        _holdRemaining = 0;
        // Resets the state without picking a point, which needs _laying; OnActivate does that.
        BeginPatrol();
    }

    private void HandleThreatsUpdated()
    {
        if (Launcher.HasPriorityTarget)
            (State, _trackTarget) = (EApsTurretState.Tracking, Launcher.PriorityTargetPosition);
        else if (State == EApsTurretState.Tracking && _holdRemaining > 0)
            State = EApsTurretState.Hold;
        else if (State == EApsTurretState.Tracking)
            BeginPatrol();
    }

    /// <summary>
    /// Leaves the state alone: the launcher raises OnThreatsUpdated before it fires, so the turret
    /// is already Tracking, and Hold begins at a later scan without a target.
    /// </summary>
    private void HandleIntercepted(APSInterceptInfo shot) =>
        (_holdTarget, _holdRemaining) = (shot.interceptPoint, Rand.Cosmetic.Range(HoldDurationMin, HoldDurationMax));

    /// <summary>
    /// Zero dwell makes the next Update in Patrol pick a new point.
    /// </summary>
    private void BeginPatrol() => (State, _patrolDwellRemaining) = (EApsTurretState.Patrol, 0);

    private void PickPatrolPoint()
    {
        // With limits of -90 and 90, for example, the yaw lies between -72 and 72.
        float yaw = PatrolShareOfTraverse * Rand.Cosmetic.Range(Limits.GetMaxTurretNegativeAngle(), Limits.GetMaxTurretPositiveAngle());
        Quaternion look = _laying!.Rest.rotation * Turn.Euler(Rand.Cosmetic.Range(-PatrolPitchAbove, PatrolPitchRange), yaw, 0);
        _patrolTarget = Launcher.GetVehicle().GetPosition() + Vector3.Transform(Vector3.UnitZ, look) * PatrolScanRadius;
        _patrolDwellRemaining = Rand.Cosmetic.Range(PatrolDwellMin, PatrolDwellMax);
    }
}
