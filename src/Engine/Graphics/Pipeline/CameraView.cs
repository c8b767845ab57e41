namespace Vantrel.Engine;

/// <summary>
/// A viewer's pose and projection. The matrices are camera-relative: they take positions relative to <see cref="Position"/>, since floats
/// far from the world's origin are so coarse that things would tremble.
/// </summary>
public readonly struct CameraView
{
    public CameraView(Vector3 position, Quaternion rotation, in Matrix4x4 projection, Int2 size)
    {
        Position = position;
        Rotation = rotation;
        Forward = Vector3.Transform(Vector3.UnitZ, rotation);
        Projection = projection;
        Size = size;
        Matrix = Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(rotation)) * projection;
        Matrix4x4.Invert(Matrix, out Matrix4x4 inverse);
        Inverse = inverse;
    }

    public Vector3 Position { get; }
    public Quaternion Rotation { get; }
    public Vector3 Forward { get; }
    public Matrix4x4 Projection { get; }

    /// <summary>In pixels.</summary>
    public Int2 Size { get; }

    /// <summary>View-projection matrix for camera-relative positions.</summary>
    public Matrix4x4 Matrix { get; }
    public Matrix4x4 Inverse { get; }

    /// <summary>
    /// Height in the image of a length of 1 at distance 1, as a fraction of the image's height. In an orthographic view, this holds at any
    /// distance.
    /// </summary>
    public float Magnification => Projection.M22 / 2;
    public bool IsOrthographic => Projection.M44 == 1;

    /// <summary>A point's position, with the image from 0 to 1 in both directions, and its distance in front of the viewer.</summary>
    public Vector3 Project(Vector3 point)
    {
        Vector3 near = point - Position;
        Vector4 p = Vector4.Transform(near, Matrix);
        float w = MathF.Abs(p.W) < 1e-6f ? 1e-6f : p.W;
        return new Vector3(p.X / w * 0.5f + 0.5f, p.Y / w * 0.5f + 0.5f, Vector3.Dot(near, Forward));
    }

    /// <summary>View-projection matrix for positions relative to another viewer. Reprojects what is seen from there into this view.</summary>
    public Matrix4x4 MatrixFrom(Vector3 viewer) => Matrix4x4.CreateTranslation(viewer - Position) * Matrix;

    /// <summary>Returns this view with its image shifted by some pixels.</summary>
    internal CameraView Shifted(Vector2 pixels) =>
        new(Position, Rotation, Projection * Matrix4x4.CreateTranslation(2 * pixels.X / Size.X, 2 * pixels.Y / Size.Y, 0), Size);

    /// <summary>The ray through a position in the image. It starts at the near plane.</summary>
    public Ray RayThrough(Vector2 place)
    {
        Vector2 p = place * 2 - Vector2.One;
        Vector3 start = Unproject(p, 1);
        Vector3 further = Unproject(p, 0.5f);
        return new Ray(Position + start, Vector3.Normalize(further - start));
    }

    private Vector3 Unproject(Vector2 p, float depth)
    {
        Vector4 q = Vector4.Transform(new Vector4(p, depth, 1), Inverse);
        return q.AsVector3() / q.W;
    }
}
