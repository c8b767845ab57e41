namespace Vantrel.Core;

/// <summary>Ways between points that may coincide.</summary>
internal static class Ways
{
    /// <summary>Of length 1, or zero if there is no telling where it points.</summary>
    public static Vector3 Unit(Vector3 way) => way.Length() > 1e-5f ? Vector3.Normalize(way) : Vector3.Zero;

    /// <summary>Without its height.</summary>
    public static Vector3 Flat(Vector3 way) => way with { Y = 0 };
}
