namespace Vantrel.Engine;

/// <summary>A point on the navigation mesh.</summary>
public struct NavHit
{
    public Vector3 Position;
    public float Distance;

    /// <summary>Kind of ground at the point, one of <see cref="NavArea"/>.</summary>
    public int Area;

    /// <summary>Number of the triangle in <see cref="NavMesh.Triangulation"/>; -1 for none.</summary>
    public int Triangle;
}
