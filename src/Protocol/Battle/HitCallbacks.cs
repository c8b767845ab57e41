/*
 * Reports the outcome of a shot from two sides: BaseFireCallback for the vehicle that fired,
 * BasePlayerStateCallback for the vehicle that was hit. Each payload travels in a Cmd and an Rsp
 * wrapper with equal fields, so it can be passed on without conversion. Optional numbers sit in
 * nullable fields, and ShouldSerialize and Reset methods, which protobuf-net finds by name, keep
 * "not set" distinct from 0.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

/// <summary>The result of a shot, for the vehicle that fired.</summary>
public enum EBaseFireCallback
{
    /// <summary>
    /// The numbers go over the wire, so a new result needs a new number and the existing ones must
    /// stay. 0 is what a reader gets if the sender set no result.
    /// </summary>
    EBaseFireCallbackUnspecified = 0,
    EBaseFireCallbackDamaged = 1,
    EBaseFireCallbackNotPierced = 2,
    EBaseFireCallbackRicochet = 3,
    EBaseFireCallbackBlockedDamage = 4,
    EBaseFireCallbackDestroyed = 5
}

[ProtoContract]
public sealed class BaseFireCallback : PooledRecord
{
    /// <summary>
    /// Null means that no damage was given. The property returns 0 in that case, so ask
    /// ShouldSerializeOptDamage to tell it from a real 0.
    /// </summary>
    private int? _optDamage;
    private uint? _hitVehicleId;

    [ProtoMember(1)] public EBaseFireCallback FireCallbackType { get; set; }
    /// <summary>Index of the weapon on the vehicle that fired.</summary>
    [ProtoMember(2)] public int FireIndex { get; set; }
    [ProtoMember(3)] public int OptDamage { get => _optDamage.GetValueOrDefault(); set => _optDamage = value; }
    [ProtoMember(4)] public Vector3? OptHitPosition { get; set; }
    [ProtoMember(5)] public uint HitVehicleId { get => _hitVehicleId.GetValueOrDefault(); set => _hitVehicleId = value; }

    /// <summary>
    /// The name must stay "ShouldSerialize" plus the property's name, or protobuf-net no longer
    /// calls it. After OptDamage = 0 this is true and the 0 is written; after ResetOptDamage it is
    /// false and the field is left out.
    /// </summary>
    public bool ShouldSerializeOptDamage() => _optDamage != null;
    public void ResetOptDamage() => _optDamage = null;

    public bool ShouldSerializeHitVehicleId() => _hitVehicleId != null;
    public void ResetHitVehicleId() => _hitVehicleId = null;

    public override void OnRecycled(bool isNested)
    {
        // Do not keep the position: the next message may have none.
        OptHitPosition = null;
        base.OnRecycled(isNested);
    }
}

[ProtoContract]
public sealed class CmdHostPlayerBaseFire : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public BaseFireCallback? BaseFire { get; set; }
}

[ProtoContract]
public sealed class RspHostPlayerBaseFire : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public BaseFireCallback? BaseFire { get; set; }
}

/// <summary>The result of a shot, for the vehicle that was hit.</summary>
public enum EBasePlayerStateCallback
{
    EBasePlayerStateCallbackUnspecified = 0,
    EBasePlayerStateCallbackOnDamaged = 1,
    EBasePlayerStateCallbackOnNotBreakdown = 2,
    EBasePlayerStateCallbackOnRicocheted = 3
}

[ProtoContract]
public sealed class BasePlayerStateCallback : PooledRecord
{
    private int? _damage;
    /// <summary>
    /// Null until a uid is assigned; the property then reads as 0.
    /// </summary>
    private long? _fireOwnerBulletUid;

    [ProtoMember(1)] public EBasePlayerStateCallback PlayerStateCallbackType { get; set; }
    [ProtoMember(2)] public int Damage { get => _damage.GetValueOrDefault(); set => _damage = value; }
    [ProtoMember(3)] public Vector3? HitPosition { get; set; }
    [ProtoMember(4)] public bool FireOwnerFlag { get; set; }
    [ProtoMember(5)] public long FireOwnerBulletUid { get => _fireOwnerBulletUid.GetValueOrDefault(); set => _fireOwnerBulletUid = value; }

    public bool ShouldSerializeDamage() => _damage != null;
    public void ResetDamage() => _damage = null;

    public bool ShouldSerializeFireOwnerBulletUid() => _fireOwnerBulletUid != null;
    public void ResetFireOwnerBulletUid() => _fireOwnerBulletUid = null;

    public override void OnRecycled(bool isNested)
    {
        // Do not keep the position: the next message may have none.
        HitPosition = null;
        base.OnRecycled(isNested);
    }
}

[ProtoContract]
public sealed class CmdHostPlayerBaseState : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public BasePlayerStateCallback? BasePlayerState { get; set; }
}

[ProtoContract]
public sealed class RspHostPlayerBaseState : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public BasePlayerStateCallback? BasePlayerState { get; set; }
}
