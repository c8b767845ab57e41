/*
 * Carries the motion and control input of ground vehicles and aircraft in two reusable records.
 * OnRecycled clears the unknown fields through the base class, then the record's own numbers, and
 * goes on to the nested vectors and rotations only if isNested is true. Nested objects stay
 * assigned in either case, so a recycled record still refers to its old ones.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Replay;

/// <summary>Pose of a ground vehicle or ship, and the input of its driver.</summary>
[ProtoContract]
public sealed class ReplayTankPose : WireRecord, IRecyclableMessage
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public Battle.Vector3? Position { get; set; }
    [ProtoMember(3)] public Battle.Quaternion? Rotation { get; set; }
    [ProtoMember(4)] public Battle.Vector3? Velocity { get; set; }
    [ProtoMember(5)] public Battle.Vector3? AngularVelocity { get; set; }
    [ProtoMember(6)] public float AccelG { get; set; }
    [ProtoMember(7)] public float SteerG { get; set; }
    /// <summary>For each turret with a gun, a point far ahead of the gun.</summary>
    [ProtoMember(8)] public List<Battle.Vector3> TurretAimPoints { get; } = [];
    [ProtoMember(9)] public float LeftTrackSpeed { get; set; }
    [ProtoMember(10)] public float RightTrackSpeed { get; set; }

    public override void OnRecycled(bool isNested)
    {
        base.OnRecycled(isNested);
        EntityId = 0;
        // Zeros are not written, so reading into a reused record would keep old numbers: a SteerG
        // of 0.5 would survive a pose whose SteerG is 0.
        AccelG = SteerG = LeftTrackSpeed = RightTrackSpeed = 0;
        if (!isNested)
            return;

        Position?.OnRecycled(isNested);
        Rotation?.OnRecycled(isNested);
        Velocity?.OnRecycled(isNested);
        AngularVelocity?.OnRecycled(isNested);
        // Resets the points themselves; the list keeps its length.
        foreach (Battle.Vector3 point in TurretAimPoints)
            point.OnRecycled(isNested);
    }
}

/// <summary>Pose of an aircraft, and the input of its pilot.</summary>
[ProtoContract]
public sealed class ReplayFlightPose : WireRecord, IRecyclableMessage
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public Battle.Vector3? Position { get; set; }
    [ProtoMember(3)] public Battle.Quaternion? Rotation { get; set; }
    [ProtoMember(4)] public Battle.Vector3? Velocity { get; set; }
    [ProtoMember(5)] public Battle.Vector3? AngularVelocity { get; set; }
    [ProtoMember(6)] public float Throttle { get; set; }
    [ProtoMember(7)] public float Pitch { get; set; }
    [ProtoMember(8)] public float Yaw { get; set; }
    [ProtoMember(9)] public float Roll { get; set; }
    /// <summary>The point at which the turrets aim.</summary>
    [ProtoMember(10)] public Battle.Vector3? AimTarget { get; set; }

    public override void OnRecycled(bool isNested)
    {
        base.OnRecycled(isNested);
        EntityId = 0;
        // A new numeric property has to be added here, or its last value would carry over to the
        // next use.
        Throttle = Pitch = Yaw = Roll = 0;
        // Without isNested the vectors must stay untouched, AimTarget included, because the sender
        // still owns them.
        if (!isNested)
            return;

        Position?.OnRecycled(isNested);
        Rotation?.OnRecycled(isNested);
        Velocity?.OnRecycled(isNested);
        AngularVelocity?.OnRecycled(isNested);
        AimTarget?.OnRecycled(isNested);
    }
}
