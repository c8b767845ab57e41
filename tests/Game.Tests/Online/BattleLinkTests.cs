using Frontend.Runtime.Impl.GameImpl.Battle;
using Frontend.Runtime.Impl.GameImpl.Manager;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Core.OB;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests;

public sealed class BattleLinkTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(seed: 1, isPaced: true);
    private readonly ScriptedBattleServer _server = new();

    public BattleLinkTests() => _game.RunUntil(() => Roster.All.Length >= Roster.Count, atMostSeconds: 30);

    public void Dispose()
    {
        _game.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void The_client_follows_the_server_from_the_join_to_the_result()
    {
        CommonDataManager.Instance.GetGameModeSetting().ApplyGameModeSetting();
        GameData rulesBefore = GameDataManager.CurGameData;
        Recording.Choose(EReplayOption.replay_quality);
        var scores = new List<(int Friends, int Enemies)>();
        VtrEventManager.AddListener<GameModeUpdateGameScoreEvent>(score => scores.Add((score.FriendTeamScore, score.EnemyTeamScore)));

        OneRoom room = ScriptedBattleServer.Room();
        room.GameModeInfo!.IsMoonGravity = true;
        _server.Connect(room);
        CmdJoinBattleRoom join = _server.Await<CmdJoinBattleRoom>(_game);
        Assert.Equal(ScriptedBattleServer.RoomUid, join.RoomUid);
        Assert.Equal([1, 2, 3], join.JoinTicket);
        Assert.Empty(join.AccountInfo!.AccessToken);

        // A score from before the beginning of the battle must not be lost.
        _server.Say(new RspBroadcastModeScore { Score = new GameModeScore { RedTeamScore = 3, BlueTeamScore = 5 } });
        _game.Run(0.2f);
        Assert.Empty(scores);
        _server.Say(new RspJoinBattleRoom { ErrorCode = ErrorCode.ErrorCodeSuccess, BattleSnapshot = ScriptedBattleServer.Snapshot() });
        _game.RunUntil(() => scores.Contains((5, 3)), atMostSeconds: 5);

        AbstractNetBattleGameMode battle = BattleService.G!;
        Assert.Equal(TeamManager.Team.blue, GameDataManager.PlayerTeam);
        Assert.True(GameDataManager.IsLogicHostPlayer);
        Assert.False(GameDataManager.IsModuleMode);

        // The room's rules apply, whatever the player changes in the settings meanwhile.
        BattleRuleRows.Apply();
        Assert.False(GameDataManager.IsModuleMode);
        Assert.Equal(-3.5f, Physics.Gravity.Y);

        // A menu does not pause the battle, and the clock follows the server.
        GameModeManager.Instance.PauseGame();
        _server.Await<CmdHeartBeat>(_game);   // the first one is sent while the battle is still loading, in a frame that may take a second
        double clientTime = _server.Await<CmdHeartBeat>(_game).ClientTime;
        double sentAt = _game.Host.RealFrameStart - (battle.GetNetworkTime() - clientTime);
        _game.Run(0.3f);
        _server.Say(new RspHeartBeat { ClientTime = clientTime, ServerTime = 500.1 });
        _game.RunUntil(() => battle.GetNetworkTime() is > 500 and < 502, atMostSeconds: 5);
        Assert.InRange(battle.GetPing(), 150, (_game.Host.RealNow - sentAt) * 1000 / 2);
        GameModeManager.Instance.ContinueGame();

        VehicleInfo tank = BattleService.RoomVehicleList.First(static vehicle => vehicle.type == VehicleInfo.Type.Ground);
        battle.PickVehicle(tank.GetLoadGUID());
        VehicleInfoState wish = _server.Await<CmdPlayerJoinVehicle>(_game).VehicleInfo!;
        Assert.Equal((tank.GetLoadGUID(), 2), (wish.VehicleGuid, wish.TankJoinInfo!.FireExtinguisherCount));

        // The recording of a battle without a player or observer is not kept.
        OBService.Toggle();
        _game.Run(0.2f);

        _server.Say(new RspBattleResult { IsWin = true });
        _game.RunUntil(() => BattleService.G is null, atMostSeconds: 5);
        Assert.Same(battle, GameModeManager.Instance.GetGameMode());

        GameModeManager.Instance.ExitGameMode();
        Assert.True(GameDataManager.OfflineMode.Get());
        Assert.Equal(rulesBefore, GameDataManager.CurGameData);
        Assert.Equal(TeamManager.Team.red, GameDataManager.PlayerTeam);
        Assert.Equal((int)TeamManager.Team.blue, Recording.Read().Header.LocalPlayerTeam);
        Assert.Empty(_game.Errors);
    }

    [Theory]
    [InlineData(ErrorCode.ErrorCodeRoomFull, EBattleMode.EBattleModeTotalWar)]
    [InlineData(ErrorCode.ErrorCodeSuccess, (EBattleMode)6)]
    public void After_a_refused_join_the_player_is_in_the_garage_and_can_join_another_battle(ErrorCode answer, EBattleMode mode)
    {
        _server.Connect(ScriptedBattleServer.Room(mode));
        _server.Await<CmdJoinBattleRoom>(_game);
        _server.Say(new RspJoinBattleRoom { ErrorCode = answer, BattleSnapshot = ScriptedBattleServer.Snapshot() });
        _game.RunUntil(() => GarageManager.Instance.inGarage.Get() && !BattleKcpClientManager.Instance.IsConnected, atMostSeconds: 20);

        _server.Begin(_game, ScriptedBattleServer.Room(), ScriptedBattleServer.Snapshot());
        Assert.IsType<TotalWarNetGameMode>(GameModeManager.Instance.GetGameMode());
    }

    [Fact]
    public void A_lost_connection_ends_the_battle()
    {
        _server.Begin(_game, ScriptedBattleServer.Room(), ScriptedBattleServer.Snapshot());
        _server.Dispose();
        _game.RunUntil(() => !GameModeManager.HasActiveGameMode, atMostSeconds: 5);
        Assert.True(GameDataManager.OfflineMode.Get());
    }

    /// <param name="left">Number of vehicles left on joining. A player who rejoins may have none.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(0)]
    public void A_player_without_vehicles_left_in_a_match_becomes_a_spectator(int left)
    {
        OneRoom room = ScriptedBattleServer.Room(EBattleMode.EBattleModeStandardWar);
        room.BattleModeSetting!.OptStandardWarGameBattleSetting = new StandardWarGameBattleSetting();
        BattleSnapshot snapshot = ScriptedBattleServer.Snapshot();
        snapshot.MainPlayerState!.VehicleQueue = new UserVehicleQueue { Vehicles = { new VehicleQueue { VehicleInfo = new VehicleMiscInfo { Guid = "t34_85" }, UseNumber = left } } };
        _server.Begin(_game, room, snapshot);
        SpectatorPlugin view = GameModeManager.Instance.GetGameMode()!.GetPlugin<SpectatorPlugin>()!;
        if (left > 0)
        {
            _server.Say(new RspBroadcastPlayerJoinVehicle { ErrorCode = ErrorCode.ErrorCodeSuccess, TankVehicleState = ScriptedBattleServer.Tank(1, "t34_85") });
            _server.Say(new RspVehicleQueueUseNumber { VehicleGuid = "t34_85", UseNumber = 0 });
            _game.RunUntil(static () => BattleService.G!.IsMainPlayerLoaded(), atMostSeconds: 20);
            Assert.False(view.IsWatching);
            _server.Say(new RspBroadcastPlayerDestroyed { VehicleId = 1 });
        }

        _game.RunUntil(() => view.IsWatching, atMostSeconds: 15);
        Assert.Equal(LocalizationManager.Get("NoVehicleLeft"), _game.View<GameDialog_ViewBinding>().ToastLabel.Text);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_reviewer_only_watches()
    {
        OneRoom room = ScriptedBattleServer.Room(EBattleMode.EBattleModeReplay);
        room.BattleModeSetting!.OptReplayGameBattleSetting = new ReplayGameBattleSetting { BeReportedId = 3, BeReportedNickName = "Cheater" };
        BattleSnapshot snapshot = ScriptedBattleServer.Snapshot();
        snapshot.MainPlayerState!.SelfPlayerId = 999;
        _server.Begin(_game, room, snapshot);
        _game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.NET_REPORT_REPLAY_PANEL), atMostSeconds: 5);

        string tank = BattleService.RoomVehicleList.First(static vehicle => vehicle.type == VehicleInfo.Type.Ground).GetLoadGUID();
        _server.Say(new RspBroadcastPlayerJoinVehicle { ErrorCode = ErrorCode.ErrorCodeSuccess, TankVehicleState = ScriptedBattleServer.Tank(1, tank) });
        _game.RunUntil(static () => GameModeManager.Instance.GetBattlePlayerList().Exists(static player => player.IsAlive), atMostSeconds: 20);
        _game.Run(2);
        Assert.Null(_server.Take<WireRecord>());
        Assert.True(GameModeManager.Instance.GetGameMode()!.GetPlugin<SpectatorPlugin>()!.IsWatching);
        Assert.Null(GameModeManager.Instance.GetGameMode()!.GetPlugin<Vantrel.Core.GameMode.ReplayRecordPlugin>());
        Assert.Empty(_game.Errors);
    }
}
