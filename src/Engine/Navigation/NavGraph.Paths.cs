namespace Vantrel.Engine;

internal sealed partial class NavGraph
{
    /// <summary>
    /// Distance in metres up to which start and end of a path may lie beside the mesh: the mesh keeps away from walls, and vehicles do not
    /// always.
    /// </summary>
    private const float SnapDistance = 10;

    private readonly PriorityQueue<int, float> _open = new();
    private readonly List<(Vector3 Left, Vector3 Right)> _portals = [];
    private SearchNode[] _nodes = [];
    private int _search;

    /// <summary>See <see cref="NavMesh.CalculatePath"/>.</summary>
    public bool FindPath(Vector3 from, Vector3 to, int areaMask, NavPath path)
    {
        path.Corners.Clear();
        path.Status = NavPathStatus.None;
        if (!Sample(from, SnapDistance, areaMask, out NavHit start) || !Sample(to, SnapDistance, areaMask, out NavHit end))
            return false;

        if (!IsBlocked(start, end.Position, areaMask, out NavHit straight) && straight.Triangle == end.Triangle)
        {
            path.Status = NavPathStatus.Complete;
            path.Corners.Add(start.Position);
            path.Corners.Add(end.Position);
            return true;
        }

        int last = Search(start, end, areaMask);
        path.Status = last == end.Triangle ? NavPathStatus.Complete : NavPathStatus.Partial;
        Vector3 goal = path.Status == NavPathStatus.Complete ? end.Position : Nearest.OnFace(end.Position, _faces[last]);
        CollectPortals(last);
        Funnel.PullTight(start.Position, _portals, goal, path.Corners);
        return true;
    }

    /// <summary>
    /// A* over the midpoints of the triangles' edges. Returns the last triangle, or the one nearest to the end if that cannot be reached.
    /// </summary>
    private int Search(in NavHit start, in NavHit end, int areaMask)
    {
        if (_nodes.Length < _faces.Length)
            _nodes = new SearchNode[_faces.Length];
        _search++;
        _open.Clear();
        Relax(start.Triangle, start.Position, 0, -1, end.Position);

        int nearest = start.Triangle;
        float nearestDistance = float.PositiveInfinity;
        while (_open.TryDequeue(out int triangle, out _))
        {
            ref SearchNode node = ref _nodes[triangle];
            if (node.IsClosed)
                continue;

            node.IsClosed = true;
            if (triangle == end.Triangle)
                return triangle;

            float distance = Vector3.Distance(Nearest.OnFace(end.Position, _faces[triangle]), end.Position);
            if (distance < nearestDistance)
                (nearest, nearestDistance) = (triangle, distance);

            for (int edge = triangle * 3; edge < triangle * 3 + 3; edge++)
            {
                int beyond = _twins[edge];
                if (beyond < 0 || !IsIn(beyond / 3, areaMask))
                    continue;

                Vector3 middle = (CornerOf(edge) + CornerOf(Next(edge))) / 2;
                Relax(beyond / 3, middle, node.Cost + Vector3.Distance(node.Position, middle), beyond, end.Position);
            }
        }

        return nearest;
    }

    private void Relax(int triangle, Vector3 entry, float cost, int over, Vector3 end)
    {
        ref SearchNode node = ref _nodes[triangle];
        if (node.Search == _search && (node.IsClosed || node.Cost <= cost))
            return;

        node = new SearchNode { Search = _search, Position = entry, Cost = cost, ParentEdge = over };
        _open.Enqueue(triangle, cost + Vector3.Distance(entry, end));
    }

    /// <summary>Lists the edges that the way crosses, in order.</summary>
    private void CollectPortals(int last)
    {
        // Triangles run clockwise seen from above, so the edge over which the way enters leads from right to left.
        _portals.Clear();
        for (int edge = _nodes[last].ParentEdge; edge >= 0; edge = _nodes[_twins[edge] / 3].ParentEdge)
            _portals.Add((CornerOf(Next(edge)), CornerOf(edge)));
        _portals.Reverse();
    }

    private struct SearchNode
    {
        public int Search;
        public bool IsClosed;

        /// <summary>Where the way enters the triangle, and the length of the way up to there.</summary>
        public Vector3 Position;
        public float Cost;

        /// <summary>The triangle's own edge over which the way enters; -1 at the start.</summary>
        public int ParentEdge;
    }
}
