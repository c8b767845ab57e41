namespace Vantrel.Engine;

public enum NavPathStatus
{
    /// <summary>Start or end are not near the mesh.</summary>
    None,
    Complete,

    /// <summary>The end cannot be reached; the path leads as near as possible.</summary>
    Partial
}

/// <summary>A path over the navigation mesh. Reuse it for further searches; it keeps its memory.</summary>
public sealed class NavPath
{
    public NavPathStatus Status { get; internal set; }

    /// <summary>The points where the path turns, with start and end. Between two of them the way is straight and free.</summary>
    public List<Vector3> Corners { get; } = [];
}
