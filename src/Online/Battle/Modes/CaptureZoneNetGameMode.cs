using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Vantrel.Data;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Two teams fight for the zones of a map. The server keeps the score; the player chooses a zone to spawn at.</summary>
public sealed class CaptureZoneNetGameMode(CaptureZoneGameBattleSetting setting) : AbstractNetBattleGameMode, ICaptureZoneCoolDown
{
    private const float BgCamRefreshInterval = 0.25f;

    private readonly CaptureZoneGameBattleSetting _serverSetting = setting;

    /// <summary>
    /// The local settings of the zones, which only add the view of the whole battlefield. Null if their package is not installed on this
    /// client.
    /// </summary>
    private readonly CaptureZoneModeConfig? _clientConfig = ConfigAPI.GetConfig(setting.ZoneConfig!.ConfigGuid) as CaptureZoneModeConfig;
    private readonly Dictionary<string, long> _zoneNameIdMap = [];
    private CaptureZonePlugin _bots = null!;
    private float _coolDownStartTime = -1;
    private bool _isPickBarVisible;
    private float _bgCamRefreshTimer;

    public override string GetModeName() => "CaptureZone";
    public override string GetModeDescription() => "CaptureZoneFullDes";

    /// <summary>Adds the plugin for the zones. The server counts the captures; the plugin only directs this client's bots.</summary>
    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        _bots = AddPlugin(new CaptureZonePlugin(captureSpeed: 0, requireConnected: true));
    }

    public override void OnStartNode()
    {
        base.OnStartNode();
        foreach (Network.Battle.CaptureZone zone in _serverSetting.ZoneConfig!.CaptureZones)
        {
            Network.Battle.ZoneCapturePoint capturePoint = zone.ZoneCapturePoint!;
            Vector3 middle = capturePoint.Position!.ToQuelt();
            long id = CaptureZoneManager.Instance.AddCaptureZone(capturePoint.PointName, middle, capturePoint.Radius);
            _zoneNameIdMap[capturePoint.PointName] = id;
            _bots.ArmZoneDetection(id);
            ZoneBoundaryRenderer.AddRing(middle, capturePoint.Radius);
        }

        _bots.SetZoneChains(_serverSetting.ZoneConfig.ZoneChains.Select(static chain => (chain.FromZone, chain.ToZone)));
        RefreshCamera();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<CaptureZoneSpawnRequestEvent>(OnSpawnRequested);
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.CAPTURE_ZONE_PANEL);
    }

    public override void SetSnapshot(BattleSnapshot snapshot)
    {
        base.SetSnapshot(snapshot);
        snapshot.GameModeState!.OptCaptureZoneGameModeState!.CaptureZoneStates.ForEach(SetZoneState);
        foreach (BattlePlayerState bot in snapshot.BattlePlayerStates.Where(static player => player.IsBot))
            _bots.AddBot(GameModeManager.Instance.GetBattlePlayer<NetBattlePlayer>((int)bot.PlayerId));
        MainPlayer!.OnVehicleLoaded.AddListener(() => ShowPickBar(false));
        MainPlayer.OnVehicleDestroyed.AddListener(StartCoolDown);
        MainPlayer.OnSceneNodeDestroyed.AddListener(() =>
        {
            if (!GameModeManager.Instance.IsBattleResulted)
                ShowPickBar(true);
        });
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.CAPTURE_ZONE_PANEL, _ => OnCaptureZoneUIReady());
    }

    public override void ServerTick(float deltaTime)
    {
        base.ServerTick(deltaTime);
        if (!_isPickBarVisible || (_bgCamRefreshTimer += deltaTime) < BgCamRefreshInterval)
            return;

        _bgCamRefreshTimer = 0;
        RefreshCamera();
    }

    public void SetZoneState(CaptureZoneState state)
    {
        if (_zoneNameIdMap.TryGetValue(state.ZoneName, out long id))
            CaptureZoneManager.Instance.SetCapturingZoneStatus(id, state.Progress, state.CapturingTeam.ToQuelt(), state.CaptureStage.ToQuelt());
    }

    public void PickCaptureZone(string zoneName) => SendBattleMessageHelper.CmdPlayerPickCaptureZone(zoneName);

    /// <summary>Remaining cool-down in seconds, the same for all vehicles.</summary>
    public float GetVehicleCoolDownRemaining(VehicleInfo? vehicle) =>
        _coolDownStartTime < 0 ? 0 : MathF.Max(_coolDownStartTime + _serverSetting.VehicleCoolDownTime - GameTime.Now, 0);

    public override void HandleUnsuccessfulJoinVehicle(ErrorCode errorCode)
    {
        if (errorCode == ErrorCode.ErrorCodeAviationCd)
            ShowPickBar(true);
    }

    private void OnCaptureZoneUIReady()
    {
        VtrEventManager.DispatchEvent(new CaptureZoneSetVehicleListEvent { VehicleList = BattleService.RoomVehicleList });
        ShowPickBar(true);
    }

    private void StartCoolDown()
    {
        _coolDownStartTime = GameTime.Now;
        VtrEventManager.DispatchEvent(new CaptureZoneCoolDownEvent { CoolDownSeconds = _serverSetting.VehicleCoolDownTime });
    }

    /// <summary>Hides the bar for choosing a zone and vehicle, and closes the panel with all vehicles, which would cover the battle.</summary>
    protected override void OnOwnVehicleGranted()
    {
        ShowPickBar(false);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.VEHICLE_PICK_PANEL);
    }

    private void OnSpawnRequested(CaptureZoneSpawnRequestEvent request)
    {
        if (request.VehicleInfo is not { } vehicle || GetVehicleCoolDownRemaining(vehicle) > 0 || CaptureZoneManager.Instance.GetCaptureZone(request.PointIndex) is not { } zone)
            return;

        // Send the zone first: the server must know it when the vehicle is requested.
        PickCaptureZone(zone.zoneName);
        PickVehicle(vehicle.GetLoadGUID());
    }

    private void ShowPickBar(bool isVisible)
    {
        _isPickBarVisible = isVisible;
        _bgCamRefreshTimer = 0;
        VtrEventManager.DispatchEvent(new CaptureZonePickBarVisibilityEvent { IsVisible = isVisible });
    }

    private void RefreshCamera()
    {
        if (_clientConfig is not null)
            _clientConfig.backgroundCameraTransformInfo.ApplyToBackground();
    }
}
