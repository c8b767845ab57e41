namespace Vantrel.Core;

/// <summary>The strip of vehicles. The chosen one is what a click on free ground places.</summary>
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

    /// <summary>Tabs and ranks have texts of their own.</summary>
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
