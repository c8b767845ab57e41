/*
 * Acts as a bare network client that takes the path of a real one: log in at the lobby, create or
 * join a room, take the ticket to the battle server and join a vehicle there. During Enter,
 * received messages go into one queue, from which the calling thread takes the answers it expects
 * in order. Once the vehicle's id is known, the battle link's callbacks take over: Drive sends
 * poses that carry their time of sending, and Hear turns the poses of others into latencies if the
 * player is watching. The callbacks and the caller meet in the queue, the list of delays and the
 * vehicle's id.
 */
using System.Collections.Concurrent;
using GServerSharedLibs.Lib;
using Network.Battle;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Bench.Net;

/// <summary>A client without a game: it goes through the lobby into a battle and drives there.</summary>
internal sealed class NetPlayer : IDisposable
{
    /// <summary>Milliseconds between two poses, as in the game.</summary>
    private const long PoseInterval = 125;

    public static readonly AppVerInfo Version = new() { BattleLibVersion = LibVersion.BattleVersion, LobbyLibVersion = LibVersion.LobbyVersion, AuthVersion = LibVersion.AuthVersion };
    private static readonly TimeSpan Timeout = TimeSpan.FromSeconds(30);

    private readonly string _device;
    private readonly UdpClientLink _lobby, _battle;
    /// <summary>
    /// Filled by both links and emptied by Take. The battle link stops adding to it once _vehicle
    /// is set.
    /// </summary>
    private readonly BlockingCollection<WireRecord> _answers = [];
    private readonly List<double> _delays = [];
    /// <summary>
    /// The pose number last heard from each vehicle, by the vehicle's id.
    /// </summary>
    private readonly Dictionary<uint, float> _newest = [];
    private readonly Func<double> _clock;
    private readonly bool _isWatching;
    /// <summary>
    /// Zero until the player has a vehicle. Any other value makes Hear measure instead of queueing
    /// answers, and lets Drive start sending, so Enter may set it only after its last Take.
    /// </summary>
    private uint _vehicle;
    private long _nextPose;
    private int _poses;

    /// <param name="clock">A clock in milliseconds, the same for all players.</param>
    /// <param name="isWatching">Whether the player acknowledges datagrams at once, and measures the latency of others' poses.</param>
    public NetPlayer(int number, Func<double> clock, bool isWatching)
    {
        _device = $"bench {number}";
        _clock = clock;
        // Must be set before the NewLink calls below, which read it to choose the poll interval.
        _isWatching = isWatching;
        _lobby = NewLink("lobby");
        _battle = NewLink("battle");
        // The handlers are attached before the links start, so no message can arrive unheard.
        _battle.Received += (_, bytes, _) => Hear(bytes);
        _battle.Cycle += Drive;
        _lobby.Received += (_, bytes, _) => _answers.Add(MessageCodec.Unpack(bytes));
        _lobby.Start();
        _battle.Start();
    }

    /// <summary>The latencies measured since the last call, in milliseconds.</summary>
    public List<double> TakeDelays()
    {
        // Copying and clearing happen under one lock, because Hear may add at the same time. A
        // delay added between the two would otherwise be lost.
        lock (_delays)
        {
            List<double> taken = [.. _delays];
            _delays.Clear();
            return taken;
        }
    }

    /// <returns>The id of the joined room.</returns>
    public uint Enter(int lobbyPort, uint? room)
    {
        _lobby.Connect("127.0.0.1", lobbyPort);
        Wait(_lobby);
        Send(_lobby, new CmdLogIn { AppVerInfo = Version, LoginLogInAccount = new LogInAccount { DeviceUid = _device } });
        Take<RspLogIn>();
        if (room is { } known)
            Send(_lobby, new CmdJoinRoom { RoomUid = known });
        else
            Send(_lobby, new CmdCreateRoom { OneRoom = NewRoom() });
        // Creating and joining are both answered with this ticket, which names the port, the room
        // and the proof for joining the battle.
        RspConnectBattleServer ticket = Take<RspConnectBattleServer>();

        _battle.Connect("127.0.0.1", ticket.BattleServer!.Port);
        Wait(_battle);
        Send(_battle, new CmdJoinBattleRoom { RoomUid = ticket.RoomUid, AppVerInfo = Version, JoinTicket = ticket.JoinTicket });
        uint self = Take<RspJoinBattleRoom>().BattleSnapshot!.MainPlayerState!.SelfPlayerId;
        // Whoever creates the room also has to supply its spawn points, and waits until the server
        // asks for them. Those who join later skip this.
        if (room is null)
        {
            Take<RpcCollectBattleScene>();
            Send(_battle, new CmdUploadBattleScene { BattleScenePoint = NewPlaces() });
        }

        Send(_battle, new CmdPlayerJoinVehicle { VehicleInfo = new VehicleInfoState { VehicleGuid = "tank" } });
        // The vehicles of other players are announced by the same message, so read on until the
        // one that this player controls.
        TankVehicleState tank;
        do
            tank = Take<RspBroadcastPlayerJoinVehicle>().TankVehicleState!;
        while (tank.VehicleControllerState!.ControllerPlayerId != self);
        _vehicle = tank.VehicleId;

        // Close the connection to the lobby: its thread would only cost time during the measurement.
        _lobby.Dispose();
        return ticket.RoomUid;
    }

