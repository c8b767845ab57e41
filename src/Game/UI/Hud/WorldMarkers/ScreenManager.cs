namespace Vantrel.Core;

/// <summary>Position of a marker on the screen: inside, or on one of the edges.</summary>
public enum EIconPosition { Top = 0, Left = 1, Right = 2, Bottom = 3, Center = 4 }

/// <summary>Off-screen indicators: finds a marker's position at its point of the world, or on the screen's edge on the side of that point.</summary>
public sealed class ScreenManager : IManager<ScreenManager>
{
    /// <summary>Distance of clamped markers from the screen's edge, in pixels.</summary>
    public const int GAP = 80;

    /// <summary>In metres. Nearer points count as behind the camera, since they cannot be projected.</summary>
    private const float MinDepth = 0.001f;

    /// <summary>Position in pixels from the lower left, in the player's camera. True if the point itself is in view, and not near an edge.</summary>
    public static bool GetScreenIconPosition(Vector3 worldPos, out Vector3 screenPos, out EIconPosition eIconPosition)
    {
        (screenPos, eIconPosition) = (Vector3.Zero, EIconPosition.Center);
        if (CamManager.Instance.GetGameCamera() is not { } camera)
            return false;

        screenPos = new Vector3(ClampToScreenEdge(camera, new Vector2(camera.PixelSize.X, camera.PixelSize.Y), worldPos, GAP, out eIconPosition), 0);
        return eIconPosition == EIconPosition.Center;
    }

    /// <summary>Position in pixels from the lower left, for any camera and gap. For a point behind the camera, it always lies on an edge.</summary>
    public static Vector2 ClampToScreenEdge(Camera camera, Vector2 screen, Vector3 point, float gap, out EIconPosition position)
    {
        Vector2 middle = screen / 2, halfExtents = middle - new Vector2(gap);
        Vector3 seen = camera.Transform.DirectionToLocal(point - camera.Transform.Position);
        bool isBehind = seen.Z < MinDepth;
        Vector2 offset = isBehind ? GetOffsetOfPointBehind(seen, halfExtents) : camera.WorldToScreen(point).AsVector2() - middle;
        position = EIconPosition.Center;
        if (!isBehind && MathF.Abs(offset.X) <= halfExtents.X && MathF.Abs(offset.Y) <= halfExtents.Y)
            return middle + offset;

        float toSide = MathF.Abs(offset.X) > 1e-6f ? halfExtents.X / MathF.Abs(offset.X) : float.PositiveInfinity;
        float toTop = MathF.Abs(offset.Y) > 1e-6f ? halfExtents.Y / MathF.Abs(offset.Y) : float.PositiveInfinity;
        position = toTop <= toSide ? offset.Y > 0 ? EIconPosition.Top : EIconPosition.Bottom : offset.X > 0 ? EIconPosition.Right : EIconPosition.Left;
        return middle + offset * MathF.Min(toSide, toTop);
    }

    /// <summary>
    /// Marker's offset from the screen's centre for a point behind the camera. The further the player turns away from the point, the lower the
    /// marker; if the point is straight behind, the marker is at the bottom.
    /// </summary>
    private static Vector2 GetOffsetOfPointBehind(Vector3 seen, Vector2 halfExtents)
    {
        var offset = new Vector2(seen.X, seen.Y + seen.Z);
        bool isOnSide = MathF.Abs(offset.X) * halfExtents.Y > MathF.Abs(offset.Y) * halfExtents.X;
        return isOnSide ? offset : new Vector2(offset.X, -MathF.Max(MathF.Abs(offset.Y), 1e-3f));
    }
}
