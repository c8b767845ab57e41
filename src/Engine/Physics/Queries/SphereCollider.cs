namespace Vantrel.Engine;

/// <summary>A solid ball. Under an uneven scale it stays round and takes the largest factor.</summary>
public sealed class SphereCollider : Collider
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

    internal override ColliderShape FitShape(in Matrix4x4 objectToWorld, out Matrix4x4 shapeToWorld)
    {
        Vector3 scale = RoundShape.TakeScale(objectToWorld, Center, out shapeToWorld);
        return RoundShape.Fit(ref _shape, Radius * MathF.Max(scale.X, MathF.Max(scale.Y, scale.Z)), Vector3.Zero);
    }
}
