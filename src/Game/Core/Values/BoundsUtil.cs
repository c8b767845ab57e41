namespace Vantrel.Core;

/// <summary>Moves boxes between a part of a model and the world. They keep their size: nothing is turned or scaled.</summary>
public static class BoundsUtil
{
    public static Bounds LocalBoundsToWorld(Bounds bounds, Transform transform) => Bounds.FromCenter(transform.ToWorld(bounds.Center), bounds.Size);

    public static Bounds WorldBoundsToLocal(Bounds bounds, Transform transform) => Bounds.FromCenter(transform.ToLocal(bounds.Center), bounds.Size);
}
