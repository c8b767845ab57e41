using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Full-screen tactical map over the running battle. In offline battles, the player gives orders to friendly units here.</summary>
public sealed class GameModeTacticalMapXmlComponent : GameModeXmlComponent, IUpdatable
{
    private const string OverlayVisibleClass = "tm-overlay--visible";
    private const int FadeMs = 200;

    /// <summary>In seconds. Rows that change their order more often are hard to click.</summary>
    private const float VehicleListInterval = 5;

    /// <summary>Drawing order of the HUD while the map is open: above the screens of the modes, below the vehicle selection.</summary>
    private const int OpenZIndex = 30;

    private readonly List<(BaseInitSystem Vehicle, float Distance)> _sortBuffer = [];
    private MinimapPluginHost? _host;
    private BaseInitSystem? _commandTarget;
    private float _vehicleListTimer;
    private UiTimer? _pendingHide;

    public bool IsVisible { get; private set; }
    public TacticalPanZoomPlugin? PanZoom => _host?.GetPlugin<TacticalPanZoomPlugin>();
    public TacticalVehicleTrackPlugin? Units => _host?.GetPlugin<TacticalVehicleTrackPlugin>();

    private static InputAction Key => InputActionManager.Instance.gameControl.VehicleBase.OpenMiniMap;
    private static bool MayShow => !GameModeManager.Instance.IsBattleResulted && !GameModeMenuXmlComponent.IsMenuOpen && HudVisibilityPolicy.ShowChrome(GameModeManager.Instance.HudContext.Get());

    public override void OnActivate()
    {
        view.TacticalMapOpenButton.IsVisible = GameModeManager.Instance.GetGameMode()?.IsEnableMinimap() == true;
        TemplateSlot row = RootUI.GetTemplate("tpl-tactical-vehicle-row")!;
        view.TacticalMapVehicleList.MakeRow = () => MakeVehicleRow(row);
        view.TacticalMapVehicleList.BindRow = BindVehicleRow;
        view.TacticalMapOverlay.ClosesOnBack(Hide, () => IsVisible);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        ListenToKey(Key, _ => Toggle());
        view.TacticalMapOpenButton.Click += OnToggleClicked;
        view.TacticalMapCloseButton.Click += OnToggleClicked;
        view.TacticalMapOverlay.Tapped += OnOverlayClicked;
        Listen(() => view.TacticalMapContainer.SizeChanged += OnMapGeometryChanged, () => view.TacticalMapContainer.SizeChanged -= OnMapGeometryChanged);
        view.TacticalMapZoomSlider.onValueChanged += OnZoomSliderChanged;
        view.TacticalMapDefenceButton.Click += OnDefenceClicked;
        view.TacticalMapFollowButton.Click += OnFollowClicked;
        view.TacticalMapCancelButton.Click += OnCancelCommandClicked;
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        Hide();
    }

    public void Update(float dt)
    {
        if (!MayShow)
            Hide();
        if (!IsVisible)
            return;

        _host!.Tick(dt);
        if ((_vehicleListTimer -= GameTime.RealDelta) <= 0)
            RefreshVehicleList();
    }

    public override void OnDeactivate()
    {
        _pendingHide?.Pause();
        _host?.Stop();
        base.OnDeactivate();
    }

    public void Show()
    {
        if (IsVisible || !view.TacticalMapOpenButton.IsVisible || !MayShow)
            return;

        IsVisible = true;
        _pendingHide?.Pause();
        (_host ??= BuildMap()).Resume();
        RefreshVehicleList();
        MouseLockManager.Instance.AddUnLock(this);
        DamageReplayWindowVisibility.AddHide(this);
        RootUI.UIDocument.Order = OpenZIndex;

        Control overlay = view.TacticalMapOverlay;
        overlay.IsVisible = true;
        overlay.After(0, () => overlay.Classes.Set(OverlayVisibleClass, IsVisible));
    }

    public void Hide()
    {
        if (!IsVisible)
            return;

        IsVisible = false;
        _host!.Pause();
        if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
        DamageReplayWindowVisibility.RemoveHide(this);
        RootUI.UIDocument.Order = view.TeamOverlay.IsVisible ? OpenZIndex : RootUI.GetUIOrder();

        Control overlay = view.TacticalMapOverlay;
        overlay.Classes.Set(OverlayVisibleClass, false);
        _pendingHide = overlay.After(FadeMs, () => overlay.IsVisible = false);
    }

    public void Toggle()
    {
        if (IsVisible)
            Hide();
        else
            Show();
    }

