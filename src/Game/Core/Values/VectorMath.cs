namespace Vantrel.Core;

/// <summary>Ways between points that may coincide.</summary>
internal static class VectorMath
{
    /// <summary>Of length 1, or zero if there is no telling where it points.</summary>
    public static Vector3 NormalizeOrZero(Vector3 vector) => vector.Length() > 1e-5f ? Vector3.Normalize(vector) : Vector3.Zero;

    /// <summary>Without its height.</summary>
    public static Vector3 Horizontal(Vector3 way) => way with { Y = 0 };
}
