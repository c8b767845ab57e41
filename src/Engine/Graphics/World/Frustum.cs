namespace Vantrel.Engine;

/// <summary>The five planes around what a view can see. There is none at the far end.</summary>
internal readonly struct Frustum
{
    private readonly Vector4 _left, _right, _lower, _upper, _near;

    public Frustum(in Matrix4x4 m)
    {
        var x = new Vector4(m.M11, m.M21, m.M31, m.M41);
        var y = new Vector4(m.M12, m.M22, m.M32, m.M42);
        var z = new Vector4(m.M13, m.M23, m.M33, m.M43);
        var w = new Vector4(m.M14, m.M24, m.M34, m.M44);
        _left = Plane(w + x);
        _right = Plane(w - x);
        _lower = Plane(w + y);
        _upper = Plane(w - y);
        _near = Plane(w - z);
    }

    /// <summary>Whether any of the sphere may be seen. Its place is relative to the viewer, as the matrix was.</summary>
    public bool Sees(Vector3 center, float radius)
    {
        var p = new Vector4(center, 1);
        return Vector4.Dot(_left, p) > -radius && Vector4.Dot(_right, p) > -radius &&
               Vector4.Dot(_lower, p) > -radius && Vector4.Dot(_upper, p) > -radius && Vector4.Dot(_near, p) > -radius;
    }

    private static Vector4 Plane(Vector4 plane)
    {
        float length = plane.AsVector3().Length();
        return length > 1e-6f ? plane / length : new Vector4(0, 0, 0, float.MaxValue);
    }
}
