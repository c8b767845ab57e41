/*
 * Plays whole battles in one headless game against a server that runs inside the test process.
 * Open logs in to the lobby, creates a room and returns once BattleService.G exists; only then can
 * Pick or the deploy panel put the player into a vehicle. Abandon gives up the vehicle but stays
 * in the battle, while Leave ends the battle and goes back to the garage. Nothing moves in the
 * game unless a test advances it, so the waits are made with RunUntil and a time limit.
 */
using System.Numerics;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Frontend.Runtime.Impl.GameImpl.Helper.Message;
using Frontend.Runtime.Impl.GameImpl.Helper.Payload;
using Frontend.Runtime.Impl.GameImpl.Manager;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Options;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.Replay;
using Vantrel.Data;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.Replays;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.Workshop;
using Xunit;

namespace Vantrel.Tests;

/// <summary>A real game on a real server.</summary>
public sealed class OneGameOnlineTests : IAsyncLifetime
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so each test starts its own game,
    /// before InitializeAsync starts the server.
    /// </summary>
    private readonly HeadlessGame _game = HeadlessGame.Start(seed: 1, isPaced: true);
    private TestServer _server = null!;

    public async ValueTask InitializeAsync() => _server = await TestServer.StartAsync();

    public async ValueTask DisposeAsync()
    {
        // The client goes before the server it is connected to. Open has set the server address
        // through a static call, so the empty list takes it back for whatever runs next.
        _game.Dispose();
        Servers.Configure([]);
        await _server.DisposeAsync();
    }

    [Fact]
    public void A_battle_with_bots_runs_from_the_first_vehicle_to_the_result()
    {
        Recording.Choose(EReplayOption.replay_quality);
        // Open picks its tanks from the vehicle list, so the roster has to be complete before it
        // is called.
        _game.RunUntil(() => Roster.All.Length >= Roster.Count, atMostSeconds: 30);
        Open(room => LobbyCreateRoomPayloadHelper.CreateTotalWarRoom(room, isEndless: false, isPve: false), bots: 5);
        Pick();
        // Five bots and the player make six living vehicles.
        _game.RunUntil(() => GameModeManager.Instance.GetBattlePlayerList().Count(static player => player.IsAlive) == 6, atMostSeconds: 30);

        // This game drives the bots, so it must see them move.
        var starts = GameModeManager.Instance.GetBattlePlayerList().FindAll(static player => !player.IsLocalPlayer())
            .ConvertAll(static player => (player.Vehicle, Place: player.Vehicle!.GetPlayerPosition()));
        // The straight distance from the start counts, and all bots must be beyond 20 in the same
        // check. A bot that only circles around its start does not pass.
        _game.RunUntil(() => starts.TrueForAll(static start => Vector3.Distance(start.Vehicle!.GetPlayerPosition(), start.Place) > 20), atMostSeconds: 40);

        var heard = new List<string>();
        // The listener is added before the order is sent, so that a quick answer cannot be missed.
        VtrEventManager.AddListener<BattleChatReceiveEvent>(line => heard.Add(line.Message));
        VtrEventManager.DispatchEvent(new ClientTacticActionClickEvent { ClientTacticAction = EClientTacticAction.AttackBwd });
        _game.RunUntil(() => heard.Any(static line => line.EndsWith(": Fall back", StringComparison.Ordinal)), atMostSeconds: 5);

        Abandon();
        // Abandoning leads back to the choice of vehicles, not out of the battle. A second tank is
        // therefore picked and abandoned in the same war.
        _game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 30);
        Pick();
        Abandon();

        // The bots take their time to end the war, so the test lowers the limit.
        _server.App.Services.GetRequiredService<IOptions<BattleSettings>>().Value.TotalWarKills = 0;
        // IOptions hands out one cached settings object, so the lower limit needs no restart of
        // the server.
        _game.RunUntil(static () => GameModeManager.Instance.IsBattleResulted, atMostSeconds: 30);
        // The player has used two vehicles in this war, and two rewards are waiting.
        Assert.Equal((2, true), (BattleRewardData.battleRewardQueue.Count, BattleCountingRules.HasFought));
        GameModeManager.Instance.ExitGameMode();
        _game.GoOnToGarage();

        // The replay of the battle can be played.
        ReplayPlaybackGameMode replay = RecordedBattle.Play(_game, Assert.Single(ReplayRecordManager.GetReplayFiles()));
        _game.RunUntil(() => replay.Vehicles.Vehicles.Count() >= 5, atMostSeconds: 20);
        Assert.Empty(_game.Errors);
    }

    /// <summary>Tank and map came with the room. The player has neither.</summary>
    [Fact]
    public void A_friends_tank_and_map_appear_on_the_reward_screen_and_in_the_replay()
    {
        Recording.Choose(EReplayOption.replay_performance);
        _game.RunUntil(() => Roster.All.Length >= Roster.Count, atMostSeconds: 30);
        DIYMapUserDefined map = Yaml.Read<DIYMapUserDefined>(File.ReadAllText(Path.Combine(GamePaths.GameData, "examples/maps/Gull Harbour.yaml")))!;
        // The name also serves as the key of the map, both in the lookup for the room and in the
        // comparison at the end.
        map.definedName = "Friend's Harbour";
        MapDataManager.Instance.AddTemporaryDIYMap(map);
        DesignBuilder tank = DesignBuilder.Tank("t34_85", "is3");
        VehicleInfo built = VehicleInfoManager.Instance.GetVehicleInfoByGuid(tank.Register(), checkKey: true)!;
        // The room parameter from Open carries a standard map and four tanks. Both are replaced,
        // so the built tank is the only entry and Pick must take it.
        Open(room => LobbyCreateRoomPayloadHelper.CreatePartyRoom(room with { MapData = MapDataManager.Instance.GetMapDataByGuid(map.definedName)!, VehicleInfos = [built] }, canFire: true), bots: 0);
        // Map and tank are deleted here once the battle has been opened. From now on, the battle,
        // the reward screen and the replay can show them only with the data that came with the
        // room.
        MapDataManager.Instance.CleanAllTemporaryDIYap();
        VehicleInfoManager.Instance.RemovePersistentDIYVehicle(tank.Design.definedName);

        Pick();
        _game.RunRecorded(2);
        GameModeManager.Instance.ExitGameMode();
        Assert.Equal(tank.Design.definedName, _game.WaitForReward().vehicleName.Text);
        _game.GoOnToGarage();

        ReplayPlaybackGameMode replay = RecordedBattle.Play(_game, Assert.Single(ReplayRecordManager.GetReplayFiles()));
        _game.RunUntil(() => replay.Vehicles.Vehicles.Any(), atMostSeconds: 20);
        Assert.Equal((map.definedName, tank.Design.definedName), (MapDataManager.Instance.currentMap!.GetGuid(), replay.Vehicles.Vehicles.Single().Vehicle.VehicleName));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Several_battles_in_a_row_leave_nothing_behind()
    {
        _game.RunUntil(() => Roster.All.Length >= Roster.Count, atMostSeconds: 30);
        // Takes the first zone layout whose map is available in this game.
        string zones = ConfigAPI.GetCaptureZoneConfigs().First(static config => MapAPI.GetMapDataByGuid(config.mapGuid) is not null).guid;
        Open(room => LobbyCreateRoomPayloadHelper.CreateCaptureZoneRoom(room, new CaptureZoneRoomParameter(zones)), bots: 1);
        _game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.CAPTURE_ZONE_PANEL), atMostSeconds: 10);
        // This mode starts from its own panel, so the deploy button replaces Pick.
        _game.Click(_game.View<CaptureZonePanel_ViewBinding>().DeployButton);
        _game.RunUntil(BattleService.G!.IsMainPlayerLoaded, atMostSeconds: 30);
        CaptureZoneInfo own = CaptureZoneManager.Instance.GetCaptureZoneInfos().Find(static zone => zone.IsHeldBy(GameDataManager.PlayerTeam))!;
        Assert.True(Vector3.Distance(own.point, BattleService.G.GetPlayerPosition()) < 300);

        // This game drives the bot, and sends it to a zone.
        AbstractBattlePlayer bot = GameModeManager.Instance.GetBattlePlayerList().Find(static player => !player.IsLocalPlayer())!;
        // The pattern also covers the time when the bot has no vehicle or no tasks yet: it just
        // does not match, and the wait goes on.
        _game.RunUntil(() => bot.Vehicle is VehicleInitSystem { thinkLogic.Tasks: { } tasks } && tasks.TryGetTask(out CaptureZoneTask? task) && task.ZoneId > 0, atMostSeconds: 30);
        Leave();
        // The baseline is taken after a complete battle. Listeners that stay for good are thus
        // included, and only those that later battles add make the test fail.
        int listeners = VtrEventManager.ListenerCount;

        for (int i = 0; i < 2; i++)
        {
            Open(room => LobbyCreateRoomPayloadHelper.CreatePartyRoom(room, canFire: i == 0), bots: 0);
            // The zones of the first battle must not survive into a party, which has none.
            Assert.Empty(CaptureZoneManager.Instance.GetCaptureZoneInfos());
            Pick();
            IBaseFireSystem gun = PlayerGameData.playerIdentity!.baseInitSystem!.GetBaseFireSystems().First();
            // The factor is applied to a base of 1: it stays 1 in the first round, where firing is
            // allowed, and becomes 0 in the second, so that no reload time passes.
            Assert.Equal(i == 0 ? 1 : 0, gun.AmmoShellReloadDeltaTimeBuffedCoff.GetBuffValue(1));
            Leave();
            Assert.True(VtrEventManager.ListenerCount <= listeners);
        }

        Assert.Empty(_game.Errors);
    }

    /// <summary>
    /// Ends the battle and waits until its service is gone. The next Open waits for a service that
    /// is not null, and would return at once if the old one were still there.
    /// </summary>
    private void Leave()
    {
        GameModeManager.Instance.ExitGameMode();
        _game.GoOnToGarage();
        _game.RunUntil(static () => BattleService.G is null, atMostSeconds: 5);
        Assert.True(GameDataManager.OfflineMode.Get());
    }

    /// <summary>
    /// Drives the first vehicle of the room. Needs an open battle, since BattleService.G is null
    /// before.
    /// </summary>
    private void Pick()
    {
        BattleService.G!.PickVehicle(BattleService.RoomVehicleList[0].GetLoadGUID());
        _game.RunUntil(BattleService.G.IsMainPlayerLoaded, atMostSeconds: 30);
    }

    private void Abandon()
    {
        VtrEventManager.FastDispatchEvent<ModeMenuToggleEvent>();
        // Gives the menu time to appear before its button is clicked.
        _game.Run(0.3f);
        _game.Click(_game.View<GameModeMenu_ViewBinding>().AbandonButton);
        // Comparing with "not true" also ends the wait if the battle service itself has
        // disappeared.
        _game.RunUntil(() => BattleService.G?.IsMainPlayerLoaded() != true, atMostSeconds: 10);
    }

    /// <summary>
    /// Address and port must be set before the login, and the login must succeed before a room can
    /// be made. The caller's function turns the standard parameters into a room of the wanted mode.
    /// </summary>
    private void Open(Func<StandRoomParameter, Task<OneRoom?>> make, uint bots)
    {
        Servers.Configure(["--server", "127.0.0.1"]);
        LobbyKcpClientManager lobby = LobbyKcpClientManager.Instance;
        (lobby.ip, lobby.port) = ("127.0.0.1", (ushort)_server.App.Services.GetRequiredService<LobbyHost>().Port);
        Assert.True(Await(lobby.AsyncLogInLobby()));

        MapData map = MapDataManager.Instance.GetMapList(MapData.Mode.InfiniteMode)[0];
        // Keeps the first four ground vehicles that also start on the ground. The first of them is
        // the one that Pick drives.
        List<VehicleInfo> tanks = [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false).Where(static vehicle => vehicle.GetPreferSpawnPointType() == Vantrel.Core.ESpawnPointType.OnGround && vehicle.type == VehicleInfo.Type.Ground).Take(4)];
        OneRoom room = Await(make(new StandRoomParameter("Room", "", map, tanks, bots, AviationCd: 0, KillForAviation: 0)))!;
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        _game.RunUntil(() => BattleService.G is not null, atMostSeconds: 60);
    }

    /// <summary>
    /// Blocking on the task would stop the game, which has to run for the answer to arrive. Once
    /// the task is complete, GetResult returns at once, or throws the task's own exception.
    /// </summary>
    private T Await<T>(Task<T> task)
    {
        _game.RunUntil(() => task.IsCompleted, atMostSeconds: 20);
        return task.GetAwaiter().GetResult();
    }
}
