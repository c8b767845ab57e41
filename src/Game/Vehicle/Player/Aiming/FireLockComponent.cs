namespace Vantrel.Core;

public struct FireLockComponentConfig
{
    public BaseInitSystem? baseInitSystem;
}

/// <summary>Holds the target that the player has marked: displays show where to aim ahead of it, and guided weapons go for it.</summary>
public sealed class FireLockComponent : GameComponent<FireLockComponentConfig>
{
    private const float ViewAngle = 90;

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

    /// <summary>Once a frame.</summary>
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
