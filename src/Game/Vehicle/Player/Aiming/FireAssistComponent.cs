namespace Vantrel.Core;

public struct FireAssistComponentConfig
{
    public VehicleInitSystem? vehicleInitSystem;
}

/// <summary>Keeps the player's view on an enemy, where the rules of the battle allow it.</summary>
public sealed class FireAssistComponent : GameComponent<FireAssistComponentConfig>
{
    private const float ViewAngle = 180;

    private readonly TargetLock _lock = new();
    private ToggleLockTargetStateEvent? _onToggleLockTargetState;
    private TankFire? _mainGun;
    private bool _isLockTarget;

    public ToggleLockTargetStateEvent OnToggleLockTargetState => _onToggleLockTargetState ??= new ToggleLockTargetStateEvent();

    /// <summary>There was nothing to aim at.</summary>
    public StableEvent OnLockTargetFailed { get; } = new();
    public BaseInitSystem? lockBaseInitSystem { get; private set; }
    private VehicleInitSystem Vehicle => Config.vehicleInitSystem!;

    public void ToggleLockTarget()
    {
        if (_isLockTarget)
            UnlockTarget();
        else
            LockTarget();
    }

    public void LockTarget()
    {
        if (!GameDataManager.IsAllowAutoAim || Vehicle.vehicleComponents.playerCamera is not { } camera)
            return;

        BaseInitSystem? target = Entity.Get<FireLockComponent>()?.lockTarget ?? LockUtil.GetMinDegreeBaseInitSystem(Vehicle, ViewAngle);
        if (target?.GetBotPoint() is not { } aim)
        {
            Note("FindNoTarget");
            OnLockTargetFailed.Invoke();
            return;
        }

        _isLockTarget = true;
        lockBaseInitSystem = target;
        Note("UseAutoAim");
        camera.SetCameraDirection(aim.Position);
        camera.LockTarget(target);
        OnToggleLockTargetState.Invoke(true);
    }

    public void UnlockTarget()
    {
        if (!_isLockTarget)
            return;

        _isLockTarget = false;
        Note("UnuseAutoAim");
        OnToggleLockTargetState.Invoke(false);
    }

    /// <summary>Once a frame.</summary>
    public void OnUpdated()
    {
        if (_isLockTarget && !_lock.Holds(Vehicle, lockBaseInitSystem))
            UnlockTarget();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Hear(Vehicle.vehicleComponents.mainTankFireIndex, FollowMainGun);
        FollowMainGun(default, default);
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
        OnLockTargetFailed.RemoveAllListeners();
        _mainGun = null;
        _isLockTarget = false;
        lockBaseInitSystem = null;
        _lock.Reset();
    }

    private void FollowMainGun(int before, int now)
    {
        StopHearing(_mainGun?.OnDestroyed, HandleVictim);
        _mainGun = Vehicle.vehicleComponents.mainTankFire;
        Hear(_mainGun?.OnDestroyed, HandleVictim);
    }

    /// <summary>After a kill the player looks for the next enemy.</summary>
    private void HandleVictim(BaseInitSystem victim) => UnlockTarget();

    private void Note(string key) => Entity?.Get<VehiclePlayerBehavior>()?.UpdateGameNote(LocalizationManager.Get(key));
}
