using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

/// <summary>A rotation in messages and files. All components of a new or recycled one are 0, which is not the identity.</summary>
[ProtoContract]
public sealed class Quaternion : WireRecord, IRecyclableMessage
{
    [ProtoMember(1)] public float X { get; set; }
    [ProtoMember(2)] public float Y { get; set; }
    [ProtoMember(3)] public float Z { get; set; }
    [ProtoMember(4)] public float W { get; set; }

    public Quaternion()
    {
    }

    public Quaternion(float x, float y, float z, float w) => Set(x, y, z, w);

    public Quaternion(Quaternion other) => Set(other);

    public static Quaternion Identity => new(0, 0, 0, 1);

    public static float Dot(Quaternion a, Quaternion b) =>
        (float)((double)a.X * b.X + (double)a.Y * b.Y + (double)a.Z * b.Z + (double)a.W * b.W);

    /// <summary>Angle between two rotations in degrees. 0 if both describe the same rotation, as q and -q do.</summary>
    public static float Angle(Quaternion a, Quaternion b)
    {
        float dot = Math.Min(Math.Abs(Dot(a, b)), 1);
        return IsEqualUsingDot(dot) ? 0 : (float)(Math.Acos(dot) * 2 * 57.29578);
    }

    public static bool IsEqualUsingDot(float dot) => dot > 0.999999f;

    public void Set(Quaternion other) => Set(other.X, other.Y, other.Z, other.W);

    public void Set(float x, float y, float z, float w) => (X, Y, Z, W) = (x, y, z, w);

    public override void OnRecycled(bool isNested)
    {
        base.OnRecycled(isNested);
        Set(0, 0, 0, 0);
    }
}
