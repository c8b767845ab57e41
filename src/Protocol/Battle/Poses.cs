using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

/// <summary>Position and rotation of an object.</summary>
[ProtoContract]
public sealed class Transform : PooledRecord
{
    [ProtoMember(1)] public Vector3? Position { get; set; }
    [ProtoMember(2)] public Quaternion? Rotation { get; set; }

    public static Transform Default() => new() { Position = new Vector3(), Rotation = Quaternion.Identity };
}

/// <summary>Position, rotation and velocities of a vehicle.</summary>
[ProtoContract]
public sealed class VehicleTransform : PooledRecord
{
    [ProtoMember(1)] public Vector3? Position { get; set; }
    [ProtoMember(2)] public Quaternion? Rotation { get; set; }
    [ProtoMember(3)] public Vector3? Velocity { get; set; }
    [ProtoMember(4)] public Vector3? AngularVelocity { get; set; }
    /// <summary>Battle time of this transform. Not used.</summary>
    [ProtoMember(6)] public double PackTime { get; set; }

    public static VehicleTransform Default(double packTime) => new()
    {
        Position = new Vector3(),
        Rotation = Quaternion.Identity,
        Velocity = new Vector3(),
        AngularVelocity = new Vector3(),
        PackTime = packTime
    };

    /// <summary>Copies the values of another transform into the existing vectors, but not its time.</summary>
    public void Set(VehicleTransform other)
    {
        Position!.Set(other.Position!);
        Rotation!.Set(other.Rotation!);
        Velocity!.Set(other.Velocity!);
        AngularVelocity!.Set(other.AngularVelocity!);
    }
}

/// <summary>The input of a driver.</summary>
[ProtoContract]
public sealed class TankMovement : PooledRecord
{
    [ProtoMember(1)] public float AccelG { get; set; }
    [ProtoMember(2)] public float SteerG { get; set; }

    public static TankMovement Default() => new();

    public void Set(TankMovement other) => (AccelG, SteerG) = (other.AccelG, other.SteerG);
}

/// <summary>The aim of a vehicle.</summary>
[ProtoContract]
public sealed class TurretTransform : PooledRecord
{
    [ProtoMember(1)] public Vector3? AimDirection { get; set; }
    [ProtoMember(2)] public bool IsLocked { get; set; }

    public static TurretTransform Default() => new() { AimDirection = new Vector3(1, 0, 0) };

    /// <summary>Copies the direction into the existing vector.</summary>
    public void Set(TurretTransform other)
    {
        AimDirection!.Set(other.AimDirection!);
        IsLocked = other.IsLocked;
    }
}
