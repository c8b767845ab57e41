/*
 * Shows and toggles the turret lock and aim assist. OnActivate sets the buttons and marks from the
 * current state, and the listeners keep the marks in step afterwards, including when the state
 * changes by other means than these buttons.
 */
namespace Vantrel.Core;

/// <summary>Buttons for touch screens and gamepads: one holds the turret while the player looks around, one triggers aim assist.</summary>
public sealed class TankUIMobileAimComponent : TankUIComponent
{
    public override void OnActivate()
    {
        base.OnActivate();
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        view.lockAim.IsVisible = IsMobile || InputActionManager.Instance.IsGamePadConnected();
        // Aim assist needs the same input devices as the turret lock, and must also be allowed by
        // the game.
        view.autoAim.IsVisible = view.lockAim.IsVisible && GameDataManager.IsAllowAutoAim;
        view.lockAimActive.IsVisible = playerCamera?.isViewLock.Get() == true;
        view.autoAimActive.IsVisible = playerCamera is { isAutoAimLock: true };
        ShowKey(view.lockAimKey, keys.LockTurret, "LockTurretButtonInfo");
        ShowKey(view.autoAimKey, keys.LockTargetWithAssistance, "AutoAimButtonInfo");
    }

    public override void AddListeners()
    {
        base.AddListeners();
        // The mark serves as the current state: a click asks for the opposite of what it shows.
        OnClick(view.lockAim, () => ToggleTurretLock(!view.lockAimActive.IsVisible));
        Listen(CompatibleInputManager.Instance.isTurretLocked, (_, isLocked) => view.lockAimActive.IsVisible = isLocked);
        // The rest of the method is for aim assist alone. Listeners that do not depend on it must
        // be added above this return.
        if (!GameDataManager.IsAllowAutoAim || vehicleInitSystem.Entity?.Get<FireAssistComponent>() is not { } aid)
            return;

        OnClick(view.autoAim, aid.ToggleLockTarget);
        Listen(aid.OnToggleLockTargetState, ShowAimAssist);
    }

    public void ToggleTurretLock(bool state)
    {
        // Changes the mark at once, so a second click reverses the first even before the input
        // manager reports the lock.
        view.lockAimActive.IsVisible = state;
        controller?.ToggleTurretLockState(state);
    }

    private void ShowAimAssist(bool hasTarget) => view.autoAimActive.IsVisible = hasTarget;
}
