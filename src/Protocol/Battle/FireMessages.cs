/*
 * Carries shots as protobuf-net contracts, in Cmd and RspBroadcast pairs whose fields and numbers
 * match. One pair reports that a weapon fires, one describes the launched projectile, and one
 * updates a projectile's pose afterwards. OneBullet is the payload of the second pair. Its
 * BulletUid links it to the third, whose messages carry that uid and no vehicle id.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

[ProtoContract]
public sealed class CmdPlayerFire : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public uint FireIndex { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerFire : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public uint FireIndex { get; set; }
}

/// <summary>A projectile as it is launched.</summary>
[ProtoContract]
public sealed class OneBullet : PooledRecord
{
    /// <summary>Encodes the vehicle, the weapon, the number of the shot and the kind of shell.</summary>
    [ProtoMember(1)] public long BulletUid { get; set; }
    [ProtoMember(2)] public Vector3? FirePosition { get; set; }
    [ProtoMember(3)] public Quaternion? FireRotation { get; set; }
    [ProtoMember(4)] public Vector3? DispersionDir { get; set; }
    [ProtoMember(5)] public bool IsGravity { get; set; }

    /// <summary>
    /// Creates the three nested objects, which are null after plain construction, so that a caller
    /// can fill them in place with Set. All their components start at 0, the rotation's W included.
    /// </summary>
    public static OneBullet Default() => new()
    {
        FirePosition = new Vector3(),
        FireRotation = new Quaternion(),
        DispersionDir = new Vector3()
    };
}

[ProtoContract]
public sealed class CmdPlayerBulletFire : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public OneBullet? OneBullet { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerBulletFire : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public OneBullet? OneBullet { get; set; }
}

[ProtoContract]
public sealed class CmdOneBulletTransform : PooledRecord
{
    [ProtoMember(1)] public long BulletUid { get; set; }
    [ProtoMember(2)] public Transform? Transform { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastOneBulletTransform : PooledRecord
{
    [ProtoMember(1)] public long BulletUid { get; set; }
    [ProtoMember(2)] public Transform? Transform { get; set; }
}
