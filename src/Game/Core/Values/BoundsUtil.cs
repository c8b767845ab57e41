namespace Vantrel.Core;

/// <summary>Converts bounding boxes between a part's local space and the world. Only the centre is transformed; the size stays.</summary>
public static class BoundsUtil
{
    public static Bounds LocalBoundsToWorld(Bounds bounds, Transform transform) => Bounds.FromCenter(transform.ToWorld(bounds.Center), bounds.Size);

    public static Bounds WorldBoundsToLocal(Bounds bounds, Transform transform) => Bounds.FromCenter(transform.ToLocal(bounds.Center), bounds.Size);
}
