namespace Vantrel.Engine;

/// <summary>
/// Builds a <see cref="Bvh"/> by the binned surface area heuristic (Wald, "On fast Construction of SAH-based Bounding Volume Hierarchies",
/// 2007). Splits the range with the largest surface first, until eight fill a node. Keeps its arrays for the next build.
/// </summary>
internal sealed class BvhBuilder
{
    private const int Bins = 12;

    /// <summary>From this depth on ranges are simply halved, so that no odd heap of boxes makes the tree too deep to traverse.</summary>
    private const int MaxSahDepth = 24;

    private Vector3[] _centers = [];
    private Bounds[] _boxes = [];
    private BvhNode[] _nodes = [];
    private int _leafSize;

    /// <summary>The items, grouped by leaf.</summary>
    public int[] Items { get; private set; } = [];

    /// <summary>Start and count in <see cref="Items"/> of each leaf; unused with leaf size 1, where leaves bear the item's number.</summary>
    public List<(int Start, int Count)> Leaves { get; } = [];

    public int NodeCount { get; private set; }
    public int Depth { get; private set; }

    /// <summary>Fills the nodes; the first one is the root. Children always come after their parents.</summary>
    public void Build(Bounds[] boxes, int count, int leafSize, ref BvhNode[] nodes)
    {
        _boxes = boxes;
        _leafSize = leafSize;
        _nodes = nodes;
        if (Items.Length < count)
        {
            Items = new int[count];
            _centers = new Vector3[count];
        }

        var all = new Part { Count = count, Box = Bounds.Empty };
        for (int i = 0; i < count; i++)
        {
            Items[i] = i;
            _centers[i] = boxes[i].Center;
            all.Box = all.Box.Union(boxes[i]);
        }

        Leaves.Clear();
        NodeCount = 0;
        Depth = 0;
        if (count > 0)
            MakeNode(all, 1);
        nodes = _nodes;
        _boxes = [];
        _nodes = [];
    }

    private int MakeNode(in Part all, int depth)
    {
        Depth = Math.Max(Depth, depth);
        int number = NodeCount++;
        if (number == _nodes.Length)
            Array.Resize(ref _nodes, Math.Max(4, number * 2));

        Span<Part> parts = stackalloc Part[BvhNode.Width];
        parts[0] = all;
        int count = 1;
        while (count < BvhNode.Width && LargestToSplit(parts[..count]) is >= 0 and int largest)
        {
            Part whole = parts[largest];
            int left = depth < MaxSahDepth ? Partition(whole) : whole.Count / 2;
            parts[largest] = PartOf(whole.Start, left);
            parts[count++] = PartOf(whole.Start + left, whole.Count - left);
        }

        BvhNode node = BvhNode.Empty();
        for (int i = 0; i < count; i++)
        {
            Part part = parts[i];
            node.Set(i, part.Count > _leafSize ? MakeNode(part, depth + 1) : ~MakeLeaf(part), part.Box);
        }

        _nodes[number] = node;
        return number;
    }

    private int MakeLeaf(in Part part)
    {
        if (_leafSize == 1)
            return Items[part.Start];

        Leaves.Add((part.Start, part.Count));
        return Leaves.Count - 1;
    }

    private int LargestToSplit(ReadOnlySpan<Part> parts)
    {
        int largest = -1;
        float largestSurface = 0;
        for (int i = 0; i < parts.Length; i++)
        {
            float surface = HalfArea(parts[i].Box);
            // A box that lies too far from the origin has a surface of NaN. Its range must be split nevertheless.
            if (parts[i].Count > _leafSize && (largest < 0 || surface > largestSurface))
            {
                largest = i;
                largestSurface = surface;
            }
        }

        return largest;
    }

    private Part PartOf(int start, int count)
    {
        Bounds box = Bounds.Empty;
        for (int i = start; i < start + count; i++)
            box = box.Union(_boxes[Items[i]]);
        return new Part { Start = start, Count = count, Box = box };
    }

    /// <summary>Partitions a range along its longest axis and returns the number of items on the left.</summary>
    private int Partition(in Part part)
    {
        Span<int> items = Items.AsSpan(part.Start, part.Count);
        Vector3 low = new(float.PositiveInfinity);
        Vector3 high = new(float.NegativeInfinity);
        foreach (int item in items)
        {
            low = Vector3.Min(low, _centers[item]);
            high = Vector3.Max(high, _centers[item]);
        }

        Vector3 size = high - low;
        int axis = size.X > size.Y ? size.X > size.Z ? 0 : 2 : size.Y > size.Z ? 1 : 2;
        if (!(size[axis] >= 1e-6f && float.IsFinite(size[axis])))
            return items.Length / 2;

        float start = low[axis];
        float perBin = Bins * 0.9999f / size[axis];
        int cut = FindBestSplit(items, axis, start, perBin);

        int left = 0;
        int right = items.Length - 1;
        while (left <= right)
        {
            if ((int)((_centers[items[left]][axis] - start) * perBin) < cut)
            {
                left++;
                continue;
            }

            (items[left], items[right]) = (items[right], items[left]);
            right--;
        }

        return left == 0 || left == items.Length ? items.Length / 2 : left;
    }

    /// <summary>Returns the bin before which a split has the least cost: the surface of both halves, weighted by their items.</summary>
    private int FindBestSplit(ReadOnlySpan<int> items, int axis, float start, float perBin)
    {
        Span<Part> bins = stackalloc Part[Bins];
        bins.Fill(new Part { Box = Bounds.Empty });
        foreach (int item in items)
        {
            ref Part bin = ref bins[(int)((_centers[item][axis] - start) * perBin)];
            bin.Count++;
            bin.Box = bin.Box.Union(_boxes[item]);
        }

        Span<float> costRight = stackalloc float[Bins];
        var sum = new Part { Box = Bounds.Empty };
        for (int i = Bins - 1; i > 0; i--)
        {
            sum.Box = sum.Box.Union(bins[i].Box);
            sum.Count += bins[i].Count;
            costRight[i] = HalfArea(sum.Box) * sum.Count;
        }

        int best = 1;
        float least = float.MaxValue;
        sum = new Part { Box = Bounds.Empty };
        for (int i = 1; i < Bins; i++)
        {
            sum.Box = sum.Box.Union(bins[i - 1].Box);
            sum.Count += bins[i - 1].Count;
            float cost = HalfArea(sum.Box) * sum.Count + costRight[i];
            if (sum.Count > 0 && sum.Count < items.Length && cost < least)
            {
                least = cost;
                best = i;
            }
        }

        return best;
    }

    private static float HalfArea(in Bounds box)
    {
        Vector3 size = box.Size;
        return size.X * size.Y + size.Y * size.Z + size.Z * size.X;
    }

    private struct Part
    {
        public int Start;
        public int Count;
        public Bounds Box;
    }
}
