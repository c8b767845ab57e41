/*
 * Drives the lobby with scripted clients and checks its answers about logins, rooms, passwords,
 * designs, quotas, maintenance and shutdown. A test logs players in through the cluster, sends
 * wire records with Tell and reads the replies from the player's Lobby peer. Take consumes the
 * answer it returns, so earlier answers of a type must be taken before a later one can be read.
 * Tests move the cluster's clock themselves with Pass, which counts in seconds. Local functions
 * such as Ask, Try and Brings pair a request with its answer, so that a whole sequence fits into
 * one assertion.
 */
using System.IO.Hashing;
using Network.Common;
using Network.Lobby;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class LobbyTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of this class for every test case, so a test can change the
    /// settings, clock and hooks of its cluster without disturbing the next one.
    /// </summary>
    private readonly TestCluster _cluster = new();

    public void Dispose() => _cluster.Dispose();

    [Fact]
    public void A_login_ticket_proves_who_the_player_is_and_works_once()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna"), guest = _cluster.Enter("Ben", UserRole.Guest);
        Assert.Equal("Anna", anna.Lobby.Take<RspLogIn>().UserProfile!.NickName);
        // The guest asked to be called Ben, but the lobby assigns a name of its own: "Guest " and
        // exactly four digits.
        string name = guest.Lobby.Take<RspLogIn>().UserProfile!.NickName;
        Assert.Matches(@"^Guest \d{4}$", name);

        // The ticket is kept in a variable because two clients present it. The first use consumes
        // it, so the second client is refused although the ticket was genuine.
        string ticket = _cluster.GiveTicket("Cora");
        var cora = new ScriptedPlayer(_cluster, "Cora");
        cora.LogIn(ticket);
        Assert.Equal(ErrorCode.ErrorCodeSuccess, cora.Lobby.Take<RspLogIn>().ErrorCode);
        var thief = new ScriptedPlayer(_cluster, "thief");
        thief.LogIn(ticket);
        Assert.Equal(ErrorCode.ErrorCodeInvalidAuthTicket, thief.Lobby.Take<RspLogIn>().ErrorCode);

        // A client whose login was refused gets no answers.
        thief.Tell(new CmdListRoom());
        Assert.False(thief.Lobby.Has<RspListRoom>());
    }

    [Fact]
    public void A_new_login_ends_the_older_session()
    {
        ScriptedPlayer old = _cluster.Enter("Anna");
        Assert.Equal(ErrorCode.ErrorCodeSuccess, old.Lobby.Take<RspLogIn>().ErrorCode);
        ScriptedPlayer fresh = _cluster.Enter("Anna");
        Assert.Equal(ErrorCode.ErrorCodeSuccess, fresh.Lobby.Take<RspLogIn>().ErrorCode);
        // The success answer was taken above, so this reads a second RspLogIn, which the lobby
        // sent to the old client unasked when the new login arrived.
        Assert.Equal(ErrorCode.ErrorCodeLoginAlready, old.Lobby.Take<RspLogIn>().ErrorCode);
        Assert.True(old.Lobby.IsDismissed);
    }

    [Theory]
    [InlineData("Anna", ErrorCode.ErrorCodeSuccess)]
    [InlineData("Anna's notebook", ErrorCode.ErrorCodeLoginAlready)]
    public void An_automatic_reconnect_does_not_end_a_session_on_another_device(string device, ErrorCode answer)
    {
        ScriptedPlayer anna = _cluster.Enter("Anna");
        var awake = new ScriptedPlayer(_cluster, device);
        awake.LogIn(_cluster.GiveTicket("Anna"), isReturning: true);
        Assert.Equal(answer, awake.Lobby.Take<RspLogIn>().ErrorCode);
        // Exactly one of the two sessions survives. If the returning client is accepted, the older
        // connection is dismissed; if it is refused, the older one must stay open.
        Assert.Equal(answer == ErrorCode.ErrorCodeSuccess, anna.Lobby.IsDismissed);
    }

    [Fact]
    public void Outdated_clients_are_told_that_their_version_is_too_old()
    {
        var old = new ScriptedPlayer(_cluster, "old");
        _cluster.Lobby.Connect(old.Lobby);
        // The login record is built by hand, and the peer connected by hand before it, because the
        // test has to choose the version numbers itself.
        old.Tell(new CmdLogIn { AppVerInfo = new AppVerInfo { LobbyLibVersion = 8, BattleLibVersion = 21, AuthVersion = 1 }, LoginLogInAccount = new LogInAccount { DeviceUid = "x" } });
        Assert.Equal(ErrorCode.ErrorCodeInvalidVersion, old.Lobby.Take<RspLogIn>().ErrorCode);
    }

    [Fact]
    public void A_hanging_battle_server_delays_only_one_room()
    {
        // Anna's room puts a player on the cluster's regular battle server. The hanging server has
        // none, so the lobby picks it for the next room.
        _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom());

        // The hanging battle server stays connected, and always has the fewest players.
        var hanging = new ScriptedPeer("hanging")
        {
            OnHeard = message =>
            {
                if (message is not Network.ServerRpc.CmdCreateBattleServerRoom)
                    return;
                // Instead of answering the order, the handler lets the lobby's whole patience run
                // out and ticks it. This happens inside the lobby's own send, so the lobby must
                // cope with a tick while it is still ordering a room.
                _cluster.Time.Advance(TimeSpan.FromSeconds(_cluster.Settings.RoomPatience));
                _cluster.Lobby.Tick();
            }
        };
        _cluster.Lobby.Connect(hanging);
        _cluster.Lobby.Receive(hanging, new Network.ServerRpc.CmdAddBattleServer
        {
            BattleServer = new BattleServer(),
            ContainerGuid = "hanging",
            BattleLib = GServerSharedLibs.Lib.LibVersion.BattleVersion,
            RegisterSecret = _cluster.Keys.RegisterSecret
        });
        foreach (string name in (string[])["Ben", "Cora"])
            _cluster.Enter(name).Open(ScriptedPlayer.NewRoom());
        // Two rooms were requested after the hanging server joined, but it got one order. After
        // the first timeout the lobby must pass it over, or Cora would have to wait as Ben did.
        Assert.Single(hanging.TakeAll<Network.ServerRpc.CmdCreateBattleServerRoom>());
    }

    [Fact]
    public void A_listed_room_can_be_joined_only_with_its_password()
    {
        // The last two characters of the password are full-width digits. Ben later types plain
        // ASCII digits, so the lobby has to bring both spellings to one form before it compares
        // them.
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom(), "sesame１２"), ben = _cluster.Enter("Ben");
        ben.Tell(new CmdListRoom());
        IndexOneRoom row = Assert.Single(ben.Lobby.Take<RspListRoom>().Rooms);
        // The player number is already 1 because Open also takes the creator into the battle. The
        // row tells that there is a password, so that a client can ask for it.
        Assert.Equal((anna.Ticket.RoomUid, 1u, 30u, true, "Evening round"), (row.RoomUid, row.PlayerNumber, row.MaxPlayerNumber, row.HasPassword, row.RoomInfo!.RoomName));

        ben.Tell(new CmdJoinRoom { RoomUid = row.RoomUid, Password = "guess" });
        Assert.Equal(ErrorCode.ErrorCodeInvalidRoomPassword, ben.Lobby.Take<RspConnectBattleServer>().ErrorCode);
        // A refused join is answered with the same record type as a successful one, so the error
        // code alone tells the cases apart.
        ben.Tell(new CmdJoinRoom { RoomUid = 999, Password = "sesame" });
        Assert.Equal(ErrorCode.ErrorCodeRoomNotFound, ben.Lobby.Take<RspConnectBattleServer>().ErrorCode);
        ben.Join(row.RoomUid, "sesame12");   // the host's keyboard writes full-width digits
        Assert.Equal(2, ben.Snapshot.BattlePlayerStates.Count);
    }

    /// <summary>Players need a while to load maps and designs.</summary>
    [Fact]
    public void A_slot_is_reserved_while_a_player_is_joining()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna"), ben = _cluster.Enter("Ben"), cora = _cluster.Enter("Cora");
        // The record is sent directly instead of through Open, so Anna has created the room but
        // has not entered it yet. Her place is merely reserved, which the following counts depend
        // on.
        anna.Tell(new CmdCreateRoom { OneRoom = ScriptedPlayer.NewRoom(), MostPlayers = 2 });
        cora.Tell(new CmdListRoom());
        uint room = Assert.Single(cora.Lobby.Take<RspListRoom>().Rooms).RoomUid;
        // The calls run from left to right, and their order matters. Anna's reservation and Ben's
        // first request fill both slots. Ben's second request renews his own reservation instead
        // of taking another, and Cora finds the room full.
        Assert.Equal([ErrorCode.ErrorCodeSuccess, ErrorCode.ErrorCodeSuccess, ErrorCode.ErrorCodeRoomFull], [Ask(ben), Ask(ben), Ask(cora)]);
        cora.Tell(new CmdListRoom());
        Assert.Equal(2u, cora.Lobby.Take<RspListRoom>().Rooms[0].PlayerNumber);

        // Anna joins, and Ben changes his mind.
        anna.Follow();
        Assert.Equal(ErrorCode.ErrorCodeRoomFull, Ask(cora));
        // Opening a room of his own gives up Ben's reservation in the first one. Cora gets the
        // slot, and Ben is refused when he asks to come back.
        ben.Open(ScriptedPlayer.NewRoom());
        Assert.Equal([ErrorCode.ErrorCodeSuccess, ErrorCode.ErrorCodeRoomFull], [Ask(cora), Ask(ben)]);

        // Cora lacks a mod of the room, and cancels.
        cora.Tell(new CmdCancelMatch());
        // CmdCancelMatch also withdraws a pending join. The slot is free at once, without waiting
        // for the reservation to expire.
        Assert.Equal([ErrorCode.ErrorCodeSuccess, ErrorCode.ErrorCodeRoomFull], [Ask(ben), Ask(cora)]);

        // Ben's reservation expires, as if his game had failed.
        _cluster.Pass(61);
        Assert.Equal(ErrorCode.ErrorCodeSuccess, Ask(cora));

        // The creator of the room gets a slot, even beyond the room's own limit.
        cora.Join(room);
        anna.LeaveBattle();
        // Cora alone is inside after Anna has left. Ben's reservation makes two of two, so Dora is
        // refused, but Anna still gets in as the third because she created the room.
        Assert.Equal([ErrorCode.ErrorCodeSuccess, ErrorCode.ErrorCodeRoomFull, ErrorCode.ErrorCodeSuccess], [Ask(ben), Ask(_cluster.Enter("Dora")), Ask(anna)]);

        // Requests a slot without going to the battle server, so a success leaves nothing but a
        // reservation behind.
        ErrorCode Ask(ScriptedPlayer player)
        {
            player.Tell(new CmdJoinRoom { RoomUid = room });
            return player.Lobby.Take<RspConnectBattleServer>().ErrorCode;
        }
    }

    /// <summary>Guests who never arrive could otherwise reserve all slots, each time under another name.</summary>
    [Fact]
    public void Players_who_never_arrive_cannot_keep_a_room_full()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()), ben = _cluster.Enter("Ben");
        int minutes = 0;
        // The room takes 30 players and Anna is one, so 29 guests fill it. The loop repeats this
        // after the reservations have expired, and ends with the first round in which the lobby no
        // longer grants all 29.
        for (; minutes < 60 && AskAll() == 29; minutes++)
        {
            Assert.Equal(ErrorCode.ErrorCodeRoomFull, Ask(ben));
            _cluster.Pass(61);
        }

        // The upper bound shows that the lobby stops reserving slots for an address whose players
        // do not arrive. The lower bound leaves some tolerance for honest failures. Ben comes from
        // another address and gets in without any further wait.
        Assert.InRange(minutes, 5, 15);
        Assert.Equal(ErrorCode.ErrorCodeSuccess, Ask(ben));

        // The round number is part of the name, so the guests of a round are new to the lobby
        // while their address stays the same. The count must grow with each success: guest 0 makes
        // 2 players with Anna, and guest 28 makes 30.
        int AskAll() => Enumerable.Range(0, 29).Count(number =>
        {
            var guest = new ScriptedPlayer(_cluster, $"guest {minutes} {number}") { Lobby = { Subnet = 1 } };
            guest.LogIn("");
            return Ask(guest) == ErrorCode.ErrorCodeSuccess && Count() == 2 + number;
        });

        uint Count()
        {
            ben.Tell(new CmdListRoom());
            return ben.Lobby.Take<RspListRoom>().Rooms[0].PlayerNumber;
        }

        ErrorCode Ask(ScriptedPlayer player)
        {
            player.Tell(new CmdJoinRoom { RoomUid = anna.Ticket.RoomUid });
            return player.Lobby.Take<RspConnectBattleServer>().ErrorCode;
        }
    }

    [Fact]
    public void Empty_rooms_close_after_a_while()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom());
        anna.LeaveBattle();

        // The operator has deleted the folder meanwhile to free space.
        Directory.Delete(Path.Combine(_cluster.Folder, "battle1", "recordings"), recursive: true);
        // The room is still listed 115 seconds after the last player left, and gone after 121. The
        // limit lies between the two, and the test on kept designs relies on it as well.
        _cluster.Pass(115);
        anna.Tell(new CmdListRoom());
        Assert.Single(anna.Lobby.Take<RspListRoom>().Rooms);
        _cluster.Pass(6);
        anna.Tell(new CmdListRoom());
        Assert.Empty(anna.Lobby.Take<RspListRoom>().Rooms);
    }

    [Theory]
    [InlineData(EBattleMode.EBattleModeStandardWar, ErrorCode.ErrorCodeInvalidParam)]
    [InlineData(EBattleMode.EBattleModeReplay, ErrorCode.ErrorCodeInvalidParam)]
    [InlineData(EBattleMode.EBattleModeCaptureZone, ErrorCode.ErrorCodeInvalidParam)]
    [InlineData(EBattleMode.EBattleModeParty, ErrorCode.ErrorCodeSuccess)]
    public void Players_can_only_create_complete_rooms_of_the_allowed_modes(EBattleMode mode, ErrorCode expected)
    {
        ScriptedPlayer anna = _cluster.Enter("Anna");
        anna.Tell(new CmdCreateRoom { OneRoom = ScriptedPlayer.NewRoom(mode) });
        Assert.Equal(expected, anna.Lobby.Take<RspCreateRoom>().ErrorCode);
    }

    /// <summary>
    /// Each entry spoils a single aspect of a room that is otherwise acceptable, so a refusal can
    /// be traced to that aspect. The casts are needed because a client can put any number into an
    /// enum field of a record. The first vehicle entry changes all vehicles, while the last two
    /// show that one bad vehicle is enough.
    /// </summary>
    public static TheoryData<Action<OneRoom>> StrangeRules() => new()
    {
        room => room.GameModeInfo = null,
        room => room.GameModeInfo!.DamageMode = (EDamageMode)3,
        room => room.GameModeInfo!.ShellStrength = (EShellStrength)99,
        room => room.GameModeInfo!.RangeFinder = (EGameDifficult)2,
        room => room.GameModeInfo!.ZoomRatio = (EGameDifficult)(-1),
        room => room.VehicleInfos.ForEach(static vehicle => vehicle.VehicleType = EVehicleType.EVehicleTypeUnspecified),
        room => room.VehicleInfos[0].VehicleType = (EVehicleType)3,
        room => room.VehicleInfos[0].PreferSpawnPointType = (ESpawnPointType)5
    };

    [Theory, MemberData(nameof(StrangeRules))]
    public void A_room_with_unknown_rules_is_refused(Action<OneRoom> alter)
    {
        ScriptedPlayer anna = _cluster.Enter("Anna");
        OneRoom room = ScriptedPlayer.NewRoom();
        alter(room);
        anna.Tell(new CmdCreateRoom { OneRoom = room });
        Assert.Equal(ErrorCode.ErrorCodeInvalidParam, anna.Lobby.Take<RspCreateRoom>().ErrorCode);
    }

    [Theory]
    [InlineData(UserRole.Player)]
    [InlineData(UserRole.Guest)]
    public void Banned_words_are_masked_in_design_names_and_mottos(UserRole role)
    {
        // The seven letters of the word become seven asterisks, and the text around it, including
        // the exclamation mark, stays as it was.
        const string said = "What an asshole!", shown = "What an *******!";
        OneRoom room = ScriptedPlayer.NewRoom();
        room.MapInfo!.DefaultDisplayName = room.VehicleInfos[0].DefaultDisplayName = said;
        ScriptedPlayer anna = _cluster.Enter("Anna", role);
        // The motto has to be set before Open, because the snapshot checked at the end comes from
        // the battle that Open enters.
        anna.Motto = said;
        anna.Open(room).Tell(new CmdListRoom());
        IndexOneRoom row = Assert.Single(anna.Lobby.Take<RspListRoom>().Rooms);
        Assert.Equal((shown, shown), (row.MapInfo!.DefaultDisplayName, row.VehicleInfos[0].DefaultDisplayName));
        Assert.Equal(shown, Assert.Single(anna.Snapshot.BattlePlayerStates).Avatar!.Motto);
    }

    [Fact]
    public void A_player_can_hold_at_most_three_rooms()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna");
        for (int i = 0; i < 3; i++)
            anna.Open(ScriptedPlayer.NewRoom());
        // Anna has moved on from her first two rooms, but they still count. A fourth room is
        // refused although she plays in just one.
        Assert.Equal(ErrorCode.ErrorCodeLimitRoomCreation, Create());

        // A room in which others still play no longer counts for the limit of its creator, who could not close it.
        _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        anna.LeaveBattle();
        Assert.Equal([ErrorCode.ErrorCodeSuccess, ErrorCode.ErrorCodeLimitRoomCreation], [Create(), Create()]);

        ErrorCode Create()
        {
            anna.Tell(new CmdCreateRoom { OneRoom = ScriptedPlayer.NewRoom() });
            return anna.Lobby.Take<RspCreateRoom>().ErrorCode;
        }
    }

    /// <summary>Guests can take new names at any time, so limits count by address.</summary>
    [Fact]
    public void Guests_with_many_names_share_the_quota_of_their_address()
    {
        // A set is used because a limit may be reported repeatedly, and the test cares about which
        // limits were reported for which address.
        var told = new HashSet<(ulong, string)>();
        _cluster.Lobby.LimitReached = (home, setting) => told.Add((home, setting));
        _cluster.Settings.RoomsPerAddress = 4;
        _cluster.Settings.DesignMegabytesPerAddress = 1;
        // Six guests with different names create a room each from one address. The first four
        // succeed and the remaining two are refused.
        ErrorCode[] rooms = [.. Enumerable.Range(0, 6).Select(number => Guest(number, home: 1, new CmdCreateRoom { OneRoom = ScriptedPlayer.NewRoom() }).Take<RspCreateRoom>().ErrorCode)];
        Assert.Equal((4, ErrorCode.ErrorCodeLimitRoomCreation), (rooms.Count(static answer => answer == ErrorCode.ErrorCodeSuccess), rooms[^1]));
        // Each piece has 100,000 bytes. Ten of them make 1,000,000 and fit, while the eleventh
        // would bring the address to 1,100,000, which is more than a megabyte. The numbers start
        // at 10, so these guests are not the ones who created rooms.
        ErrorCode[] designs = [.. Enumerable.Range(10, 12).Select(number => Guest(number, home: 1, NewPiece(number)).Take<RspUploadBinary>().ErrorCode)];
        Assert.Equal((10, ErrorCode.ErrorCodeRateLimitExceeded), (designs.Count(static answer => answer == ErrorCode.ErrorCodeSuccess), designs[^1]));

        Assert.Equal([(1UL, "Lobby:RoomsPerAddress"), (1UL, "Lobby:DesignMegabytesPerAddress")], told);

        // Other addresses are not affected.
        Assert.Equal(ErrorCode.ErrorCodeSuccess, Guest(30, home: 2, new CmdCreateRoom { OneRoom = ScriptedPlayer.NewRoom() }).Take<RspCreateRoom>().ErrorCode);
        Assert.Equal(ErrorCode.ErrorCodeSuccess, Guest(31, home: 2, NewPiece(31)).Take<RspUploadBinary>().ErrorCode);

        ScriptedPeer Guest(int number, ulong home, WireRecord wish)
        {
            var guest = new ScriptedPlayer(_cluster, $"guest {number}") { Lobby = { Subnet = home } };
            guest.LogIn("");
            guest.Tell(wish);
            return guest.Lobby;
        }
    }

    [Fact]
    public void Guesses_at_a_room_password_are_rate_limited()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom(), "0815"), mallory = _cluster.Enter("Mallory"), ben = _cluster.Enter("Ben");
        // Mallory gets an address of his own, so that the limit he runs into does not apply to
        // Ben.
        mallory.Lobby.Subnet = 1;

        // Players who follow an invitation send an empty password first. That is no guess, however many share an address.
        Assert.All(Enumerable.Range(0, 30), _ => Assert.Equal(ErrorCode.ErrorCodeInvalidRoomPassword, Try("")));
        // Five guesses are judged as wrong, and the other 95 get a different answer. The tried
        // passwords run from 0000 to 0099, so none of them is the right one.
        Assert.Equal(5, Enumerable.Range(0, 100).Count(number => Try($"{number:0000}") == ErrorCode.ErrorCodeInvalidRoomPassword));
        // Even the right password is refused while the limit applies. Otherwise a client could go
        // on guessing and recognise the hit by its answer.
        Assert.Equal(ErrorCode.ErrorCodeFrequentRequest, Try("0815"));
        ben.Join(anna.Ticket.RoomUid, "0815");
        _cluster.Pass(11);
        Assert.Equal(ErrorCode.ErrorCodeSuccess, Try("0815"));

        ErrorCode Try(string password)
        {
            mallory.Tell(new CmdJoinRoom { RoomUid = anna.Ticket.RoomUid, Password = password });
            return mallory.Lobby.Take<RspConnectBattleServer>().ErrorCode;
        }
    }

    [Fact]
    public void A_ban_applies_to_a_login_in_progress()
    {
        // The hook runs while the lobby is checking a login, so the ban comes before Anna has a
        // session that could be ended. The pending login itself must be refused.
        _cluster.Checking = id => _cluster.Lobby.EndSession(id, isBanned: true);
        Assert.Equal(ErrorCode.ErrorCodeBanUser, _cluster.Enter("Anna").Lobby.Take<RspLogIn>().ErrorCode);
        _cluster.Checking = null;
        // EndSession affects what is under way when it is called. The lobby does not remember the
        // ban, so a login that starts later is judged afresh.
        Assert.Equal(ErrorCode.ErrorCodeSuccess, _cluster.Enter("Anna").Lobby.Take<RspLogIn>().ErrorCode);
    }

    /// <summary>A player with a new password comes back while the lobby is still checking another login.</summary>
    [Fact]
    public void A_player_whose_session_was_ended_can_log_in_again_at_once()
    {
        var anna = new ScriptedPeer("Anna");
        _cluster.Checking = _ =>
        {
            // The hook removes itself first, since Anna's login below is checked as well and would
            // otherwise run it again without end.
            _cluster.Checking = null;
            _cluster.Lobby.EndSession("Anna", isBanned: false);
            _cluster.Lobby.Connect(anna);
            _cluster.Lobby.Receive(anna, new CmdLogIn { AppVerInfo = ScriptedPlayer.Version, LoginLogInAccount = new LogInAccount { AccessToken = _cluster.GiveTicket("Anna") } });
        };
        // Ben's login merely sets off the hook, so Anna's session is ended and her new login
        // received while his check is still running. EndSession came before that login and must
        // not refuse it.
        _cluster.Enter("Ben");
        Assert.Equal(ErrorCode.ErrorCodeSuccess, anna.Take<RspLogIn>().ErrorCode);
    }

    [Fact]
    public void A_guests_room_is_named_after_the_guest()
    {
        ScriptedPlayer guest = _cluster.Enter("Ben", UserRole.Guest);
        string name = guest.Lobby.Take<RspLogIn>().UserProfile!.NickName;
        guest.Open(ScriptedPlayer.NewRoom());
        // NewRoom suggests "Evening round" as the name, and the lobby replaces it with the name
        // that it assigned to the guest.
        Assert.Equal(name, guest.Ticket.OneRoom!.RoomInfo!.RoomName);
    }

    [Fact]
    public void The_room_list_fits_into_one_message()
    {
        // The 150 vehicles carry more than 200 characters each, which is over 30,000 per room and
        // over 120,000 for the four large rooms.
        OneRoom large = ScriptedPlayer.NewRoom();
        for (int i = 0; i < 150; i++)
            large.VehicleInfos.Add(ScriptedPlayer.Vehicle(new string('x', 200) + i));
        for (int i = 0; i < 4; i++)
            _cluster.Enter($"player {i}").Open(large);
        ScriptedPlayer last = _cluster.Enter("last").Open(ScriptedPlayer.NewRoom());
        _cluster.Enter("guest").Join(last.Ticket.RoomUid);

        last.Tell(new CmdListRoom());
        RspListRoom list = last.Lobby.Take<RspListRoom>();
        // The lower bound matters too: a list that left out far more than necessary would also fit
        // into a message.
        Assert.InRange(MessageCodec.Pack(list).Length, 80_000, LinkPeer.MaxReliableLength);
        // The room opened last is the one with two players, and it must head the list, so that it
        // is not the one to be dropped for lack of space.
        Assert.Equal(last.Ticket.RoomUid, list.Rooms[0].RoomUid);
    }

    [Fact]
    public void Designs_are_kept_as_long_as_their_room()
    {
        byte[] design = [1, 2, 3];
        uint hash = XxHash32.HashToUInt32(design);
        ScriptedPlayer anna = _cluster.Enter("Anna"), ben = _cluster.Enter("Ben");
        OneRoom room = ScriptedPlayer.NewRoom();
        // A room refers to its designs by their XxHash32 value. The lobby must hold the piece
        // before the room is created, which is why the first attempt below fails.
        room.OptUserDefinedData = new RoomUserDefinedData { MapUserDefined = new BinaryData { HashLists = [hash] } };

        anna.Tell(new CmdCreateRoom { OneRoom = room });
        Assert.Equal(ErrorCode.ErrorCodeInvalidData, anna.Lobby.Take<RspCreateRoom>().ErrorCode);
        // The lobby computes the hash itself and refuses a piece that does not match the number
        // sent with it.
        anna.Tell(new CmdUploadBinary { Hash = hash + 1, Buffer = design });
        Assert.Equal(ErrorCode.ErrorCodeInvalidData, anna.Lobby.Take<RspUploadBinary>().ErrorCode);
        anna.Tell(new CmdUploadBinary { Hash = hash, Buffer = design });
        Assert.Equal(ErrorCode.ErrorCodeSuccess, anna.Lobby.Take<RspUploadBinary>().ErrorCode);
        anna.Open(room);

        // The room still needs the design after its creator has left the lobby.
        _cluster.Lobby.Disconnect(anna.Lobby);
        ben.Tell(new CmdQueryBinary { Hash = hash });
        Assert.Equal(design, ben.Lobby.Take<RspQueryBinary>().Buffer);

        anna.LeaveBattle();
        // After 121 seconds the empty room has closed, and its design goes with it.
        _cluster.Pass(121);
        ben.Tell(new CmdQueryBinary { Hash = hash });
        Assert.Equal(ErrorCode.ErrorCodeInvalidData, ben.Lobby.Take<RspQueryBinary>().ErrorCode);
    }

    /// <summary>The hash has only 32 bits, so anybody can quickly find two pieces with the same hash.</summary>
    [Fact]
    public void Uploads_with_the_same_hash_do_not_replace_each_other()
    {
        // Among 400,000 random pieces there are about 80 billion pairs, so with 4.3 billion
        // possible hashes some 19 collisions are to be expected. The fixed seed makes the run
        // repeatable.
        var random = new Random(1);
        byte[][] pieces = new byte[400_000][];
        foreach (ref byte[] piece in pieces.AsSpan())
            random.NextBytes(piece = new byte[8]);
        (uint hash, byte[] own, byte[] theirs) = pieces.GroupBy(static piece => XxHash32.HashToUInt32(piece)).Where(static same => same.Count() > 1).Select(static same => (same.Key, same.First(), same.Last())).First();
        (ScriptedPlayer Player, byte[] Piece)[] both = [(Enter("Mallory", home: 1), theirs), (Enter("Anna", home: 2), own)];
        // Both players upload under the same hash, Mallory first. Neither upload may be refused or
        // overwrite the other, and each room must stay tied to the piece of its own creator.
        foreach ((ScriptedPlayer player, byte[] piece) in both)
        {
            OneRoom room = ScriptedPlayer.NewRoom();
            room.OptUserDefinedData = new RoomUserDefinedData { MapUserDefined = new BinaryData { HashLists = [hash] } };
            player.Tell(new CmdUploadBinary { Hash = hash, Buffer = piece });
            player.Open(room);
        }

        foreach ((ScriptedPlayer player, byte[] piece) in both)
        {
            // The hash alone does not say which piece is meant. The guest therefore joins a room
            // first, and the lobby answers with the piece that belongs to it.
            ScriptedPlayer guest = Enter($"guest of {piece[0]}", home: 3).Join(player.Ticket.RoomUid);
            guest.Tell(new CmdQueryBinary { Hash = hash });
            Assert.Equal(piece, guest.Lobby.Take<RspQueryBinary>().Buffer);
        }

        ScriptedPlayer Enter(string name, ulong home)
        {
            var player = new ScriptedPlayer(_cluster, name) { Lobby = { Subnet = home } };
            player.LogIn(_cluster.GiveTicket(name));
            return player;
        }
    }

    [Fact]
    public void Each_player_has_a_quota_for_uploaded_designs()
    {
        _cluster.Settings.DesignMegabytesPerPlayer = 1;
        ScriptedPlayer anna = _cluster.Enter("Anna");
        Assert.Equal(10, CountTaken());

        // Refused pieces, and those for a refused room, leave the next room the full quota.
        Assert.Equal(10, CountTaken());
        // Piece 0 is not among those that CountTaken sends. If it still counted after its room was
        // refused, nine more would fit instead of ten.
        anna.Tell(NewPiece(0));
        anna.Tell(new CmdCreateRoom { OneRoom = new OneRoom() });
        // Clears the answer to piece 0, which CountTaken would otherwise mistake for the answer to
        // its own first piece.
        anna.Lobby.TakeAll<RspUploadBinary>();
        Assert.Equal(10, CountTaken());

        // Sends up to eleven pieces of 100,000 bytes and stops at the first refusal, so the result
        // is the number accepted in a row.
        int CountTaken() => Enumerable.Range(1, 11).TakeWhile(number =>
        {
            anna.Tell(NewPiece(number));
            return anna.Lobby.Take<RspUploadBinary>().ErrorCode == ErrorCode.ErrorCodeSuccess;
        }).Count();
    }

    /// <summary>Some players have many addresses, and providers give some households a whole range of them.</summary>
    [Theory]
    [InlineData(0x0A00_0001UL, 1UL, 5)]
    [InlineData(0x2001_0DB8_0001_0000UL, 0x100UL, 2)]
    public void A_player_with_many_addresses_cannot_use_up_the_space_for_designs(ulong first, ulong step, int served)
    {
        _cluster.Settings.DesignMegabytes = 4;
        // Eight homes try to bring 500,000 bytes each, which together would nearly fill the 4
        // megabytes. Neighbouring homes share a limit: five get through in the first case, which
        // makes 2,500,000 bytes, and two in the second, which makes 1,000,000.
        Assert.Equal(served, Enumerable.Range(0, 8).Count(number => Brings(first + (ulong)number * step, pieces: 5)));
        // A home outside the range still finds space for its 300,000 bytes, which is the point of
        // the shared limit.
        Assert.True(Brings(home: 7, pieces: 3));

        // Counts a home as served only if every piece was accepted, since a design with a missing
        // piece is of no use.
        bool Brings(ulong home, int pieces)
        {
            var player = new ScriptedPlayer(_cluster, $"player {home}") { Lobby = { Subnet = home } };
            player.LogIn("");
            return Enumerable.Range(0, pieces).All(number =>
            {
                player.Tell(NewPiece(number));
                return player.Lobby.Take<RspUploadBinary>().ErrorCode == ErrorCode.ErrorCodeSuccess;
            });
        }
    }

    [Fact]
    public void New_rooms_open_on_the_battle_server_with_the_fewest_players()
    {
        _cluster.AddBattleServer();
        // The rooms are opened one after the other, and each creator has entered before the next
        // choice is made. The lobby thus sees current player numbers and alternates between the
        // two servers.
        ScriptedPlayer[] players = [.. Enumerable.Range(0, 4).Select(number => _cluster.Enter($"player {number}").Open(ScriptedPlayer.NewRoom()))];
        Assert.Equal([2, 2], players.GroupBy(static player => player.Server).Select(static group => group.Count()));
    }

    [Fact]
    public void Players_are_told_when_maintenance_begins()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom());
        _cluster.Settings.MaintenanceStart = _cluster.Time.GetUtcNow().AddSeconds(10);
        _cluster.Settings.MaintenanceEnd = _cluster.Time.GetUtcNow().AddSeconds(20);
        // Maintenance lasts from second 10 to second 20. The checks are made at seconds 9, 11 and
        // 21, just outside and inside that period.
        _cluster.Pass(9);
        Assert.False(anna.Lobby.Has<RspBroadcastServerMaintain>());
        _cluster.Pass(2);
        Assert.True(anna.Lobby.Take<RspBroadcastServerMaintain>().IsMaintain);
        Assert.True(anna.Battle.IsDismissed);
        Assert.Equal(ErrorCode.ErrorCodeServerMaintain, _cluster.Enter("Ben").Lobby.Take<RspLogIn>().ErrorCode);
        _cluster.Pass(10);
        Assert.Equal(ErrorCode.ErrorCodeSuccess, _cluster.Enter("Ben").Lobby.Take<RspLogIn>().ErrorCode);
    }

    [Fact]
    public void A_lobby_that_shuts_down_refuses_new_logins()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna");
        _cluster.Lobby.BeginShutdown();
        // Normally a second login as Anna would end her first session. Here it is refused before
        // that, so the old session goes on and keeps the lobby in use until it disconnects.
        Assert.Equal(ErrorCode.ErrorCodeServerMaintain, _cluster.Enter("Anna").Lobby.Take<RspLogIn>().ErrorCode);
        Assert.True(_cluster.Lobby.IsInUse);
        _cluster.Lobby.Disconnect(anna.Lobby);
        Assert.False(_cluster.Lobby.IsInUse);
    }

    /// <summary>
    /// Builds a piece of 100,000 bytes with its matching hash, so that ten fit into a megabyte and
    /// eleven do not. The number goes into a single byte, so pieces differ for numbers from 0 to
    /// 255 and repeat after that.
    /// </summary>
    private static CmdUploadBinary NewPiece(int number)
    {
        byte[] piece = new byte[100_000];
        piece[0] = (byte)number;
        return new CmdUploadBinary { Hash = XxHash32.HashToUInt32(piece), Buffer = piece };
    }
}
