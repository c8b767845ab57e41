using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Key hint for the top-down view of artillery, or a button for touch screens and gamepads, which have no key for the view.
/// </summary>
public sealed class TankUISPGComponent : TankUIComponent
{
    private SPGAimComponent? Aim => vehicleInitSystem.Entity?.Get<SPGAimComponent>();

    public override void OnActivate()
    {
        base.OnActivate();
        view.spg.IsVisible = Aim is not null;
        KeyPrompts.Bind(view.spgDesktopActionBar, () =>
        {
            string key = InputActionManager.Instance.gameControl.Ground.GodEye.GetCertainDisplayString();
            view.spgMobileActionBar.IsVisible = IsMobile || InputActionManager.Instance.IsGamePadInHand.Get();
            view.spgDesktopActionBar.IsVisible = !IsMobile && KeyHint.IsEnabled && key.Length > 0;
            ((TextBlock)((Border)view.spgDesktopActionBar).Child!).Text = LocalizationManager.Format("ArtilleryViewTip", key);
        });
    }

    public override void AddListeners()
    {
        base.AddListeners();
        OnClick(view.spgOpenSight, () => Aim?.ToggleGodView());
    }
}
