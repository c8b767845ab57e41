namespace Vantrel.Engine;

/// <summary>A solid cylinder with round ends.</summary>
public sealed class CapsuleCollider : Collider
{
    [Stored] private Vector3 _center;
    [Stored] private float _radius = 0.5f;
    [Stored] private float _height = 2;
    [Stored] private int _axis = 1;

    public Vector3 Center
    {
        get => _center;
        set { _center = value; ShapeChanged(); }
    }

    public float Radius
    {
        get => _radius;
        set { _radius = value; ShapeChanged(); }
    }

    /// <summary>From end to end, with both caps.</summary>
    public float Height
    {
        get => _height;
        set { _height = value; ShapeChanged(); }
    }

    /// <summary>The axis of its object that it lies along: 0 is X, 1 is Y, 2 is Z.</summary>
    public int Axis
    {
        get => _axis;
        set { _axis = Math.Clamp(value, 0, 2); ShapeChanged(); }
    }

    internal override void Triangulate(List<Vector3> corners)
    {
        Vector3 half = Vector3.Zero;
        half[_axis] = Math.Max(0, _height / 2 - _radius);
        Round.Triangulate(corners, _center, _radius, half);
    }
}
