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
/// An online battle. Its rules live on the server; the mode shows what the server says, tells it what the player does, and keeps
/// to its clock.
/// </summary>
public abstract partial class AbstractNetBattleGameMode : BaseGameMode
{
    /// <summary>Seconds between two reports of what has changed here.</summary>
    public const double SeverTickDeltaTime = 0.125;

    private const double SecondsPerHeartBeat = 1;

    /// <summary>So many seconds a second click on the same vehicle counts as one.</summary>
    private const float RequestTimeout = 5;

    /// <summary>Seconds that the server may take to grant a vehicle. Whoever has none then waits for a free place to start from.</summary>
    private const float ExpectedResponseTime = 0.5f;

    /// <summary>The server's clock, as far as this game knows.</summary>
    private double _networkTime;
    private double _lastServerTickTime, _lastPingTime;
    private readonly RoundTripTimer _heartBeats = new();
    private GameData? _originalGameMode;
    private readonly TeamManager.Team _teamBefore = GameDataManager.PlayerTeam;
    private (int Min, int Max) _armyRanks;
    private GameModeScore? _score;

    /// <summary>The vehicle that the server has not granted or refused yet.</summary>
    private string? _requestedVehicleGuid;
    private float _requestedAt;

    protected AbstractNetBattleGameMode() => _armyRanks = base.GetArmyWeaponRankRange();

    public BattleVehicleClientEntityManager VehicleEntityManager { get; } = new();
    public BattlePlayerClientEntityManager PlayerEntityManager { get; } = new();
    public BattleSmokeEntityManager SmokeEntityManager { get; } = new();
    public BattleChaffEntityManager ChaffEntityManager { get; } = new();

    /// <summary>Null until the battle is known.</summary>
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

    /// <summary>For whoever looks for a fault: room, logic host, player and vehicle.</summary>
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

        // The displays go by the room's rules from their first moment on.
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

    /// <summary>The rules of combat that the room was opened with.</summary>
    public void SetGameMode(OneRoom roomInfo) => GameDataManager.OverrideGameData(roomInfo.GameModeInfo!.ToQuelt());

    /// <summary>The battle as it is at the moment. Modes add what only they know.</summary>
    public virtual void SetSnapshot(BattleSnapshot snapshot)
    {
        IService<LogService>.Instance.Info("Refresh snapshots");
        PlayerEntityManager.SetSelfPlayerId(snapshot.MainPlayerState!.SelfPlayerId);
        PlayerEntityManager.SetUserToken(snapshot.MainPlayerState.SelfUserToken);
        _networkTime = _lastServerTickTime = snapshot.NetworkTime;
        PlayerEntityManager.SetLogicHostPlayerId(snapshot.LogicHostPlayerId);

        // The recording notes the player's side, and follows every vehicle from its first moment.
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

    /// <summary>Says what has changed here.</summary>
    /// <param name="deltaTime">Seconds on the server's clock since the last time.</param>
    public virtual void ServerTick(float deltaTime)
    {
        VehicleEntityManager.ServerTick(deltaTime);

        // Not by the clock: on a long line, or with one picture a second, the answer is still on its way.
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
        // An answer that got lost and was repeated tells an old time. The clock must not go back: until it had caught up, nobody would hear of this game.
        _networkTime = Math.Max(_networkTime, serverTime);
        _heartBeats.OnAnswered(clientTime);
    }

    /// <summary>Whether a message may leave this game.</summary>
    public virtual bool VerifyMessage<T>(T message) where T : WireRecord => true;

    /// <summary>The player may have to pick again. The reason is shown in any case.</summary>
    public abstract void HandleUnsuccessfulJoinVehicle(ErrorCode errorCode);

    /// <summary>The player can simply pick something else: what they cannot fly yet, what has no place on this map, or what the server cannot take.</summary>
    public static bool IsErrorCodeReshowPick(ErrorCode errorCode) => errorCode is ErrorCode.ErrorCodeAviationCd or
        ErrorCode.ErrorCodeKillForAviationUnsatisfied or ErrorCode.ErrorCodeNotSpawned or ErrorCode.ErrorCodeInvalidParam or ErrorCode.ErrorCodeInvalidData;

    /// <summary>The player's next vehicle is on its way into the battle.</summary>
    protected virtual void OnOwnVehicleGranted() { }

    /// <summary>Asks for a vehicle. Another one may be asked for at any time; the same again only if the server does not answer.</summary>
    public void PickVehicle(string vehicleGuid)
    {
        if (_requestedVehicleGuid == vehicleGuid && GameTime.RealNow - _requestedAt < RequestTimeout)
            return;

        (_requestedVehicleGuid, _requestedAt) = (vehicleGuid, GameTime.RealNow);
        SendBattleMessageHelper.CmdPlayerJoinVehicle(vehicleGuid);
    }

    /// <summary>The server has refused the player's vehicle.</summary>
    public void RefuseVehicle(ErrorCode errorCode)
    {
        _requestedVehicleGuid = null;
        HandleUnsuccessfulJoinVehicle(errorCode);
        GameErrorCodeHelper.Handle(errorCode);
    }

    public void AddNewPlayer(BattlePlayerState state) => PlayerEntityManager.AddPlayer(state);
    public void RemovePlayer(uint playerId) => PlayerEntityManager.RemovePlayer(playerId);

    /// <summary>From now on that player's game decides about hits.</summary>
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
    /// The player's side comes first; who is on neither sees nothing. Whoever joins a running battle may know the score before the
    /// displays have loaded.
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

    /// <summary>The battle is decided. Its result stays until the player leaves; nobody needs the line any more.</summary>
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
