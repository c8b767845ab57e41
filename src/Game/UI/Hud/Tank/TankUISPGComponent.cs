using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Tells the crew of artillery how to look from above, or gives them a button for it.</summary>
public sealed class TankUISPGComponent : TankUIComponent
{
    private SPGAimComponent? Aim => vehicleInitSystem.Entity?.Get<SPGAimComponent>();

    public override void OnActivate()
    {
        base.OnActivate();
        view.spg.IsVisible = Aim is not null;
        view.spgMobileActionBar.IsVisible = IsMobile;
        view.spgDesktopActionBar.IsVisible = !IsMobile && KeyHint.IsWanted;
        string key = InputActionManager.Instance.gameControl.Ground.GodEye.GetCertainDisplayString();
        ((TextBlock)((Border)view.spgDesktopActionBar).Child!).Text = string.Format(LocalizationManager.Get("ArtilleryViewTip"), key);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        OnClick(view.spgOpenSight, () => Aim?.ToggleGodView());
    }
}
