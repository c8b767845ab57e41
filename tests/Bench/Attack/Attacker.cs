using System.IO.Hashing;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Vantrel.Bench.Net;
using Vantrel.Tests;

namespace Vantrel.Bench.Attack;

/// <summary>An attacking client without an account. When the server disconnects it, it soon connects again.</summary>
internal sealed class Attacker(int number, int lobbyPort)
{
    private const int PieceSize = 100 << 10, UnderWay = 8;

    private readonly Random _random = new(number);
    private int _names;

    /// <summary>Opens rooms under a new name each time, so that no limit of rooms for each player stops it.</summary>
    public void OpenRooms(CancellationToken end) => Insist(end, lobby =>
    {
        OneRoom room = NetPlayer.NewRoom();
        room.BattleModeSetting!.BaseGameBattleSetting!.BotNumber = 128;
        for (int i = 0; i < 400; i++)
            room.VehicleInfos.Add(new VehicleMiscInfo { Guid = $"{i} of the guest's vehicles, none of which exists" });
        byte[] request = MessageCodec.Pack(new CmdCreateRoom { OneRoom = room });
        while (!lobby.HasEnded && !end.WaitHandle.WaitOne(40))
        {
            lobby.Send(NewLogin());
            lobby.SendRaw(request);
        }
    });

    /// <summary>
    /// Floods a room with lists of ammunition that are too long for the other players' connections, and with some 2000 poses a second.
    /// </summary>
    public void FloodBattle(uint room, CancellationToken end) => Insist(end, lobby =>
    {
        lobby.Ask<RspLogIn>(NewLogin());
        RspConnectBattleServer ticket = lobby.Ask<RspConnectBattleServer>(new CmdJoinRoom { RoomUid = room });
        if (ticket.ErrorCode != ErrorCode.ErrorCodeSuccess)
        {
            end.WaitHandle.WaitOne(1000);
            return;
        }

        using var battle = new UdpTestClient(ticket.BattleServer!.Port);
        uint tank = Enter(battle, ticket);
        var counts = new CmdControllerModuleAmmunitionCount { VehicleId = tank };
        for (int i = 0; i < 14_000; i++)
            counts.AmmunitionCounts.Add(new ModuleAmmunitionCount { ModuleId = i });
        byte[] news = MessageCodec.Pack(counts);
        byte[] pose = MessageCodec.Pack(new CmdPlayerVehicleTransformMove { VehicleId = tank, VehicleTransform = VehicleTransform.Default(0) });
        while (!battle.HasEnded && !end.WaitHandle.WaitOne(50))
        {
            battle.Send(new CmdHeartBeat());
            battle.SendRaw(news);
            for (int i = 0; i < 100; i++)
                battle.SendRaw(pose, KcpChannel.Unreliable);
        }
    });

    /// <summary>Uploads designs that no battle needs, to take the space from other players' designs.</summary>
    public void BringDesigns(CancellationToken end) => Insist(end, lobby =>
    {
        lobby.Ask<RspLogIn>(NewLogin());
        byte[] design = new byte[PieceSize];
        for (int sent = 0; !lobby.HasEnded && !end.IsCancellationRequested; sent++)
        {
            _random.NextBytes(design);
            lobby.Send(NewPiece(design));
            if (sent >= UnderWay && lobby.Take<RspUploadBinary>().ErrorCode != ErrorCode.ErrorCodeSuccess)
                end.WaitHandle.WaitOne(100);
        }
    });

    /// <summary>Requests a design again and again, and reads none of the answers.</summary>
    public void ReadNothing(CancellationToken end) => Insist(end, lobby =>
    {
        lobby.Ask<RspLogIn>(NewLogin());
        CmdUploadBinary piece = NewPiece(new byte[PieceSize]);
        lobby.Ask<RspUploadBinary>(piece);
        byte[] question = MessageCodec.Pack(new CmdQueryBinary { Hash = piece.Hash });
        using var isDone = new ManualResetEventSlim();
        lobby.Do(server =>
        {
            for (int i = 0; i < 200 && !end.WaitHandle.WaitOne(20); i++)
                server.Send(question, KcpChannel.Unreliable);
            isDone.Set();
        });
        isDone.Wait(TimeSpan.FromSeconds(10));
    });

    /// <returns>The id of the player's vehicle.</returns>
    public static uint Enter(UdpTestClient battle, RspConnectBattleServer ticket)
    {
        battle.Send(new CmdJoinBattleRoom { RoomUid = ticket.RoomUid, AppVerInfo = NetPlayer.Version, JoinTicket = ticket.JoinTicket });
        BattleSnapshot snapshot = battle.Take<RspJoinBattleRoom>().BattleSnapshot ?? throw new TimeoutException("the room is full");
        if (snapshot.BattlePlayerStates.Count == 1)
        {
            battle.Take<RpcCollectBattleScene>();
            battle.Send(new CmdUploadBattleScene { BattleScenePoint = NetPlayer.NewPlaces() });
        }

        battle.Send(new CmdPlayerJoinVehicle { VehicleInfo = new VehicleInfoState { VehicleGuid = "tank" } });
        TankVehicleState tank;
        do
            tank = battle.Take<RspBroadcastPlayerJoinVehicle>().TankVehicleState!;
        while (tank.VehicleControllerState!.ControllerPlayerId != snapshot.MainPlayerState!.SelfPlayerId);
        return tank.VehicleId;
    }

    private static CmdUploadBinary NewPiece(byte[] design) => new() { Hash = XxHash32.HashToUInt32(design), Buffer = design };

    private CmdLogIn NewLogin() => new() { AppVerInfo = NetPlayer.Version, LoginLogInAccount = new LogInAccount { DeviceUid = $"guest {number}, name {++_names}" } };

    private void Insist(CancellationToken end, Action<UdpTestClient> attack)
    {
        while (!end.IsCancellationRequested)
        {
            try
            {
                using var lobby = new UdpTestClient(lobbyPort);
                attack(lobby);
            }
            catch (TimeoutException)
            {
                // The server has refused this attacker for now.
            }
        }
    }
}
