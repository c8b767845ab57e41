namespace Vantrel.Engine;

/// <summary>
/// A mesh of any form and scale. It is a skin: what floats inside touches nothing, unless <see cref="Convex"/> calls it solid.
/// On moving bodies only convex ones push.
/// </summary>
public sealed class MeshCollider : Collider
{
    [Stored] private Mesh? _mesh;
    [Stored] private bool _convex;

    public Mesh? Mesh
    {
        get => _mesh;
        set { _mesh = value; ShapeChanged(); }
    }

    public bool Convex
    {
        get => _convex;
        set { _convex = value; ShapeChanged(); }
    }

    internal override void Triangulate(List<Vector3> corners)
    {
        if (_mesh is null)
            return;
        foreach (int index in _mesh.Indices)
            corners.Add(_mesh.Positions[index]);
    }
}
