using Network.Battle;
using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Each player has a few vehicles, each for a limited number of lives. The server counts them.</summary>
public sealed class StandardWarNetGameMode(StandardWarGameBattleSetting setting) : AbstractNetBattleGameMode
{
    private readonly List<VehicleInfo> _mainPlayerVehicles = [];

    /// <summary>Remaining uses of each vehicle, by its load GUID.</summary>
    private readonly Dictionary<string, int> _vehicleUsedNumber = [];
    private readonly List<VehicleInfo> _availableVehicles = [];
    private double _leftTime;

    public StandardWarGameBattleSetting Setting { get; } = setting;

    public override string GetModeName() => "StandardMatchTitle";
    public override string GetModeDescription() => "StandardMatchDescription";

    /// <summary>The remaining time of the battle, in seconds.</summary>
    public override float GetPassTime() => (float)_leftTime;

    public void SetLeftTime(double leftTime) => _leftTime = leftTime;
    public IReadOnlyList<VehicleInfo> GetPlayerVehicleQueue() => _mainPlayerVehicles;
    public IReadOnlyList<VehicleInfo> GetAvailableVehicles() => _availableVehicles;
    public int GetVehicleUsedNumber(string vehicleGuid) => _vehicleUsedNumber.GetValueOrDefault(vehicleGuid);

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        AddPlugin(new SpectatorPlugin());
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<StandardWarSpawnRequestEvent>(OnSpawnRequested);
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.STANDARD_WAR_PANEL);
    }

    public override void SetSnapshot(BattleSnapshot snapshot)
    {
        base.SetSnapshot(snapshot);
        foreach (VehicleQueue entry in snapshot.MainPlayerState!.VehicleQueue?.Vehicles ?? [])
        {
            VehicleInfo? vehicle = VehicleInfoManager.Instance.GetVehicleInfoByGuid(entry.VehicleInfo!.Guid, checkKey: true);
            if (vehicle is null || !VehicleInfoManager.CanFightOnline(vehicle))
                continue;

            _mainPlayerVehicles.Add(vehicle);
            _vehicleUsedNumber[entry.VehicleInfo.Guid] = entry.UseNumber;
        }

        RefreshAvailableVehicles();
        _leftTime = snapshot.GameModeState!.OptStandardWarGameModeState!.LeftTime;

        MainPlayer!.OnVehicleLoaded.AddListener(() => ShowPickBar(false));
        MainPlayer.OnSceneNodeDestroyed.AddListener(() =>
        {
            if (!GameModeManager.Instance.IsBattleResulted)
                ShowPickBar(true);
        });
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.STANDARD_WAR_PANEL, _ => OnStandardWarUIReady());
    }

    public override void ServerTick(float deltaTime)
    {
        base.ServerTick(deltaTime);
        _leftTime -= deltaTime;
    }

    public void OnStandardWarUIReady() => ShowPickBar(true);

    public void SetVehicleQueueUseNumber(string vehicleGuid, int useNumber)
    {
        _vehicleUsedNumber[vehicleGuid] = useNumber;
        RefreshAvailableVehicles();

        VtrEventManager.DispatchEvent(new StandardWarAvailableVehiclesChangedEvent { VehicleList = _availableVehicles });
    }

    public override void HandleUnsuccessfulJoinVehicle(ErrorCode errorCode)
    {
        if (IsErrorCodeReshowPick(errorCode))
            ShowPickBar(true);
    }

    private void RefreshAvailableVehicles()
    {
        _availableVehicles.Clear();
        _availableVehicles.AddRange(_mainPlayerVehicles.Where(vehicle => GetVehicleUsedNumber(vehicle.GetLoadGUID()) >= 1));
    }

    /// <summary>Hides the bar with the player's vehicles, and closes the panel for choosing one, which would cover the battle.</summary>
    protected override void OnOwnVehicleGranted()
    {
        ShowPickBar(false);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.VEHICLE_PICK_PANEL);
    }

    private void OnSpawnRequested(StandardWarSpawnRequestEvent request)
    {
        if (request.VehicleInfo is { } vehicle)
            PickVehicle(vehicle.GetLoadGUID());
    }

    /// <summary>Shows or hides the bar with the player's vehicles. Instead of an empty bar, he gets the view of a spectator.</summary>
    private void ShowPickBar(bool isVisible)
    {
        if (isVisible && _availableVehicles.Count == 0)
        {
            GameDialog.ShowToast(LocalizationManager.Get("NoVehicleLeft"), durationMs: 5000);
            GetPlugin<SpectatorPlugin>()!.Watch();
            return;
        }

        VtrEventManager.DispatchEvent(new StandardWarPickBarEvent { IsVisible = isVisible, VehicleList = _availableVehicles });
    }
}
