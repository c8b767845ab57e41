namespace Vantrel.Core;

public struct FireLockComponentConfig
{
    public BaseInitSystem? baseInitSystem;
}

/// <summary>Holds the target that the player has marked. Displays show its lead mark.</summary>
public sealed class FireLockComponent : GameComponent<FireLockComponentConfig>
{
    private const float ViewAngle = 90;

    /// <summary>Tolerance in degrees for aiming at the lead mark of a target.</summary>
    private const float MarkWidth = 1.5f;

    private readonly TargetLock _lock = new();
    private ToggleLockTargetStateEvent? _onToggleLockTargetState;

    public ToggleLockTargetStateEvent OnToggleLockTargetState => _onToggleLockTargetState ??= new ToggleLockTargetStateEvent();
    public BaseInitSystem? lockTarget { get; private set; }

    public void LockTarget()
    {
        if (LockUtil.GetMinDegreeBaseInitSystem(Config.baseInitSystem!, ViewAngle) is not { } target)
        {
            InformationUtil.SendNote(LocalizationManager.Get("FindNoTarget"));
            return;
        }

        lockTarget?.OnVehicleDestroyed.RemoveListener(UnlockTarget);
        lockTarget = target;
        target.OnVehicleDestroyed.AddListener(UnlockTarget);
        OnToggleLockTargetState.Invoke(true);
    }

    public void UnlockTarget()
    {
        if (lockTarget is not { } target)
            return;

        target.OnVehicleDestroyed.RemoveListener(UnlockTarget);
        lockTarget = null;
        OnToggleLockTargetState.Invoke(false);
    }

    /// <summary>
    /// Distance of the marked enemy, if the given line is close enough to it to be aimed at its lead mark;
    /// otherwise null. The mark is in the air, and things behind it are not the target.
    /// </summary>
    internal float? FindMarkedDistance(Vector3 eye, Vector3 forward, BulletData? shell)
    {
        if (shell is null || lockTarget is not { } enemy || enemy.GetBotPoint() is not { } point)
            return null;

        Vector3 offset = point.Position - eye;
        float distance = offset.Length(), seconds = BallisticSolver.TimeAtDistance(distance, shell.velocity, shell.GetDrag());
        float lead = enemy.GetVelocity().Length() * seconds + BallisticSolver.XY(seconds, shell.GetGravityDamper(), shell.velocity, shell.GetDrag()).Y;
        return Turn.Between(forward, offset) < MathF.Atan2(lead, distance) * Turn.ToDegrees + MarkWidth ? distance : null;
    }

    /// <summary>Releases a target that the player can no longer see. Call once a frame.</summary>
    public void Tick()
    {
        if (lockTarget is not null && !_lock.Holds(Config.baseInitSystem!, lockTarget))
            UnlockTarget();
    }

    public override void OnDeactivate()
    {
        UnlockTarget();
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _onToggleLockTargetState = null;
        lockTarget = null;
        _lock.Reset();
    }
}
