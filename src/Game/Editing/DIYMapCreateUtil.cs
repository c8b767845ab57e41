namespace Vantrel.Core;

/// <summary>What editors need to put things on a map.</summary>
[LuaApi]
public static class DIYMapCreateUtil
{
    /// <summary>In metres: how far the player can place things, and how far off they appear for who looks at the sky.</summary>
    private const float Reach = 5000, BeforeTheEye = 15;

    /// <summary>Where a new thing goes: on what the player points at, or else on the level of height 0.</summary>
    public static Vector3 CalcPlacePosition(Vector3 cameraPosition, Vector3 cameraDirection)
    {
        if (cameraDirection.Length() < 1e-5f)
            return cameraPosition;

        // Neither smoke nor the walls around the battlefield can be stood on.
        const int seen = ~(1 << SceneLayers.SmokeLayer | 1 << SceneLayers.AirWallLayer | 1 << SceneLayers.ViewObstacleLayer);
        Vector3 direction = Vector3.Normalize(cameraDirection);
        if (Physics.Raycast(cameraPosition, direction, out RayHit hit, Reach, seen))
            return hit.Point;
        return cameraPosition + direction * (direction.Y < 0 ? cameraPosition.Y / -direction.Y : BeforeTheEye);
    }
}
