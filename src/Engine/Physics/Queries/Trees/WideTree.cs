namespace Vantrel.Engine;

/// <summary>
/// Boxes sorted for quick searches. Built once over still things; over living ones every item has a leaf of its own and can be
/// added, moved and taken out. After such changes <see cref="Settle"/> comes before the next search.
/// </summary>
internal sealed class WideTree
{
    private WideNode[] _nodes = [];
    private int _nodeCount;

    // Only for living trees: what sorts them anew, where an item's leaf hangs, where a node hangs, both as node * 8 + place, and
    // which nodes have changed.
    private WideTreeBuilder? _builder;
    private int[] _placeOfItem = [];
    private int[] _placeOfNode = [];
    private ulong[] _changed = [];
    private bool _hasChanged;

    public int Depth { get; private set; }

    /// <summary>Around everything in it.</summary>
    public Bounds Whole => _nodeCount == 0 ? Bounds.Empty : _nodes[0].WholeBox();

    internal ReadOnlySpan<WideNode> Nodes => _nodes.AsSpan(0, _nodeCount);

    /// <summary>Builds a tree that stays as it is and keeps nothing to spare. Returns the builder, which knows the leaves.</summary>
    public WideTreeBuilder BuildStill(Bounds[] boxes, int leafSize)
    {
        var builder = new WideTreeBuilder();
        Build(builder, boxes, boxes.Length, leafSize);
        Array.Resize(ref _nodes, _nodeCount);
        return builder;
    }

    /// <summary>Builds a tree whose items may change. An item whose box is empty stays out.</summary>
    public void BuildLiving(Bounds[] boxes, int count)
    {
        Build(_builder ??= new WideTreeBuilder(), boxes, count, 1);
        if (_placeOfItem.Length < count)
            _placeOfItem = new int[Math.Max(count, _placeOfItem.Length * 2)];
        MakeRoom();
        Array.Clear(_changed);
        _hasChanged = false;

        for (int node = 0; node < _nodeCount; node++)
        {
            for (int place = 0; place < WideNode.Width; place++)
                Link(node, place);
        }
    }

    public void Move(int item, in Bounds box)
    {
        int place = _placeOfItem[item];
        _nodes[place / WideNode.Width].SetBox(place % WideNode.Width, box);
        MarkChanged(place / WideNode.Width);
    }

    public void Remove(int item)
    {
        int place = _placeOfItem[item];
        _nodes[place / WideNode.Width].Clear(place % WideNode.Width);
        MarkChanged(place / WideNode.Width);
    }

    /// <summary>Hangs a new item where it enlarges the tree least.</summary>
    public void Add(int item, in Bounds box)
    {
        if (_placeOfItem.Length <= item)
            Array.Resize(ref _placeOfItem, Math.Max(4, item * 2));
        if (_nodeCount == 0)
            AddNode();

        int node = 0;
        for (int depth = 2; ; depth++)
        {
            (int free, int nearest) = Choose(_nodes[node], box);
            int child = nearest < 0 ? WideNode.None : _nodes[node].Child(nearest);
            if (child >= 0)
            {
                _nodes[node].SetBox(nearest, _nodes[node].Box(nearest).With(box));
                node = child;
                continue;
            }

            if (free >= 0)
            {
                Put(node, free, ~item, box);
                return;
            }

            // A full node: the nearest leaf makes room for a node that holds both.
            Bounds old = _nodes[node].Box(nearest);
            int fresh = AddNode();
            Put(fresh, 0, child, old);
            Put(fresh, 1, ~item, box);
            Put(node, nearest, fresh, old.With(box));
            Depth = Math.Max(Depth, depth);
            return;
        }
    }

    /// <summary>Carries changed boxes up to the root.</summary>
    public void Settle()
    {
        if (!_hasChanged)
            return;

        // Children stand behind their parents, so one pass from the back meets every node after all below it.
        _hasChanged = false;
        for (int word = _changed.Length - 1; word >= 0; word--)
        {
            while (_changed[word] != 0)
            {
                int bit = 63 - BitOperations.LeadingZeroCount(_changed[word]);
                _changed[word] &= ~(1UL << bit);
                int node = word * 64 + bit;
                if (node == 0)
                    continue;

                int place = _placeOfNode[node];
                int parent = place / WideNode.Width;
                _nodes[parent].SetBox(place % WideNode.Width, _nodes[node].WholeBox());
                _changed[parent / 64] |= 1UL << (parent % 64);
            }
        }
    }

    private void Build(WideTreeBuilder builder, Bounds[] boxes, int count, int leafSize)
    {
        builder.Build(boxes, count, leafSize, ref _nodes);
        _nodeCount = builder.NodeCount;
        Depth = builder.Depth;
    }

    private int AddNode()
    {
        if (_nodeCount == _nodes.Length)
            Array.Resize(ref _nodes, Math.Max(1, _nodeCount * 2));
        _nodes[_nodeCount] = WideNode.Empty();
        _nodeCount++;
        Depth = Math.Max(Depth, 1);
        MakeRoom();
        return _nodeCount - 1;
    }

    private void MakeRoom()
    {
        if (_placeOfNode.Length >= _nodeCount)
            return;

        int room = Math.Max(4, _nodeCount * 2);
        Array.Resize(ref _placeOfNode, room);
        Array.Resize(ref _changed, room / 64 + 1);
    }

    private void Put(int node, int place, int child, in Bounds box)
    {
        _nodes[node].Set(place, child, box);
        Link(node, place);
    }

    private void Link(int node, int place)
    {
        int child = _nodes[node].Child(place);
        if (child >= 0)
            _placeOfNode[child] = node * WideNode.Width + place;
        else if (child != WideNode.None)
            _placeOfItem[~child] = node * WideNode.Width + place;
    }

    private void MarkChanged(int node)
    {
        _changed[node / 64] |= 1UL << (node % 64);
        _hasChanged = true;
    }

    /// <summary>A free place of a node, and the child that grows least by a box; -1 where there is none.</summary>
    private static (int Free, int Nearest) Choose(in WideNode node, in Bounds box)
    {
        int free = -1;
        int nearest = -1;
        float least = float.MaxValue;
        for (int place = 0; place < WideNode.Width; place++)
        {
            if (node.Child(place) == WideNode.None)
            {
                free = place;
                continue;
            }

            Bounds old = node.Box(place);
            float growth = Around(old.With(box)) - Around(old);
            if (growth < least)
            {
                least = growth;
                nearest = place;
            }
        }

        return (free, nearest);

        static float Around(in Bounds b) => b.Size.X + b.Size.Y + b.Size.Z;
    }
}
