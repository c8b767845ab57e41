namespace Vantrel.Core;

/// <summary>Input of a path search.</summary>
/// <param name="Seed">Seed of the noise in the costs and in the bends of the path.</param>
internal readonly record struct PathRequest(
    Vector3 Start, int StartTriangle, Vector3 End, int EndTriangle, PathProfile Profile, int AreaMask, uint Seed);

/// <summary>
/// Path search on a worker thread: weighted A* over the triangles of the navmesh, then string pulling through the corridor found.
/// Reuses its memory for the next search.
/// </summary>
internal sealed partial class PathSearch
{
    /// <summary>Cost factor of bad ground, as deep water is for tanks: the shortest way out is the best one, even if it leads away from the goal.</summary>
    private const float BadGroundFactor = 10;

    /// <summary>The cost of crowds fades to 0 at this distance from the start: by the time the vehicle gets there, they will have moved.</summary>
    private const float CrowdingReach = 120;

    private readonly PriorityQueue<int, float> _open = new();

    /// <summary>The edges that the path crosses, in order. Each is an edge of the triangle that the path leaves there.</summary>
    private readonly List<int> _corridorEdges = [];
    private SearchNode[] _nodes = [];
    private int _generation;

    private NavMeshGraph _graph = null!;
    private PathRequest _request;

    /// <summary>The path found, to the goal or as near to it as possible. Empty if no path leads nearer to the goal.</summary>
    public List<Vector3> Waypoints { get; } = [];

    public void Run(NavMeshGraph graph, in PathRequest request)
    {
        _graph = graph;
        _request = request;
        Waypoints.Clear();
        if (FindCorridor())
            LayWaypoints();
    }

    /// <summary>Hash noise from 0 to 1: the same seed and index always give the same value.</summary>
    private static float Noise(uint seed, int index)
    {
        // The last step of MurmurHash3.
        uint hash = seed ^ (uint)index;
        hash ^= hash >> 16;
        hash *= 0x85EBCA6B;
        hash ^= hash >> 13;
        hash *= 0xC2B2AE35;
        return ((hash ^ hash >> 16) & 0xFFFF) / 65535f;
    }

    private bool FindCorridor()
    {
        _corridorEdges.Clear();
        if (_request.StartTriangle == _request.EndTriangle)
            return true;

        int last = Search();
        for (int edge = _nodes[last].ParentEdge; edge >= 0; edge = _nodes[edge / 3].ParentEdge)
            _corridorEdges.Add(edge);
        _corridorEdges.Reverse();
        return _corridorEdges.Count > 0;
    }

    /// <summary>A* over the triangles of the navmesh.</summary>
    /// <returns>The goal's triangle, or the reachable one whose centre is nearest to it.</returns>
    private int Search()
    {
        if (_nodes.Length < _graph.TriangleCount)
            _nodes = new SearchNode[_graph.TriangleCount];
        _generation++;
        _open.Clear();
        Relax(_request.StartTriangle, cost: 0, over: -1);

        int nearest = _request.StartTriangle;
        float nearestDistance = float.PositiveInfinity;
        while (_open.TryDequeue(out int triangle, out _))
        {
            ref SearchNode visit = ref _nodes[triangle];
            if (visit.IsDone)
                continue;

            visit.IsDone = true;
            if (triangle == _request.EndTriangle)
                return triangle;

            float distance = Vector3.DistanceSquared(_graph.Centroids[triangle], _request.End);
            if (distance < nearestDistance)
                (nearest, nearestDistance) = (triangle, distance);

            Vector3 center = _graph.Centroids[triangle];
            Vector3 cameFrom = visit.ParentEdge < 0 ? _request.Start : _graph.Centroids[visit.ParentEdge / 3];
            for (int edge = triangle * 3; edge < triangle * 3 + 3; edge++)
            {
                if (IsOpen(edge))
                    Relax(_graph.Neighbors[edge], visit.Cost + GetEdgeCost(edge, center - cameFrom), edge);
            }
        }

        return nearest;
    }

    private bool IsOpen(int edge)
    {
        // Only a vehicle that is already on bad ground may cross more of it: it has to get out.
        int beyond = _graph.Neighbors[edge];
        return beyond >= 0 && (IsGoodGround(beyond) || !IsGoodGround(edge / 3)) && _graph.SharedEdgeLengths[edge] >= _request.Profile.minClearance;
    }

    private bool IsGoodGround(int triangle) => _graph.IsOfArea(triangle, _request.AreaMask);

    /// <summary>Cost of crossing an edge, in metres.</summary>
    private float GetEdgeCost(int edge, Vector3 directionSoFar)
    {
        PathProfile profile = _request.Profile;
        int beyond = _graph.Neighbors[edge];
        Vector3 step = _graph.Centroids[beyond] - _graph.Centroids[edge / 3];
        float wall = MathF.Max(0, 1 - _graph.EdgeDistances[beyond] / profile.minClearance);
        float width = _graph.SharedEdgeLengths[edge] / _graph.MaxSharedEdgeLength;
        float nearness = MathF.Max(0, 1 - Vector3.Distance(_request.Start, _graph.Centroids[beyond]) / CrowdingReach);
        return step.Length() * (IsGoodGround(beyond) ? 1 : BadGroundFactor) +
            profile.turnWeight * Turn.Between(directionSoFar, step) / 180 +
            profile.wallWeight * wall -
            profile.widthWeight * width +
            profile.crowdingWeight * _graph.TriangleCrowding[beyond] * nearness +
            profile.noiseWeight * Noise(_request.Seed, beyond);
    }

    private void Relax(int triangle, float cost, int over)
    {
        ref SearchNode visit = ref _nodes[triangle];
        if (visit.Generation == _generation && (visit.IsDone || visit.Cost <= cost))
            return;

        visit = new SearchNode { Generation = _generation, Cost = cost, ParentEdge = over };
        _open.Enqueue(triangle, cost + Vector3.Distance(_graph.Centroids[triangle], _request.End) * _request.Profile.heuristicWeight);
    }

    private struct SearchNode
    {
        /// <summary>Number of the search that wrote this node. Nodes of earlier searches count as empty, so they need no clearing.</summary>
        public int Generation;
        public bool IsDone;
        public float Cost;

        /// <summary>The edge by which the path enters, as an edge of the previous triangle; -1 at the start.</summary>
        public int ParentEdge;
    }
}
