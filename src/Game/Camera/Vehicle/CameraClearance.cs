namespace Vantrel.Core;

/// <summary>Finds positions for a camera that are clear of obstacles.</summary>
public static class CameraClearance
{
    /// <summary>The camera stops this far before an obstacle.</summary>
    public const float ObstacleMargin = 1.5f;

    /// <summary>Minimum distance from walls and slopes at the side: the corners of the picture would reach in.</summary>
    private const float Radius = 0.3f;

    private const int MaxObstacles = 16;

    /// <param name="distance">If not positive, it is returned as it is: the camera is not behind the point.</param>
    /// <param name="own">The vehicle that the camera shows. It does not count as an obstacle.</param>
    public static float GetClearDistance(Vector3 from, Vector3 direction, float distance, int layers, Transform own)
    {
        if (distance <= 0)
            return distance;

        Span<RayHit> hits = stackalloc RayHit[MaxObstacles];
        float free = distance;
        foreach (RayHit hit in hits[..Physics.SphereCastAll(from, Radius, direction, hits, distance + ObstacleMargin, layers)])
        {
            if (hit.Collider is { } obstacle && !obstacle.Transform.IsBelow(own))
                free = MathF.Min(free, hit.Distance - ObstacleMargin);
        }

        return MathF.Max(free, 0);
    }

    /// <summary>Raises a position that is less than a metre above the ground to that height.</summary>
    public static Vector3 AboveGround(Vector3 position)
    {
        const float deepest = 50, clearance = 1;
        return Physics.Raycast(position + Vector3.UnitY * deepest, -Vector3.UnitY, out RayHit ground, deepest + clearance, 1 << SceneLayers.TerrainLayer)
            ? ground.Point + Vector3.UnitY * clearance
            : position;
    }
}
