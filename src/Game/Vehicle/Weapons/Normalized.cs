namespace Vantrel.Core;

/// <summary>Directions between points that may coincide.</summary>
internal static class Normalized
{
    /// <summary>Of length 1, or zero if there is no telling where it points.</summary>
    public static Vector3 OrZero(Vector3 way) => way.Length() > 1e-5f ? Vector3.Normalize(way) : Vector3.Zero;
}
