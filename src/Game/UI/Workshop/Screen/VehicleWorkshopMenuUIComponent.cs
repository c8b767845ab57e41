/*
 * Two small components without state of their own: one wires the exit button and sets the title,
 * the other shows or hides the supervised badge.
 */
namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Title and exit button of the workshop.</summary>
public sealed class VehicleWorkshopMenuUIComponent : VehicleWorkshopUIComponent
{
    public override void OnActivate() => view.ExitButton.Click += (_, _) => GameModeManager.Instance.TryExitGameMode();

    public override void BindL10n() => view.TitleLabel.Text = LocalizationManager.Get("TankWorkshop");
}

/// <summary>Notice that only the supervised edition shows.</summary>
public sealed class VehicleWorkshopSupervisedUIComponent : VehicleWorkshopUIComponent
{
    /// <summary>
    /// Visibility is decided once, on activation, while the text is set in either edition.
    /// </summary>
    public override void OnActivate() => SetVisible(view.SupervisedBadge, GameDataManager.isSupervisedVersion);

    public override void BindL10n() => view.SupervisedLabel.Text = LocalizationManager.Get("SeekPublisherForTankWorkshop");
}
