/*
 * Keeps a copy of the vehicles on offer and one selected vehicle, which the bar displays. Events
 * of the mode replace the list through SetVehicles, which keeps or renews the selection; a pick
 * made in the selection panel comes back through the registered callback and goes straight to
 * Show. The spawn button only dispatches a request with the selected vehicle and changes nothing
 * here.
 */
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Vehicle selection of a standard war: offers the vehicles that the mode has left, and requests the player's choice from it.</summary>
public sealed class StandardWarMainXmlComponent : UIChildComponent<StandardWarXmlCtrl, StandardWarPanel_ViewBinding>, IQuarterTickable
{
    private readonly List<VehicleInfo> _vehicleList = [];
    private readonly VehicleThumbnailBinder _thumbnail = new();
    /// <summary>
    /// Null while nothing is selected, in which case the spawn button does nothing.
    /// </summary>
    private VehicleInfo? _selectedVehicle;

    public override void BindL10n() => view.PickVehicleName.Text = _selectedVehicle?.GetDisplayName();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<StandardWarPickBarEvent>(HandlePickBar);
        Listen<StandardWarAvailableVehiclesChangedEvent>(HandleAvailableVehicles);
        Listen<ModeShowVictoryOrDefeatEvent>(_ => view.PickBar.IsVisible = false);
        Listen(() => ModeAPI.RegisterPickVehicleCallBack(HandlePickVehicle), () => ModeAPI.UnRegisterPickVehicleCallBack(HandlePickVehicle));
        view.ChangeVehicleButton.Click += OnChangeClicked;
        view.SpawnButton.Click += OnSpawnClicked;
    }

    /// <summary>Hides the bar behind the vehicle selection: it would be visible between the panels.</summary>
    public void QuarterTick(float interval) => view.PickBar.Opacity = UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_PICK_PANEL) ? 0 : 1;

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _thumbnail.DisposeAll();
    }

    private void HandlePickBar(StandardWarPickBarEvent bar)
    {
        // Hiding drops the selection but keeps the list, so the next showing starts from the
        // default choice unless a list change has selected a vehicle meanwhile.
        if (bar.IsVisible)
            SetVehicles(bar.VehicleList);
        else
            _selectedVehicle = null;
        view.PickBar.IsVisible = bar.IsVisible && _vehicleList.Count > 0;
    }

    private void HandleAvailableVehicles(StandardWarAvailableVehiclesChangedEvent change)
    {
        SetVehicles(change.VehicleList);
        // Can only hide the bar: a new list must not reveal one that the mode has hidden.
        view.PickBar.IsVisible &= _vehicleList.Count > 0;
    }

    private void HandlePickVehicle(VehiclePickEvent pick)
    {
        if (pick.VehicleInfo is { } vehicle)
            Show(vehicle);
    }

    private void SetVehicles(List<VehicleInfo>? vehicles)
    {
        // The argument must not be this list itself, since clearing would empty it before the
        // copy.
        _vehicleList.Clear();
        _vehicleList.AddRange(vehicles ?? []);
        // With B selected, a change from A, B, C to B, C keeps B; a change to A, C selects the
        // garage's choice, or A if there is none.
        if (_selectedVehicle is not null && _vehicleList.Contains(_selectedVehicle))
            return;

        if (_vehicleList.Count > 0)
            Show(VehicleInfoManager.ChoiceOfGarage(_vehicleList) ?? _vehicleList[0]);
        else
            _selectedVehicle = null;
    }

    private void Show(VehicleInfo vehicle)
    {
        _selectedVehicle = vehicle;
        view.PickVehicleName.Text = vehicle.GetDisplayName();
        view.PickVehicleRank.Text = vehicle.GetDisplayRank();
        _thumbnail.Load(view.PickThumbnail, vehicle, order: 0);
    }

    private void OnChangeClicked(object? sender, RoutedEventArgs e)
    {
        if (_vehicleList.Count > 0)
            GameModeManager.ShowPickVehicleUIWithList(isForcePick: true, _vehicleList);
    }

    private void OnSpawnClicked(object? sender, RoutedEventArgs e)
    {
        if (_selectedVehicle is not null)
            VtrEventManager.DispatchEvent(new StandardWarSpawnRequestEvent { VehicleInfo = _selectedVehicle });
    }
}
