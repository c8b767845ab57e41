namespace Vantrel.Core;

/// <summary>The part of a rack's mesh that shows one group of shells.</summary>
public sealed class SeparateMeshCache
{
    /// <summary>Three numbers of shared corners for each triangle.</summary>
    public int[] triangles = [];
}
