namespace Vantrel.Engine;

/// <summary>String pulling: finds the shortest way through a row of portals.</summary>
public static class Funnel
{
    /// <summary>
    /// Funnel algorithm (Mononen, "Simple Stupid Funnel Algorithm", 2010): the two sides of a funnel close in portal by portal, and where
    /// they would cross, the way turns around a corner.
    /// </summary>
    /// <param name="start">Where the way begins.</param>
    /// <param name="portals">The portals in their order, left and right as seen on the way through.</param>
    /// <param name="end">Where it ends, behind the last portal.</param>
    /// <param name="corners">Receives the way, with start and end.</param>
    public static void PullTight(Vector3 start, List<(Vector3 Left, Vector3 Right)> portals, Vector3 end, List<Vector3> corners)
    {
        corners.Clear();
        corners.Add(start);
        Vector3 apex = start, left = start, right = start;
        int leftAt = -1, rightAt = -1;
        for (int i = 0; i <= portals.Count; i++)
        {
            (Vector3 nextLeft, Vector3 nextRight) = i < portals.Count ? portals[i] : (end, end);
            if (Side(apex, right, nextRight) >= 0)
            {
                if (apex == right || Side(apex, left, nextRight) < 0)
                {
                    (right, rightAt) = (nextRight, i);
                }
                else
                {
                    TurnAround(left, leftAt);
                    continue;
                }
            }

            if (Side(apex, left, nextLeft) <= 0)
            {
                if (apex == left || Side(apex, right, nextLeft) > 0)
                    (left, leftAt) = (nextLeft, i);
                else
                    TurnAround(right, rightAt);
            }

            void TurnAround(Vector3 corner, int at)
            {
                if (corners[^1] != corner)
                    corners.Add(corner);
                apex = left = right = corner;
                leftAt = rightAt = i = at;
            }
        }

        if (corners[^1] != end || corners.Count == 1)
            corners.Add(end);

        // Above 0 if a point lies to the left of the way from one place to another, seen from above.
        static float Side(Vector3 from, Vector3 to, Vector3 point) =>
            (to.X - from.X) * (point.Z - from.Z) - (to.Z - from.Z) * (point.X - from.X);
    }
}
