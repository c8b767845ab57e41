namespace Vantrel.Engine;

/// <summary>Clips convex polygons.</summary>
internal static class Polygon
{
    /// <summary>Sutherland-Hodgman clipping at one plane across an axis. Returns the number of corners left; a cut adds one at most.</summary>
    public static int Clip(ReadOnlySpan<Vector3> corners, Span<Vector3> into, int axis, float at, bool keepAbove)
    {
        int count = 0;
        float side = keepAbove ? 1 : -1;
        for (int i = 0; i < corners.Length; i++)
        {
            Vector3 corner = corners[i];
            Vector3 next = corners[i + 1 < corners.Length ? i + 1 : 0];
            float height = (corner[axis] - at) * side;
            float nextHeight = (next[axis] - at) * side;
            if (height >= 0)
                into[count++] = corner;
            if (height > 0 && nextHeight < 0 || height < 0 && nextHeight > 0)
                into[count++] = corner + (next - corner) * (height / (height - nextHeight));
        }

        return count;
    }
}
