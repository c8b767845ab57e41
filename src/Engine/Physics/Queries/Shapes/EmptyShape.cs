namespace Vantrel.Engine;

/// <summary>Null object for colliders without a usable shape. Queries never hit it.</summary>
internal sealed class EmptyShape : ColliderShape
{
    public static readonly EmptyShape Instance = new();

    private EmptyShape() { }

    public override Bounds Bounds { get; } = new(Vector3.Zero, Vector3.Zero);
    public override void Cast(in Vector3 from, in Vector3 dir, float tolerance, ref HitList hits) { }
    public override void CollectFaces(in SweptBox sweep, float distance, List<Face> into) { }
}
