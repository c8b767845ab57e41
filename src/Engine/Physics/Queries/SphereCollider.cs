namespace Vantrel.Engine;

/// <summary>A solid ball. Under an uneven scale it stays round and takes the largest.</summary>
public sealed class SphereCollider : Collider
{
    [Stored] private Vector3 _center;
    [Stored] private float _radius = 0.5f;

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

    internal override void Triangulate(List<Vector3> corners) => Round.Triangulate(corners, _center, _radius, Vector3.Zero);
}
