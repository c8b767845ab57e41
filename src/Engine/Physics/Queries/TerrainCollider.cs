namespace Vantrel.Engine;

/// <summary>The ground of a map. Its first sample lies at the object's position.</summary>
public sealed class TerrainCollider : Collider
{
    private TerrainShape? _shape;

    [Stored]
    public HeightField? Field
    {
        get;
        set { field = value; ShapeChanged(); }
    }

    /// <summary>To be called after changing heights or holes, with the first and the last sample that changed.</summary>
    public void HeightsChanged(int fromX, int fromZ, int toX, int toZ)
    {
        if (_shape is not null && _shape.Field == Field)
            Queries?.GroundReshaped(this, _shape, fromX, fromZ, toX, toZ);
    }

    internal override bool IsSolid => false;

    internal override ColliderShape FitShape(in Matrix4x4 objectToWorld, out Matrix4x4 shapeToWorld)
    {
        shapeToWorld = objectToWorld;
        if (Field is null)
            return EmptyShape.Instance;

        if (_shape?.Field != Field)
            _shape = new TerrainShape(Field);
        return _shape;
    }
}
