/*
 * Runs the war zone HUD from three sides: ticks, mode events and button clicks. OnActivate builds
 * a ring in the zone bar and a marker in the world for each capture zone; QuarterTick repaints
 * both, and LateUpdate moves the markers. Pick events fill the vehicle list and pass through
 * SetVehicleDisplay, which keeps the selected vehicle, its display and the spawn button in step.
 * Buying is only requested here, by an event that carries the selection.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Shows the state of the war zone mode, and requests the vehicle that the player wants to buy.</summary>
public sealed class WarZoneMainXmlComponent : UIChildComponent<WarZoneXmlCtrl, WarZonePanel_ViewBinding>, IQuarterTickable, ILateUpdatable
{
    private const string UnaffordableClass = "wz-pick-sp-cost-unaffordable";

    /// <summary>
    /// The rings are looked up once, in OnActivate, so that QuarterTick need not search the
    /// controls again.
    /// </summary>
    private readonly List<(CaptureZoneInfo Zone, RadialProgress Radial)> _hudZoneEntries = [];
    private readonly CaptureZoneMarkerLayer _markerLayer = new();
    private readonly List<VehicleInfo> _vehicleList = [];
    private readonly VehicleThumbnailBinder _thumbnail = new();
    private VehicleInfo? _selectedVehicle;

    /// <summary>
    /// Null while another mode runs, so callers have to allow for a missing answer as well as for
    /// yes and no.
    /// </summary>
    private static WarZoneGameMode? Mode => GameModeManager.Instance.GetGameMode() as WarZoneGameMode;

    public override void OnActivate()
    {
        TemplateSlot zoneItem = RootUI.GetTemplate("tpl-zone-item")!;
        foreach (CaptureZoneInfo zone in CaptureZoneManager.Instance.GetCaptureZoneInfos())
        {
            Control item = zoneItem.CloneInto(view.ZoneBar);
            CaptureZoneMarkerLayer.NameZone(item, zone);
            // First throws if the template holds no RadialProgress, so the template must keep one.
            _hudZoneEntries.Add((zone, item.GetLogicalDescendants().OfType<RadialProgress>().First()));
        }

        _markerLayer.Build(view.SceneZoneContainer, zoneItem, HudColors.Neutral, onZoneClicked: null);
        // Paints the rings at once instead of leaving them blank until the first tick. The
        // interval is not used, so 0 does no harm.
        QuarterTick(0);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<WarZoneUpdateSPEvent>(HandleUpdateSP);
        Listen<WarZonePickBarEvent>(HandlePickBar);
        Listen<WarZoneShowReturnHintEvent>(_ => view.ReturnOverlay.IsVisible = true);
        Listen(() => ModeAPI.RegisterPickVehicleCallBack(HandlePickVehicle), () => ModeAPI.UnRegisterPickVehicleCallBack(HandlePickVehicle));
        view.ChangeVehicleButton.Click += OnChangeClicked;
        view.SpawnButton.Click += OnSpawnClicked;
        view.ReturnToGarageButton.Click += OnReturnToGarageClicked;
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        // This also drops the marker layer's parent panel, after which UpdatePositions returns
        // without doing anything.
        _markerLayer.Clear();
        _thumbnail.DisposeAll();
    }

    public override void BindL10n() => view.PickVehicleName.Text = _selectedVehicle?.GetDisplayName();

    public void QuarterTick(float interval)
    {
        foreach ((CaptureZoneInfo zone, RadialProgress radial) in _hudZoneEntries)
            CaptureZoneMarkerLayer.PaintZoneRadial(radial, zone, GameDataManager.PlayerTeam, HudColors.Neutral);
        _markerLayer.RefreshStatus(GameDataManager.PlayerTeam, HudColors.Neutral);
    }

    public void LateUpdate(float dt)
    {
        // Behind the vehicle selection, everything would be visible between the panels.
        view.root.IsVisible = CaptureZoneMarkerLayer.ShouldShow && !UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_PICK_PANEL);
        // Positions are worked out only while they can be seen. While the pick bar is open,
        // markers keep full opacity and do not avoid the HUD.
        if (view.root.IsVisible)
            _markerLayer.UpdatePositions(isFighting: !view.PickBar.IsVisible);
    }

    private void HandleUpdateSP(WarZoneUpdateSPEvent update)
    {
        view.PlayerSpLabel.Text = $"SP: {update.SP}";
        // The label shows the event's number, but this asks the mode again, whatever number the
        // event carries.
        UpdateAffordability();
    }

    private void HandlePickBar(WarZonePickBarEvent bar)
    {
        view.PickBar.IsVisible = bar.IsVisible;
        _vehicleList.Clear();
        _vehicleList.AddRange(bar.VehicleList ?? []);
        List<VehicleInfo> affordable = _vehicleList.FindAll(static vehicle => Mode?.CanAffordVehicle(vehicle) == true);
        // Prefers the garage's choice among the affordable vehicles, then the first affordable
        // one, then the first of all. With A, B and C, of which B and C are affordable, the garage
        // chooses from B and C, and B is the fallback. If none is affordable, A is shown with
        // spawning disabled. An empty or null list selects nothing.
        SetVehicleDisplay(VehicleInfoManager.ChoiceOfGarage(affordable) ?? affordable.FirstOrDefault() ?? _vehicleList.FirstOrDefault());
    }

    /// <summary>
    /// A pick without a vehicle keeps the current selection and just refreshes its display.
    /// </summary>
    private void HandlePickVehicle(VehiclePickEvent pick) => SetVehicleDisplay(pick.VehicleInfo ?? _selectedVehicle);

    private void SetVehicleDisplay(VehicleInfo? vehicle)
    {
        _selectedVehicle = vehicle;
        view.PickVehicleName.Text = vehicle?.GetDisplayName();
        if (vehicle is not null && Mode is { } mode)
        {
            view.PickSpCost.Text = mode.GetPrice(vehicle);
            _thumbnail.Load(view.PickThumbnail, vehicle, order: 0);
        }

        UpdateAffordability();
    }

    private void UpdateAffordability()
    {
        // Without a mode the comparison is null == false, which is false, so a vehicle then does
        // not count as too dear. With no selection, the button is disabled but the hint stays
        // hidden.
        bool isTooDear = _selectedVehicle is not null && Mode?.CanAffordVehicle(_selectedVehicle) == false;
        view.SpawnButton.IsEnabled = _selectedVehicle is not null && !isTooDear;
        view.SpInsufficientHint.IsVisible = isTooDear;
        view.PickSpCost.Classes.Set(UnaffordableClass, isTooDear);
    }

    private void OnChangeClicked(object? sender, RoutedEventArgs e)
    {
        // Passes the list object itself, which HandlePickBar clears and refills in place.
        if (_vehicleList.Count > 0)
            GameModeManager.ShowPickVehicleUIWithList(isForcePick: false, _vehicleList);
    }

    private void OnSpawnClicked(object? sender, RoutedEventArgs e) => VtrEventManager.DispatchEvent(new WarZoneSpawnRequestEvent { VehicleInfo = _selectedVehicle });

    private static void OnReturnToGarageClicked(object? sender, RoutedEventArgs e) => GameModeManager.Instance.ExitGameMode();
}
