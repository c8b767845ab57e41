using System.Runtime.Intrinsics;

namespace Vantrel.Engine;

/// <summary>View frustum of five planes, taken from the matrix after Gribb and Hartmann. There is no far plane.</summary>
internal readonly struct Frustum
{
    // The four side planes, component by component, since all of them are tested at once.
    private readonly Vector4 _sideX, _sideY, _sideZ, _sideW, _near;

    public Frustum(in Matrix4x4 m)
    {
        var x = new Vector4(m.M11, m.M21, m.M31, m.M41);
        var y = new Vector4(m.M12, m.M22, m.M32, m.M42);
        var z = new Vector4(m.M13, m.M23, m.M33, m.M43);
        var w = new Vector4(m.M14, m.M24, m.M34, m.M44);
        Vector4 left = Plane(w + x), right = Plane(w - x), lower = Plane(w + y), upper = Plane(w - y);
        _sideX = new Vector4(left.X, right.X, lower.X, upper.X);
        _sideY = new Vector4(left.Y, right.Y, lower.Y, upper.Y);
        _sideZ = new Vector4(left.Z, right.Z, lower.Z, upper.Z);
        _sideW = new Vector4(left.W, right.W, lower.W, upper.W);
        _near = Plane(w - z);
    }

    /// <summary>Whether any of the sphere may be visible. Its centre is relative to the same point as the matrix.</summary>
    public bool Intersects(Vector3 center, float radius)
    {
        Vector4 inside = _sideX * center.X + _sideY * center.Y + _sideZ * center.Z + _sideW;
        return Vector128.GreaterThanAll(inside.AsVector128(), Vector128.Create(-radius)) && Vector4.Dot(_near, new Vector4(center, 1)) > -radius;
    }

    /// <summary>Tests several spheres at once. The result is not 0 for those that may be visible.</summary>
    public Vector<int> Intersects(Vector<float> x, Vector<float> y, Vector<float> z, Vector<float> radii)
    {
        Vector<int> seen = Vector.GreaterThan(x * _near.X + y * _near.Y + z * _near.Z + new Vector<float>(_near.W), -radii);
        for (int side = 0; side < 4; side++)
            seen &= Vector.GreaterThan(x * _sideX[side] + y * _sideY[side] + z * _sideZ[side] + new Vector<float>(_sideW[side]), -radii);
        return seen;
    }

    private static Vector4 Plane(Vector4 plane)
    {
        float length = plane.AsVector3().Length();
        return length > 1e-6f ? plane / length : new Vector4(0, 0, 0, float.MaxValue);
    }
}
