/*
 * Checks how the lobby forms matches from queued players: who plays together, with which vehicles
 * and map, and what the players hear when they leave or no room can be opened. Most tests call
 * Queue, which logs a player in, sends the request and consumes the confirmation, and then move
 * the clock with Pass. Ten players who suit each other start almost at once, while smaller groups
 * wait about 20 seconds and get bots for the empty places. Follow then takes a player to the
 * assigned room, after which Ticket and Snapshot can be inspected.
 */
using GServerSharedLibs.Lib;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Network.ServerRpc;
using Xunit;

namespace Vantrel.Tests;

public sealed class MatchTests : IDisposable
{
    private readonly TestCluster _cluster = new();

    public void Dispose() => _cluster.Dispose();

    /// <summary>The ten players start at once even if they queued behind a player with whom they cannot play.</summary>
    [Fact]
    public void Ten_queued_players_start_at_once_with_their_own_vehicles()
    {
        ScriptedPlayer modder = Queue("modder", ["modded tank"]);
        ScriptedPlayer[] players = [.. Enumerable.Range(0, 10).Select(number => Queue($"player {number}", [$"tank {number}"], lacks: ["modded tank"]))];
        // The last player sees 11 in the queue, because the modder counts as well although he
        // cannot play with the others.
        Assert.Equal(11, players[9].Lobby.Take<RspLobbyMatchInfo>().MatchInfo!.Rank46Player);
        _cluster.Pass(2);
        foreach (ScriptedPlayer player in players)
        {
            // The start of a match also ends the time in the queue, which the lobby reports with
            // the same response as a cancellation.
            Assert.Equal(EMatchResponse.EMatchResponseCancel, player.Lobby.Take<RspMatch>().MatchResponse);
            player.Follow();
        }

        OneRoom room = players[0].Ticket.OneRoom!;
        // The room offers one vehicle from each of the ten players, and no bots are needed.
        Assert.Equal(("Auto-Matched", 10, 0u), (room.RoomInfo!.RoomName, room.VehicleInfos.Count, room.BattleModeSetting!.BaseGameBattleSetting!.BotNumber));
        VehicleQueue own = Assert.Single(players[3].Snapshot.MainPlayerState!.VehicleQueue!.Vehicles);
        Assert.Equal(("tank 3", 1), (own.VehicleInfo!.Guid, own.UseNumber));
        // Ten players are split evenly, so five of them are red.
        Assert.Equal(5, players[9].Snapshot.BattlePlayerStates.Count(static state => state.Team == ETeam.ETeamRed));
        Assert.False(modder.Lobby.Has<RspConnectBattleServer>());
    }

    [Fact]
    public void Missing_content_does_not_keep_other_players_from_a_match()
    {
        string[] mods = ["modded tank", "modded map", "other mod"];
        ScriptedPlayer cora = Queue("Cora", ["modded tank"], "modded map"), old = Queue("Dan", ["veteran"], rank: 15);
        // The second between the two groups lets Cora and Dan reach the waiting limit first. Their
        // searches must fail without using up the players who came later.
        _cluster.Pass(1);
        ScriptedPlayer anna = Queue("Anna", ["tank"], lacks: mods), ben = Queue("Ben", ["tank", "other mod"], "modded map", lacks: ["modded tank"]);
        ScriptedPlayer eve = Queue("Eve", ["tank"], lacks: mods), frozen = Queue("Finn", ["light tank"]);
        frozen.IsFrozen = true;
        // Cora has now waited 19.9 seconds and must still be in the queue. The next step brings
        // her to 21.1 and the later players to 20.1, so the limit has passed for both groups.
        _cluster.Pass(18.9);
        Assert.False(cora.Lobby.Has<RspConnectBattleServer>());

        // Cora and Dan came first and find nobody to play with, but do not wait for ever.
        _cluster.Pass(1.2);
        Assert.Equal(["modded tank"], VehiclesOf(cora));
        // Dan's rank of 15 keeps him apart from the players of rank 5. He starts alone, and nine
        // bots fill the room up to ten.
        Assert.Equal(9u, old.Follow().Ticket.OneRoom!.BattleModeSetting!.BaseGameBattleSetting!.BotNumber);

        // Ben's other tank is left out, and they fight on a map that all have.
        Assert.Equal(["tank"], VehiclesOf(anna));
        Assert.Equal("map", anna.Ticket.OneRoom!.MapInfo!.Guid);
        Assert.Equal(anna.Ticket.RoomUid, ben.Follow().Ticket.RoomUid);
        Assert.Equal(anna.Ticket.RoomUid, eve.Follow().Ticket.RoomUid);
        Assert.Single(ben.Snapshot.MainPlayerState!.VehicleQueue!.Vehicles);
        // Finn's rank and tank would suit the others, but his client is frozen, so he must not be
        // put into their room.
        Assert.NotEqual(anna.Ticket.RoomUid, frozen.Follow().Ticket.RoomUid);

        // Players who lack each other's maps meet on the map of an earlier match.
        ScriptedPlayer gus = Queue("Gus", ["tank"], "map of Gus", lacks: ["map of Hal"]), hal = Queue("Hal", ["tank"], "map of Hal", lacks: ["map of Gus"]);
        _cluster.Pass(21);
        Assert.Equal(gus.Follow().Ticket.RoomUid, hal.Follow().Ticket.RoomUid);
        Assert.Equal("map", hal.Ticket.OneRoom!.MapInfo!.Guid);

        static IEnumerable<string> VehiclesOf(ScriptedPlayer player) => player.Follow().Ticket.OneRoom!.VehicleInfos.Select(static vehicle => vehicle.Guid);
    }

