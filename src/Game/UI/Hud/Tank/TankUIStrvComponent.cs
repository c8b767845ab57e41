/*
 * Looks up the vehicle's hydraulic suspension on activation and hides the stance controls if there
 * is none. AddListeners reads the field that OnActivate sets, so it has to run afterwards. The
 * stance display follows OnSuspensionModeChanged, while Update passes held buttons on as manual
 * input.
 */
namespace Vantrel.Core;

/// <summary>For vehicles that aim with their suspension: the current stance, and its buttons on touch screens.</summary>
public sealed class TankUIStrvComponent : TankUIComponent, IUpdatable
{
    private HydraulicSuspensionComponent? _suspension;

    public override void OnActivate()
    {
        base.OnActivate();
        _suspension = vehicleInitSystem.Entity?.Get<HydraulicSuspensionComponent>();
        view.attackMode.IsVisible = _suspension is not null;
        view.hydraulicBar.IsVisible = _suspension is not null && IsMobile &&
            CommonDataManager.Instance.GetControlSetting().suspensionControlType == SuspensionControlType.Manual;
        if (_suspension is not null && !IsMobile)
            ShowKey(view.attackModeShortKey, InputActionManager.Instance.gameControl.Ground.Hydraulic);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        if (_suspension is not { } suspension)
            return;

        OnClick(view.attackMode, suspension.SwitchMode);
        // Both lambdas use the captured local, so the handler is removed from the same suspension
        // it was added to, whatever the field holds by then.
        Listen(() => suspension.OnSuspensionModeChanged += RefreshModeVisual, () => suspension.OnSuspensionModeChanged -= RefreshModeVisual);
        // The event reports changes, so the current stance has to be shown once by hand.
        RefreshModeVisual(suspension.IsAttackingMode);
    }

    public void Update(float dt)
    {
        // Polled so that holding a button repeats the input on every Update; with both held, 1 and
        // then -1 are sent.
        if (view.hydraulicElevate.IsPressed)
            _suspension?.ProcessPlayerManualInput(1);
        if (view.hydraulicDepress.IsPressed)
            _suspension?.ProcessPlayerManualInput(-1);
    }

    private void RefreshModeVisual(bool isAttackMode)
    {
        view.attackModeActive.IsVisible = view.attackModeActiveState.IsVisible = isAttackMode;
        view.attackModeNormalState.IsVisible = !isAttackMode;
    }
}
