using Frontend.Runtime.Impl.GameImpl.Extension;
using Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;
using Frontend.Runtime.KcpClientManager;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// An online battle. The server has the rules; the mode shows the server's messages, reports the player's actions, and follows the server's
/// clock.
/// </summary>
public abstract partial class AbstractNetBattleGameMode : BaseGameMode
{
    /// <summary>Seconds between two reports to the server of what has changed on this client.</summary>
    public const double SeverTickDeltaTime = 0.125;

    private const double SecondsPerHeartBeat = 1;

    /// <summary>Seconds before an unanswered request for a vehicle can be repeated.</summary>
    private const float RequestTimeout = 5;

    /// <summary>Seconds that the server usually needs to grant a vehicle. If it takes longer, the player is told that he has to wait.</summary>
    private const float ExpectedResponseTime = 0.5f;

    /// <summary>This game's estimate of the server's clock.</summary>
    private double _networkTime;
    private double _lastServerTickTime, _lastPingTime;
    private readonly RoundTripTimer _heartBeats = new();
    private GameData? _originalGameMode;
    private readonly TeamManager.Team _teamBefore = GameDataManager.PlayerTeam;
    private (int Min, int Max) _armyRanks;
    private GameModeScore? _score;

    /// <summary>The requested vehicle, until the server grants or refuses it.</summary>
    private string? _requestedVehicleGuid;
    private float _requestedAt;

    protected AbstractNetBattleGameMode() => _armyRanks = base.GetArmyWeaponRankRange();

    public BattleVehicleClientEntityManager VehicleEntityManager { get; } = new();
    public BattlePlayerClientEntityManager PlayerEntityManager { get; } = new();
    public BattleSmokeEntityManager SmokeEntityManager { get; } = new();
    public BattleChaffEntityManager ChaffEntityManager { get; } = new();

    /// <summary>Null for reviewers, and until the battle's snapshot has arrived.</summary>
    protected AbstractBattlePlayer? MainPlayer { get; private set; }

    private static IDisplay Display => SceneHost.Current.Service<DisplayService>().Display;

    public override bool IsOfflineMode() => false;
    public override bool IsEnableDynamicWeather() => false;
    public override float GetPassTime() => (float)_networkTime;
    public override float GetGameTime() => (float)_networkTime;
    public override uint GetBattleUid() => BattleService.RoomUid;
    public override int GetNetworkPing() => GetPing();
    public override string GetNetworkBattleMeta() => GetBattleMeta();
    public override (int Min, int Max) GetArmyWeaponRankRange() => _armyRanks;
    public override void ShowTeam() => GameModeTeamXmlComponent.Current?.Show(new NetBattlePlayerInfoProvider());

    public double GetNetworkTime() => _networkTime;

    /// <summary>In milliseconds.</summary>
    public int GetPing() => NetworkPlayerXmlComponent.ToShownPing(_heartBeats.Ping);

    public bool IsMainPlayerLoaded() => MainPlayer is { IsAlive: true };
    public Vector3 GetPlayerPosition() => MainPlayer is { IsAlive: true, Vehicle: { } own } ? own.GetPlayerPosition() : Vector3.Zero;
    public void SetArmyWeaponRankRange(int minRank, int maxRank) => _armyRanks = (minRank, maxRank);

    /// <summary>Describes the battle for troubleshooting: room, logic host, player and vehicle.</summary>
    public string GetBattleMeta()
    {
        string meta = $"{BattleService.RoomUid}/{PlayerEntityManager.GetLogicHostPlayer()}";
        return MainPlayer is not { } player ? meta : player.IsAlive ? $"{meta}/{player.Uid}/{player.Vehicle!.GetIndex()}" : $"{meta}/{player.Uid}";
    }

    public override void OnStartNode()
    {
        base.OnStartNode();
        _originalGameMode = GameDataManager.CurGameData;
        VehicleInfoManager.Instance.SetVehicleProvider(new VehicleInfoListProvider(BattleService.RoomVehicleList));
        Display.FullSpeedInBackground = true;

        // Set the room's rules first: the HUD needs them from its first frame.
        SetGameMode(BattleService.OneRoom!);
        GameModeManager.Instance.LoadBattleUI(ShowScore);
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        SmokeEntityManager.Dispose();
        VehicleInfoManager.Instance.ClearVehicleProvider();
        BattleKcpClientManager.Instance.DisConnect();
        if (_originalGameMode is { } rules)
            GameDataManager.OverrideGameData(rules);
        GameDataManager.PlayerTeam = _teamBefore;
        GameDataManager.IsOnlineLogicHostPlayer = false;
        Display.FullSpeedInBackground = false;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<NetDestroyVehicleEvent>(OnVehicleAbandoned);
        Listen<ClientTacticActionClickEvent>(OnTacticActionClicked);
        Listen<BattleChatSendEvent>(OnChatSent);
    }

