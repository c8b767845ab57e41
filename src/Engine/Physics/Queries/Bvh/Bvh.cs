namespace Vantrel.Engine;

/// <summary>
/// 8-wide bounding volume hierarchy (BVH) over AABBs (Wald et al., "Getting Rid of Packets", 2008). A static tree is built once. In a
/// dynamic one each item has a leaf of its own and can be added, moved and removed; call <see cref="Refit"/> between such changes and the
/// next search.
/// </summary>
internal sealed class Bvh
{
    private BvhNode[] _nodes = [];
    private int _nodeCount;

    // Dynamic trees only: the builder for rebuilds, the slot of each item, the slot of each node in its parent (both as node * 8 + lane),
    // and a dirty bit for each node.
    private BvhBuilder? _builder;
    private int[] _slotOfItem = [];
    private int[] _slotOfNode = [];
    private ulong[] _dirtyNodes = [];
    private bool _isDirty;

    public int Depth { get; private set; }

    /// <summary>Bounds of all items.</summary>
    public Bounds Bounds => _nodeCount == 0 ? Bounds.Empty : _nodes[0].GetBounds();

    internal ReadOnlySpan<BvhNode> Nodes => _nodes.AsSpan(0, _nodeCount);

    /// <summary>Builds a static tree without spare memory. Returns the builder, which holds the leaves.</summary>
    public BvhBuilder BuildStatic(Bounds[] boxes, int leafSize)
    {
        var builder = new BvhBuilder();
        Build(builder, boxes, boxes.Length, leafSize);
        Array.Resize(ref _nodes, _nodeCount);
        return builder;
    }

    /// <summary>Builds a dynamic tree. Searches never find an item with an empty box.</summary>
    public void BuildDynamic(Bounds[] boxes, int count)
    {
        Build(_builder ??= new BvhBuilder(), boxes, count, 1);
        if (_slotOfItem.Length < count)
            _slotOfItem = new int[Math.Max(count, _slotOfItem.Length * 2)];
        EnsureCapacity();
        Array.Clear(_dirtyNodes);
        _isDirty = false;

        for (int node = 0; node < _nodeCount; node++)
        {
            for (int slot = 0; slot < BvhNode.Width; slot++)
                Link(node, slot);
        }
    }

    public void Move(int item, in Bounds box)
    {
        int slot = _slotOfItem[item];
        _nodes[slot / BvhNode.Width].SetBox(slot % BvhNode.Width, box);
        MarkDirty(slot / BvhNode.Width);
    }

    public void Remove(int item)
    {
        int slot = _slotOfItem[item];
        _nodes[slot / BvhNode.Width].Clear(slot % BvhNode.Width);
        MarkDirty(slot / BvhNode.Width);
    }

    /// <summary>Inserts an item where the bounds grow least, as R-trees do.</summary>
    public void Add(int item, in Bounds box)
    {
        if (_slotOfItem.Length <= item)
            Array.Resize(ref _slotOfItem, Math.Max(4, item * 2));
        if (_nodeCount == 0)
            AddNode();

        int node = 0;
        for (int depth = 2; ; depth++)
        {
            (int free, int nearest) = Choose(_nodes[node], box);
            int child = nearest < 0 ? BvhNode.None : _nodes[node].Child(nearest);
            if (child >= 0)
            {
                _nodes[node].SetBox(nearest, _nodes[node].Box(nearest).Union(box));
                node = child;
                continue;
            }

            if (free >= 0)
            {
                Put(node, free, ~item, box);
                return;
            }

            // The node is full: the nearest leaf gives way to a node that holds both.
            Bounds old = _nodes[node].Box(nearest);
            int fresh = AddNode();
            Put(fresh, 0, child, old);
            Put(fresh, 1, ~item, box);
            Put(node, nearest, fresh, old.Union(box));
            Depth = Math.Max(Depth, depth);
            return;
        }
    }

    /// <summary>Refits the bounds of changed nodes up to the root.</summary>
    public void Refit()
    {
        if (!_isDirty)
            return;

        // Children come after their parents in the array, so one backward pass visits each node after all below it.
        _isDirty = false;
        for (int word = _dirtyNodes.Length - 1; word >= 0; word--)
        {
            while (_dirtyNodes[word] != 0)
            {
                int bit = 63 - BitOperations.LeadingZeroCount(_dirtyNodes[word]);
                _dirtyNodes[word] &= ~(1UL << bit);
                int node = word * 64 + bit;
                if (node == 0)
                    continue;

                int slot = _slotOfNode[node];
                int parent = slot / BvhNode.Width;
                _nodes[parent].SetBox(slot % BvhNode.Width, _nodes[node].GetBounds());
                _dirtyNodes[parent / 64] |= 1UL << (parent % 64);
            }
        }
    }

    private void Build(BvhBuilder builder, Bounds[] boxes, int count, int leafSize)
    {
        builder.Build(boxes, count, leafSize, ref _nodes);
        _nodeCount = builder.NodeCount;
        Depth = builder.Depth;
    }

    private int AddNode()
    {
        if (_nodeCount == _nodes.Length)
            Array.Resize(ref _nodes, Math.Max(1, _nodeCount * 2));
        _nodes[_nodeCount] = BvhNode.Empty();
        _nodeCount++;
        Depth = Math.Max(Depth, 1);
        EnsureCapacity();
        return _nodeCount - 1;
    }

    private void EnsureCapacity()
    {
        if (_slotOfNode.Length >= _nodeCount)
            return;

        int capacity = Math.Max(4, _nodeCount * 2);
        Array.Resize(ref _slotOfNode, capacity);
        Array.Resize(ref _dirtyNodes, capacity / 64 + 1);
    }

    private void Put(int node, int slot, int child, in Bounds box)
    {
        _nodes[node].Set(slot, child, box);
        Link(node, slot);
    }

    private void Link(int node, int slot)
    {
        int child = _nodes[node].Child(slot);
        if (child >= 0)
            _slotOfNode[child] = node * BvhNode.Width + slot;
        else if (child != BvhNode.None)
            _slotOfItem[~child] = node * BvhNode.Width + slot;
    }

    private void MarkDirty(int node)
    {
        _dirtyNodes[node / 64] |= 1UL << (node % 64);
        _isDirty = true;
    }

    /// <summary>Finds a free slot of a node, and the child whose bounds grow least by a box; -1 where there is none.</summary>
    private static (int Free, int Nearest) Choose(in BvhNode node, in Bounds box)
    {
        int free = -1;
        int nearest = -1;
        float least = float.MaxValue;
        for (int slot = 0; slot < BvhNode.Width; slot++)
        {
            if (node.Child(slot) == BvhNode.None)
            {
                free = slot;
                continue;
            }

            Bounds old = node.Box(slot);
            float growth = Around(old.Union(box)) - Around(old);
            if (growth < least)
            {
                least = growth;
                nearest = slot;
            }
        }

        return (free, nearest);

        static float Around(in Bounds b) => b.Size.X + b.Size.Y + b.Size.Z;
    }
}
