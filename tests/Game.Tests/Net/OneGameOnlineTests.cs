using Frontend.Runtime.Impl.GameImpl.Battle;
using Frontend.Runtime.Impl.GameImpl.Helper.Message;
using Frontend.Runtime.Impl.GameImpl.Helper.Payload;
using Frontend.Runtime.Impl.GameImpl.Manager;
using Microsoft.Extensions.DependencyInjection;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Data;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>A real game on a real server.</summary>
public sealed class OneGameOnlineTests : IAsyncLifetime
{
    private readonly HeadlessGame _game = HeadlessGame.Start(seed: 1, isPaced: true);
    private TestServer _server = null!;

    public async ValueTask InitializeAsync() => _server = await TestServer.StartAsync();

    public async ValueTask DisposeAsync()
    {
        _game.Dispose();
        Servers.Configure([]);
        await _server.DisposeAsync();
    }

    [Fact]
    public void APlayerAndBotsFight()
    {
        _game.RunUntil(() => Roster.All.Length >= Roster.Count, atMostSeconds: 30);
        Open(room => LobbyCreateRoomPayloadHelper.CreateTotalWarRoom(room, isEndless: false, isPve: false), bots: 5);
        AbstractNetBattleGameMode battle = BattleService.G!;

        battle.PickVehicle(BattleService.RoomVehicleList[0].GetLoadGUID());
        _game.RunUntil(battle.IsMainPlayerLoaded, atMostSeconds: 30);
        _game.RunUntil(() => GameModeManager.Instance.GetBattlePlayerList().Count(static player => player.IsAlive) == 6, atMostSeconds: 30);
        var places = GameModeManager.Instance.GetBattlePlayerList().ToDictionary(static player => player, static player => player.Vehicle!.GetPlayerPosition());
        _game.RunUntil(() => places.All(start => start.Key.IsLocalPlayer() || System.Numerics.Vector3.Distance(start.Key.Vehicle!.GetPlayerPosition(), start.Value) > 20), atMostSeconds: 40);
        Assert.Empty(_game.Errors);
    }

    private void Open(Func<StandRoomParameter, Task<OneRoom?>> make, uint bots)
    {
        Servers.Configure(["--server", "127.0.0.1"]);
        LobbyKcpClientManager lobby = LobbyKcpClientManager.Instance;
        (lobby.ip, lobby.port) = ("127.0.0.1", (ushort)_server.App.Services.GetRequiredService<LobbyHost>().Port);
        Assert.True(Await(lobby.AsyncLogInLobby()));

        MapData map = MapDataManager.Instance.GetMapList(MapData.Mode.InfiniteMode)[0];
        List<VehicleInfo> tanks = [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false).Where(static vehicle => vehicle.GetPreferSpawnPointType() == Vantrel.Core.ESpawnPointType.OnGround && vehicle.type == VehicleInfo.Type.Ground).Take(4)];
        OneRoom room = Await(make(new StandRoomParameter("Room", "", map, tanks, bots, AviationCd: 0, KillForAviation: 0)))!;
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        _game.RunUntil(() => BattleService.G is not null, atMostSeconds: 60);
    }

    private T Await<T>(Task<T> task)
    {
        _game.RunUntil(() => task.IsCompleted, atMostSeconds: 20);
        return task.GetAwaiter().GetResult();
    }
}
