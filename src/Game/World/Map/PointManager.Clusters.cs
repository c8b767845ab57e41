/*
 * Groups points in one greedy pass: each joins the nearest cluster within the join radius or
 * starts its own. Centres shift as points join, so radii are measured in a second pass, once the
 * centres are final.
 */
namespace Vantrel.Core;

// Leader clustering of nearby points into areas. The cluster radius grows with the area that the points cover.
public sealed partial class PointManager
{
    private const float ShareOfDiagonal = 0.15f;
    private const float MinClusterRadius = 100, MaxClusterRadius = 300;
    private const float MinRadius = 30;

    public static PatrolZone[] ClusterPoints(IReadOnlyList<SceneObject> points) => ClusterPoints<PatrolZone>(points);

    /// <summary>Clusters points by horizontal distance. Their order matters, since the centres move while clusters grow.</summary>
    public static T[] ClusterPoints<T>(IReadOnlyList<SceneObject> points) where T : PointCluster, new()
    {
        // Aggregate throws on an empty sequence.
        if (points.Count == 0)
            return [];

        Vector2[] places = [.. points.Select(static point => Flat(point.Transform.Position))];
        float diagonal = Vector2.Distance(places.Aggregate(Vector2.Min), places.Aggregate(Vector2.Max));
        // A diagonal of 1000 gives 150; below about 667 the minimum of 100 holds, above 2000 the
        // maximum of 300.
        float joinRadius = Math.Clamp(ShareOfDiagonal * diagonal, MinClusterRadius, MaxClusterRadius);

        var clusters = new List<T>();
        foreach (SceneObject point in points)
        {
            Vector3 position = point.Transform.Position;
            T? nearest = clusters.MinBy(cluster => FlatDistanceSquared(cluster.Center, position));
            // MinBy yields null while there are no clusters. A point exactly at the join radius
            // starts a new one.
            if (nearest is null || FlatDistanceSquared(nearest.Center, position) >= joinRadius * joinRadius)
                clusters.Add(nearest = new T());

            nearest.Points.Add(point);
            // Running mean, whose count must already include this point. The first point divides
            // by 1, so the centre lands on it.
            nearest.Center += (position - nearest.Center) / nearest.Points.Count;
        }

        foreach (T cluster in clusters)
            cluster.Radius = MathF.Max(MinRadius, MathF.Sqrt(cluster.Points.Max(point => FlatDistanceSquared(cluster.Center, point.Transform.Position))));
        return [.. clusters];
    }

    private static Vector2 Flat(Vector3 position) => new(position.X, position.Z);

    private static float FlatDistanceSquared(Vector3 a, Vector3 b) => Vector2.DistanceSquared(Flat(a), Flat(b));
}
