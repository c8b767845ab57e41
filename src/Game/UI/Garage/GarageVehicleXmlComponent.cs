namespace Vantrel.Core;

/// <summary>The strip of vehicles: a click puts one into the garage, a double click keeps it at the front of the strip.</summary>
public sealed class GarageVehicleXmlComponent : GarageXmlComponent
{
    /// <summary>Packages bring many vehicles one by one; the strip waits until they have paused for so long.</summary>
    private const float VehicleListRefreshDebounceMs = 5000;

    private HorizontalVehiclePickerController _vehiclePicker = null!;
    private UiTimer? _refreshDebounce;

    public override void OnActivate()
    {
        _vehiclePicker = new HorizontalVehiclePickerController(
            view.DefaultBar, view.VehicleScroll, view.VehicleGrid, ctrl.GetTemplate("tpl-horizontal-vehicle-card")!, ctrl.GetTemplate("tpl-picker-tab")!);
        LoadVehicles();
        if (GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            _vehiclePicker.SetSelectedVehicle(vehicle);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        _vehiclePicker.VehicleClicked += OnCardClicked;
        _vehiclePicker.Activate();
        GarageManager.Instance.OnVehicleListChanged += OnVehicleListRefreshed;
        GarageManager.Instance.OnVehicleLoaded += OnVehicleLoaded;

        // The cards have no places before the first layout.
        view.VehicleScroll.After(0, ScrollToSelected);
    }

    public override void RemoveListeners()
    {
        _vehiclePicker.VehicleClicked -= OnCardClicked;
        _vehiclePicker.Deactivate();
        GarageManager.Instance.OnVehicleListChanged -= OnVehicleListRefreshed;
        GarageManager.Instance.OnVehicleLoaded -= OnVehicleLoaded;
        _refreshDebounce?.Pause();
        base.RemoveListeners();
    }

    /// <summary>Tabs and ranks have texts of their own.</summary>
    public override void BindL10n() => LoadVehicles();

    public override void OnRecycled()
    {
        base.OnRecycled();
        _vehiclePicker = null!;
        _refreshDebounce = null;
    }

    public void ScrollToSelected()
    {
        if (GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            _vehiclePicker.ScrollTo(vehicle.GetLoadGUID());
    }

    private void LoadVehicles() => _vehiclePicker.SetVehicles(GarageManager.Instance.GetVehicleList());

    private void OnCardClicked(VehicleInfo vehicle, int clickCount)
    {
        if (clickCount < 2)
        {
            GarageManager.Instance.LoadVehicle(vehicle);
            return;
        }

        CommonDataManager.Instance.TogglePinnedVehicles(vehicle.GetVehicleName());
        _vehiclePicker.Refresh();
    }

    private void OnVehicleListRefreshed()
    {
        _refreshDebounce?.Pause();
        _refreshDebounce = view.VehicleScroll.After(VehicleListRefreshDebounceMs, LoadVehicles);
    }

    private void OnVehicleLoaded()
    {
        if (GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            _vehiclePicker.SetSelectedVehicle(vehicle);
    }
}
