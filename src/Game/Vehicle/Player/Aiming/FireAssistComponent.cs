namespace Vantrel.Core;

public struct FireAssistComponentConfig
{
    public VehicleInitSystem? vehicleInitSystem;
}

/// <summary>Auto-aim: keeps the player's view on an enemy, where the rules of the battle allow it.</summary>
public sealed class FireAssistComponent : GameComponent<FireAssistComponentConfig>
{
    private const float ViewAngle = 180;

    private readonly TargetLock _lock = new();
    private ToggleLockTargetStateEvent? _onToggleLockTargetState;
    private TankFire? _mainGun;

    public ToggleLockTargetStateEvent OnToggleLockTargetState => _onToggleLockTargetState ??= new ToggleLockTargetStateEvent();

    /// <summary>Raised when the player has requested auto-aim, but there is no target.</summary>
    public StableEvent OnLockTargetFailed { get; } = new();

    /// <summary>The target that the view follows; null while the player controls the view.</summary>
    public BaseInitSystem? lockBaseInitSystem { get; private set; }
    private VehicleInitSystem Vehicle => Config.vehicleInitSystem!;

    public void ToggleLockTarget()
    {
        if (lockBaseInitSystem is not null)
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

        lockBaseInitSystem = target;
        Note("UseAutoAim");
        camera.SetCameraDirection(aim.Position);
        camera.LockTarget(target);
        OnToggleLockTargetState.Invoke(true);
    }

    public void UnlockTarget()
    {
        if (lockBaseInitSystem is null)
            return;

        lockBaseInitSystem = null;
        Note("UnuseAutoAim");
        OnToggleLockTargetState.Invoke(false);
    }

    /// <summary>Releases a target that is destroyed or out of sight. Call once a frame.</summary>
    public void OnUpdated()
    {
        if (lockBaseInitSystem is not null && !_lock.Holds(Vehicle, lockBaseInitSystem))
            UnlockTarget();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Vehicle.vehicleComponents.mainTankFireIndex, FollowMainGun);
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
        lockBaseInitSystem = null;
        _lock.Reset();
    }

    private void FollowMainGun(int before, int now)
    {
        StopListening(_mainGun?.OnDestroyed, HandleVictim);
        _mainGun = Vehicle.vehicleComponents.mainTankFire;
        Listen(_mainGun?.OnDestroyed, HandleVictim);
    }

    /// <summary>Releases the view after a kill, so that the player can look for the next enemy.</summary>
    private void HandleVictim(BaseInitSystem victim) => UnlockTarget();

    private void Note(string key) => Entity?.Get<VehiclePlayerBehavior>()?.UpdateGameNote(LocalizationManager.Get(key));
}
