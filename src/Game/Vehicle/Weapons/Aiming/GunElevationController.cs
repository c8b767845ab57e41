namespace Vantrel.Core;

/// <summary>
/// Sets the range by hand: the player raises the gun in steps of what a shell drops within 500 metres. It sits on the camera of
/// the sight, whose owner tells it the shell and the turrets.
/// </summary>
public sealed class GunElevationController : SceneComponent
{
    private const float StepRange = 500;
    private const float Steepest = 45;

    /// <summary>Null at first: whoever had the turrets before may have left them raised.</summary>
    private float? _appliedAngle;

    /// <summary>The one that the angle suits.</summary>
    private BulletData? _shell;

    /// <summary>In degrees.</summary>
    public float FireAngle { get; set; }

    /// <summary>For which the gun is raised, in metres.</summary>
    public float Range { get; set; }

    /// <summary>Tells the kind of shell in the player's gun. Every one falls differently.</summary>
    public Func<BulletData?> Shell { get; set; } = static () => null;

    public float Velocity => Shell()?.velocity ?? 0;
    public float Gravity => Shell()?.GetGravityDamper() ?? 0;
    public float Drag => Shell()?.GetDrag() ?? 0;
    public IReadOnlyList<TurretController> TurretControllers { get; set; } = [];

    /// <summary>The sight's marks stay on the target while the gun goes up.</summary>
    public VehicleFireCrossEffect? FireCrossEffect { get; set; }

    public float GetAnglePer500m() => BallisticSolver.DropAngle(StepRange, Velocity, Gravity, Drag);

    /// <param name="val">So many steps.</param>
    public void ElevationChange(float val)
    {
        FireAngle += GetAnglePer500m() * val;
        Range = MathF.Max(0, Range + StepRange * val);
    }

    public void ElevationReset() => FireAngle = Range = 0;

    protected override void OnFirstFrame()
    {
        VtrEventManager.AddListener<GunElevationChangeEvent>(OnElevationChange);
        VtrEventManager.AddListener<GunElevationResetEvent>(OnElevationReset);
        VtrEventManager.AddListener<TankCrewSightSkillEvent>(OnCrewHasMeasured);
    }

    protected override void OnFrame(float dt)
    {
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        ElevationChange(keys.GunElevation.Value * dt);
        if (keys.GunElevationReset.WasPerformedThisFrame)
            VtrEventManager.FastDispatchEvent<GunElevationResetEvent>();
        KeepRange();
        FireAngle = Math.Clamp(FireAngle, 0, Steepest);
        if (FireAngle == _appliedAngle)
            return;

        _appliedAngle = FireAngle;
        foreach (TurretController turret in TurretControllers)
            turret.fireAngle = FireAngle;
        if (FireCrossEffect is not null)
            FireCrossEffect.fireAngle = -FireAngle;
    }

    protected override void OnRemoved()
    {
        VtrEventManager.RemoveListener<GunElevationChangeEvent>(OnElevationChange);
        VtrEventManager.RemoveListener<GunElevationResetEvent>(OnElevationReset);
        VtrEventManager.RemoveListener<TankCrewSightSkillEvent>(OnCrewHasMeasured);
    }

    private void OnElevationChange(GunElevationChangeEvent change) => ElevationChange(change.Delta);
    private void OnElevationReset(GunElevationResetEvent _) => ElevationReset();

    private void OnCrewHasMeasured(TankCrewSightSkillEvent measured)
    {
        if (measured.IsAutoFireAngle)
            (FireAngle, Range) = (measured.FireAngle, measured.FireDistance);
    }

    /// <summary>After a change to another kind of shell, the gun is raised for the same range as before.</summary>
    private void KeepRange()
    {
        if (Shell() is not { } shell || shell == _shell)
            return;

        if (_shell is not null && FireAngle > 0)
            FireAngle += DropOf(shell) - DropOf(_shell);
        _shell = shell;
    }

    private float DropOf(BulletData shell) => BallisticSolver.DropAngle(Range, shell.velocity, shell.GetGravityDamper(), shell.GetDrag());
}
