namespace Vantrel.Core;

/// <summary>Vector functions that also work for points that coincide.</summary>
internal static class VectorMath
{
    /// <summary>The vector with length 1, or zero if it is too short to have a direction.</summary>
    public static Vector3 NormalizeOrZero(Vector3 vector) => vector.Length() > 1e-5f ? Vector3.Normalize(vector) : Vector3.Zero;

    /// <summary>The vector without its height.</summary>
    public static Vector3 Horizontal(Vector3 way) => way with { Y = 0 };
}
