/*
 * Plays the part of a game client in tests, without sockets. LogIn connects to the lobby, Open or
 * Join asks for a room, and Follow takes the ticket that the lobby sends and enters the battle
 * through Knock. Survey, Drive, Ask and Hit then act in that battle. Messages to the lobby go
 * through Tell, which lets all servers run before it returns; those to the battle go through
 * Fight, which does not. Answers wait in the two ScriptedPeer inboxes until a test takes them.
 */
using GServerSharedLibs.Lib;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>A scripted game, connected to lobby and battle server.</summary>
internal sealed class ScriptedPlayer(TestCluster cluster, string name)
{
    /// <summary>
    /// Sent to both the lobby and the battle server. The library versions are those that this
    /// process itself was built with, so they agree with the servers'.
    /// </summary>
    public static readonly AppVerInfo Version = new() { BattleLibVersion = LibVersion.BattleVersion, LobbyLibVersion = LibVersion.LobbyVersion, AuthVersion = LibVersion.AuthVersion, AppVersion = "1" };

    /// <summary>
    /// Kept for the player's whole life, while each Knock makes a new Battle connection.
    /// </summary>
    public ScriptedPeer Lobby { get; } = new($"{name} in the lobby");
    public ScriptedPeer Battle { get; private set; } = null!;
    public BattleRooms Server { get; private set; } = null!;
    public RspConnectBattleServer Ticket { get; private set; } = null!;
    public string Motto { get; set; } = "";

    /// <summary>Vehicles and maps that this game does not have.</summary>
    public string[] Lacks { get; set; } = [];

    /// <summary>Whether the game has stopped answering the lobby.</summary>
    public bool IsFrozen { get; set; }

    /// <summary>The battle's state when the player joined.</summary>
    public BattleSnapshot Snapshot { get; private set; } = null!;
    /// <summary>
    /// Usable only after Follow has succeeded. Knock alone does not store a snapshot.
    /// </summary>
    public uint Id => Snapshot.MainPlayerState!.SelfPlayerId;
    public ETeam Team => Snapshot.BattlePlayerStates.Single(state => state.PlayerId == Id).Team;
    /// <summary>
    /// The vehicle that the player got last. It stays the same when a request for another one is
    /// refused.
    /// </summary>
    public uint VehicleId { get; private set; }

    /// <summary>Players by vehicle, for all vehicles but aircraft that have entered since the player joined.</summary>
    public Dictionary<uint, uint> Entered { get; } = [];

    /// <summary>
    /// Creates a room that is ready to be opened. The settings for total war and for the party game
    /// are both filled in, whatever the mode is.
    /// </summary>
    public static OneRoom NewRoom(EBattleMode mode = EBattleMode.EBattleModeTotalWar, uint bots = 0)
    {
        var room = new OneRoom
        {
            RoomInfo = new RoomMiscInfo { RoomName = "Evening round" },
            MapInfo = new MapMiscInfo { Guid = "map", DefaultDisplayName = "Map" },
            GameModeInfo = new GameModeInfo { RepairTimeCoff = 1 },
            BattleModeSetting = new BattleModeSetting
            {
                BattleMode = mode,
                BaseGameBattleSetting = new BaseGameBattleSetting { BotNumber = bots },
                OptTotalWarSetting = new TotalWarGameBattleSetting(),
                OptPartyGameBattleSetting = new PartyGameBattleSetting { CanFire = true }
            }
        };
        // "tank" is the default for Drive. "heavy" differs from it only by name and rank, 9
        // instead of 5, and "plane" prefers an airport.
        room.VehicleInfos.AddRange([Vehicle("tank"), Vehicle("heavy", rank: 9), Vehicle("plane", EVehicleType.EVehicleTypeFlight, ESpawnPointType.ESpawnPointTypeInAirport)]);
        return room;
    }

    public static VehicleMiscInfo Vehicle(string guid, EVehicleType type = EVehicleType.EVehicleTypeGround, ESpawnPointType place = ESpawnPointType.ESpawnPointTypeOnGround, int rank = 5) =>
        new() { Guid = guid, DefaultDisplayName = guid, Rank = rank, VehicleType = type, PreferSpawnPointType = place };

