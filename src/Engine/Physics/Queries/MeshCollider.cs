namespace Vantrel.Engine;

/// <summary>
/// Triangle mesh of any form and scale. If it is convex, it is solid; otherwise only its surface counts, and things inside touch nothing. On
/// a moving body, a mesh that is not convex pushes no other body, and only queries and triggers find it.
/// </summary>
public sealed class MeshCollider : Collider
{
    [Stored]
    public Mesh? Mesh
    {
        get;
        set
        {
            CountMesh(value);
            field = value;
            ShapeChanged();
        }
    }

    /// <summary>Whether the mesh is convex and solid. Set it only for meshes that are closed and without hollows.</summary>
    [Stored]
    public bool Convex
    {
        get;
        set { field = value; ShapeChanged(); }
    }

    internal override long Cost => base.Cost + (Mesh?.Cost ?? 0);
    internal override bool IsSolid => Convex;

    internal override ColliderShape FitShape(in Matrix4x4 objectToWorld, out Matrix4x4 shapeToWorld)
    {
        shapeToWorld = objectToWorld;
        return Mesh is null ? EmptyShape.Instance : MeshShape.Of(Mesh);
    }
}
