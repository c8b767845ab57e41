namespace Vantrel.Core;

/// <summary>The part of a rack's mesh that shows one group of shells.</summary>
public sealed class SeparateMeshCache
{
    /// <summary>Only in older packages: corners of its own, which its triangles name instead of shared ones.</summary>
    public Vector3[] verts = [];

    /// <summary>Three numbers of shared corners for each triangle.</summary>
    public int[] triangles = [];
}
