/*
 * Reports changes of a vehicle's equipment to the battle server, such as smoke, buffs, crew,
 * ammunition, radar, chaff and APS. Each method copies its arguments into a message from the pool
 * and passes it to SendRecycleBattleMessage, which uses the reliable channel unless told
 * otherwise. After that call the message must not be used any more. Records from the caller are
 * only attached and stay his. Vector3 means the System.Numerics type here, and ToBattle converts
 * it to the type in the messages.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerSharedLibs.Message.Recycle;
using Network.Battle;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Helper.Message;

// Messages about a vehicle's crew, buffs and equipment.
public static partial class SendBattleMessageHelper
{
    public static void CmdCreateSmokeArea(Vector3 position, float duration, float scale)
    {
        CmdCreateSmokeArea message = RecycleMessageManager.Get<CmdCreateSmokeArea>();
        // The area is created with new and not taken from the pool, so it needs no Return after
        // the send, as pooled records do.
        message.SmokeArea = new SmokeArea { Position = position.ToBattle(), Duration = duration, Scale = scale };
        SendRecycleBattleMessage(message);
    }

    /// <summary>
    /// Has the same content as CmdHostPlayerBuffChanged, but is a message type of its own, so one
    /// cannot stand in for the other.
    /// </summary>
    public static void CmdControllerPlayerBuffChanged(BuffInfo buffInfo)
    {
        CmdControllerPlayerBuffChanged message = RecycleMessageManager.Get<CmdControllerPlayerBuffChanged>();
        message.BuffInfo = buffInfo;
        SendRecycleBattleMessage(message);
    }

    public static void CmdControllerActiveBuffChanged(uint vehicleId, EPlayerBuffOperation operation, ActiveBuff activeBuff)
    {
        CmdControllerActiveBuffChanged message = RecycleMessageManager.Get<CmdControllerActiveBuffChanged>();
        message.VehicleId = vehicleId;
        message.Operation = operation;
        message.ActiveBuff = activeBuff;
        SendRecycleBattleMessage(message);
    }

    public static void CmdControllerVehicleCrewSubstitute(uint vehicleId, VehicleCrewSubstitute substitute)
    {
        CmdControllerVehicleCrewSubstitute message = RecycleMessageManager.Get<CmdControllerVehicleCrewSubstitute>();
        message.VehicleId = vehicleId;
        message.VehicleCrewSubstitute = substitute;
        SendRecycleBattleMessage(message);
    }

    public static void CmdControllerModuleAmmunitionCount(uint vehicleId, IReadOnlyList<ModuleAmmunitionCount> counts)
    {
        CmdControllerModuleAmmunitionCount message = RecycleMessageManager.Get<CmdControllerModuleAmmunitionCount>();
        message.VehicleId = vehicleId;
        // AddRange copies the entries, so the message does not hold on to the caller's list. It
        // also appends, so the message's own list must be empty when it comes from the pool. If
        // counts is empty, a message without entries is still sent.
        message.AmmunitionCounts.AddRange(counts);
        SendRecycleBattleMessage(message);
    }

    /// <summary>
    /// Works like CmdControllerModuleAmmunitionCount, with the same rules for the list, but its
    /// entries are counts of fire systems.
    /// </summary>
    public static void CmdControllerFireSystemAmmunitionCount(uint vehicleId, IReadOnlyList<FireSystemAmmunitionCount> counts)
    {
        CmdControllerFireSystemAmmunitionCount message = RecycleMessageManager.Get<CmdControllerFireSystemAmmunitionCount>();
        message.VehicleId = vehicleId;
        message.AmmunitionCounts.AddRange(counts);
        SendRecycleBattleMessage(message);
    }

    /// <summary>
    /// The type and the state are sent side by side without a check that they match, so the caller
    /// must pass the state that belongs to the type.
    /// </summary>
    public static void CmdControllerVehicleConsume(uint vehicleId, EVehicleConsumeType type, VehicleConsumeState state)
    {
        CmdControllerVehicleConsume message = RecycleMessageManager.Get<CmdControllerVehicleConsume>();
        message.VehicleId = vehicleId;
        message.VehicleConsumeType = type;
        message.VehicleConsumeState = state;
        SendRecycleBattleMessage(message);
    }

    /// <summary>
    /// Sends all three values each time, so a caller that has changed only one must still pass the
    /// current values of the others.
    /// </summary>
    public static void CmdPlayerRadarState(uint vehicleId, Network.Battle.ERadarWorkMode workMode, Network.Battle.ERadarSignalMode signalMode, int chaffRemaining)
    {
        CmdPlayerRadarState message = RecycleMessageManager.Get<CmdPlayerRadarState>();
        message.VehicleId = vehicleId;
        message.WorkMode = workMode;
        message.SignalMode = signalMode;
        message.ChaffRemaining = chaffRemaining;
        SendRecycleBattleMessage(message);
    }

    /// <param name="vehicleId">The radar's vehicle.</param>
    /// <param name="isLocked">True if the radar has locked a target.</param>
    /// <param name="targetVehicleId">Ignored without a lock.</param>
    public static void CmdPlayerRadarLock(uint vehicleId, bool isLocked, uint targetVehicleId)
    {
        CmdPlayerRadarLock message = RecycleMessageManager.Get<CmdPlayerRadarLock>();
        message.VehicleId = vehicleId;
        message.IsLocked = isLocked;
        // Without a lock the target is not copied: with isLocked false and target 12, the 12 is
        // not written. A reader must therefore check IsLocked before it uses TargetVehicleId.
        if (isLocked)
            message.TargetVehicleId = targetVehicleId;
        SendRecycleBattleMessage(message);
    }

    public static void CmdPlayerRadarEmission(uint vehicleId, uint targetVehicleId, Network.Battle.ERWRThreatType threatType)
    {
        CmdPlayerRadarEmission message = RecycleMessageManager.Get<CmdPlayerRadarEmission>();
        message.VehicleId = vehicleId;
        message.TargetVehicleId = targetVehicleId;
        message.ThreatType = threatType;
        SendRecycleBattleMessage(message);
    }

    public static void CmdPlayerChaffDeploy(uint vehicleId, Vector3 position, Vector3 velocity, float duration)
    {
        CmdPlayerChaffDeploy message = RecycleMessageManager.Get<CmdPlayerChaffDeploy>();
        message.VehicleId = vehicleId;
        message.Position = position.ToBattle();
        message.Velocity = velocity.ToBattle();
        message.Duration = duration;
        SendRecycleBattleMessage(message);
    }

    public static void CmdPlayerAPSState(uint vehicleId, APSConsumeState state)
    {
        CmdPlayerAPSState message = RecycleMessageManager.Get<CmdPlayerAPSState>();
        message.VehicleId = vehicleId;
        message.ApsState = state;
        SendRecycleBattleMessage(message);
    }

    /// <summary>
    /// A failed interception uses the same message, and only isSuccessful tells the two apart. The
    /// direction is sent with the length it has, since it is not normalized here.
    /// </summary>
    public static void CmdPlayerAPSIntercept(uint vehicleId, uint apsIndex, long bulletUid, Vector3 point, Vector3 direction, bool isSuccessful)
    {
        CmdPlayerAPSIntercept message = RecycleMessageManager.Get<CmdPlayerAPSIntercept>();
        message.VehicleId = vehicleId;
        message.ApsIndex = apsIndex;
        message.InterceptedBulletUid = bulletUid;
        message.InterceptPoint = point.ToBattle();
        message.InterceptDirection = direction.ToBattle();
        message.IsSuccessful = isSuccessful;
        SendRecycleBattleMessage(message);
    }
}
