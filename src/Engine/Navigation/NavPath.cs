namespace Vantrel.Engine;

public enum NavPathStatus
{
    /// <summary>There is no way, or start or end are not near the mesh.</summary>
    None,
    Complete,

    /// <summary>The end cannot be reached; the path leads as near as possible.</summary>
    Partial
}

/// <summary>A way over the navigation mesh. Keep one and fill it again; it keeps its memory.</summary>
public sealed class NavPath
{
    public NavPathStatus Status { get; internal set; }

    /// <summary>Where to turn, with start and end. Between two of them the way is straight and free.</summary>
    public List<Vector3> Corners { get; } = [];
}
