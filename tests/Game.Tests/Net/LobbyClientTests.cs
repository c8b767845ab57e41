using Frontend.Runtime.Impl.GameImpl.Battle;
using Frontend.Runtime.Impl.GameImpl.Helper.Message;
using Frontend.Runtime.Impl.GameImpl.Helper.Payload;
using Frontend.Runtime.Impl.GameImpl.Lobby;
using Frontend.Runtime.Impl.GameImpl.Manager;
using Microsoft.Extensions.DependencyInjection;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>The game and the real server, over loopback.</summary>
public sealed class LobbyClientTests : IDisposable
{
    private readonly TestServer _server = TestServer.StartAsync().GetAwaiter().GetResult();
    private readonly HeadlessGame _game;

    public LobbyClientTests()
    {
        File.WriteAllText(Path.Combine(GamePaths.User, Servers.FileName), RecordJson.Write(new Servers.ServerList
        {
            servers = [new ServerEntry { web = _server.Address, lobbyPort = _server.App.Services.GetRequiredService<LobbyHost>().Port }]
        }));
        Servers.Configure([]);
        _game = HeadlessGame.Start(1, isPaced: true);
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, 60);
    }

    public void Dispose()
    {
        _game.Dispose();
        File.Delete(Path.Combine(GamePaths.User, Servers.FileName));
        Servers.Configure([]);
        _server.DisposeAsync().AsTask().GetAwaiter().GetResult();
    }

    [Fact]
    public void A_guest_opens_a_room_and_fights_there()
    {
        Assert.True(Await(LobbyKcpClientManager.Instance.AsyncLogInLobby()), $"{LobbyService.LastLogInErrorCode} {LobbyService.LogInStage} {string.Join('\n', _game.Errors)}");
        Assert.StartsWith("Guest ", LobbyService.UserProfile!.NickName);

        var choice = new StandRoomParameter("Evening round", "", MapDataManager.Instance.GetMapList(MapData.Mode.HostRandom)[0],
            [TestField.Info("t34_85")], BotNumber: 2, AviationCd: 0, KillForAviation: 0);
        OneRoom room = Await(LobbyCreateRoomPayloadHelper.CreateTotalWarRoom(choice, isEndless: false, isPve: false))!;
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        _game.RunUntil(() => BattleService.G is not null, 60);
        BattleService.G!.PickVehicle("t34_85");
        _game.RunUntil(() => BattleService.G.IsMainPlayerLoaded(), 30);
        _game.Run(20);
        Assert.Empty(_game.Errors);
    }

    private T Await<T>(Task<T> task)
    {
        _game.RunUntil(() => task.IsCompleted, 60);
        return task.GetAwaiter().GetResult();
    }
}
