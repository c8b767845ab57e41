namespace Vantrel.Core;

/// <summary>
/// Navigation graph of a map: the triangles of the navmesh with their neighbours, clearance, connected components
/// (islands) and crowding. Built after the map has loaded, and released with it.
/// </summary>
public sealed partial class NavMeshGraph
{
    /// <summary>Clearances are capped at this many metres: more room makes no difference to a path.</summary>
    public const float MaxClearance = 64;

    /// <summary>Search radius for the mesh around a position, in metres.</summary>
    public const float SnapDistance = 10;

    /// <summary>Mask of all areas, ground and water alike.</summary>
    public const int AllAreas = ~0;

    /// <summary>Incremented for every map, so that a graph that is finished too late can be dropped.</summary>
    private static int _buildEpoch;

    private readonly NavTriangleBvh _tree;
    private readonly Vector3[] _corners;

    internal NavMeshGraph(NavMeshData mesh)
    {
        TriangleCount = mesh.TriangleCount;
        _corners = [.. mesh.Indices.Select(corner => mesh.Vertices[corner])];
        Areas = mesh.Areas;
        Centroids = [.. Enumerable.Range(0, TriangleCount).Select(i => (_corners[i * 3] + _corners[i * 3 + 1] + _corners[i * 3 + 2]) / 3)];
        Neighbors = FindNeighbors(mesh.Indices);
        SharedEdgeLengths = [.. Neighbors.Select((beyond, edge) => beyond < 0 ? 0 : Vector3.Distance(_corners[edge], CornerAfter(edge)))];
        MaxSharedEdgeLength = MathF.Max(SharedEdgeLengths.DefaultIfEmpty().Max(), 1e-3f);
        IslandIds = LabelIslands();
        _tree = new NavTriangleBvh([.. _corners.Select(Flat)]);
        EdgeDistances = [.. Centroids.Select((center, triangle) => FindBorder(center, MaxClearance, out _, 1 << Areas[triangle]))];
        int water = Array.FindIndex(Areas, static area => area is NavArea.Water or NavArea.Shallows);
        WaterLevel = water < 0 ? float.NegativeInfinity : Centroids[water].Y;
        TriangleCrowding = new float[TriangleCount];
    }

    /// <summary>The graph of the present map; null until it is built, and on a map without a mesh.</summary>
    public static NavMeshGraph? Instance { get; private set; }

    public int TriangleCount { get; }
    public int IslandCount { get; private set; }

    /// <summary>Length of the longest edge between two triangles, in metres; never 0.</summary>
    public float MaxSharedEdgeLength { get; }

    /// <summary>Height of the water; negative infinity on a map without deep water.</summary>
    public float WaterLevel { get; }

    // One entry for each triangle.
    public Vector3[] Centroids { get; }

    /// <summary>The kind of ground, one of <see cref="NavArea"/>.</summary>
    public byte[] Areas { get; }

    /// <summary>Connected component; no path leads from one island to another.</summary>
    public int[] IslandIds { get; }

    /// <summary>From the centre to the nearest border of the mesh or of the triangle's area, in metres.</summary>
    public float[] EdgeDistances { get; }

    // Three entries for each triangle: its edges. Edge k runs from corner k to the next, clockwise seen from above.

    /// <summary>The triangle beyond the edge; -1 at a border of the mesh.</summary>
    public int[] Neighbors { get; }

    /// <summary>In metres; 0 at a border.</summary>
    public float[] SharedEdgeLengths { get; }

    /// <summary>Builds the graph of the map that has just been loaded.</summary>
    public static async Task BuildInstanceAsync()
    {
        ReleaseInstance();
        int epoch = _buildEpoch;
        NavMeshData mesh = NavMesh.Triangulation;
        if (mesh.TriangleCount == 0)
            return;

        NavMeshGraph graph = await Work.Run(() => new NavMeshGraph(mesh), "the navigation graph");
        if (epoch != _buildEpoch)
            return;

        Instance = graph;
        GameLog.Info(LogModule.Navigation, $"NavMeshGraph built: {graph.TriangleCount} triangles, {graph.IslandCount} islands");
    }

    /// <summary>Discards the graph, and any that is being built.</summary>
    public static void ReleaseInstance()
    {
        _buildEpoch++;
        Instance = null;
    }

    /// <summary>The triangle nearest to a point, within <see cref="SnapDistance"/>; -1 if there is none. Heights do not count.</summary>
    public int FindTriangleAtPosition(Vector3 position, int areaMask = AllAreas) => FindNearestTriangle(position, SnapDistance, areaMask: areaMask);

    /// <summary>Whether a point lies on the mesh itself, seen from above.</summary>
    public bool IsOnMesh(Vector3 position, int areaMask = AllAreas) => FindNearestTriangle(position, maxDistance: 1e-3f, areaMask: areaMask) >= 0;

