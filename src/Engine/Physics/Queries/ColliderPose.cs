using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// A collider's shape and its transform into the world, as of its last update. A copy stays valid after the collider has moved or is gone,
/// but shares the shape: ground that is dug changes in it, too.
/// </summary>
internal struct ColliderPose
{
    public ColliderShape Shape = EmptyShape.Instance;
    public Matrix4x4 ToWorld = Matrix4x4.Identity;
    public Matrix4x4 ToLocal = Matrix4x4.Identity;
    public Bounds Bounds;

    /// <summary>Whether the matrix mirrors the shape. Its front faces stay front faces all the same.</summary>
    public bool IsMirrored;

    /// <summary>
    /// How far triangles reach past their edges, in the shape's own units, so that no ray slips through between neighbours.
    /// </summary>
    public float EdgeTolerance;

    public ColliderPose(ColliderShape shape, in Matrix4x4 toWorld)
    {
        Shape = shape;
        ToWorld = toWorld;
        Bounds = shape.Bounds.Transformed(toWorld);
        float size = Bounds.Min.LengthSquared() + Bounds.Max.LengthSquared();
        if (!Matrix4x4.Invert(toWorld, out ToLocal) || !float.IsFinite(size))
        {
            // The collider is empty, scaled to nothing or not finite. Its bounds must not spoil the tree for all others.
            Shape = EmptyShape.Instance;
            Vector3 position = toWorld.Translation;
            Bounds = float.IsFinite(position.LengthSquared()) ? new Bounds(position, position) : default;
            return;
        }

        IsMirrored = toWorld.GetDeterminant() < 0;
        float scale = new Vector3(toWorld.M11, toWorld.M12, toWorld.M13).Length() + new Vector3(toWorld.M21, toWorld.M22, toWorld.M23).Length() +
            new Vector3(toWorld.M31, toWorld.M32, toWorld.M33).Length();
        EdgeTolerance = QueryScene.EdgeTolerance * 3 / scale;
    }

    /// <summary>
    /// Transforms a point into the shape's space. The subtraction comes first: a plain product with the inverse matrix would lose half a
    /// millimetre some kilometres from the origin, and shots would slip between plates.
    /// </summary>
    public readonly Vector3 PointToLocal(Vector3 point) => Vector3.TransformNormal(point - ToWorld.Translation, ToLocal);

    /// <summary>Triangles near a sweep, in world space. They are valid until the scratch list is used again.</summary>
    public readonly ReadOnlySpan<Face> FacesNear(in SweptBox sweep, float distance, List<Face> scratch)
    {
        scratch.Clear();
        Shape.CollectFaces(sweep.ToLocal(ToWorld.Translation, ToLocal), distance, scratch);
        Span<Face> faces = CollectionsMarshal.AsSpan(scratch);
        foreach (ref Face face in faces)
            face = face.Moved(ToWorld, IsMirrored);
        return faces;
    }
}
