namespace Frontend.Runtime.Impl.GameImpl.Manager;

// Matchmaking: from the garage's button into the queue, with the vehicles that the player chooses.
public sealed partial class LobbyKcpClientManager
{
    private static ClientUserVehicleQueue? _matchQueue;

    /// <summary>The vehicles of this player's latest request for a match.</summary>
    private static List<VehicleInfo> _matchVehicles = [];

    /// <summary>
    /// Whether one of the vehicles that this player has chosen for the match can fight on the map. Also true if there are none.
    /// </summary>
    public static bool CanMatchOn(MapData map) => _matchVehicles.Count == 0 || _matchVehicles.Exists(vehicle => VehicleInfoManager.CanFightOnline(vehicle, map));

    public static void JoinMatch()
    {
        List<ClientUserVehicleQueue> queues = AchievementManager.Instance.GetMatchQueues();
        _matchQueue ??= queues.FirstOrDefault();
        UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, form =>
        {
            form.SetTitle("StandardMatchTitle");
            form.OnExitClicked = CloseMatchConfig;
            form.OnConfirmClicked = ConfirmJoinMatch;
            form.SetConfirmVisible(true);
            form.ClearOptions();
            form.AddSection("VehicleQueue");
            form.AddQueuePicker("Vehicles", _matchQueue, queues, QueuePickerComponent.MatchQueueMaxVehicles, static queue => _matchQueue = queue, AchievementManager.Instance.SaveStorage);
        });
    }

    public static void ConfirmJoinMatch()
    {
        // Leave out players' designs, which matches do not transmit, and vehicles that do not support the module rules, which matches use.
        List<VehicleInfo> chosen = VehicleInfoManager.Instance.ResolveVehicleGuids(_matchQueue?.vehicleGuids.Distinct());
        List<VehicleInfo> vehicles = chosen.FindAll(static vehicle => vehicle is not YamlDIYVehicleInfo && vehicle.IsSupportModuleMode());
        List<MapData> installed = MapDataManager.Instance.GetMapList(MapData.Mode.HostRandom).FindAll(static map => map is not DIYMapData);
        List<MapData> maps = installed.FindAll(map => vehicles.Exists(vehicle => VehicleInfoManager.CanFightOnline(vehicle, map)));
        if (maps.Count == 0)
        {
            GameDialog.Tell(LocalizationManager.Get(installed.Count == 0 ? "NoMapForMatch" : "NoVehicleInQueue"));
            return;
        }

        List<MapData> enabled = maps.FindAll(static map => !MapDataManager.Instance.IsMapDisabled(map));
        MapData map = Rand.Game.Pick(enabled.Count > 0 ? enabled : maps);
        _matchVehicles = vehicles = vehicles.FindAll(static vehicle => vehicle.type != VehicleInfo.Type.Army);
        LobbyService.SendLoggedIn(() => SendLobbyMessageHelper.CmdJoinMatch(vehicles, map));
        CloseMatchConfig();
        if (chosen.Except(vehicles).Select(static vehicle => vehicle.GetDisplayName()).ToArray() is { Length: > 0 } staying)
            GameDialog.ShowToast(LocalizationManager.Format("LineUpIncomplete", LocalizationManager.List(staying)), durationMs: 5000);
    }

    public static void CloseMatchConfig() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);

    private void OnJoinMatch(NetworkBridgeJoinMatchEvent request)
    {
        if (Servers.CheckReachable())
            LobbyService.CheckAgreeEula(() => AsyncJoinMatch().Forget("Joining a match"));
    }

    private async Task AsyncJoinMatch()
    {
        if (await AsyncLogInLobby() && !GameModeManager.HasActiveGameMode)
            JoinMatch();
    }
}