    /// <summary>
    /// Does not check the answer, so tests can also log in with tickets that are refused. The
    /// device is derived from the name, so two players with the same name share one.
    /// </summary>
    public void LogIn(string ticket, bool isReturning = false)
    {
        cluster.Lobby.Connect(Lobby);
        Lobby.OnHeard = AnswerLobby;
        Tell(new CmdLogIn { AppVerInfo = Version, LoginLogInAccount = new LogInAccount { DeviceUid = $"device of {name}", AccessToken = ticket }, IsReturning = isReturning });
    }

    /// <summary>
    /// Packs and unpacks the message as on a real connection, so the lobby gets its own copy. The
    /// Turn then lets it finish work such as database queries, so answers have arrived when this
    /// returns.
    /// </summary>
    public void Tell(WireRecord message)
    {
        cluster.Lobby.Receive(Lobby, MessageCodec.UnpackUntrusted(MessageCodec.Pack(message)));
        cluster.Turn();
    }

    /// <summary>Creates a room and joins its battle.</summary>
    public ScriptedPlayer Open(OneRoom room, string password = "")
    {
        Tell(new CmdCreateRoom { OneRoom = room, Password = password });
        Assert.Equal(ErrorCode.ErrorCodeSuccess, Lobby.Take<RspCreateRoom>().ErrorCode);
        return Follow();
    }

    public ScriptedPlayer Join(uint room, string password = "")
    {
        Tell(new CmdJoinRoom { RoomUid = room, Password = password });
        return Follow();
    }

    /// <summary>Joins the battle to which the lobby has sent the player.</summary>
    public ScriptedPlayer Follow()
    {
        // Fails the test if the lobby has not sent a ticket. Messages before it are dropped.
        Ticket = Lobby.Take<RspConnectBattleServer>();
        Assert.Equal(ErrorCode.ErrorCodeSuccess, Ticket.ErrorCode);
        RspJoinBattleRoom answer = Knock();
        Assert.Equal(ErrorCode.ErrorCodeSuccess, answer.ErrorCode);
        Snapshot = answer.BattleSnapshot!;
        return this;
    }

    /// <summary>Joins the battle server with the ticket.</summary>
    public RspJoinBattleRoom Knock()
    {
        // Battle servers are registered with port 9000 plus their index, so port 9001 leads to
        // Battles[1].
        Server = cluster.Battles[Ticket.BattleServer!.Port - 9000];
        // A fresh connection, so nothing heard in an earlier battle remains. The subnet is copied
        // now, and later changes to the lobby's do not reach it.
        Battle = new ScriptedPeer($"{name} in battle") { OnHeard = See, Subnet = Lobby.Subnet };
        Server.Connect(Battle);
        Fight(new CmdJoinBattleRoom { RoomUid = Ticket.RoomUid, AppVerInfo = Version, JoinTicket = Ticket.JoinTicket, AvatarInfo = new AvatarInfo { Motto = Motto } });
        // No tick has run since the request, so the battle server has to answer while it receives
        // it.
        return Battle.Take<RspJoinBattleRoom>();
    }

    /// <summary>
    /// Needs a Server and a Battle connection, so Knock comes first. The server also gets the
    /// packed size. It is not ticked here, so work that it leaves for its next tick waits for Pass
    /// or Turn.
    /// </summary>
    public void Fight(WireRecord message)
    {
        byte[] bytes = MessageCodec.Pack(message);
        Server.Receive(Battle, MessageCodec.UnpackUntrusted(bytes), bytes.Length);
    }

    public void LeaveBattle() => Server.Disconnect(Battle);

