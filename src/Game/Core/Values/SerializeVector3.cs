/*
 * Converts between plain x, y, z and w fields and the Vector3, Vector4 and Quaternion used for
 * calculation. The constructors copy the components in and the To methods copy them out unchanged,
 * so a later change on one side does not reach the other.
 */
namespace Vantrel.Core;

/// <summary>A vector as files and scripts hold it. Two can be added and subtracted.</summary>
[LuaApi(CanCreate = true)]
public record struct SerializeVector3
{
    public float x;
    public float y;
    public float z;

    public SerializeVector3(float x, float y, float z) => (this.x, this.y, this.z) = (x, y, z);

    public SerializeVector3(Vector3 vector) : this(vector.X, vector.Y, vector.Z)
    {
    }

    public static SerializeVector3 One => new(1, 1, 1);
    public static SerializeVector3 Zero => default;

    public readonly Vector3 ToVector3() => new(x, y, z);

    /// <summary>
    /// Record equality compares the fields exactly, without a tolerance: (0, 0, 0.00001) is not
    /// zero, while -0 counts as 0.
    /// </summary>
    public readonly bool isZero() => this == Zero;

    public static SerializeVector3 operator +(SerializeVector3 left, SerializeVector3 right) => new(left.ToVector3() + right.ToVector3());
    public static SerializeVector3 operator -(SerializeVector3 left, SerializeVector3 right) => new(left.ToVector3() - right.ToVector3());
}

/// <summary>Four numbers or a rotation, as files hold them.</summary>
[LuaApi(CanCreate = true)]
public record struct SerializeVector4
{
    public float x;
    public float y;
    public float z;
    public float w;

    public SerializeVector4(float x, float y, float z, float w) => (this.x, this.y, this.z, this.w) = (x, y, z, w);

    public SerializeVector4(Vector4 vector) : this(vector.X, vector.Y, vector.Z, vector.W)
    {
    }

    public SerializeVector4(Quaternion rotation) : this(rotation.X, rotation.Y, rotation.Z, rotation.W)
    {
    }

    public static SerializeVector4 Identity => new(0, 0, 0, 1);
    public static SerializeVector4 Zero => default;

    public readonly Vector4 ToVector4() => new(x, y, z, w);

    /// <summary>
    /// Does not normalise: Identity gives the rotation that turns nothing, but Zero gives a
    /// quaternion of length 0, which is no rotation.
    /// </summary>
    public readonly Quaternion ToQuaternion() => new(x, y, z, w);
}
