using Frontend.Runtime.Impl.GameImpl.Helper.Payload;
using Network.Lobby;
using Vantrel.Data;
using EDamageMode = Vantrel.Core.EDamageMode;

namespace Frontend.Runtime.Impl.GameImpl.UI;

/// <summary>The modes in which a player can create a room.</summary>
public enum ECreateRoomModeOption { TotalWar = 0, CaptureZone = 1, PartyGame = 2 }

/// <summary>The form for creating a room. It remembers the last choices, except for the room's name.</summary>
public static class NetworkCreateRoomUtil
{
    private const int MaxBots = 14, MaxVehicles = 30;

    /// <summary>
    /// Timeout in seconds for the lobby's answer. The lobby has to ask a battle server first, and both may be far away. Do not make it shorter:
    /// the player would create a second room, and his friends would be split between the two.
    /// </summary>
    private const float ResponseTimeout = 10;
    private const float MaxAviationCooldown = 360, MaxKillsForAviation = 20;

    private static BattleConfigCtrl? _ctrl;
    private static string _roomName = "", _roomDescription = "", _roomPassword = "";
    private static MapData? _pickMapData;
    private static uint _botNumber = 2, _killForAviation;
    private static float _aviationCd;
    private static ECreateRoomModeOption _gameMode;
    private static ClientUserVehicleQueue? _pickVehicleQueue;
    private static CaptureZoneModeConfig? _pickCaptureZoneConfig;
    private static bool _partyCanFire, _isEndless, _isPve, _isCreating, _isAnswered;

    /// <summary>
    /// The room's damage rule applies while the form is open, since it decides which vehicles can fight. Afterwards the player's own rule
    /// is restored.
    /// </summary>
    private static EDamageMode? _roomRule;
    private static EDamageMode _ownRule;

    /// <summary>The vehicles of the chosen queue that can fight in the room.</summary>
    internal static List<VehicleInfo> PickVehicleInfos =>
        VehicleInfoManager.Instance.ResolveVehicleGuids(_pickVehicleQueue?.vehicleGuids.Distinct()).FindAll(static vehicle => VehicleInfoManager.CanFightOnline(vehicle, ChosenMap));

    /// <summary>The selected map, or the one to which the selected capture zones belong.</summary>
    private static MapData? ChosenMap => _gameMode != ECreateRoomModeOption.CaptureZone ? _pickMapData
        : _pickCaptureZoneConfig is null ? null : MapDataManager.Instance.GetMapDataByGuid(_pickCaptureZoneConfig.mapGuid);

