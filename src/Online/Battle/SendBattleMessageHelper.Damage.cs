/*
 * Tells the battle server about bullet hits and what they did: hit points, module states,
 * destruction, buffs, and the data to replay a shot inside a vehicle. Each method fills a message
 * from the pool and hands it to SendRecycleBattleMessage, over the default reliable channel. Where
 * a message holds a pooled record, the order matters: fill the record, attach it, send, and only
 * then return it, because the send packs the content into bytes before it comes back. After that,
 * neither the message nor the record may be touched.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerSharedLibs.Message.Recycle;
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Helper.Message;

// Messages about hits, damage and repairs.
public static partial class SendBattleMessageHelper
{
    /// <summary>
    /// Copies the hit field by field and converts the game's vectors and enums with ToBattle.
    /// vehicleId goes into the outer message, while the vehicle that was hit comes from
    /// hit.hitPlayerID, so the two can differ.
    /// </summary>
    public static void CmdPlayerBulletApplyDamage(uint vehicleId, in BulletApplyDamageInfo hit)
    {
        BulletApplyDamage record = RecycleMessageManager.Get<BulletApplyDamage>();
        record.DamageType = hit.damageType.ToBattle();
        record.BulletUid = hit.bulletUID;
        record.HitBoxIndex = (int)hit.hitBoxIndex;
        // The id must not be negative: in C#'s default unchecked context, -1 would go out as
        // 4294967295.
        record.HitVehicleId = (uint)hit.hitPlayerID;
        record.BulletDirection = hit.bulletDir.ToBattle();
        record.HitPoint = hit.hitPoint.ToBattle();
        record.HitPointRelativeToHitBox = hit.hitRelativePointToHitBox.ToBattle();
        record.HitNormal = hit.hitNormal.ToBattle();
        record.Degree = hit.degree;
        record.Distance = hit.distance;
        record.Velocity = hit.velocity;
        record.HitArmorType = hit.hitArmorType.ToBattle();
        record.LocalBulletDirection = hit.localBulletDir.ToBattle();

        CmdPlayerBulletApplyDamage message = RecycleMessageManager.Get<CmdPlayerBulletApplyDamage>();
        message.VehicleId = vehicleId;
        message.BulletApplyDamage = record;
        SendRecycleBattleMessage(message);
        // Return the record only after the send, which still reads it. Returned earlier, it could
        // be handed out by another Get and overwritten.
        RecycleMessageManager.Return(record, isNested: true);
    }

    /// <summary>
    /// hp is sent as given, without limiting it to a range, so the caller decides what becomes of a
    /// value below zero.
    /// </summary>
    public static void CmdHostPlayerHpChanged(uint vehicleId, int hp)
    {
        CmdHostPlayerHpChanged message = RecycleMessageManager.Get<CmdHostPlayerHpChanged>();
        message.VehicleId = vehicleId;
        message.Hp = hp;
        SendRecycleBattleMessage(message);
    }

    public static void CmdHostPlayerModuleStateChanged(uint vehicleId, int moduleId, float hitPoint, InternalModuleState state, EModuleChangedReason reason)
    {
        VehicleModuleState record = RecycleMessageManager.Get<VehicleModuleState>();
        record.ModuleId = moduleId;
        record.HitPoint = hitPoint;
        record.ModuleState = state.ToBattle();

        CmdHostPlayerModuleStateChanged message = RecycleMessageManager.Get<CmdHostPlayerModuleStateChanged>();
        message.VehicleId = vehicleId;
        message.VehicleModuleState = record;
        message.ModuleChangedReason = reason;
        SendRecycleBattleMessage(message);
        RecycleMessageManager.Return(record, isNested: true);
    }

    /// <summary>
    /// Carries only the vehicle's id. The bullet that the server needs to find out who gets the
    /// kill is sent by CmdHostPlayerBaseState.
    /// </summary>
    public static void CmdHostPlayerDestroyed(uint vehicleId)
    {
        CmdHostPlayerDestroyed message = RecycleMessageManager.Get<CmdHostPlayerDestroyed>();
        message.VehicleId = vehicleId;
        SendRecycleBattleMessage(message);
    }

    /// <summary>
    /// buffInfo belongs to the caller, so it is not returned to a pool here, unlike the nested
    /// records that this class gets for itself.
    /// </summary>
    public static void CmdHostPlayerBuffChanged(BuffInfo buffInfo)
    {
        CmdHostPlayerBuffChanged message = RecycleMessageManager.Get<CmdHostPlayerBuffChanged>();
        message.BuffInfo = buffInfo;
        SendRecycleBattleMessage(message);
    }

    /// <summary>Sends the result of a vehicle's shot. Sent reliably, since the player who fired counts his hits.</summary>
    public static void CmdHostPlayerBaseFire(EBaseFireCallback type, uint vehicleId, int fireIndex, int damage, Network.Battle.Vector3? hitPosition, uint hitVehicleId)
    {
        BaseFireCallback record = RecycleMessageManager.Get<BaseFireCallback>();
        record.FireCallbackType = type;
        record.FireIndex = fireIndex;
        record.OptDamage = damage;
        record.OptHitPosition = hitPosition;
        record.HitVehicleId = hitVehicleId;

        CmdHostPlayerBaseFire message = RecycleMessageManager.Get<CmdHostPlayerBaseFire>();
        message.VehicleId = vehicleId;
        message.BaseFire = record;
        SendRecycleBattleMessage(message);
        RecycleMessageManager.Return(record, isNested: true);
    }

    /// <summary>
    /// Sends the effect of a shot on a vehicle. The vehicle's player needs it to count blocked damage, and the server to determine who gets the
    /// kill.
    /// </summary>
    public static void CmdHostPlayerBaseState(EBasePlayerStateCallback type, uint vehicleId, long bulletUid, int damage, Network.Battle.Vector3? hitPosition)
    {
        BasePlayerStateCallback record = RecycleMessageManager.Get<BasePlayerStateCallback>();
        record.PlayerStateCallbackType = type;
        record.Damage = damage;
        record.HitPosition = hitPosition;
        // The flag goes with the bullet's id below. This method always receives an id, so it
        // always sets the flag.
        record.FireOwnerFlag = true;
        record.FireOwnerBulletUid = bulletUid;

        CmdHostPlayerBaseState message = RecycleMessageManager.Get<CmdHostPlayerBaseState>();
        message.VehicleId = vehicleId;
        message.BasePlayerState = record;
        SendRecycleBattleMessage(message);
        RecycleMessageManager.Return(record, isNested: true);
    }

    /// <summary>Sends the damage inside a vehicle, also in local space, since the vehicle may stand elsewhere on another client.</summary>
    public static void CmdHostPlayerDamageReplay(InternalModuleDamageInfo shot)
    {
        // Check both sides before anything is taken from the pool: the hit vehicle needs the point
        // that defines its local space, and the weapon needs the vehicle that carries it. If one
        // is missing, the error is logged and nothing is sent. The patterns also assign space,
        // shooter and weapon, which the rest of the method uses without null checks.
        if (shot.hitOwner?.GetBotPoint() is not { } space || shot.fireOwner is not { baseInitSystem: { } shooter } weapon)
        {
            GameLog.Error(LogModule.Network, "Failed to send damage replay info: hitOwner or fireOwner is null");
            return;
        }

        DamageReplay replay = RecycleMessageManager.Get<DamageReplay>();
        replay.BeAttackVehicleId = (uint)shot.hitOwner.GetIndex();
        replay.AttackerVehicleId = (uint)shooter.GetIndex();
        replay.AttackerFireId = (uint)weapon.GetIndex();
        replay.BulletDirection = shot.bulletDir.ToBattle();
        replay.HitPoint = shot.hitPoint.ToBattle();
        replay.KnockDownType = shot.knockdownType.ToBattle();
        // The spread copies the ids into a new collection, so the replay does not share the one in
        // shot.
        replay.DamagedModuleIds = [.. shot.damagedModuleID];
        replay.UseVehiclePosition = true;
        // The same point as HitPoint, but seen from the hit vehicle. With an unrotated, unscaled
        // space at (10, 0, 5), the point (12, 0, 5) becomes (2, 0, 0).
        replay.LocalHitPoint = Local(shot.hitPoint);
        replay.KernelDistance = shot.kernelDistance;
        replay.OverpressureDistance = shot.overpressureDistance;
        replay.OverpressurePoint = Local(shot.overpressurePoint);
        replay.OverpressureRadius = shot.overpressureRadius;
        replay.BulletUid = shot.bulletUid;
        AddShellPath(replay, shot, Local);

        CmdHostPlayerDamageReplay message = RecycleMessageManager.Get<CmdHostPlayerDamageReplay>();
        message.DamageReplay = replay;
        SendRecycleBattleMessage(message);
        RecycleMessageManager.Return(replay, isNested: true);

        Network.Battle.Vector3 Local(System.Numerics.Vector3 position) => space.ToLocal(position).ToBattle();
    }

    /// <summary>
    /// Fills the replay's lists by appending, so the replay must come with empty ones. The
    /// conversion is passed in because it depends on the hit vehicle's space, which the caller has
    /// found. Positions go through it, while indexes and distances are copied unchanged.
    /// </summary>
    private static void AddShellPath(DamageReplay replay, InternalModuleDamageInfo shot, Func<System.Numerics.Vector3, Network.Battle.Vector3> local)
    {
        foreach ((int module, InternalModuleState state) in shot.damageStateDict)
        {
            DamageReplayModuleInfo record = RecycleMessageManager.Get<DamageReplayModuleInfo>();
            (record.ModuleId, record.ModuleState) = (module, state.ToBattle());
            replay.ReplayModuleInfos.Add(record);
        }

        foreach ((System.Numerics.Vector3 start, System.Numerics.Vector3 end) in shot.shellPoints)
        {
            DamageReplayShellPoint record = RecycleMessageManager.Get<DamageReplayShellPoint>();
            (record.Start, record.End) = (local(start), local(end));
            replay.DamageReplayShellPoints.Add(record);
        }

        // These entries hold an index and a distance instead of a position: (2, 0.5) goes out as
        // ShellPointIndex 2 and Distance 0.5. The loop above therefore has to keep the order of
        // shot.shellPoints, or the index would point to another entry.
        foreach ((int segment, float distance, EShellPointType type) in shot.kernelPoints)
        {
            DamageReplayKernelPoint record = RecycleMessageManager.Get<DamageReplayKernelPoint>();
            (record.ShellPointIndex, record.Distance, record.ShellPointType) = (segment, distance, type.ToBattle());
            replay.DamageReplayKernelPoints.Add(record);
        }

        foreach ((int ordinal, float distance) in shot.kernelModules)
        {
            DamageReplayKernelModule record = RecycleMessageManager.Get<DamageReplayKernelModule>();
            (record.ModuleIndex, record.Distance) = (ordinal, distance);
            replay.DamageReplayKernelModules.Add(record);
        }

        // Both ends are converted like the shell points, but the distance is taken from shot and
        // not calculated from them.
        foreach ((System.Numerics.Vector3 from, System.Numerics.Vector3 to, float distance) in shot.kernelMovePoints)
        {
            DamageReplayKernelMovePoint record = RecycleMessageManager.Get<DamageReplayKernelMovePoint>();
            (record.Start, record.End, record.Distance) = (local(from), local(to), distance);
            replay.DamageReplayKernelMovePoints.Add(record);
        }
    }
}
