namespace Vantrel.Core;

/// <summary>Vehicle strip. A click on a free spot of the map places the selected vehicle.</summary>
public sealed class CommanderRtsVehicleStripComponent : CommanderRtsComponent
{
    private HorizontalVehiclePickerController _vehiclePicker = null!;

    public override void OnActivate()
    {
        _vehiclePicker = new HorizontalVehiclePickerController(
            view.VehicleStripRoot, view.VehicleScroll, view.VehicleGrid, RootUI.GetTemplate("tpl-horizontal-vehicle-card")!, RootUI.GetTemplate("tpl-picker-tab")!);
        _vehiclePicker.VehicleClicked += (vehicle, _) => Choose(vehicle);
    }

    public override void AddListeners()
    {
        Listen(_vehiclePicker.Activate, _vehiclePicker.Deactivate);
        base.AddListeners();
    }

    /// <summary>Reloads the strip, as tabs and ranks contain translated texts.</summary>
    public override void BindL10n()
    {
        _vehiclePicker.SetVehicles(VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false));
        Choose(gameMode.SelectedVehicleInfo ?? _vehiclePicker.FilteredVehicles.FirstOrDefault());
    }

    private void Choose(VehicleInfo? vehicle)
    {
        gameMode.SelectedVehicleInfo = vehicle;
        _vehiclePicker.SetSelectedVehicle(vehicle);
        view.SelectedVehicleLabel.Text = vehicle?.GetDisplayName() ?? "--";
    }
}
