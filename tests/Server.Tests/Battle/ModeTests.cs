/*
 * Tests the rules of the battle modes: when a battle is won or lost, which vehicles a player may
 * still take, how bots fill places and how zones are captured. Scripted players act against a
 * TestCluster whose clock the tests move themselves. They reach a battle in one of two ways: Open
 * and Join use a room directly, while Queue only asks for a match, which Follow enters after Pass
 * has let some time go by. Where vehicles are driven, the first player in the room calls Survey
 * before anyone calls Drive or Ask. Results are read from the messages in Battle and Lobby and
 * from the Snapshot.
 */
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class ModeTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of this class for each test case, so settings changed on the
    /// cluster, such as TotalWarKills, do not reach the next test.
    /// </summary>
    private readonly TestCluster _cluster = new();

    public void Dispose() => _cluster.Dispose();

    [Fact]
    public void Enough_kills_win_a_total_war_and_giving_up_an_undamaged_vehicle_costs_nothing()
    {
        _cluster.BattleSettings.TotalWarKills = 2;
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        // Nobody has been hit yet, so the score starts at the number of kills needed, here 2, and
        // not at zero.
        Assert.Equal(2, ben.Snapshot.GameModeState!.BaseGameModeState!.Score!.RedTeamTotalScore);
        // Rounds 0 to 2 give up an undamaged vehicle and score nothing. Rounds 3 and 4 give it up
        // after a hit and bring the two points that win the battle.
        for (int i = 0; i < 5; i++)
        {
            // A player who was hit cannot deny the enemy the point by giving up.
            ben.Drive();
            if (i >= 3)
                anna.Hit(ben.VehicleId);
            // This runs before Ben gives up. In the last round only one of the two points has been
            // scored by then, so the battle must still be going on.
            Assert.False(anna.Battle.Has<RspBattleResult>());
            ben.Fight(new CmdPlayerAbandonVehicle { VehicleId = ben.VehicleId });
            _cluster.Pass(1);
        }

        Assert.True(anna.Battle.Take<RspBattleResult>().IsWin);
        Assert.False(ben.Battle.Take<RspBattleResult>().IsWin);
        ben.Tell(new CmdListRoom());
        Assert.Empty(ben.Lobby.Take<RspListRoom>().Rooms);
    }

    /// <summary>
    /// The value called minutes is used as seconds: 900 is a quarter of an hour, and 99 * 60 = 5940
    /// is the 99 minutes that an endless battle still has as its limit.
    /// </summary>
    [Theory]
    [InlineData(false, 900)]
    [InlineData(true, 99 * 60)]
    public void A_draw_counts_as_a_defeat_for_both_teams(bool isEndless, double minutes)
    {
        OneRoom room = ScriptedPlayer.NewRoom();
        room.BattleModeSetting!.OptTotalWarSetting = new TotalWarGameBattleSetting { IsEndless = isEndless };
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(room), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        // The last argument is a tolerance, so the time left may differ by up to one second.
        Assert.Equal(minutes, ben.Snapshot.GameModeState!.OptTotalWarGameModeState!.LeftTime, 1.0);
        // The clock jumps over the whole battle at once, and the following Turn lets the cluster
        // act on it. Nobody has scored, so time runs out on a draw.
        _cluster.Time.Advance(TimeSpan.FromSeconds(minutes));
        _cluster.Turn();
        Assert.False(anna.Battle.Take<RspBattleResult>().IsWin);
        Assert.False(ben.Battle.Take<RspBattleResult>().IsWin);
    }

    [Fact]
    public void In_battles_against_bots_all_players_are_on_one_team()
    {
        OneRoom room = ScriptedPlayer.NewRoom(bots: 3);
        room.BattleModeSetting!.OptTotalWarSetting = new TotalWarGameBattleSetting { IsPve = true };
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(room), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        Assert.All(ben.Snapshot.BattlePlayerStates, static state => Assert.Equal(state.IsBot ? ETeam.ETeamBlue : ETeam.ETeamRed, state.Team));
    }

    [Fact]
    public void Without_weapons_in_a_party_shots_and_hits_are_not_passed_on()
    {
        OneRoom room = ScriptedPlayer.NewRoom(EBattleMode.EBattleModeParty);
        // The party setting keeps its default values, and with these the server is expected to
        // hold back weapon messages.
        room.BattleModeSetting!.OptPartyGameBattleSetting = new PartyGameBattleSetting();
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(room).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        anna.Hit(ben.VehicleId);
        anna.Fight(new CmdPlayerFire { VehicleId = anna.VehicleId });
        // Ben joined before the hit and the shot, so he would have heard of either if it had been
        // passed on.
        Assert.Empty(ben.Battle.Heard);
    }

    [Fact]
    public void A_standard_war_is_lost_with_the_teams_last_vehicle()
    {
        ScriptedPlayer anna = Queue("Anna", "light", "heavy"), ben = Queue("Ben", "tank");
        // Two players do not fill a match of ten, so the queue has to wait before it starts one
        // with bots. Tests that queue as many players as MatchPlayers asks for need only one
        // second.
        _cluster.Pass(20.1);
        anna.Follow().Survey();
        ben.Follow();

        // Four bots on each side fill the places, each with three lives.
        Assert.Equal(8, ben.Snapshot.BattlePlayerStates.Count(static state => state.IsBot));
        anna.Drive("light");
        anna.Fight(new CmdPlayerAbandonVehicle { VehicleId = anna.VehicleId });
        // Each queued vehicle can be used once here, so "light" is spent. "tank" was never in
        // Anna's queue and gets the same answer.
        Assert.Equal(ErrorCode.ErrorCodeNoUseTime, anna.Ask("light").ErrorCode);
        Assert.Equal(ErrorCode.ErrorCodeNoUseTime, anna.Ask("tank").ErrorCode);
        anna.Drive("heavy");
        // Ben loses his only vehicle before the count starts, so from here on his team lives on
        // its bots alone.
        ben.Drive().Fight(new CmdPlayerAbandonVehicle { VehicleId = ben.VehicleId });

        uint[] blueBots = [.. ben.Snapshot.BattlePlayerStates.Where(state => state.IsBot && state.Team == ben.Team).Select(static state => state.PlayerId)];
        int losses = 0;
        // The limit lets the count go past 12, so a battle that outlasts the twelfth loss leaves
        // the loop and fails the check below.
        while (!anna.Battle.Has<RspBattleResult>() && losses <= 12)
        {
            anna.Fight(new CmdHeartBeat());
            // Entered maps a vehicle's id to the id of the player in it. The copy made by ToArray
            // lets the loop remove entries while it walks through them.
            foreach (uint bot in anna.Entered.Where(entry => blueBots.Contains(entry.Value)).Select(static entry => entry.Key).ToArray())
            {
                anna.Fight(new CmdHostPlayerDestroyed { VehicleId = bot });
                // Without this, the same wreck would be reported and counted again in the next
                // round. A bot's next vehicle appears as a new entry.
                anna.Entered.Remove(bot);
                losses++;
            }

            _cluster.Pass(1);
        }

        // Four bots with three lives each make 12 losses.
        Assert.Equal(12, losses);
        Assert.True(anna.Battle.Take<RspBattleResult>().IsWin);
    }

    /// <summary>Of four players, one joins late, one joins and leaves, and one takes long to choose.</summary>
    [Fact]
    public void Bots_replace_players_who_never_join_a_match()
    {
        _cluster.Settings.MatchPlayers = 4;
        ScriptedPlayer anna = Queue("Anna", "tank"), ben = Queue("Ben", "tank"), cora = Queue("Cora", "tank"), dan = Queue("Dan", "tank");
        _cluster.Pass(1);
        anna.Follow().Survey().Drive();
        ben.Follow();
        cora.Follow().LeaveBattle();
        // Cora has left and Dan has not come, but their places stay open until the gathering time
        // is over.
        Assert.DoesNotContain(ben.Snapshot.BattlePlayerStates, static state => state.IsBot);

        _cluster.Pass(_cluster.BattleSettings.StandardWarGathering);
        BattlePlayerState[] bots = [.. ben.Battle.TakeAll<RspBroadcastNewPlayerJoinBattleRoom>().Select(static news => news.NewJoinedBattlePlayerState!).Where(static state => state.IsBot)];
        // Two of the four places are empty, one on each side, so one bot joins each team. Order
        // sorts by the enum's value, which puts red first.
        Assert.Equal([ETeam.ETeamRed, ETeam.ETeamBlue], bots.Select(static bot => bot.Team).Order());
        _cluster.Pass(1);
        Assert.All(bots, bot => Assert.Contains(bot.PlayerId, anna.Entered.Values));
        Assert.False(anna.Battle.Has<RspBattleResult>());

        // Dan's game only needed long to load. He gets his place back from a bot.
        dan.Follow();
        // The last removal is the one that Dan's arrival caused. Cora's leaving came earlier and
        // may have been announced as well.
        uint gone = anna.Battle.TakeAll<RspBroadcastRemovePlayerFromBattleRoom>()[^1].PlayerId;
        Assert.Equal(dan.Team, Assert.Single(bots, bot => bot.PlayerId == gone).Team);
        // Dan replaces a bot instead of adding a fifth player, so both sides still count two.
        Assert.Equal([2, 2], dan.Snapshot.BattlePlayerStates.CountBy(static state => state.Team).Select(static side => side.Value));
        dan.Drive();
    }

    [Fact]
    public void A_player_who_rejoins_a_match_returns_to_their_team()
    {
        _cluster.Settings.MatchPlayers = 4;
        ScriptedPlayer anna = Queue("Anna", "tank"), ben = Queue("Ben", "tank");
        Queue("Cora", "tank");
        Queue("Dan", "tank");
        _cluster.Pass(1);

        // Anna leaves before the second player joins, and Ben after bots have taken the places of those who never come. Both return to their
        // side.
        anna.Follow().Survey();
        ETeam side = anna.Team;
        anna.LeaveBattle();
        // Anna is gone at this moment, yet Ben is put on the other side. Her place is still
        // counted as hers.
        Assert.NotEqual(side, ben.Follow().Team);
        Assert.Equal(side, anna.Join(anna.Ticket.RoomUid).Drive().Team);
        ben.Drive();
        _cluster.Pass(_cluster.BattleSettings.StandardWarGathering);
        ben.LeaveBattle();
        Assert.NotEqual(side, ben.Join(anna.Ticket.RoomUid).Team);
        // Ben came back in place of a bot, so the match still has four players, two on each side.
        Assert.Equal([2, 2], ben.Snapshot.BattlePlayerStates.CountBy(static state => state.Team).Select(static count => count.Value));
    }

    [Fact]
    public void Rejoining_does_not_restore_lost_vehicles()
    {
        ScriptedPlayer anna = Queue("Anna", "light", "heavy");
        _cluster.Pass(20.1);
        anna.Follow().Survey().Drive("light").LeaveBattle();

        // A player who comes back under another name gets the used queue, too. A stranger does not, and neither does a second player from the
        // same subnet.
        ScriptedPlayer guest = _cluster.Enter("guest", UserRole.Guest).Join(anna.Ticket.RoomUid), stranger = new(_cluster, "stranger") { Lobby = { Subnet = 1 } };
        // The guest logged in under another name but from Anna's subnet, so the "light" she used
        // up is gone for the guest too.
        Assert.Equal(ErrorCode.ErrorCodeNoUseTime, guest.Ask("light").ErrorCode);
        // The guest is still in the battle when this player joins from the same subnet, so the
        // used queue is already taken and "light" is available.
        _cluster.Enter("her brother", UserRole.Guest).Join(anna.Ticket.RoomUid).Drive("light").LeaveBattle();
        guest.LeaveBattle();
        // The stranger is built by hand rather than with Enter, because the subnet has to be set
        // before the login.
        stranger.LogIn("");
        stranger.Join(anna.Ticket.RoomUid).Drive("light").LeaveBattle();
        anna.Join(anna.Ticket.RoomUid);
        // The entries keep the order of the queue: no use left for "light", one for "heavy". What
        // the others drove in between has not changed Anna's numbers.
        Assert.Equal([0, 1], anna.Snapshot.MainPlayerState!.VehicleQueue!.Vehicles.Select(static entry => entry.UseNumber));
        Assert.Equal(ErrorCode.ErrorCodeNoUseTime, anna.Ask("light").ErrorCode);
        anna.Drive("heavy");
    }

    [Fact]
    public void Zones_can_only_be_captured_along_their_chain()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ZoneRoom()).Survey(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        // The zones are listed as A, B and C. A and C are fully held by their owners, and B starts
        // at zero.
        Assert.Equal([1f, 0f, 1f], ben.Snapshot.GameModeState!.OptCaptureZoneGameModeState!.CaptureZoneStates.Select(static zone => zone.Progress));

        // Nobody can start from a zone that is not theirs.
        anna.Fight(new CmdPlayerPickCaptureZone { ZoneName = "C" });
        // The choice of C is ignored, and Anna starts at her own zone A, where Z is 0.
        Assert.Equal(0, anna.Ask("tank").TankVehicleState!.VehicleTransform!.Position!.Z);

        // Anna's side has to begin with zone B, so nothing happens yet when she stands in C.
        Stand(anna, 1000);
        _cluster.Pass(3);
        Assert.False(anna.Battle.Has<RspBroadcastCaptureZoneState>());
        Stand(anna, 500);
        _cluster.Pass(10.5);
        // Progress may be announced several times during the capture, so only the last message
        // shows the finished state.
        CaptureZoneState taken = anna.Battle.TakeAll<RspBroadcastCaptureZoneState>()[^1].CaptureZoneState!;
        Assert.Equal(("B", 1f, ETeam.ETeamRed, ECaptureStage.ECaptureStageOwn), (taken.ZoneName, taken.Progress, taken.CapturingTeam, taken.CaptureStage));

        // Vehicles that start at zone B face the next zone.
        anna.Fight(new CmdPlayerAbandonVehicle { VehicleId = anna.VehicleId });
        // Waits out the VehicleCoolDownTime of 10 set in ZoneRoom. An earlier request would be
        // refused.
        _cluster.Pass(10);
        anna.Fight(new CmdPlayerPickCaptureZone { ZoneName = "B" });
        VehicleTransform start = anna.Ask("tank").TankVehicleState!.VehicleTransform!;
        Assert.Equal(500, start.Position!.Z);
        // A turn by an angle around the Y axis has Y = sin(angle / 2) and W = cos(angle / 2), so
        // twice their Atan2 gives the angle back. The expected angle points from the start at (X,
        // 500) to the centre of C at (0, 1000). For X = 50 it is Atan2(-50, 500), about -0.1
        // radians.
        Assert.Equal(MathF.Atan2(-start.Position.X, 500), 2 * MathF.Atan2(start.Rotation!.Y, start.Rotation.W), 0.01f);

        // The battle ends once Blue no longer fully holds its last zone.
        Assert.False(anna.Battle.Has<RspBattleResult>());
        Stand(anna, 1000);
        _cluster.Pass(0.6);
        Assert.True(anna.Battle.Take<RspBattleResult>().IsWin);
    }

    [Fact]
    public void After_a_loss_the_next_vehicle_has_a_cooldown()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ZoneRoom()).Survey().Drive();
        anna.Fight(new CmdPlayerAbandonVehicle { VehicleId = anna.VehicleId });
        Assert.Equal(ErrorCode.ErrorCodeFrequentRequest, anna.Ask("tank").ErrorCode);
        // The request just before this came within the cooldown and was refused. After these 10
        // seconds the next one succeeds.
        _cluster.Pass(10);

        // Aircraft start behind their side's first zone, not over it.
        Assert.Equal(0, anna.Ask("plane").FlightVehicleState!.VehicleTransform!.Position!.X);
    }

    /// <summary>
    /// Reports the player's vehicle at the centre line of the map, which is the middle of the zone
    /// with this z. The player must already have a vehicle, since its id is sent along.
    /// </summary>
    private static void Stand(ScriptedPlayer player, float z) => player.Fight(new CmdPlayerVehicleTransformMove
    {
        VehicleId = player.VehicleId,
        VehicleTransform = new VehicleTransform { Position = new Vector3(0, 0, z), Rotation = Quaternion.Identity, Velocity = new Vector3(), AngularVelocity = new Vector3() }
    });

    /// <summary>Three zones: A at one end belongs to red, C at the other to blue, and B between them to nobody.</summary>
    private static OneRoom ZoneRoom()
    {
        OneRoom room = ScriptedPlayer.NewRoom(EBattleMode.EBattleModeCaptureZone);
        var zones = new CaptureZoneConfig();
        // The centres lie 500 apart and the radius is 30, so a vehicle never stands in two zones
        // at once.
        foreach ((string name, float z, ETeam owner) in ((string, float, ETeam)[])[("A", 0, ETeam.ETeamRed), ("B", 500, ETeam.ETeamNone), ("C", 1000, ETeam.ETeamBlue)])
        {
            var zone = new CaptureZone { ZoneCapturePoint = new ZoneCapturePoint { PointName = name, Position = new Vector3(0, 0, z), Radius = 30, DefaultOwner = owner } };
            // The starts are at X = 50, 80, 110 and 140, all outside the radius of 30. A vehicle
            // that starts at X = 0 therefore did not use one of them.
            for (int i = 0; i < 4; i++)
                zone.SpawnTransforms.Add(new Transform { Position = new Vector3(50 + i * 30, 0, z), Rotation = Quaternion.Identity });
            zones.CaptureZones.Add(zone);
        }

        // A leads to B and C leads to B, so both sides have to begin with B. The links back from B
        // let its holder go on to the enemy's zone.
        foreach ((string from, string to) in ((string, string)[])[("A", "B"), ("C", "B"), ("B", "A"), ("B", "C")])
            zones.ZoneChains.Add(new ZoneChain { FromZone = from, ToZone = to });
        room.BattleModeSetting!.OptCaptureZoneGameBattleSetting = new CaptureZoneGameBattleSetting { ZoneConfig = zones, VehicleCoolDownTime = 10 };
        return room;
    }

    /// <summary>
    /// Logs a player in and asks for a match with these vehicles, in this order. The player is not
    /// in a battle yet: let time pass, then call Follow.
    /// </summary>
    private ScriptedPlayer Queue(string name, params string[] vehicles)
    {
        ScriptedPlayer player = _cluster.Enter(name);
        var request = new CmdJoinMatch { PickMap = new MapMiscInfo { Guid = "map" } };
        request.PickVehicles.AddRange(vehicles.Select(static vehicle => ScriptedPlayer.Vehicle(vehicle)));
        player.Tell(request);
        return player;
    }
}
