using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Replay;

/// <summary>Ammunition and reload progress of a weapon.</summary>
[ProtoContract]
public sealed class ReplayWeaponState : WireRecord
{
    /// <summary>Fire-system index of a ground vehicle's gun, or index in an aircraft's list of weapons.</summary>
    [ProtoMember(1)] public int FireId { get; set; }
    [ProtoMember(2)] public int CurrentBulletIndex { get; set; }
    [ProtoMember(3)] public int[]? BulletCounts { get; set; }
    [ProtoMember(4)] public float ReloadProgress { get; set; }
    [ProtoMember(5)] public int ReloadState { get; set; }
}

[ProtoContract]
public sealed class ReplayFireEvent : WireRecord, IRecyclableMessage
{
    [ProtoMember(1)] public int EntityId { get; set; }
    /// <summary>Identifies the weapon as in <see cref="ReplayWeaponState"/>.</summary>
    [ProtoMember(2)] public int FireId { get; set; }
    /// <summary>The weapon's state right after the shot.</summary>
    [ProtoMember(3)] public ReplayWeaponState? WeaponState { get; set; }

    public override void OnRecycled(bool isNested)
    {
        base.OnRecycled(isNested);
        EntityId = FireId = 0;
    }
}

[ProtoContract]
public sealed class ReplayBulletSpawned : WireRecord, IRecyclableMessage
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public long BulletUid { get; set; }
    [ProtoMember(3)] public Battle.Vector3? Position { get; set; }
    [ProtoMember(4)] public Battle.Quaternion? Rotation { get; set; }
    [ProtoMember(5)] public Battle.Vector3? DispersionDir { get; set; }
    [ProtoMember(6)] public bool IsGravity { get; set; }
    /// <summary>The weapon's number in the projectile's ID, for aircraft too.</summary>
    [ProtoMember(7)] public int FireId { get; set; }

    public override void OnRecycled(bool isNested)
    {
        base.OnRecycled(isNested);
        EntityId = FireId = 0;
        BulletUid = 0;
        IsGravity = false;
        if (!isNested)
            return;

        Position?.OnRecycled(isNested);
        Rotation?.OnRecycled(isNested);
        DispersionDir?.OnRecycled(isNested);
    }
}

[ProtoContract]
public sealed class ReplayProjectilePose : WireRecord, IRecyclableMessage
{
    [ProtoMember(1)] public long BulletUid { get; set; }
    [ProtoMember(2)] public Battle.Vector3? Position { get; set; }
    [ProtoMember(3)] public Battle.Quaternion? Rotation { get; set; }

    public override void OnRecycled(bool isNested)
    {
        base.OnRecycled(isNested);
        BulletUid = 0;
        if (!isNested)
            return;

        Position?.OnRecycled(isNested);
        Rotation?.OnRecycled(isNested);
    }
}

[ProtoContract]
public sealed class ReplayProjectileRemoved : WireRecord
{
    [ProtoMember(1)] public long BulletUid { get; set; }
}

[ProtoContract]
public sealed class ReplayDamageEvent : WireRecord, IRecyclableMessage
{
    /// <summary>-1 without an attacker.</summary>
    [ProtoMember(1)] public int AttackerEntityId { get; set; }
    [ProtoMember(2)] public int VictimEntityId { get; set; }
    [ProtoMember(3)] public int Damage { get; set; }
    [ProtoMember(4)] public int HpAfter { get; set; }
    [ProtoMember(7)] public Battle.Vector3? HitPoint { get; set; }

    public override void OnRecycled(bool isNested)
    {
        base.OnRecycled(isNested);
        AttackerEntityId = VictimEntityId = Damage = HpAfter = 0;
        if (isNested)
            HitPoint?.OnRecycled(isNested);
    }
}

[ProtoContract]
public sealed class ReplayModuleStateChanged : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public int ModuleIndex { get; set; }
    /// <summary>Value of the game's enum <c>InternalModuleState</c>.</summary>
    [ProtoMember(3)] public int State { get; set; }
    /// <summary>Remaining part of the hit points, from 0 to 1. Also 0 for a module that never has any.</summary>
    [ProtoMember(4)] public float HpRatio { get; set; }
}
