namespace Vantrel.Engine;

/// <summary>A solid box along the axes of its object.</summary>
public sealed class BoxCollider : Collider
{
    /// <summary>Minimum thickness before scaling. Flat boxes are used as sheets, and would have no sides without it.</summary>
    private const float MinThickness = 1e-4f;

    [Stored]
    public Vector3 Center
    {
        get;
        set { field = value; ShapeChanged(); }
    }

    [Stored]
    public Vector3 Size
    {
        get;
        set { field = value; ShapeChanged(); }
    } = Vector3.One;

    internal override ColliderShape FitShape(in Matrix4x4 objectToWorld, out Matrix4x4 shapeToWorld)
    {
        Vector3 size = Vector3.Max(Vector3.Abs(Size), new Vector3(MinThickness));
        shapeToWorld = objectToWorld;
        shapeToWorld.Translation = Vector3.Transform(Center, objectToWorld);
        shapeToWorld.M11 *= size.X; shapeToWorld.M12 *= size.X; shapeToWorld.M13 *= size.X;
        shapeToWorld.M21 *= size.Y; shapeToWorld.M22 *= size.Y; shapeToWorld.M23 *= size.Y;
        shapeToWorld.M31 *= size.Z; shapeToWorld.M32 *= size.Z; shapeToWorld.M33 *= size.Z;
        return CubeShape.Unit;
    }
}