    /// <summary>Answers the server's request for spawn points: each side has some, a kilometre apart.</summary>
    public ScriptedPlayer Survey()
    {
        // Fails if the server has not asked this player for spawn points.
        Battle.Take<RpcCollectBattleScene>();
        var scene = new BattleScenePoint();
        // Twelve points for each side, at x = 0, 30, up to 330, with z = 0 for team A and 1000 for
        // team B.
        for (int i = 0; i < 12; i++)
        {
            scene.TeamAPoints.Add(PlaceAt(i * 30, 0));
            scene.TeamBPoints.Add(PlaceAt(i * 30, 1000));
        }

        Fight(new CmdUploadBattleScene { BattleScenePoint = scene });
        return this;
    }

    public ScriptedPlayer Drive(string vehicle = "tank")
    {
        Assert.Equal(ErrorCode.ErrorCodeSuccess, Ask(vehicle).ErrorCode);
        return this;
    }

    /// <summary>
    /// Requests a vehicle and returns the answer even if it is a refusal. Drive insists on success
    /// instead.
    /// </summary>
    public RspBroadcastPlayerJoinVehicle Ask(string vehicle)
    {
        // Older broadcasts about other players' vehicles would otherwise be taken for the answer.
        Battle.TakeAll<WireRecord>();
        Fight(new CmdPlayerJoinVehicle
        {
            VehicleInfo = new VehicleInfoState { VehicleGuid = vehicle, TankJoinInfo = new TankJoinInfo { SmokeCount = 3, SmokeInterval = 45, FireExtinguisherCount = 2, FireExtinguisherInterval = 30 } }
        });
        // Ticks only this battle server, and the clock stays where it is.
        Server.Tick();
        RspBroadcastPlayerJoinVehicle answer = Battle.Take<RspBroadcastPlayerJoinVehicle>();
        // A refusal carries neither a tank nor an aircraft, so the previous id is kept.
        VehicleId = answer.TankVehicleState?.VehicleId ?? answer.FlightVehicleState?.VehicleId ?? VehicleId;
        return answer;
    }

    /// <summary>Reports a hit by this player's shell.</summary>
    public void Hit(uint target) => Fight(new CmdPlayerBulletApplyDamage
    {
        VehicleId = VehicleId,
        BulletApplyDamage = new BulletApplyDamage
        {
            DamageType = EBulletApplyDamageType.EBulletApplyDamageTypeDirectHit,
            BulletUid = VehicleId | 1 << 20,
            HitVehicleId = target,
            BulletDirection = new Vector3(0, 0, 1),
            HitPoint = new Vector3(),
            HitPointRelativeToHitBox = new Vector3(),
            HitNormal = new Vector3()
        }
    });

    /// <summary>
    /// Runs inside the lobby's Send. It therefore hands its answer straight to Receive, as Tell
    /// would start a Turn in the middle of the lobby's work.
    /// </summary>
    private void AnswerLobby(WireRecord message)
    {
        if (IsFrozen || message is not RspCanMatch question)
            return;

        // A game that lacks the map but has all vehicles answers false and true. One that lacks
        // both sends no answer.
        bool hasMap = !Lacks.Contains(question.PickMap!.Guid), hasVehicles = question.PickVehicles.TrueForAll(vehicle => !Lacks.Contains(vehicle.Guid));
        if (hasMap || hasVehicles)
            cluster.Lobby.Receive(Lobby, new CmdConfirmCanMatch { PeerId = question.PeerId, MapCanMatch = hasMap, VehicleCanMatch = hasVehicles });
    }

    private void See(WireRecord message)
    {
        // Aircraft arrive without a tank state and are left out. Add throws if the same vehicle is
        // announced twice, which fails the test.
        if (message is RspBroadcastPlayerJoinVehicle { TankVehicleState: { } tank })
            Entered.Add(tank.VehicleId, tank.VehicleControllerState!.ControllerPlayerId);
    }

    /// <summary>
    /// Points are for ground and air spawns. None is an airport.
    /// </summary>
    private static Point PlaceAt(float x, float z)
    {
        var point = new Point(new Transform { Position = new Vector3(x, 0, z), Rotation = Quaternion.Identity });
        point.SpawnPointTypes.AddRange([ESpawnPointType.ESpawnPointTypeOnGround, ESpawnPointType.ESpawnPointTypeInAir]);
        return point;
    }
}
