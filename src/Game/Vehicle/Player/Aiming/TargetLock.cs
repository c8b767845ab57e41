namespace Vantrel.Core;

/// <summary>True when a target was locked, false when it was let go.</summary>
[LuaApi]
public sealed class ToggleLockTargetStateEvent : StableEvent<bool>;

/// <summary>Checks whether a target lock still holds: the target must be alive and visible, and neither unit in smoke.</summary>
public sealed class TargetLock
{
    /// <summary>Seconds between two checks of whether the target is visible.</summary>
    private const float VisibilityInterval = 1;

    private float _lastVisibilityCheckTime;

    public bool Holds(BaseInitSystem self, BaseInitSystem? target)
    {
        if (target is not { IsAlive: true } || target.IsInSmoke() || self.IsInSmoke())
            return false;
        if (GameTime.Now - _lastVisibilityCheckTime <= VisibilityInterval)
            return true;

        _lastVisibilityCheckTime = GameTime.Now;
        return self.CheckVisibilityToVehicle(target);
    }

    public void Reset() => _lastVisibilityCheckTime = 0;
}