    public bool IsOfArea(int triangle, int areaMask) => (areaMask >> Areas[triangle] & 1) != 0;

    /// <summary>Whether a point lies where this kind of vehicle drowns or runs aground. False on a bridge and under one.</summary>
    public bool IsBadGround(Vector3 position, int areaMask) => IsOnMesh(position, ~areaMask) && !IsOnMesh(position, areaMask);

    /// <summary>Puts a point on the ground, if one can drive there or very nearby.</summary>
    public bool TryGround(Vector3 position, out Vector3 ground, int areaMask = AllAreas)
    {
        ground = position;
        int triangle = FindTriangleAtPosition(position, areaMask);
        if (triangle < 0 || IsBadGround(position, areaMask))
            return false;

        ground.Y = HeightAt(triangle, position);
        return true;
    }

    /// <summary>
    /// The start triangle for a vehicle that may be off the mesh: in a river, or on a bank too steep for the mesh. Heights
    /// count: a vehicle under a bridge, or right beside it, had better not start on the bridge.
    /// </summary>
    public int FindRecoveryTriangle(Vector3 position, int areaMask)
    {
        float limit = float.PositiveInfinity;
        return _tree.FindNearest(Flat(position), new RecoveryDistance(this, position, areaMask), ref limit);
    }

    /// <summary>The triangle nearest to a point, seen from above; -1 if there is none.</summary>
    /// <param name="maxDistance">The triangle has to be nearer than this.</param>
    /// <param name="island">The island to look on; negative for all.</param>
    public int FindNearestTriangle(Vector3 position, float maxDistance, int island = -1, int areaMask = AllAreas)
    {
        float limit = maxDistance * maxDistance;
        return _tree.FindNearest(Flat(position), new TriangleDistance(this, island, areaMask), ref limit);
    }

    /// <summary>The point of a triangle that is nearest to the given point, seen from above; the given point itself if it lies inside.</summary>
    public Vector3 ClosestPointInTriangle(int triangle, Vector3 point)
    {
        if (Contains(triangle, Flat(point)))
            return point;

        Vector3 nearest = default;
        float best = float.PositiveInfinity;
        for (int edge = triangle * 3; edge < triangle * 3 + 3; edge++)
        {
            Vector3 candidate = ClosestPointOnEdge(edge, Flat(point));
            float distance = Vector2.DistanceSquared(Flat(candidate), Flat(point));
            if (distance < best)
                (nearest, best) = (candidate, distance);
        }

        return nearest;
    }

    /// <summary>Horizontal distance from a point to the nearest border of the mesh.</summary>
    /// <param name="maxDistance">Search radius; returned if no border is nearer.</param>
    /// <param name="border">The nearest point of the border; the given point if none is in range.</param>
    /// <param name="areaMask">Edges to other areas count as borders.</param>
    public float FindBorder(Vector3 point, float maxDistance, out Vector3 border, int areaMask = AllAreas) =>
        FindNearestEdge(point, maxDistance, new BorderDistance(this, areaMask, isShoreOnly: false), out border);

    /// <summary>Horizontal distance from a point, on land or in the water, to the nearest shore. Walls do not count.</summary>
    public float FindShore(Vector3 point, float maxDistance, out Vector3 shore, int areaMask) =>
        FindNearestEdge(point, maxDistance, new BorderDistance(this, areaMask, isShoreOnly: true), out shore);

    /// <summary>The ends of an edge, left and right as seen when leaving its triangle there.</summary>
    public (Vector3 Left, Vector3 Right) GetPortal(int edge) => (_corners[edge], CornerAfter(edge));

    private static Vector2 Flat(Vector3 point) => new(point.X, point.Z);

    private static int Next(int edge) => edge % 3 == 2 ? edge - 2 : edge + 1;

    private static int[] FindNeighbors(int[] indices)
    {
        int[] neighbors = new int[indices.Length];
        Array.Fill(neighbors, -1);
        var open = new Dictionary<(int From, int To), int>(indices.Length / 2);
        for (int edge = 0; edge < indices.Length; edge++)
        {
            int from = indices[edge], to = indices[Next(edge)];
            if (open.Remove((to, from), out int twin))
                (neighbors[edge], neighbors[twin]) = (twin / 3, edge / 3);
            else
                open[(from, to)] = edge;
        }

        return neighbors;
    }

