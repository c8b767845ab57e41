namespace Vantrel.Core;

/// <summary>Where a bot is going.</summary>
public interface IBotPathProvider
{
    /// <summary>The waypoints of the present path. The span is valid until the bot plans again.</summary>
    ReadOnlySpan<Vector3> GetPathWaypoints();

    Vector3 GetPathDestination();
}
