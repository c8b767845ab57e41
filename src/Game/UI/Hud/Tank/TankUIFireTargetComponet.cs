/*
 * Ties a button and a key to the lock of the vehicle's FireLockComponent. Both inputs end in
 * Toggle, which changes the lock but not the mark on the button; the mark follows the component's
 * event, and so also shows changes made elsewhere. OnActivate must run before AddListeners, which
 * subscribes to the component found there.
 */
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Locks the enemy nearest to the centre of the player's view, or releases the lock. Aim assist prefers a locked target.</summary>
public sealed class TankUIFireTargetComponet : TankUIComponent
{
    /// <summary>
    /// Null if the vehicle has no such component; the button is then hidden and Toggle does
    /// nothing.
    /// </summary>
    private FireLockComponent? _lock;

    private static InputAction Key => InputActionManager.Instance.gameControl.Ground.FireTarget;

    public override void OnActivate()
    {
        base.OnActivate();
        _lock = vehicleInitSystem.Entity?.Get<FireLockComponent>();
        view.fireTarget.IsVisible = _lock is not null;
        ShowKey(view.fireTargetShortKey, Key, "FireTargetButtonInfo");
        // The event reports later changes, so a lock that already exists has to be shown here.
        OnToggleLockTargetState(_lock?.lockTarget is not null);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.fireTarget.Click += OnFireTargetClicked;
        ListenToKey(Key, _ => Toggle());
        Listen(_lock?.OnToggleLockTargetState, OnToggleLockTargetState);
    }

    private void Toggle()
    {
        if (_lock?.lockTarget is null)
            _lock?.LockTarget();
        else
            _lock.UnlockTarget();
    }

    private void OnFireTargetClicked(object? sender, RoutedEventArgs e) => Toggle();
    private void OnToggleLockTargetState(bool isLocked) => view.fireTargetActive.IsVisible = isLocked;
}
