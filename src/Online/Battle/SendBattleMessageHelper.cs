/*
 * Holds the two ways to the battle server that the rest of the class uses: SendBattleMessage for
 * messages created with new, and SendRecycleBattleMessage for those from the pool. Both ask
 * MaySend first, and drop the message without telling the caller if there is no connection or the
 * current mode refuses it. BattleKcpClientManager then packs the message, and the connection's
 * thread transmits it later. The methods share their names with the message types, which works
 * because C# ignores methods where it expects a type, as in Get<CmdChat>.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerSharedLibs.Message.Recycle;
using Network.Battle;
using Network.Common;
using Quaternion = System.Numerics.Quaternion;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Helper.Message;

/// <summary>
/// Sends the messages for the battle server. Vehicles' movements and shots are sent unreliably, since they are frequent and soon outdated. The caller
/// keeps the records that it passes to these methods, except for pooled messages.
/// </summary>
public static partial class SendBattleMessageHelper
{
    public static void SendBattleMessage<T>(T message, KcpChannel channel = KcpChannel.Reliable) where T : WireRecord
    {
        // Ask before sending: the client manager logs an error for each message without a
        // connection, and some callers may still send for a moment after the battle's result. The
        // caller learns nothing of a refusal, so he must not count on the message having gone out.
        if (MaySend(message))
            BattleKcpClientManager.Instance.SendMessage(message, channel);
    }

    /// <summary>Sends a pooled message and returns it to its pool, so the caller must not use it any more.</summary>
    public static void SendRecycleBattleMessage<T>(T message, KcpChannel channel = KcpChannel.Reliable) where T : WireRecord, IRecyclableMessage
    {
        if (MaySend(message))
            BattleKcpClientManager.Instance.SendRecycleMessage(message, channel);
    }

    /// <summary>
    /// Sends the caller's time unchanged. Its unit and starting point are up to the caller.
    /// </summary>
    public static void CmdHeartBeat(double clientTime)
    {
        CmdHeartBeat message = RecycleMessageManager.Get<CmdHeartBeat>();
        message.ClientTime = clientTime;
        SendRecycleBattleMessage(message);
    }

    /// <summary>
    /// The join ticket is read from BattleService at the moment of the call, so it must have been
    /// set by then.
    /// </summary>
    public static void CmdJoinBattleRoom(uint roomUid) => SendBattleMessage(new CmdJoinBattleRoom
    {
        RoomUid = roomUid,
        AppVerInfo = ClientCommonExtension.GetAppVersion(),
        AccountInfo = ClientCommonExtension.GetAccountInfo(),
        AvatarInfo = ClientCommonExtension.GetAvatarInfo(),
        JoinTicket = BattleService.JoinTicket
    });

    /// <summary>
    /// Takes the result of SpawnPointCollector.Collect, which needs the map to be loaded. The
    /// points are not pooled, so the message is not either.
    /// </summary>
    public static void CmdUploadBattleScene(BattleScenePoint points) => SendBattleMessage(new CmdUploadBattleScene { BattleScenePoint = points });

    public static void CmdReportUser(uint playerId, string reason) => SendBattleMessage(new CmdReportUser { PlayerId = playerId, Reason = reason });

    /// <param name="targetPosition">The position for a text that is shown in the world; null for any other text.</param>
    public static void CmdChat(EChatReceiver receiver, EChatType chatType, string text, Vector3? targetPosition = null, ETacticAction tacticAction = 0)
    {
        CmdChat message = RecycleMessageManager.Get<CmdChat>();
        message.ChatReceiver = receiver;
        message.ChatType = chatType;
        message.Text = text;
        // Null stays null here, so the message has no position, rather than one at the origin of
        // the map.
        message.TargetPosition = targetPosition?.ToBattle();
        message.TacticAction = tacticAction;
        SendRecycleBattleMessage(message);
    }

    public static void CmdPlayerPickCaptureZone(string zoneName)
    {
        CmdPlayerPickCaptureZone message = RecycleMessageManager.Get<CmdPlayerPickCaptureZone>();
        message.ZoneName = zoneName;
        SendRecycleBattleMessage(message);
    }

    public static void CmdPlayerAbandonVehicle(uint vehicleId)
    {
        CmdPlayerAbandonVehicle message = RecycleMessageManager.Get<CmdPlayerAbandonVehicle>();
        message.VehicleId = vehicleId;
        SendRecycleBattleMessage(message);
    }

    /// <summary>
    /// Has the same content as CmdPlayerAbandonVehicle. Only the message type tells the server
    /// which of the two the player did.
    /// </summary>
    public static void CmdPlayerSelfVehicleDestroy(uint vehicleId)
    {
        CmdPlayerSelfVehicleDestroy message = RecycleMessageManager.Get<CmdPlayerSelfVehicleDestroy>();
        message.VehicleId = vehicleId;
        SendRecycleBattleMessage(message);
    }

    /// <summary>
    /// An unreliable message may be lost and is not sent again, so vehicleTransform must make sense
    /// without the ones before it. A change relative to the last position would add up to an error
    /// after a loss.
    /// </summary>
    public static void CmdPlayerVehicleTransformMove(uint vehicleId, VehicleTransform vehicleTransform)
    {
        CmdPlayerVehicleTransformMove message = RecycleMessageManager.Get<CmdPlayerVehicleTransformMove>();
        message.VehicleId = vehicleId;
        message.VehicleTransform = vehicleTransform;
        SendRecycleBattleMessage(message, KcpChannel.Unreliable);
    }

    public static void CmdPlayerTankMovement(uint vehicleId, TankMovement tankMovement)
    {
        CmdPlayerTankMovement message = RecycleMessageManager.Get<CmdPlayerTankMovement>();
        message.VehicleId = vehicleId;
        message.TankMovement = tankMovement;
        SendRecycleBattleMessage(message, KcpChannel.Unreliable);
    }

    /// <summary>
    /// Separate from the vehicle's own transform, so either can arrive without the other.
    /// </summary>
    public static void CmdPlayerTurretTransform(uint vehicleId, TurretTransform turretTransform)
    {
        CmdPlayerTurretTransform message = RecycleMessageManager.Get<CmdPlayerTurretTransform>();
        message.VehicleId = vehicleId;
        message.TurretTransform = turretTransform;
        SendRecycleBattleMessage(message, KcpChannel.Unreliable);
    }

    /// <summary>
    /// Names the weapon only by its index. The bullet itself goes out with CmdPlayerBulletFire, and
    /// as both are unreliable, neither may depend on the other's arrival.
    /// </summary>
    public static void CmdPlayerFire(uint vehicleId, uint fireIndex)
    {
        CmdPlayerFire message = RecycleMessageManager.Get<CmdPlayerFire>();
        message.VehicleId = vehicleId;
        message.FireIndex = fireIndex;
        SendRecycleBattleMessage(message, KcpChannel.Unreliable);
    }

    public static void CmdPlayerBulletFire(uint vehicleId, OneBullet oneBullet)
    {
        CmdPlayerBulletFire message = RecycleMessageManager.Get<CmdPlayerBulletFire>();
        message.VehicleId = vehicleId;
        message.OneBullet = oneBullet;
        SendRecycleBattleMessage(message, KcpChannel.Unreliable);
    }

    /// <summary>
    /// Unlike the movements of vehicles, this uses the default reliable channel. The bullet is
    /// found by its uid alone, so no vehicle id is sent.
    /// </summary>
    public static void CmdOneBulletTransform(long bulletUid, Network.Battle.Transform transform)
    {
        CmdOneBulletTransform message = RecycleMessageManager.Get<CmdOneBulletTransform>();
        message.BulletUid = bulletUid;
        message.Transform = transform;
        SendRecycleBattleMessage(message);
    }

    // The reviewer of a report only watches, so his mode refuses most messages. After the result, vehicles still move for a moment, but the
    // connection is closed.
    private static bool MaySend<T>(T message) where T : WireRecord =>
        BattleKcpClientManager.Instance.IsConnected && (BattleService.G?.VerifyMessage(message) ?? true);
}
