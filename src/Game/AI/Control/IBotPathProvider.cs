namespace Vantrel.Core;

/// <summary>Where a bot is going, for maps that show it.</summary>
public interface IBotPathProvider
{
    /// <summary>Good until the bot plans again.</summary>
    ReadOnlySpan<Vector3> GetPathWaypoints();

    Vector3 GetPathDestination();
}
