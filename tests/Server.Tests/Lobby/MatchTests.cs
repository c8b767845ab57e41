using GServerSharedLibs.Lib;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Network.ServerRpc;
using Xunit;

namespace Vantrel.Tests;

public sealed class MatchTests : IDisposable
{
    private readonly TestTown _town = new();

    public void Dispose() => _town.Dispose();

    [Fact]
    public void TenStartAtOnceAndBringTheirOwnVehicles()
    {
        ScriptedPlayer[] players = [.. Enumerable.Range(0, 10).Select(number => Queue($"player {number}", $"tank {number}"))];
        Assert.Equal(10, players[9].Lobby.Take<RspLobbyMatchInfo>().MatchInfo!.Rank46Player);
        _town.Turn();
        foreach (ScriptedPlayer player in players)
            Answer(player, expectedVehicles: 9);

        foreach (ScriptedPlayer player in players)
        {
            _town.Turn();
            Assert.Equal(EMatchResponse.EMatchResponseCancel, player.Lobby.Take<RspMatch>().MatchResponse);
            player.Follow();
        }

        OneRoom room = players[0].Ticket.OneRoom!;
        Assert.Equal(("Auto-Matched", "map of player 0", 10, 0u), (room.RoomInfo!.RoomName, room.MapInfo!.Guid, room.VehicleInfos.Count, room.BattleModeSetting!.BaseGameBattleSetting!.BotNumber));
        VehicleQueue own = Assert.Single(players[3].Snapshot.MainPlayerState!.VehicleQueue!.Vehicles);
        Assert.Equal(("tank 3", 1), (own.VehicleInfo!.Guid, own.UseNumber));
        Assert.Equal(5, players[9].Snapshot.BattlePlayerStates.Count(static state => state.Team == ETeam.ETeamRed));
    }

    [Fact]
    public void WhoeverLacksSomethingGetsAMatchOfTheirOwn()
    {
        ScriptedPlayer anna = Queue("Anna", "tank"), ben = Queue("Ben", "tank"), cora = Queue("Cora", "modded tank"), old = Queue("Dan", "veteran", rank: 15);
        _town.Pass(19);
        Assert.False(anna.Lobby.Has<RspCanMatch>());
        _town.Pass(1.5);
        Answer(anna, expectedVehicles: 2);
        Answer(cora, expectedVehicles: 1, hasAll: false);

        // Ben's game does not answer at all. Whoever has nobody of their rank starts without questions.
        Assert.Equal(9u, old.Follow().Ticket.OneRoom!.BattleModeSetting!.BaseGameBattleSetting!.BotNumber);
        Assert.False(anna.Lobby.Has<RspConnectBattleServer>());
        _town.Pass(5);
        anna.Follow();
        Assert.Equal(["tank"], anna.Ticket.OneRoom!.VehicleInfos.Select(static vehicle => vehicle.Guid));

        // The two others are asked about each other, and in the end play alone.
        _town.Pass(20);
        Assert.NotEqual(ben.Follow().Ticket.RoomUid, cora.Follow().Ticket.RoomUid);
    }

    [Fact]
    public void LeavingTheQueueIsConfirmed()
    {
        ScriptedPlayer anna = Queue("Anna", "tank");
        anna.Tell(new CmdCancelMatch());
        Assert.Equal(EMatchResponse.EMatchResponseCancel, anna.Lobby.Take<RspMatch>().MatchResponse);
        _town.Pass(30);
        Assert.False(anna.Lobby.Has<RspConnectBattleServer>());
    }

    [Fact]
    public void WhoeverLeavesWhileTheRoomIsOpenedIsNotSentThere()
    {
        using var town = new TestTown(battleServers: 0);
        ScriptedPlayer anna = town.Enter("Anna");
        ScriptedPeer server = null!;
        server = new ScriptedPeer("battle server")
        {
            OnHeard = message =>
            {
                if (message is not CmdCreateBattleServerRoom order)
                    return;
                town.Lobby.Receive(anna.Lobby, new CmdCancelMatch());
                town.Lobby.Receive(server, new RspCreateBattleServerRoom { ErrorCode = ErrorCode.ErrorCodeSuccess, RoomUid = order.RoomUid });
            }
        };
        town.Lobby.Connect(server);
        town.Lobby.Receive(server, new CmdAddBattleServer { BattleServer = new BattleServer(), ContainerGuid = "1", BattleLib = LibVersion.BattleVersion, RegisterSecret = town.Keys.RegisterSecret });
        anna.Tell(new CmdJoinMatch { PickMap = new MapMiscInfo { Guid = "map" }, PickVehicles = { ScriptedPlayer.Vehicle("tank") } });
        town.Pass(21);
        Assert.Equal([EMatchResponse.EMatchResponseInQueue, EMatchResponse.EMatchResponseCancel], anna.Lobby.Heard.OfType<RspMatch>().Select(static answer => answer.MatchResponse));
        Assert.False(anna.Lobby.Has<RspConnectBattleServer>());
    }

    [Fact]
    public void WithoutBattleServersTheWaitingEndsWithAWord()
    {
        using var town = new TestTown(battleServers: 0);
        ScriptedPlayer anna = town.Enter("Anna");
        anna.Tell(new CmdJoinMatch { PickMap = new MapMiscInfo { Guid = "map" }, PickVehicles = { ScriptedPlayer.Vehicle("tank") } });
        Assert.Equal(EMatchResponse.EMatchResponseInQueue, anna.Lobby.Take<RspMatch>().MatchResponse);
        town.Pass(21);
        Assert.Equal(ErrorCode.ErrorCodeBattleDown, anna.Lobby.Take<RspMatch>().ErrorCode);
        Assert.Equal(EMatchResponse.EMatchResponseCancel, anna.Lobby.Take<RspMatch>().MatchResponse);
    }

    private ScriptedPlayer Queue(string name, string vehicle, int rank = 5)
    {
        ScriptedPlayer player = _town.Enter(name);
        player.Tell(new CmdJoinMatch { PickMap = new MapMiscInfo { Guid = $"map of {name}" }, PickVehicles = { ScriptedPlayer.Vehicle(vehicle, rank: rank) } });
        Assert.Equal(EMatchResponse.EMatchResponseInQueue, player.Lobby.Take<RspMatch>().MatchResponse);
        return player;
    }

    private static void Answer(ScriptedPlayer player, int expectedVehicles, bool hasAll = true)
    {
        RspCanMatch question = player.Lobby.Take<RspCanMatch>();
        Assert.Equal(expectedVehicles, question.PickVehicles.Count);
        player.Tell(new CmdConfirmCanMatch { PeerId = question.PeerId, MapCanMatch = true, VehicleCanMatch = hasAll });
    }
}
