/*
 * Announces smoke clouds. The command carries a bare SmokeArea, and the broadcast wraps one in a
 * SmokeAreaState that adds its age, so a receiver can also show a cloud that has existed for a
 * while.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

[ProtoContract]
public sealed class SmokeArea : PooledRecord
{
    [ProtoMember(1)] public Vector3? Position { get; set; }
    [ProtoMember(2)] public float Duration { get; set; }
    [ProtoMember(3)] public float Scale { get; set; }
}

[ProtoContract]
public sealed class CmdCreateSmokeArea : PooledRecord
{
    [ProtoMember(1)] public SmokeArea? SmokeArea { get; set; }
}

[ProtoContract]
public sealed class SmokeAreaState : PooledRecord
{
    [ProtoMember(1)] public SmokeArea? SmokeArea { get; set; }
    /// <summary>Seconds since the cloud's creation.</summary>
    [ProtoMember(2)] public float AliveTime { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastCreateSmokeArea : PooledRecord
{
    [ProtoMember(1)] public SmokeAreaState? SmokeAreaState { get; set; }
}