    /// <summary>Applies the room's combat rules.</summary>
    public void SetGameMode(OneRoom roomInfo) => GameDataManager.OverrideGameData(roomInfo.GameModeInfo!.ToQuelt());

    /// <summary>Applies the state of the battle, which the server sends when the player joins.</summary>
    public virtual void SetSnapshot(BattleSnapshot snapshot)
    {
        IService<LogService>.Instance.Info("Refresh snapshots");
        PlayerEntityManager.SetSelfPlayerId(snapshot.MainPlayerState!.SelfPlayerId);
        PlayerEntityManager.SetUserToken(snapshot.MainPlayerState.SelfUserToken);
        _networkTime = _lastServerTickTime = snapshot.NetworkTime;
        PlayerEntityManager.SetLogicHostPlayerId(snapshot.LogicHostPlayerId);

        // Begin the recording after adding the players, since it stores their teams, and before adding the vehicles, to record them from the
        // start.
        snapshot.BattlePlayerStates.ForEach(PlayerEntityManager.AddPlayer);
        BeginBattleRecording();
        snapshot.TankVehicleStates.ForEach(VehicleEntityManager.AddTank);
        snapshot.FlightVehicleStates.ForEach(VehicleEntityManager.AddFlight);
        snapshot.SmokeAreaStates.ForEach(SmokeEntityManager.CreateClientSmoke);
        foreach (ChaffCloudState cloud in snapshot.ChaffCloudStates)
            ChaffEntityManager.CreateClientChaff(cloud.VehicleId, cloud.Position!, cloud.Velocity!, cloud.EndTime);

        GameDataManager.EnableBattleFeatures.Clear();
        GameDataManager.EnableBattleFeatures.AddRange(snapshot.EnableBattleFeatures);
        RefreshModeScore(snapshot.GameModeState!.BaseGameModeState!.Score!);
        MainPlayer = GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? own) ? own : null;
    }

    public override void OnFrameUpdated() => _networkTime += GameTime.RealDelta;

    public override void OnFixedUpdated()
    {
        if (GameModeManager.Instance.IsBattleResulted)
            return;

        using NetworkProfiler.ProfilerScope cost = NetworkProfiler.Begin();
        double passed = _networkTime - _lastServerTickTime;
        if (passed > SeverTickDeltaTime)
        {
            ServerTick((float)passed);
            _lastServerTickTime = _networkTime;
        }

        VehicleEntityManager.OnFixedUpdated();
    }

    /// <summary>Reports to the server what has changed on this client.</summary>
    /// <param name="deltaTime">Seconds on the server's clock since the last tick.</param>
    public virtual void ServerTick(float deltaTime)
    {
        VehicleEntityManager.ServerTick(deltaTime);

        // Compare with the last answered heartbeat, not with the clock: on a slow connection, or at one frame a second, the server's answer to
        // the request may still be on its way.
        if (_requestedVehicleGuid is not null && _heartBeats.LastAckedSentAt - _requestedAt > ExpectedResponseTime)
            InformationUtil.SendWaitingForStart(hasStarts: true);
        if (_networkTime - _lastPingTime <= SecondsPerHeartBeat)
            return;

        SendBattleMessageHelper.CmdHeartBeat(_networkTime);
        _heartBeats.OnSent(_networkTime);
        _lastPingTime = _networkTime;
    }

    public void SetHeartBeat(double clientTime, double serverTime)
    {
        // An answer that was lost and sent again has an old time. The clock must not go back: this game would send nothing until it had caught up.
        _networkTime = Math.Max(_networkTime, serverTime);
        _heartBeats.OnAnswered(clientTime);
    }

    /// <summary>Whether this client may send the message.</summary>
    public virtual bool VerifyMessage<T>(T message) where T : WireRecord => true;

    /// <summary>Called when the server refuses a vehicle. Overrides may let the player choose again; the caller shows him the reason.</summary>
    public abstract void HandleUnsuccessfulJoinVehicle(ErrorCode errorCode);

    /// <summary>
    /// Whether the player can choose another vehicle after this refusal: the refused one is an aircraft that he cannot have yet, has no spawn
    /// point on this map, or is not accepted by the server.
    /// </summary>
    public static bool IsErrorCodeReshowPick(ErrorCode errorCode) => errorCode is ErrorCode.ErrorCodeAviationCd or
        ErrorCode.ErrorCodeKillForAviationUnsatisfied or ErrorCode.ErrorCodeNotSpawned or ErrorCode.ErrorCodeInvalidParam or ErrorCode.ErrorCodeInvalidData;

    /// <summary>Called when the server has granted the player's next vehicle.</summary>
    protected virtual void OnOwnVehicleGranted() { }

    /// <summary>Requests a vehicle, unless the same request has just been sent and is still unanswered.</summary>
    public void PickVehicle(string vehicleGuid)
    {
        if (_requestedVehicleGuid == vehicleGuid && GameTime.RealNow - _requestedAt < RequestTimeout)
            return;

        (_requestedVehicleGuid, _requestedAt) = (vehicleGuid, GameTime.RealNow);
        SendBattleMessageHelper.CmdPlayerJoinVehicle(vehicleGuid);
    }

    /// <summary>Lets the player choose again, if the mode allows it, and says why the server has refused the vehicle.</summary>
    public void RefuseVehicle(ErrorCode errorCode)
    {
        _requestedVehicleGuid = null;
        HandleUnsuccessfulJoinVehicle(errorCode);
        GameErrorCodeHelper.Handle(errorCode);
    }

    public void AddNewPlayer(BattlePlayerState state) => PlayerEntityManager.AddPlayer(state);
    public void RemovePlayer(uint playerId) => PlayerEntityManager.RemovePlayer(playerId);

    /// <summary>Host migration: from now on this player's client has authority over damage.</summary>
    public void SetLogicHost(uint playerId)
    {
        PlayerEntityManager.SetLogicHostPlayerId(playerId);
        if (!PlayerEntityManager.IsLogicHostPlayer())
            return;

        foreach (AbstractClientBattleVehicleEntity entity in VehicleEntityManager.GetVehicleEntities())
            entity.DestroyIfDefeated();
    }

    public void AddNewTank(TankVehicleState state)
    {
        GameLog.Info(LogModule.Network, $"Add new tank: {state.VehicleId} {state.VehicleInfoState?.VehicleGuid}");
        VehicleEntityManager.AddTank(state);
        HandleGranted(state.VehicleControllerState);
    }

    public void AddNewFlight(FlightVehicleState state)
    {
        GameLog.Info(LogModule.Network, $"Add new flight: {state.VehicleId} {state.VehicleInfoState?.VehicleGuid}");
        VehicleEntityManager.AddFlight(state);
        HandleGranted(state.VehicleControllerState);
    }

    public void RefreshModeScore(GameModeScore score)
    {
        (_score ??= new GameModeScore()).Set(score);
        ShowScore();
    }

    /// <summary>
    /// Shows the score, with the player's team first. A player without a team sees no score. The first score may arrive before the HUD
    /// has loaded.
    /// </summary>
    private void ShowScore()
    {
        if (_score is not { } score)
            return;

        (int red, int blue) = ((int)score.RedTeamScore, (int)score.BlueTeamScore);
        (int redTotal, int blueTotal) = ((int)score.RedTeamTotalScore, (int)score.BlueTeamTotalScore);
        if (GameDataManager.PlayerTeam == TeamManager.Team.red)
            GameModeManager.UpdateScore(red, blue, redTotal, blueTotal);
        else if (GameDataManager.PlayerTeam == TeamManager.Team.blue)
            GameModeManager.UpdateScore(blue, red, blueTotal, redTotal);
    }

    /// <summary>Shows the result until the player leaves, and closes the connection, which is no longer needed.</summary>
    public void SetBattleResult(bool isWin)
    {
        GameModeManager.Instance.ShowVictoryOrDefault(isWin);
        BattleKcpClientManager.Instance.DisConnect();
        Display.FullSpeedInBackground = false;
    }

    private void HandleGranted(VehicleControllerState? driver)
    {
        if (driver is null || !PlayerEntityManager.IsSelf(driver.ControllerPlayerId))
            return;

        _requestedVehicleGuid = null;
        OnOwnVehicleGranted();
    }
}