    private int[] LabelIslands()
    {
        int[] islands = new int[TriangleCount];
        Array.Fill(islands, -1);
        var open = new Stack<int>();
        for (int first = 0; first < TriangleCount; first++)
        {
            if (islands[first] >= 0)
                continue;

            islands[first] = IslandCount;
            open.Push(first);
            while (open.TryPop(out int triangle))
            {
                foreach (int beyond in Neighbors.AsSpan(triangle * 3, 3))
                {
                    if (beyond < 0 || islands[beyond] >= 0)
                        continue;

                    islands[beyond] = IslandCount;
                    open.Push(beyond);
                }
            }

            IslandCount++;
        }

        return islands;
    }

    private float FindNearestEdge(Vector3 point, float maxDistance, BorderDistance measure, out Vector3 border)
    {
        float limit = maxDistance * maxDistance;
        int triangle = _tree.FindNearest(Flat(point), measure, ref limit);
        border = point;
        if (triangle < 0)
            return maxDistance;

        measure.Nearest(triangle, Flat(point), out border);
        return MathF.Sqrt(limit);
    }

    private float HeightAt(int triangle, Vector3 position)
    {
        Vector3 corner = _corners[triangle * 3];
        Vector3 normal = Vector3.Cross(_corners[triangle * 3 + 1] - corner, _corners[triangle * 3 + 2] - corner);
        return MathF.Abs(normal.Y) < 1e-6f ? corner.Y : corner.Y - (normal.X * (position.X - corner.X) + normal.Z * (position.Z - corner.Z)) / normal.Y;
    }

    private Vector3 CornerAfter(int edge) => _corners[Next(edge)];

    private Vector3 ClosestPointOnEdge(int edge, Vector2 point)
    {
        (Vector3 from, Vector3 to) = (_corners[edge], CornerAfter(edge));
        Vector2 offset = Flat(to - from);
        float length = offset.LengthSquared();
        return length < 1e-4f ? from : Vector3.Lerp(from, to, Math.Clamp(Vector2.Dot(point - Flat(from), offset) / length, 0, 1));
    }

    private bool Contains(int triangle, Vector2 point)
    {
        for (int edge = triangle * 3; edge < triangle * 3 + 3; edge++)
        {
            Vector2 edgeVector = Flat(CornerAfter(edge) - _corners[edge]), offset = point - Flat(_corners[edge]);
            if (edgeVector.X * offset.Y - edgeVector.Y * offset.X > 0)
                return false;
        }

        return true;
    }

    private readonly struct TriangleDistance(NavMeshGraph graph, int island, int areaMask) : ITriangleDistance
    {
        public float DistanceSquared(int triangle, Vector2 point)
        {
            if (island >= 0 && graph.IslandIds[triangle] != island || !graph.IsOfArea(triangle, areaMask))
                return float.PositiveInfinity;
            if (graph.Contains(triangle, point))
                return 0;

            float best = float.PositiveInfinity;
            for (int edge = triangle * 3; edge < triangle * 3 + 3; edge++)
                best = MathF.Min(best, Vector2.DistanceSquared(Flat(graph.ClosestPointOnEdge(edge, point)), point));
            return best;
        }
    }

    private readonly struct RecoveryDistance(NavMeshGraph graph, Vector3 position, int areaMask) : ITriangleDistance
    {
        /// <summary>A rise up to this many metres may be an error of the mesh. Each metre more counts as this many horizontal metres.</summary>
        private const float Roughness = 1.5f, Climb = 8;

        public float DistanceSquared(int triangle, Vector2 point)
        {
            if (!graph.IsOfArea(triangle, areaMask))
                return float.PositiveInfinity;

            Vector3 nearest = graph.ClosestPointInTriangle(triangle, position);
            float rise = graph.HeightAt(triangle, nearest) - position.Y, climbCost = rise > Roughness ? Climb * (rise - Roughness) : MathF.Min(rise, 0);
            return Vector2.DistanceSquared(Flat(nearest), point) + climbCost * climbCost;
        }
    }

    private readonly struct BorderDistance(NavMeshGraph graph, int areaMask, bool isShoreOnly) : ITriangleDistance
    {
        public float DistanceSquared(int triangle, Vector2 point) => Nearest(triangle, point, out _);

        public float Nearest(int triangle, Vector2 point, out Vector3 border)
        {
            border = default;
            float best = float.PositiveInfinity;
            if (!graph.IsOfArea(triangle, areaMask))
                return best;

            for (int edge = triangle * 3; edge < triangle * 3 + 3; edge++)
            {
                int beyond = graph.Neighbors[edge];
                if (beyond < 0 ? isShoreOnly : graph.IsOfArea(beyond, areaMask))
                    continue;

                Vector3 candidate = graph.ClosestPointOnEdge(edge, point);
                float distance = Vector2.DistanceSquared(Flat(candidate), point);
                if (distance < best)
                    (border, best) = (candidate, distance);
            }

            return best;
        }
    }
}