    public static void ShowCreateRoom()
    {
        _roomName = LocalizationManager.Format("DefaultRoomName", CommonDataManager.Instance.GetNickName());
        _pickVehicleQueue ??= CommonDataManager.Instance.GetRoomPresetQueues().FirstOrDefault();
        UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, form =>
        {
            if (_ctrl != form)
                (_ownRule, GameDataManager.DamageMode) = (GameDataManager.DamageMode, _roomRule ?? GameDataManager.DamageMode);
            _ctrl = form;
            form.SetTitle("CreateRoom");
            form.SetConfirmText("Create");
            form.SetConfirmVisible(true);
            form.OnExitClicked = CloseCreateRoom;
            form.OnConfirmClicked = static () => AsyncCreateRoom().Forget("Opening a room");
            RefreshRoom();
        });
    }

    /// <summary>Closes the form, if it is open.</summary>
    public static void CloseCreateRoom()
    {
        if (_ctrl is null)
            return;

        _ctrl = null;
        (_roomRule, GameDataManager.DamageMode) = (GameDataManager.DamageMode, _ownRule);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
    }

    /// <summary>
    /// Handles the lobby's answer. Hides the loading screen, since the next step may show its own, and closes the form if the room was created.
    /// </summary>
    public static void HandleCreateResponse(bool isOpen)
    {
        _isAnswered = true;
        if (_isCreating)
            VtrEventManager.FastDispatchEvent<GameMainCommonHideLoadingEvent>();
        if (isOpen)
            CloseCreateRoom();
    }

    internal static async Task<OneRoom?> GetPayload()
    {
        var room = new StandRoomParameter(_roomName, _roomDescription, ChosenMap!, PickVehicleInfos, _botNumber, _aviationCd, _killForAviation);
        return _gameMode switch
        {
            ECreateRoomModeOption.TotalWar => await LobbyCreateRoomPayloadHelper.CreateTotalWarRoom(room, _isEndless, _isPve),
            ECreateRoomModeOption.PartyGame => await LobbyCreateRoomPayloadHelper.CreatePartyRoom(room, _partyCanFire),
            ECreateRoomModeOption.CaptureZone when _pickCaptureZoneConfig is { } zones => await LobbyCreateRoomPayloadHelper.CreateCaptureZoneRoom(room, new CaptureZoneRoomParameter(zones.guid)),
            _ => null
        };
    }

    private static void RefreshRoom()
    {
        BattleConfigCtrl form = _ctrl!;
        form.ClearOptions();
        form.AddSection("Config");
        form.AddBox("RoomInfo");
        if (AccountManager.IsAnyLoginSucceed)
        {
            form.AddTextField("RoomName", _roomName, static text => _roomName = text);
            form.AddTextField("RoomDescription", _roomDescription, static text => _roomDescription = text);
        }
        else
        {
            // The lobby names a guest's room after the guest, whose name it has chosen itself.
            if (LobbyService.UserProfile is { } guest)
                form.AddStats("RoomName", guest.NickName);
            form.AddText(LKUtil.DisableChat);
        }

        form.AddTextField("RoomPassword", _roomPassword, static text => _roomPassword = text);
        GameModeSetting rules = CommonDataManager.Instance.GetGameModeSetting();
        form.AddSlider("MaxMultiPlayerCount", rules.maxMultiPlayerCount, 2, 30, wholeNumbers: true, number =>
        {
            rules.maxMultiPlayerCount = (int)number;
            CommonDataManager.Instance.SaveStorage();
        });
        form.AddBox("DamageMode");
        AddEnumRadioGroup("DamageMode", GameDataManager.DamageMode, static mode => GameDataManager.DamageMode = mode);
        form.AddBox("GameMode");
        AddEnumRadioGroup("GameMode", _gameMode, static mode => _gameMode = mode);
        AddModeOptions(form);

        form.AddBox("Vehicles");
        form.AddSlider("RoomBots", _botNumber, 0, MaxBots, wholeNumbers: true, static number => _botNumber = (uint)number);
        form.AddQueuePicker("VehicleQueue", _pickVehicleQueue, CommonDataManager.Instance.GetRoomPresetQueues(), MaxVehicles,
            static queue => _pickVehicleQueue = queue, CommonDataManager.Instance.SaveStorage);
        form.AddBox("AviationDeploy");
        form.AddSlider("AviationCd", _aviationCd, 0, MaxAviationCooldown, wholeNumbers: true, static seconds => _aviationCd = seconds);
        form.AddSlider("KillForAviation", _killForAviation, 0, MaxKillsForAviation, wholeNumbers: true, static kills => _killForAviation = (uint)kills);

        if (_gameMode != ECreateRoomModeOption.CaptureZone)
            AddMaps(form);
        form.SetChecks(static () => ChosenMap is null ? LocalizationManager.Get("NoMapForMode") : null);
    }

    private static void AddModeOptions(BattleConfigCtrl form)
    {
        switch (_gameMode)
        {
            case ECreateRoomModeOption.TotalWar:
                form.AddToggle("IsPVE", _isPve, static isOn => _isPve = isOn);
                form.AddToggle("IsEndless", _isEndless, static isOn => _isEndless = isOn);
                break;
            case ECreateRoomModeOption.PartyGame:
                form.AddToggle("PartyCanFire", _partyCanFire, static isOn => _partyCanFire = isOn);
                break;
            case ECreateRoomModeOption.CaptureZone:
                form.AddBox("CaptureZone");
                List<(CaptureZoneModeConfig Config, MapData Map)> zones = [.. ConfigManager.Instance.GetConfigList<CaptureZoneModeConfig>(EConfigType.CaptureZone)
                    .Select(static config => (config, MapDataManager.Instance.GetMapDataByGuid(config.mapGuid)!)).Where(static zone => zone.Item2 is not null)];
                // Find the chosen zones by their GUID: each change of the map reloads the zones as new objects.
                int chosen = Math.Max(0, zones.FindIndex(static zone => zone.Config.guid == _pickCaptureZoneConfig?.guid));
                _pickCaptureZoneConfig = zones.ElementAtOrDefault(chosen).Config;
                form.AddMapRadioGroup([.. zones.Select(static zone => (zone.Config.GetName(), zone.Map))], chosen, index => _pickCaptureZoneConfig = zones[index].Config);
                break;
        }
    }

    private static void AddMaps(BattleConfigCtrl form)
    {
        form.AddSection("Map");
        List<MapData> maps = MapDataManager.Instance.GetMapList(MapData.Mode.InfiniteMode);

        // Find the chosen map by its GUID: a map that has been saved meanwhile is a new object.
        _pickMapData = maps.Find(static map => map.GetGuid() == _pickMapData?.GetGuid()) ?? MapDataManager.Instance.GetRandomEnabledMap(MapData.Mode.InfiniteMode) ?? maps.FirstOrDefault();
        form.AddMapListView(maps, _pickMapData is null ? -1 : maps.IndexOf(_pickMapData), static map => _pickMapData = map);
    }

    /// <summary>Adds the choice of an enum value. The form is rebuilt after a change, since other options depend on it.</summary>
    private static void AddEnumRadioGroup<T>(string label, T current, Action<T> onChanged) where T : struct, Enum
    {
        T[] values = Enum.GetValues<T>();
        _ctrl!.AddOptionToggle(label, [.. values.Select(static value => $"{value}")], Math.Max(0, Array.IndexOf(values, current)), index =>
        {
            onChanged(values[index]);
            _ctrl!.Refill(RefreshRoom);
        });
    }

    private static async Task AsyncCreateRoom()
    {
        if (PickVehicleInfos.Count == 0)
        {
            GameDialog.Tell(LocalizationManager.Get("NoVehicleInQueue"));
            return;
        }

        // Ignore further clicks: the upload of designs and the lobby's answer take a while.
        if (_isCreating)
            return;

        _isCreating = true;
        try
        {
            if (await AsyncSendRoom())
                await AwaitAnswer();
        }
        finally
        {
            _isCreating = false;
        }
    }

    private static async Task AwaitAnswer()
    {
        ShowCreating();
        double end = GameTime.RealNow + ResponseTimeout;
        await Frame.Until(() => _isAnswered || !LobbyKcpClientManager.Instance.IsConnected || GameTime.RealNow > end);
        if (_isAnswered)
            return;

        VtrEventManager.FastDispatchEvent<GameMainCommonHideLoadingEvent>();
        GameDialog.ShowToast(LocalizationManager.Get("NetworkError"));
    }

    private static void ShowCreating() => VtrEventManager.DispatchEvent(new GameMainCommonShowLoadingEvent { CommonInfo = LocalizationManager.Get("CreateRoomLoading") });

    /// <summary>Uploads the designs and sends the room to the lobby.</summary>
    private static async Task<bool> AsyncSendRoom()
    {
        OneRoom? room = null;
        try
        {
            if (!await LobbyKcpClientManager.Instance.AsyncLogInLobby())
                return false;

            ShowCreating();
            room = await GetPayload();
        }
        finally
        {
            VtrEventManager.FastDispatchEvent<GameMainCommonHideLoadingEvent>();
            DBManager.Instance.TrackEvent("create_room_action", room is null ? "failure" : "success");
        }

        // Do not send the room: the player has closed the form meanwhile, or entered a battle.
        if (_ctrl is null)
            return false;

        if (room is null)
        {
            GameLog.Error(LogModule.Network, "Payload has exception");
            return false;
        }

        _isAnswered = false;
        return SendLobbyMessageHelper.CmdCreateRoom(room, _roomPassword);
    }
}
