namespace Vantrel.Engine;

/// <summary>
/// Physics of this thread's scene. Hits of queries are sorted by distance, equal ones by collider id; if they do not fit, the nearest stay.
/// Directions have length 1.
/// </summary>
public static partial class Physics
{
    /// <summary>
    /// Whether queries that pass only a layer mask hit back faces: on in battles with modules, off in battles with hit points only.
    /// </summary>
    public static bool QueriesHitBackFaces
    {
        get => Queries.QueriesHitBackFaces;
        set => Queries.QueriesHitBackFaces = value;
    }

    public static bool QueriesHitTriggers
    {
        get => Queries.QueriesHitTriggers;
        set => Queries.QueriesHitTriggers = value;
    }

    /// <summary>Which layers push or trigger each other.</summary>
    public static LayerMatrix Layers => Queries.Layers;

    private static QueryScene Queries => SceneHost.Current.Service<QueryScene>();

    /// <summary>The nearest hit of a ray.</summary>
    public static bool Raycast(Vector3 from, Vector3 dir, out RayHit hit, float distance, in QueryParameters query)
    {
        hit = default;
        return Queries.Raycast(from, dir, distance, query, new Span<RayHit>(ref hit)) > 0;
    }

    /// <summary>The hits of a ray; if they do not fit, the nearest ones.</summary>
    public static int RaycastAll(Vector3 from, Vector3 dir, Span<RayHit> hits, float distance, in QueryParameters query) =>
        Queries.Raycast(from, dir, distance, query, hits);

    /// <summary>Whether anything lies between two points.</summary>
    public static bool Linecast(Vector3 a, Vector3 b, in QueryParameters query)
    {
        float length = Vector3.Distance(a, b);
        return length > 0 && Queries.IsBlocked(a, (b - a) / length, length, query);
    }

    public static int SphereCastAll(Vector3 from, float radius, Vector3 dir, Span<RayHit> hits, float distance, in QueryParameters query) =>
        Queries.SphereCast(from, radius, dir, distance, query, hits);

    /// <param name="a">Centre of one cap.</param>
    /// <param name="b">Centre of the other.</param>
    public static int CapsuleCastAll(Vector3 a, Vector3 b, float radius, Vector3 dir, Span<RayHit> hits, float distance, in QueryParameters query) =>
        Queries.CapsuleCast(a, b, radius, dir, distance, query, hits);

    /// <param name="halfSize">From the centre to the sides.</param>
    public static int BoxCastAll(Vector3 center, Vector3 halfSize, Quaternion rotation, Vector3 dir, Span<RayHit> hits, float distance, in QueryParameters query) =>
        Queries.BoxCast(center, halfSize, rotation, dir, distance, query, hits);

    /// <summary>The colliders that touch a ball, in the order of their ids, as many as fit.</summary>
    public static int OverlapSphere(Vector3 at, float radius, Span<Collider> found, in QueryParameters query) =>
        Queries.OverlapSphere(at, radius, query, found);

    /// <param name="a">Centre of one cap.</param>
    /// <param name="b">Centre of the other.</param>
    public static int OverlapCapsule(Vector3 a, Vector3 b, float radius, Span<Collider> found, in QueryParameters query) =>
        Queries.OverlapCapsule(a, b, radius, query, found);

    /// <param name="halfSize">From the centre to the sides.</param>
    public static int OverlapBox(Vector3 center, Vector3 halfSize, Quaternion rotation, Span<Collider> found, in QueryParameters query) =>
        Queries.OverlapBox(center, halfSize, rotation, query, found);

    /// <summary>
    /// Casts many rays on the worker threads: ray i writes its hits from <c>hits[i * hitsPerRay]</c> on, and a
    /// <see cref="RayHit.ColliderId"/> of 0 ends them if there are fewer. Complete the job before reading.
    /// </summary>
    public static JobHandle ScheduleRays(ReadOnlyMemory<RayCommand> rays, Memory<RayHit> hits, int hitsPerRay, int raysPerJob) =>
        Queries.ScheduleRays(rays, hits, hitsPerRay, raysPerJob);
}
