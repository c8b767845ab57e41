namespace Vantrel.Core;

/// <summary>A distance measure from a point to triangles.</summary>
internal interface ITriangleDistance
{
    /// <summary>The squared distance; infinite for a triangle that does not count.</summary>
    float DistanceSquared(int triangle, Vector2 point);
}

/// <summary>BVH over the triangles of the navmesh, in the horizontal plane, for nearest-neighbour searches from any thread.</summary>
internal sealed class NavTriangleBvh
{
    // Depth first: the first half of a node's triangles begins right behind it.
    private readonly Node[] _nodes;

    /// <param name="corners">Three for each triangle.</param>
    public NavTriangleBvh(ReadOnlySpan<Vector2> corners)
    {
        int count = corners.Length / 3;
        if (count == 0)
        {
            _nodes = [];
            return;
        }

        var leaves = new Node[count];
        for (int i = 0; i < count; i++)
        {
            (Vector2 a, Vector2 b, Vector2 c) = (corners[i * 3], corners[i * 3 + 1], corners[i * 3 + 2]);
            leaves[i] = new Node(Vector2.Min(a, Vector2.Min(b, c)), Vector2.Max(a, Vector2.Max(b, c)), Triangle: i, SecondHalf: -1);
        }

        _nodes = new Node[2 * count - 1];
        Build(leaves, 0);
    }

    /// <summary>Branch and bound: the triangle with the smallest distance, or -1 if none is nearer than the limit.</summary>
    /// <param name="distanceSquared">The limit; set to the distance found.</param>
    public int FindNearest<T>(Vector2 point, in T metric, ref float distanceSquared) where T : struct, ITriangleDistance
    {
        int nearest = -1;
        if (_nodes.Length > 0)
            Search(0, point, metric, ref distanceSquared, ref nearest);
        return nearest;
    }

    private void Build(Span<Node> leaves, int at)
    {
        if (leaves.Length == 1)
        {
            _nodes[at] = leaves[0];
            return;
        }

        (Vector2 min, Vector2 max) = (leaves[0].Min, leaves[0].Max);
        foreach (Node leaf in leaves)
            (min, max) = (Vector2.Min(min, leaf.Min), Vector2.Max(max, leaf.Max));

        Vector2 size = max - min;
        if (size.X >= size.Y)
            leaves.Sort(static (a, b) => a.Min.X.CompareTo(b.Min.X));
        else
            leaves.Sort(static (a, b) => a.Min.Y.CompareTo(b.Min.Y));

        int half = leaves.Length / 2;
        int second = at + 2 * half;
        _nodes[at] = new Node(min, max, Triangle: -1, second);
        Build(leaves[..half], at + 1);
        Build(leaves[half..], second);
    }

    private void Search<T>(int at, Vector2 point, in T metric, ref float best, ref int nearest) where T : struct, ITriangleDistance
    {
        Node node = _nodes[at];
        if (node.DistanceSquared(point) >= best)
            return;

        if (node.Triangle >= 0)
        {
            float distance = metric.DistanceSquared(node.Triangle, point);
            if (distance < best)
                (best, nearest) = (distance, node.Triangle);
            return;
        }

        (int near, int far) = (at + 1, node.SecondHalf);
        if (_nodes[far].DistanceSquared(point) < _nodes[near].DistanceSquared(point))
            (near, far) = (far, near);
        Search(near, point, metric, ref best, ref nearest);
        Search(far, point, metric, ref best, ref nearest);
    }

    private readonly record struct Node(Vector2 Min, Vector2 Max, int Triangle, int SecondHalf)
    {
        public float DistanceSquared(Vector2 point) => Vector2.DistanceSquared(point, Vector2.Clamp(point, Min, Max));
    }
}
