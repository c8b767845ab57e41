/*
 * Draws the capture zones twice, as a bar at the top and as markers in the scene, and runs the
 * panel in which the player chooses a spawn zone and a vehicle. Events from the mode supply the
 * vehicles and request the spawn; RefreshChoosing decides whether the panel is really open. Taps
 * in either display lead to SetSelectedZone, which keeps both in step. Quarter ticks refresh zone
 * states and the cooldown, late updates handle visibility and marker positions, and the deploy
 * button only dispatches the choice as an event.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>
/// Shows the capture zones. When the mode requests a spawn, the player selects a zone and a vehicle here; the mode handles the choice.
/// </summary>
public sealed class CaptureZoneMainXmlComponent : UIChildComponent<CaptureZoneXmlCtrl, CaptureZonePanel_ViewBinding>, IQuarterTickable, ILateUpdatable
{
    private const string SelectedClass = "cz-zone-selected";
    private const string ChoosingClass = "cz-choosing";
    private const string PickPointWarningClass = "cz-pick-point-warning";
    /// <summary>
    /// Stands for no selection, so a zone's index must not be -1.
    /// </summary>
    private const long NoZone = -1;

    private static readonly IImmutableBrush TrackColor = HudColors.Neutral;

    private readonly List<ZoneUIEntry> _hudZoneEntries = [];
    private readonly CaptureZoneMarkerLayer _markerLayer = new();
    private readonly List<VehicleInfo> _vehicleList = [];
    /// <summary>
    /// Reports changes to OnCoolDownStateChanged, so the mask and the button are not set on each
    /// tick.
    /// </summary>
    private readonly PropValue<bool> _isCoolDown = new();
    private readonly VehicleThumbnailBinder _thumbnail = new();
    private RadialProgress? _pickPointRadial;
    private VehicleInfo? _selectedVehicle;
    private long _selectPointId = NoZone;

    /// <summary>Whether the mode has requested a spawn, and whether its panel is open. The player may also spectate instead.</summary>
    private bool _isSpawnRequested, _isSpawnPanelOpen;
    /// <summary>
    /// State in the previous late update, so that the markers are hidden once, when the HUD becomes
    /// hidden, and not in each frame.
    /// </summary>
    private bool _isHudHidden;
    /// <summary>
    /// Last number written to the label. It starts at -1, which no running cooldown can equal, so
    /// the first value is written.
    /// </summary>
    private int _shownCoolDownSeconds = -1;

    /// <summary>
    /// The panel starts closed, matching the initial false of `_isSpawnPanelOpen`; RefreshChoosing
    /// acts only on a difference and would not correct a mismatch. The zones must be built before
    /// the refresh that colours them.
    /// </summary>
    public override void OnActivate()
    {
        TemplateSlot zoneItem = RootUI.GetTemplate("tpl-cz-zone-item")!;
        _pickPointRadial = view.PickPointSection.GetLogicalDescendants().OfType<RadialProgress>().FirstOrDefault();
        view.PickBar.IsVisible = false;
        view.PickPointSection.IsVisible = false;
        view.CoolDownMask.IsVisible = false;
        BuildZoneBar(zoneItem);
        _markerLayer.Build(view.SceneZoneLayer, zoneItem, TrackColor, OnZoneClicked);
        RefreshZoneStatus();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<CaptureZonePickBarVisibilityEvent>(HandlePickBarVisibility);
        Listen<CaptureZoneSetVehicleListEvent>(HandleSetVehicleList);
        Listen<RefreshCaptureFlagEvent>(_ => RefreshZoneStatus());
        Listen<RefreshCaptureFlagStatusEvent>(_ => RefreshZoneStatus());
        Listen<VehiclePickEvent>(HandlePickVehicle);
        Listen(_isCoolDown, OnCoolDownStateChanged);
        view.DeployButton.Click += OnDeployClicked;
        view.ChangeVehicleButton.Click += OnChangeVehicleClicked;
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _markerLayer.Clear();
        _thumbnail.DisposeAll();
    }

    /// <summary>
    /// The vehicle's name was written as text, so it must be fetched again for the current
    /// language.
    /// </summary>
    public override void BindL10n()
    {
        if (_selectedVehicle is not null)
            view.PickVehicleName.Text = _selectedVehicle.GetDisplayName();
    }

    public void QuarterTick(float interval)
    {
        RefreshZoneStatus();
        UpdateCoolDownState();
        if (_isSpawnPanelOpen)
            RefreshPickedPointStatus();
    }

    public void LateUpdate(float dt)
    {
        RefreshChoosing();

        // Hide everything behind the vehicle selection: it would be visible between the panels.
        view.Root.Opacity = UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_PICK_PANEL) ? 0 : 1;
        // Hiding covers the bar and the markers. The markers are positioned only while shown, and
        // are told whether the player is fighting or choosing.
        bool isHidden = !CaptureZoneMarkerLayer.ShouldShow;
        view.ZoneBar.IsVisible = !isHidden;
        if (!isHidden)
            _markerLayer.UpdatePositions(isFighting: !_isSpawnPanelOpen);
        else if (!_isHudHidden)
            _markerLayer.HideAll();
        _isHudHidden = isHidden;
    }

    private static void PaintZone(RadialProgress? ring, CaptureZoneInfo zone) =>
        CaptureZoneMarkerLayer.PaintZoneRadial(ring, zone, GameDataManager.PlayerTeam, TrackColor);

    private void BuildZoneBar(TemplateSlot template)
    {
        view.ZoneBar.Children.Clear();
        foreach (CaptureZoneInfo zone in CaptureZoneManager.Instance.GetCaptureZoneInfos())
        {
            // The handler and the entry keep the index, and refreshes look the zone up again by
            // it, so they show its current state.
            long id = zone.GetIndex();
            Control item = template.CloneInto(view.ZoneBar);
            // Items ignore taps until RefreshChoosing opens the panel, so the bar does not catch
            // input during the fight.
            item.IsHitTestVisible = false;
            item.Tapped += (_, _) => OnZoneClicked(id);
            CaptureZoneMarkerLayer.NameZone(item, zone);
            _hudZoneEntries.Add(new ZoneUIEntry(id, item, item.GetLogicalDescendants().OfType<RadialProgress>().FirstOrDefault()));
        }
    }

    private void RefreshZoneStatus()
    {
        foreach (ZoneUIEntry entry in _hudZoneEntries)
        {
            if (CaptureZoneManager.Instance.GetCaptureZone(entry.Index) is { } zone)
                PaintZone(entry.Radial, zone);
        }

        _markerLayer.RefreshStatus(GameDataManager.PlayerTeam, TrackColor);
    }

    /// <summary>
    /// Stores the request only. Whether the panel opens also depends on the result and on
    /// spectating.
    /// </summary>
    private void HandlePickBarVisibility(CaptureZonePickBarVisibilityEvent request)
    {
        _isSpawnRequested = request.IsVisible;
        RefreshChoosing();
    }

    private void RefreshChoosing()
    {
        // Checked in each late update, as the end of the battle and spectating raise no event
        // here. The request stays set while the player spectates, so the panel opens again when he
        // stops.
        bool isChoosing = _isSpawnRequested && !GameModeManager.Instance.IsBattleResulted && !ViewSessionService.IsActive(EViewSessionKind.Observer);
        // Returns unless the state has changed, which keeps the class and hit test updates out of
        // ordinary frames.
        if (isChoosing == _isSpawnPanelOpen)
            return;

        _isSpawnPanelOpen = view.PickBar.IsVisible = isChoosing;
        view.Root.Classes.Set(ChoosingClass, isChoosing);
        _markerLayer.SetInteractable(isChoosing);
        foreach (ZoneUIEntry entry in _hudZoneEntries)
            entry.Root.IsHitTestVisible = isChoosing;
        if (isChoosing)
            RefreshPickedPointStatus();
    }

    private void OnZoneClicked(long id)
    {
        if (_isSpawnPanelOpen)
            SetSelectedZone(id);
    }

    private void SetSelectedZone(long id)
    {
        // Stored before the refresh below, which reads it. Exactly the entries with this index get
        // the selected class, so the earlier choice loses it.
        _selectPointId = id;
        foreach (ZoneUIEntry entry in _hudZoneEntries)
            entry.Root.Classes.Set(SelectedClass, entry.Index == id);
        _markerLayer.SetSelected(id, SelectedClass);
        RefreshPickedPointStatus();
    }

    private void RefreshPickedPointStatus()
    {
        view.PickPointSection.IsVisible = _selectPointId != NoZone;
        // The lookup can fail, for example while nothing is selected; the name and ring then keep
        // their last content.
        if (CaptureZoneManager.Instance.GetCaptureZone(_selectPointId) is not { } zone)
            return;

        view.PickPointNameLabel.Text = zone.zoneName;
        PaintZone(_pickPointRadial, zone);

        // Warn the player if he cannot spawn in the zone. The game mode decides this by IsHeldBy, too.
        view.PickPointSection.Classes.Set(PickPointWarningClass, !zone.IsHeldBy(GameDataManager.PlayerTeam));
    }

    private void HandleSetVehicleList(CaptureZoneSetVehicleListEvent message)
    {
        // Copies the entries into the component's own list, and treats a null list as empty. An
        // empty list leaves the earlier vehicle selected.
        _vehicleList.Clear();
        _vehicleList.AddRange(message.VehicleList ?? []);

        // Preselect the vehicle from the garage, else a tank if possible, so that players do not spawn in the air or on foot by accident.
        if (_vehicleList.Count > 0)
            SetVehicleDisplay(VehicleInfoManager.ChoiceOfGarage(_vehicleList) ?? VehicleInfoManager.FirstChoice(_vehicleList)!);
        // A zone that is already selected survives a new vehicle list, so the player's choice is
        // not lost at the next spawn.
        if (_selectPointId == NoZone)
            AutoSelectDefaultZone();
    }

    private void AutoSelectDefaultZone()
    {
        List<CaptureZoneInfo> zones = CaptureZoneManager.Instance.GetCaptureZoneInfos();
        // Takes the first zone held by the player's team, else the first zone of all. Without
        // zones, nothing is selected.
        if ((zones.Find(static zone => zone.IsHeldBy(GameDataManager.PlayerTeam)) ?? zones.FirstOrDefault()) is { } zone)
            SetSelectedZone(zone.GetIndex());
    }

    private void HandlePickVehicle(VehiclePickEvent pick)
    {
        if (pick.VehicleInfo is not null)
            SetVehicleDisplay(pick.VehicleInfo);
    }

    private void SetVehicleDisplay(VehicleInfo vehicle)
    {
        _selectedVehicle = vehicle;
        view.PickVehicleName.Text = vehicle.GetDisplayName();
        view.PickVehicleRank.Text = vehicle.GetDisplayRank();

        // Zones lie on land: boats start elsewhere.
        view.DeployHint.IsVisible = vehicle.GetPreferSpawnPointType() != ESpawnPointType.OnWater;
        _thumbnail.Load(view.PickThumbnail, vehicle, order: 0);
        // Another vehicle may have another cooldown, so the deploy button must not wait for the
        // next quarter tick.
        UpdateCoolDownState();
    }

    private void UpdateCoolDownState()
    {
        // Without a selected vehicle, or in a mode without cooldowns, the remaining time is 0 and
        // the button is enabled.
        float remaining = _selectedVehicle is not null && GameModeManager.Instance.TryGetGameMode(out ICaptureZoneCoolDown? mode)
            ? mode.GetVehicleCoolDownRemaining(_selectedVehicle)
            : 0;
        _isCoolDown.Set(remaining > 0);

        // Rounds up, so the label does not show 0 during a cooldown: 4.2 seconds gives 5, and 0.3
        // gives 1. The text is written only when the whole number changes.
        int seconds = (int)MathF.Ceiling(remaining);
        if (remaining > 0 && seconds != _shownCoolDownSeconds)
        {
            _shownCoolDownSeconds = seconds;
            view.CoolDownTimeLabel.Text = StringManager.Instance.GetString(seconds);
        }
    }

    private void OnCoolDownStateChanged(bool wasCoolDown, bool isCoolDown)
    {
        view.CoolDownMask.IsVisible = isCoolDown;
        view.DeployButton.IsEnabled = !isCoolDown;
    }

    private void OnDeployClicked(object? sender, RoutedEventArgs e)
    {
        if (_selectedVehicle is null)
            return;

        // Sends the request without closing the panel; that happens when the mode withdraws its
        // spawn request. PointIndex is -1 while no zone is selected.
        VtrEventManager.DispatchEvent(new CaptureZoneSpawnRequestEvent { VehicleInfo = _selectedVehicle, PointIndex = _selectPointId });
    }

    private void OnChangeVehicleClicked(object? sender, RoutedEventArgs e)
    {
        if (_vehicleList.Count > 0)
            GameModeManager.ShowPickVehicleUIWithList(isForcePick: false, _vehicleList);
    }

    /// <summary>A zone in the bar at the top.</summary>
    private sealed record ZoneUIEntry(long Index, Control Root, RadialProgress? Radial);
}
