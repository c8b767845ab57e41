namespace Vantrel.Core.GameMode;

/// <summary>
/// Sparse quadtree of the explored ground, without bounds. A fully explored square is a single leaf,
/// so the number of nodes depends on the length of the explored area's border, not on the area.
/// </summary>
public sealed class RtsFogExplorationTree
{
    private const int Root = 0, Leaf = -1;

    /// <summary>Children lie four in a row. Bit 0 of their index is set for the greater X, bit 1 for the greater Y.</summary>
    private readonly List<Node> _nodes = new(256);
    private readonly Stack<int> _freeBlocks = [];
    private QuadCell _rootBounds;
    private int _maxDepth;

    /// <summary>Grows with every change.</summary>
    public int Version { get; private set; }

    internal int NodeCount => _nodes.Count - 4 * _freeBlocks.Count;

    public void Initialize(Vector2 center, float initialSize, float minimumCellSize)
    {
        Clear();
        float size = BitOperations.RoundUpToPowerOf2((uint)MathF.Ceiling(MathF.Max(initialSize, minimumCellSize)));
        _rootBounds = new QuadCell(center - new Vector2(size / 2), size);
        _maxDepth = Math.Max(0, (int)MathF.Ceiling(MathF.Log2(size / minimumCellSize)));
        _nodes.Add(Node.Unexplored);
    }

    public void Clear()
    {
        _nodes.Clear();
        _freeBlocks.Clear();
        (_rootBounds, _maxDepth) = (default, 0);
        Version++;
    }

    /// <summary>Marks every cell that the circle touches as explored.</summary>
    public void Reveal(Vector2 center, float radius)
    {
        if (radius <= 0 || _nodes.Count == 0 || !float.IsFinite(center.X + center.Y + radius))
            return;

        ExpandToFit(center, radius);
        RevealNode(Root, _rootBounds, _maxDepth, center, radius * radius);
    }

    public bool IsExplored(Vector2 point)
    {
        QuadCell square = _rootBounds;
        if (_nodes.Count == 0 || !Vector2.GreaterThanOrEqualAll(point, square.Min) || !Vector2.LessThanAll(point, square.Max))
            return false;

        Node node = _nodes[Root];
        while (node.Children != Leaf)
        {
            int child = (point.X >= square.Center.X ? 1 : 0) | (point.Y >= square.Center.Y ? 2 : 0);
            (node, square) = (_nodes[node.Children + child], square.Quarter(child));
        }

        return node.Explored;
    }

    /// <summary>Rasterizes a square window of the map, row by row: 255 where it is explored, 0 elsewhere.</summary>
    public void Rasterize(Span<byte> destination, int resolution, RectF window)
    {
        destination.Clear();
        if (_nodes.Count > 0)
            RasterizeNode(Root, _rootBounds, destination, resolution, window);
    }

    /// <summary>Grows the quadtree until it holds the circle: the old root becomes a quadrant of a new one.</summary>
    private void ExpandToFit(Vector2 center, float radius)
    {
        var extents = new Vector2(radius);
        while (Vector2.LessThanAny(center - extents, _rootBounds.Min) || Vector2.GreaterThanAny(center + extents, _rootBounds.Max))
        {
            int block = AllocateBlock(), x = _rootBounds.Center.X > center.X ? 1 : 0, y = _rootBounds.Center.Y > center.Y ? 1 : 0;
            _nodes[block + x + 2 * y] = _nodes[Root];
            _nodes[Root] = new Node(block, Explored: false);
            _rootBounds = new QuadCell(_rootBounds.Min - new Vector2(x, y) * _rootBounds.Size, 2 * _rootBounds.Size);
            _maxDepth++;
        }
    }

    /// <returns>True if the node is fully explored now.</returns>
    private bool RevealNode(int node, QuadCell square, int depth, Vector2 center, float radiusSquared)
    {
        if (_nodes[node].Explored)
            return true;
        if (Vector2.DistanceSquared(center, Vector2.Clamp(center, square.Min, square.Max)) > radiusSquared)
            return false;

        if (depth > 0 && Vector2.Max(center - square.Min, square.Max - center).LengthSquared() > radiusSquared)
        {
            if (_nodes[node].Children == Leaf)
                _nodes[node] = new Node(AllocateBlock(), Explored: false);

            bool isWhole = true;
            for (int child = 0; child < 4; child++)
                isWhole &= RevealNode(_nodes[node].Children + child, square.Quarter(child), depth - 1, center, radiusSquared);
            if (!isWhole)
                return false;
        }

        ReleaseBlock(_nodes[node].Children);
        _nodes[node] = new Node(Leaf, Explored: true);
        Version++;
        return true;
    }

    private void RasterizeNode(int node, QuadCell square, Span<byte> destination, int resolution, RectF window)
    {
        if (Vector2.LessThanOrEqualAny(square.Max, window.Min) || Vector2.GreaterThanOrEqualAny(square.Min, window.Max))
            return;

        if (_nodes[node].Explored)
        {
            Vector2 from = ToTexels(square.Min), to = ToTexels(square.Max);
            for (int row = (int)from.Y; row < to.Y; row++)
                destination.Slice(row * resolution + (int)from.X, (int)(to.X - from.X)).Fill(byte.MaxValue);
        }
        else if (_nodes[node].Children != Leaf)
        {
            for (int child = 0; child < 4; child++)
                RasterizeNode(_nodes[node].Children + child, square.Quarter(child), destination, resolution, window);
        }

        Vector2 ToTexels(Vector2 point) => Vector2.Clamp(Vector2.Round((point - window.Min) * (resolution / window.Width)), Vector2.Zero, new Vector2(resolution));
    }

    private int AllocateBlock()
    {
        if (_freeBlocks.TryPop(out int first))
            return first;

        _nodes.AddRange([Node.Unexplored, Node.Unexplored, Node.Unexplored, Node.Unexplored]);
        return _nodes.Count - 4;
    }

    private void ReleaseBlock(int first)
    {
        if (first == Leaf)
            return;

        for (int node = first; node < first + 4; node++)
        {
            ReleaseBlock(_nodes[node].Children);
            _nodes[node] = Node.Unexplored;
        }

        _freeBlocks.Push(first);
    }

    /// <summary>An explored node is always a leaf.</summary>
    private readonly record struct Node(int Children, bool Explored)
    {
        public static Node Unexplored => new(Leaf, Explored: false);
    }

    private readonly record struct QuadCell(Vector2 Min, float Size)
    {
        public Vector2 Max => Min + new Vector2(Size);
        public Vector2 Center => Min + new Vector2(Size / 2);

        public QuadCell Quarter(int child) => new(Min + new Vector2(child & 1, child >> 1) * (Size / 2), Size / 2);
    }
}