    public void Dispose()
    {
        // Enter has already disposed the lobby link, so its Dispose has to bear a second call.
        _battle.Dispose();
        _lobby.Dispose();
    }

    public static OneRoom NewRoom()
    {
        var room = new OneRoom
        {
            MapInfo = new MapMiscInfo { Guid = "field" },
            GameModeInfo = new GameModeInfo(),
            BattleModeSetting = new BattleModeSetting
            {
                BattleMode = EBattleMode.EBattleModeParty,
                BaseGameBattleSetting = new BaseGameBattleSetting(),
                OptPartyGameBattleSetting = new PartyGameBattleSetting { CanFire = true }
            }
        };
        // The Guid has to be the one that Enter asks for when it joins a vehicle.
        room.VehicleInfos.Add(new VehicleMiscInfo { Guid = "tank", VehicleType = EVehicleType.EVehicleTypeGround, PreferSpawnPointType = ESpawnPointType.ESpawnPointTypeOnGround });
        return room;
    }

    public static BattleScenePoint NewPlaces()
    {
        var places = new BattleScenePoint();
        // Sixteen places in a row, 50 apart, from X = 0 to X = 750, all for team A.
        for (int i = 0; i < 16; i++)
            places.TeamAPoints.Add(new Point(new Transform { Position = new Vector3(i * 50, 0, 0), Rotation = Quaternion.Identity }) { SpawnPointTypes = { ESpawnPointType.ESpawnPointTypeOnGround } });
        return places;
    }

    /// <summary>
    /// The message is packed inside the posted action, so callers must not change it after this
    /// call. Without a peer it is dropped silently, which is why Enter waits for the connection
    /// first.
    /// </summary>
    private static void Send(UdpClientLink link, WireRecord message) => link.Post(() => link.Peer?.Send(MessageCodec.Pack(message), KcpChannel.Reliable));

    private static void Wait(UdpClientLink link)
    {
        if (!SpinWait.SpinUntil(() => link.IsConnected, Timeout))
            throw new TimeoutException("the server does not answer");
    }

    /// <summary>
    /// Messages of other types are thrown away while searching, so calls must follow the order in
    /// which the server answers. The timeout starts anew with each message, so the whole wait can
    /// last longer than 30 seconds.
    /// </summary>
    private T Take<T>() where T : WireRecord
    {
        while (_answers.TryTake(out WireRecord? message, Timeout))
        {
            if (message is T found)
                return found;
        }

        throw new TimeoutException($"no {typeof(T).Name} came");
    }

    private UdpClientLink NewLink(string name) => new(name, pollInterval: _isWatching ? 0 : 50);

    private void Hear(ReadOnlySpan<byte> bytes)
    {
        if (_vehicle == 0)
        {
            _answers.Add(MessageCodec.Unpack(bytes));
        }
        else if (_isWatching && MessageCodec.Unpack(bytes) is RspBroadcastVehicleTransformMove { VehicleTransform.Position: { } place } move)
        {
            // The server sometimes repeats the last pose, which must not count twice.
            bool isNew = place.Z > _newest.GetValueOrDefault(move.VehicleId);
            _newest[move.VehicleId] = place.Z;
            if (!isNew)
                return;

            // X holds the sender's time in seconds. A pose sent at 12,500 ms carries 12.5, and if
            // it is heard at 12,540 ms the delay is 40 ms. This only works because all players
            // share one clock.
            lock (_delays)
                _delays.Add(_clock() - place.X * 1000);
        }
    }

    // Runs on the link's thread, right before the link sends.
    private void Drive()
    {
        if (_vehicle == 0 || _battle.Now < _nextPose || _battle.Peer is not { } server)
            return;

        // Counted from now and not from the planned time, so a late cycle shifts the following
        // poses instead of causing a burst to catch up.
        _nextPose = _battle.Now + PoseInterval;
        // Raised before use, so the first pose carries 1. That is more than the 0 that Hear
        // assumes for a vehicle it has not heard yet.
        _poses++;

        // The position carries the time of sending in X and the number of the pose in Z. X is in seconds, since servers drop positions that are far
        // from the map.
        var pose = new VehicleTransform { Position = new Vector3((float)(_clock() / 1000), 0, _poses), Rotation = Quaternion.Identity, Velocity = new Vector3(0, 0, 8), AngularVelocity = new Vector3() };
        server.Send(MessageCodec.Pack(new CmdPlayerVehicleTransformMove { VehicleId = _vehicle, VehicleTransform = pose }), KcpChannel.Unreliable);
        // Every second pose, so at most once in 250 ms.
        if (_poses % 2 == 0)
            server.Send(MessageCodec.Pack(new CmdPlayerTurretTransform { VehicleId = _vehicle, TurretTransform = TurretTransform.Default() }), KcpChannel.Unreliable);
        // Every eighth pose, so about once a second.
        if (_poses % 8 == 0)
        {
            server.Send(MessageCodec.Pack(new CmdPlayerTankMovement { VehicleId = _vehicle, TankMovement = new TankMovement { AccelG = 1 } }), KcpChannel.Unreliable);
            server.Send(MessageCodec.Pack(new CmdHeartBeat()), KcpChannel.Reliable);
        }
    }
}
