using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

/// <summary>The kinds of hits. Each number is one higher than in the game's own enum, since 0 means unspecified.</summary>
public enum EBulletApplyDamageType
{
    EBulletApplyDamageTypeUnspecified = 0,
    EBulletApplyDamageTypeDirectHit = 1,
    EBulletApplyDamageTypeSplashDamage = 2
}

public enum EBulletHitArmorType
{
    EBulletHitArmorTypeUnspecified = 0,
    EBulletHitArmorTypeNone = 1,
    EBulletHitArmorTypeHitBox = 2,
    EBulletHitArmorTypeInternalModule = 3
}

/// <summary>A hit, as seen by the game that controls the shooter.</summary>
[ProtoContract]
public sealed class BulletApplyDamage : PooledRecord
{
    [ProtoMember(1)] public EBulletApplyDamageType DamageType { get; set; }
    [ProtoMember(2)] public long BulletUid { get; set; }
    /// <summary>Index of the armour piece or module on the target.</summary>
    [ProtoMember(3)] public int HitBoxIndex { get; set; }
    [ProtoMember(4)] public uint HitVehicleId { get; set; }
    [ProtoMember(5)] public Vector3? BulletDirection { get; set; }
    [ProtoMember(6)] public Vector3? HitPoint { get; set; }
    /// <summary>In the local space of the armour piece or module: the target may stand elsewhere in another game.</summary>
    [ProtoMember(7)] public Vector3? HitPointRelativeToHitBox { get; set; }
    [ProtoMember(8)] public Vector3? HitNormal { get; set; }
    [ProtoMember(9)] public float Degree { get; set; }
    [ProtoMember(10)] public float Distance { get; set; }
    [ProtoMember(11)] public float Velocity { get; set; }
    [ProtoMember(12)] public EBulletHitArmorType HitArmorType { get; set; }
    /// <summary>In the local space of the armour piece or module.</summary>
    [ProtoMember(13)] public Vector3? LocalBulletDirection { get; set; }

    public override void OnRecycled(bool isNested)
    {
        // Do not keep the direction: the next message may have none.
        LocalBulletDirection = null;
        base.OnRecycled(isNested);
    }
}

[ProtoContract]
public sealed class CmdPlayerBulletApplyDamage : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public BulletApplyDamage? BulletApplyDamage { get; set; }
}

[ProtoContract]
public sealed class RspPlayerBulletApplyDamage : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public BulletApplyDamage? BulletApplyDamage { get; set; }
}
