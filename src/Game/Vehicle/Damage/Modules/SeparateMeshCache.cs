namespace Vantrel.Core;

/// <summary>The part of a rack's mesh with one group of shells.</summary>
public sealed class SeparateMeshCache
{
    /// <summary>Only in older packages: the group's own vertices, used by its triangles instead of the shared ones.</summary>
    public Vector3[] verts = [];

    /// <summary>Three vertex indices for each triangle.</summary>
    public int[] triangles = [];
}