    /// <summary>Builds the map only when it is first opened: some modes choose the player's team only after this screen exists.</summary>
    private MinimapPluginHost BuildMap()
    {
        UDocUIUtil.SharedTemplate("ZoomableMap").CloneInto(view.TacticalMapContainer);
        var host = new MinimapPluginHost(view.TacticalMapContainer);
        host.AddPlugin(new MinimapGridPlugin());
        host.AddPlugin(new TacticalImagePlugin());
        host.AddPlugin(new MinimapSceneIconPlugin());
        host.AddPlugin(new MinimapSpawnPointPlugin());
        host.AddPlugin(new MinimapCaptureZonePlugin());
        host.AddPlugin(new TacticalVehicleTrackPlugin()).OnSelectionChanged += OnVehicleSelectionChanged;
        TacticalPanZoomPlugin panZoom = host.AddPlugin(new TacticalPanZoomPlugin());
        host.Start();

        view.TacticalMapZoomSlider.SetRange(TacticalPanZoomPlugin.MinZoom, panZoom.MaxZoom);
        panZoom.OnZoomChanged += view.TacticalMapZoomSlider.SetValueWithoutNotify;
        return host;
    }

    private void RefreshVehicleList()
    {
        _vehicleListTimer = VehicleListInterval;
        Vector3 here = MinimapUtil.GetPlayerPosition();
        _sortBuffer.Clear();
        _sortBuffer.AddRange(Identity.GlobalTeamList.Select(static identity => identity.baseInitSystem).Where(TacticalVehicleTrackPlugin.IsFriend)
            .Select(friend => (friend!, Distance: Vector3.Distance(here, friend!.GetPosition()))).OrderBy(static friend => friend.Distance));
        view.TacticalMapVehicleList.ShowRows(_sortBuffer.Count);
    }

    private Control MakeVehicleRow(TemplateSlot template)
    {
        Control row = template.Clone();
        UDocUIUtil.OnClick(row, () => Units!.SelectVehicle(row.Tag as BaseInitSystem));
        return row;
    }

    private void BindVehicleRow(Control row, int index)
    {
        (BaseInitSystem vehicle, float distance) = _sortBuffer[index];
        row.Tag = vehicle;
        row.Classes.Set("g-selected", vehicle == _commandTarget);
        row.Part<TextBlock>("vehicle-name").Text = vehicle.VehicleInfo?.GetDisplayName();
        row.Part<TextBlock>("vehicle-dist").Text = $"{IntMath.Round(distance)}m";
    }

    private void OnVehicleSelectionChanged(BaseInitSystem? vehicle)
    {
        _commandTarget = vehicle;
        view.TacticalMapVehicleList.RefreshRows();
        view.TacticalMapSelectedCard.IsVisible = vehicle?.VehicleInfo is not null;
        view.TacticalMapCommandPanel.IsVisible = TacticalVehicleTrackPlugin.MayOrder;
        view.TacticalMapFollowButton.IsVisible = MinimapUtil.PlayerUnit?.GetBotPoint() is not null;
        view.TacticalMapSelectedRank.Text = vehicle?.VehicleInfo?.GetDisplayRank();
        view.TacticalMapSelectedName.Text = vehicle?.VehicleInfo?.GetDisplayName();
    }

    private void OnDefenceClicked(object? sender, RoutedEventArgs e) => Order(static unit =>
    {
        GroundSquadManager.Instance.RemoveMember(unit);
        unit.SetCommanderTask(ECommanderTaskType.Defence, unit.GetPosition(), null);
    });

    private void OnFollowClicked(object? sender, RoutedEventArgs e)
    {
        if (MinimapUtil.PlayerUnit?.GetBotPoint() is not { } leader)
            return;

        Order(unit =>
        {
            unit.SetCommanderTask(ECommanderTaskType.Follow, Vector3.Zero, leader);
            if (GroundSquadManager.Instance.State.Get() == EFormationState.Disbanded)
                GroundSquadManager.Instance.SetFollowTarget(leader);
            GroundSquadManager.Instance.AddMember(unit);
        });
    }

    private void OnCancelCommandClicked(object? sender, RoutedEventArgs e) => Order(static unit =>
    {
        unit.SetCommanderTask(ECommanderTaskType.None, Vector3.Zero, null);
        GroundSquadManager.Instance.RemoveMember(unit);
    });

    private void Order(Action<BaseInitSystem> give)
    {
        if (_commandTarget is not { IsAlive: true } unit)
            return;

        give(unit);
        Units!.ClearCommand(unit);
        Units.Deselect();
    }

    private void OnToggleClicked(object? sender, RoutedEventArgs e) => Toggle();
    private void OnZoomSliderChanged(float zoom) => PanZoom?.SetZoom(zoom);
    private void OnMapGeometryChanged(object? sender, SizeChangedEventArgs e) => view.TacticalMapContainer.Width = e.NewSize.Height;

    private void OnOverlayClicked(object? sender, TappedEventArgs e)
    {
        if (e.Source == view.TacticalMapOverlay)
            Hide();
    }
}
