/*
 * Keeps the sight button in step with the selected vehicle: visible for ground vehicles, and
 * labelled with the name of the chosen sight. BindL10n does this for a new selection and also
 * serves as the callback handed to the picker popup.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Shows the sight of the selected vehicle. A click opens the list of all sights.</summary>
public sealed class VehiclePickSightComponent : VehiclePickXmlComponentBase
{
    private VehicleInfo? _selectedVehicle;
    private SightPickerPopup? _popup;

    public override void OnActivate() => view.VPSightButton.Click += (_, _) => _popup = SightPickerPopup.Show((Panel)view.root, _selectedVehicle!, BindL10n);

    public override void BindL10n()
    {
        view.VPSightButton.IsVisible = _selectedVehicle is { type: VehicleInfo.Type.Ground };
        view.VPSightNameLabel.Text = _selectedVehicle is null ? "--" : SightPickerPopup.NameOfChoice(_selectedVehicle);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Entity.Get<VehiclePickCardListComponent>()!.OnVehicleSelected += OnVehicleSelected;
    }

    /// <summary>
    /// The popup is tied to this screen's root panel, so it closes with the screen.
    /// </summary>
    public override void OnHidden() => _popup?.Close();

    private void OnVehicleSelected(VehicleInfo vehicle)
    {
        _selectedVehicle = vehicle;
        BindL10n();
    }
}
