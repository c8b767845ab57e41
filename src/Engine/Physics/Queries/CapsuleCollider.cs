namespace Vantrel.Engine;

/// <summary>A solid cylinder with round ends. Under an uneven scale it stays round and takes the thicker side.</summary>
public sealed class CapsuleCollider : Collider
{
    private RoundShape? _shape;

    [Stored]
    public Vector3 Center
    {
        get;
        set { field = value; ShapeChanged(); }
    }

    [Stored]
    public float Radius
    {
        get;
        set { field = value; ShapeChanged(); }
    } = 0.5f;

    /// <summary>Height of the capsule before scaling, with both caps.</summary>
    [Stored]
    public float Height
    {
        get;
        set { field = value; ShapeChanged(); }
    } = 2;

    /// <summary>Axis of the object along which the capsule lies: 0 is X, 1 is Y, 2 is Z.</summary>
    [Stored]
    public int Axis
    {
        get;
        set { field = Math.Clamp(value, 0, 2); ShapeChanged(); }
    } = 1;

    internal override ColliderShape FitShape(in Matrix4x4 objectToWorld, out Matrix4x4 shapeToWorld)
    {
        Vector3 scale = RoundShape.TakeScale(objectToWorld, Center, out shapeToWorld);
        float radius = Radius * MathF.Max(scale[(Axis + 1) % 3], scale[(Axis + 2) % 3]);
        Vector3 half = Vector3.Zero;
        half[Axis] = MathF.Max(0, Height * scale[Axis] / 2 - radius);
        return RoundShape.Fit(ref _shape, radius, half);
    }
}
