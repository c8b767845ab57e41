using System.Net;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Frontend.Runtime.Impl.GameImpl.Manager;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Message;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Network.MessageID;
using Vantrel.Core;

namespace Vantrel.Tests;

/// <summary>A battle server that sends only the messages of a test, and records all that it receives.</summary>
public sealed class ScriptedBattleServer : IDisposable
{
    public const uint Self = 7, RoomUid = 42;

    private readonly UdpListener _listener = new("Scripted battle server", 0, IPAddress.Loopback);
    private readonly Codec _codec = new();
    private LinkPeer? _player;

    public ScriptedBattleServer()
    {
        _listener.Connected += peer => _player = peer;
        _listener.Received += (_, message, _) => _codec.UnpackMessagePooled(0, message);
        _listener.Start();
    }

    /// <summary>A room in this mode, in which vehicles have hit points.</summary>
    public static OneRoom Room(EBattleMode mode = EBattleMode.EBattleModeTotalWar) => new()
    {
        GameModeInfo = new GameModeInfo { DamageMode = Network.Lobby.EDamageMode.EDamageModeHp, RepairTimeCoff = 1 },
        BattleModeSetting = new BattleModeSetting { BattleMode = mode }
    };

    /// <summary>Snapshot of the battle that a player joins: he is blue, and alone.</summary>
    public static BattleSnapshot Snapshot() => new()
    {
        NetworkTime = 100,
        LogicHostPlayerId = Self,
        MainPlayerState = new MainPlayerState { SelfPlayerId = Self },
        BattlePlayerStates = { new BattlePlayerState { PlayerId = Self, NickName = "Me", Team = ETeam.ETeamBlue } },
        GameModeState = new GameModeState
        {
            BaseGameModeState = new BaseGameModeState { Score = new GameModeScore() },
            OptTotalWarGameModeState = new TotalWarGameModeState { LeftTime = 600 },
            OptStandardWarGameModeState = new StandardWarGameModeState { LeftTime = 600 },
            OptCaptureZoneGameModeState = new CaptureZoneGameModeState()
        }
    };

    /// <summary>An undamaged tank, driven by the only player.</summary>
    public static TankVehicleState Tank(uint id, string vehicleGuid) => new()
    {
        VehicleId = id,
        VehicleInfoState = new VehicleInfoState { VehicleGuid = vehicleGuid },
        VehicleControllerState = new VehicleControllerState { ControllerPlayerId = Self },
        VehicleTransform = VehicleTransform.Default(0),
        VehicleDamageState = new VehicleDamageState(),
        TurretTransform = TurretTransform.Default(),
        TankMovement = TankMovement.Default(),
        SmokeConsumeState = new VehicleConsumeState(),
        FireExtinguisherState = new VehicleConsumeState()
    };

    /// <summary>Connects the game to this server, as the lobby client does once the map has loaded.</summary>
    public void Connect(OneRoom room)
    {
        BattleKcpClientManager link = BattleKcpClientManager.Instance;
        (link.ip, link.port) = (IPAddress.Loopback.ToString(), (ushort)_listener.Port);
        link.Connect(() =>
        {
            BattleService.RoomUid = RoomUid;
            BattleService.OneRoom = room;
            BattleService.JoinTicket = [1, 2, 3];
            BattleService.RoomVehicleList = VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true);
        });
    }

    /// <summary>Lets the game join and begin the battle.</summary>
    public void Begin(HeadlessGame game, OneRoom room, BattleSnapshot snapshot)
    {
        Connect(room);
        Await<CmdJoinBattleRoom>(game);
        Say(new RspJoinBattleRoom { ErrorCode = ErrorCode.ErrorCodeSuccess, BattleSnapshot = snapshot });
        game.RunUntil(() => BattleService.G is not null, atMostSeconds: 10);
    }

    public void Say<T>(T message) where T : WireRecord => _listener.Post(() =>
    {
        _codec.TryPackMessagePooled(message, out byte[]? buffer, out int length);
        _player!.Send(buffer.AsSpan(0, length), KcpChannel.Reliable);
    });

    /// <summary>Waits for a message of this kind and returns the newest. It is removed together with all earlier ones.</summary>
    public T Await<T>(HeadlessGame game) where T : WireRecord
    {
        T? heard = null;
        game.RunUntil(() => (heard = Take<T>()) is not null, atMostSeconds: 10, typeof(T).Name);
        return heard!;
    }

    /// <summary>The newest message of this kind that has not been taken yet, or null. It is removed together with all earlier ones.</summary>
    public T? Take<T>() where T : WireRecord
    {
        lock (_codec.Heard)
        {
            T? newest = _codec.Heard.OfType<T>().LastOrDefault();
            _codec.Heard.RemoveAll(static message => message is T);
            return newest;
        }
    }

    /// <summary>Takes all remaining messages, in order.</summary>
    public WireRecord[] TakeAll()
    {
        lock (_codec.Heard)
        {
            WireRecord[] all = [.. _codec.Heard.Cast<WireRecord>()];
            _codec.Heard.Clear();
            return all;
        }
    }

    public void Dispose() => _listener.Dispose();

    private sealed class Codec : AbstractMessageHandler
    {
        public readonly List<object> Heard = [];

        protected override void ReturnRecycleGameMessage<T>(T message, bool isNested) { }
        protected override bool HasMessageId(uint id) => MessageTypes.IdToName.ContainsKey((MessageID)id);
        protected override IMessagePayload GetRecycleMessagePayload() => new GameMessage();

        protected override bool TryGetMessageId(Type type, out uint id)
        {
            id = (uint)MessageTypes.NameToId[type];
            return true;
        }

        protected override void HandleMessage(int connectionId, IMessagePayload payload)
        {
            object record = Activator.CreateInstance(MessageTypes.IdToName[(MessageID)payload.MessageType])!;
            WireModel.Model.Deserialize(payload.Body.AsSpan(0, payload.BodyLength), record);
            lock (Heard)
                Heard.Add(record);
        }
    }
}