    [Fact]
    public void Leaving_the_match_queue_is_confirmed()
    {
        ScriptedPlayer anna = Queue("Anna", ["tank"]);
        anna.Tell(new CmdCancelMatch());
        Assert.Equal(EMatchResponse.EMatchResponseCancel, anna.Lobby.Take<RspMatch>().MatchResponse);
        // This is well beyond the 20 seconds after which a player who still waited would have been
        // given a room.
        _cluster.Pass(30);
        Assert.False(anna.Lobby.Has<RspConnectBattleServer>());
    }

    [Fact]
    public void A_player_who_leaves_the_queue_while_the_room_opens_is_not_sent_there()
    {
        using var cluster = new TestCluster(battleServers: 0);
        ScriptedPlayer anna = cluster.Enter("Anna");
        // The handler below refers to the server itself, so the variable has to exist before the
        // peer is created.
        ScriptedPeer server = null!;
        server = new ScriptedPeer("battle server")
        {
            OnHeard = message =>
            {
                if (message is not CmdCreateBattleServerRoom order)
                    return;
                // Anna's cancellation arrives after the lobby has ordered the room and before the
                // battle server confirms it. The confirmation must then not send her there.
                cluster.Lobby.Receive(anna.Lobby, new CmdCancelMatch());
                cluster.Lobby.Receive(server, new RspCreateBattleServerRoom { ErrorCode = ErrorCode.ErrorCodeSuccess, RoomUid = order.RoomUid });
            }
        };
        cluster.Lobby.Connect(server);
        cluster.Lobby.Receive(server, new CmdAddBattleServer { BattleServer = new BattleServer(), ContainerGuid = "1", BattleLib = LibVersion.BattleVersion, RegisterSecret = cluster.Keys.RegisterSecret });
        anna.Tell(new CmdJoinMatch { PickMap = new MapMiscInfo { Guid = "map" }, PickVehicles = { ScriptedPlayer.Vehicle("tank") } });
        cluster.Pass(21);
        // Reading Heard instead of taking single answers also shows that the cancellation was
        // confirmed exactly once.
        Assert.Equal([EMatchResponse.EMatchResponseInQueue, EMatchResponse.EMatchResponseCancel], anna.Lobby.Heard.OfType<RspMatch>().Select(static answer => answer.MatchResponse));
        Assert.False(anna.Lobby.Has<RspConnectBattleServer>());
    }

    [Fact]
    public void Without_battle_servers_queued_players_get_an_error()
    {
        using var cluster = new TestCluster(battleServers: 0);
        ScriptedPlayer anna = cluster.Enter("Anna");
        anna.Tell(new CmdJoinMatch { PickMap = new MapMiscInfo { Guid = "map" }, PickVehicles = { ScriptedPlayer.Vehicle("tank") } });
        Assert.Equal(EMatchResponse.EMatchResponseInQueue, anna.Lobby.Take<RspMatch>().MatchResponse);
        cluster.Pass(21);
        // The error comes first and the end of the queueing follows as a separate answer, so the
        // client knows that it is no longer waiting.
        Assert.Equal(ErrorCode.ErrorCodeBattleDown, anna.Lobby.Take<RspMatch>().ErrorCode);
        Assert.Equal(EMatchResponse.EMatchResponseCancel, anna.Lobby.Take<RspMatch>().MatchResponse);
    }

    /// <summary>Players cannot control soldiers online. A soldier would stand still for the whole match.</summary>
    [Fact]
    public void A_line_up_of_soldiers_only_is_refused_in_the_match_queue()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna");
        anna.Tell(new CmdJoinMatch { PickMap = new MapMiscInfo { Guid = "map" }, PickVehicles = { ScriptedPlayer.Vehicle("soldier", EVehicleType.EVehicleTypeUnspecified) } });
        // The refusal comes straight away, without any time passing, so such a player does not
        // enter the queue.
        Assert.Equal(ErrorCode.ErrorCodeInvalidParam, anna.Lobby.Take<RspMatch>().ErrorCode);
    }

    /// <summary>
    /// Queues a player on the shared cluster. The content that the player lacks is set before the
    /// request is sent, and null means that nothing is missing. Taking the confirmation here lets
    /// the tests read the next RspMatch as news. Names must differ within a test, since a second
    /// login under the same name would end the first session.
    /// </summary>
    private ScriptedPlayer Queue(string name, string[] vehicles, string map = "map", int rank = 5, string[]? lacks = null)
    {
        ScriptedPlayer player = _cluster.Enter(name);
        player.Lacks = lacks ?? [];
        var request = new CmdJoinMatch { PickMap = new MapMiscInfo { Guid = map } };
        request.PickVehicles.AddRange(vehicles.Select(vehicle => ScriptedPlayer.Vehicle(vehicle, rank: rank)));
        player.Tell(request);
        Assert.Equal(EMatchResponse.EMatchResponseInQueue, player.Lobby.Take<RspMatch>().MatchResponse);
        return player;
    }
}
