/*
 * Carries three floats and offers the basic arithmetic on them. Instances are mutable: Set
 * overwrites one in place, and the constructors and OnRecycled go through it, while the + operator
 * creates a new object.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

/// <summary>Three numbers in messages and files, such as a point or a direction.</summary>
[ProtoContract]
public sealed class Vector3 : WireRecord, IRecyclableMessage
{
    [ProtoMember(1)] public float X { get; set; }
    [ProtoMember(2)] public float Y { get; set; }
    [ProtoMember(3)] public float Z { get; set; }

    public Vector3()
    {
    }

    public Vector3(float x, float y, float z) => Set(x, y, z);

    public Vector3(Vector3 other) => Set(other);

    public bool IsZero => X == 0 && Y == 0 && Z == 0;

    public static Vector3 operator +(Vector3 a, Vector3 b) => new(a.X + b.X, a.Y + b.Y, a.Z + b.Z);

    public static float Distance(Vector3 a, Vector3 b)
    {
        // Squares are computed in double, as a difference of 1e20 gives 1e40, which a float cannot
        // hold.
        double x = a.X - b.X, y = a.Y - b.Y, z = a.Z - b.Z;
        return (float)Math.Sqrt(x * x + y * y + z * z);
    }

    public static float Dot(Vector3 a, Vector3 b) => (float)((double)a.X * b.X + (double)a.Y * b.Y + (double)a.Z * b.Z);

    public void Set(Vector3 other) => Set(other.X, other.Y, other.Z);

    public void Set(float x, float y, float z) => (X, Y, Z) = (x, y, z);

    public override void OnRecycled(bool isNested)
    {
        base.OnRecycled(isNested);
        // protobuf-net does not write zeros, so an old value left here could show up in the next
        // message.
        Set(0, 0, 0);
    }
}
