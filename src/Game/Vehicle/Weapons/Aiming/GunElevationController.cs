namespace Vantrel.Core;

/// <summary>
/// Manual range setting: each step raises the gun by the angle that its shell drops over 500 metres.
/// Sits on the camera of the sight, whose owner sets the shell and the turrets.
/// </summary>
public sealed class GunElevationController : SceneListener
{
    private const float StepRange = 500;
    private const float MaxElevationDegrees = 45;

    /// <summary>The angle that was last applied to the turrets. Null at first, since the previous owner may have left them raised.</summary>
    private float? _appliedAngle;

    /// <summary>The shell that the current angle is for.</summary>
    private BulletData? _shell;

    /// <summary>The angle that was last set, and its shell.</summary>
    private (BulletData? Shell, float Angle) _set;

    /// <summary>Elevation in degrees. Only replays set it directly, since they have recorded it for every moment.</summary>
    public float FireAngle { get; set; }

    /// <summary>Returns the shell in the player's gun. Each kind drops differently.</summary>
    public Func<BulletData?> Shell { get; set; } = static () => null;

    public float Velocity => Shell()?.velocity ?? 0;
    public float Gravity => GravityOf(Shell());
    public float Drag => Shell()?.GetDrag() ?? 0;
    public IReadOnlyList<TurretController> TurretControllers { get; set; } = [];

    /// <summary>Keeps the marks of the sight on the target while the gun is raised.</summary>
    public VehicleFireCrossEffect? FireCrossEffect { get; set; }

    public float GetAnglePer500m() => GetDropAngle(StepRange);

    /// <summary>Angle in degrees by which the shell drops over this distance.</summary>
    public float GetDropAngle(float distance) => BallisticSolver.DropAngle(distance, Velocity, Gravity, Drag);

    public void SetAngle(float angle) => SetAngle(angle, Shell());

    /// <param name="val">Number of steps.</param>
    public void ElevationChange(float val)
    {
        if (val == 0)
            return;

        KeepRange();
        SetAngle(FireAngle + GetAnglePer500m() * val);
    }

    public void ElevationReset() => SetAngle(0);

    protected override void OnFirstFrame()
    {
        Listen<GunElevationChangeEvent>(OnElevationChange);
        Listen<GunElevationResetEvent>(_ => ElevationReset());
        Listen<TankCrewSightSkillEvent>(OnCrewHasMeasured);
    }

    protected override void OnFrame(float dt)
    {
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        ElevationChange(keys.GunElevation.Value * dt);
        if (keys.GunElevationReset.WasPerformedThisFrame)
            VtrEventManager.FastDispatchEvent<GunElevationResetEvent>();
        KeepRange();
        if (FireAngle == _appliedAngle)
            return;

        _appliedAngle = FireAngle;
        foreach (TurretController turret in TurretControllers)
            turret.fireAngle = FireAngle;
        if (FireCrossEffect is not null)
            FireCrossEffect.fireAngle = -FireAngle;
    }

    private void OnElevationChange(GunElevationChangeEvent change) => ElevationChange(change.Delta);

    private void OnCrewHasMeasured(TankCrewSightSkillEvent measured)
    {
        if (measured.IsAutoFireAngle)
            SetAngle(measured.FireAngle, measured.Shell);
    }

    private void SetAngle(float angle, BulletData? shell)
    {
        FireAngle = Math.Clamp(angle, 0, MaxElevationDegrees);
        _set = (shell, FireAngle);
        _shell = shell;
    }

    /// <summary>After a change of shell, raises the gun for the same range as before.</summary>
    private void KeepRange()
    {
        if (Shell() is not { } shell || shell == _shell)
            return;

        _shell = shell;
        if (_set.Shell is { } before && _set.Angle > 0)
            FireAngle = shell == before ? _set.Angle : AngleFor(shell, GetRange(before, _set.Angle));
    }

    /// <summary>Elevation for a range, in degrees. If the shell does not fly that far, the maximum elevation.</summary>
    private static float AngleFor(BulletData shell, float range)
    {
        if (GravityOf(shell) <= 0)
            return 0;

        const int halvings = 20;
        (float low, float high) = (0, MaxElevationDegrees);
        for (int i = 0; i < halvings; i++)
        {
            float middle = (low + high) / 2;
            (low, high) = GetRange(shell, middle) < range ? (middle, high) : (low, middle);
        }

        return high;
    }

    private static float GetRange(BulletData shell, float angle) => BallisticSolver.GetRange(angle, shell.velocity, GravityOf(shell), shell.GetDrag());

    /// <summary>
    /// Gravity of a shell; 0 for torpedoes, which run level in the sea, and for rockets, which fly straight even if their record has a gravity.
    /// </summary>
    private static float GravityOf(BulletData? shell) => shell is null or TorpedoBullet or IRocketTpe ? 0 : shell.GetGravityDamper();
}
