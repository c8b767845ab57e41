using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Iterates over the leaves of a tree that a swept box hits. The caller may shorten the distance on the way:
/// <code>
/// var walk = new BvhTraversal(tree, sweep, stackalloc int[BvhTraversal.StackSize(tree)]);
/// while (walk.Next(distance, out int leaf)) …
/// </code>
/// </summary>
internal ref struct BvhTraversal
{
    private readonly ref readonly SweptBox _sweep;
    private readonly ref readonly BvhNode _nodes;
    private readonly Span<int> _stack;
    private int _stackCount;
    private int _node;
    private uint _pendingChildren;

    /// <param name="stack">Scratch memory of <see cref="StackSize"/> numbers.</param>
    public BvhTraversal(Bvh tree, in SweptBox sweep, Span<int> stack)
    {
        _sweep = ref sweep;
        _nodes = ref MemoryMarshal.GetReference(tree.Nodes);
        _stack = stack;
        if (tree.Nodes.Length > 0)
            _stackCount = 1;
        _stack[0] = 0;
    }

    public static int StackSize(Bvh tree) => tree.Depth * (BvhNode.Width - 1) + 1;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Next(float distance, out int leaf)
    {
        while (true)
        {
            while (_pendingChildren != 0)
            {
                int slot = BitOperations.TrailingZeroCount(_pendingChildren);
                _pendingChildren &= _pendingChildren - 1;
                int child = Unsafe.Add(ref Unsafe.AsRef(in _nodes), _node).Child(slot);
                if (child < 0)
                {
                    leaf = ~child;
                    return true;
                }

                _stack[_stackCount++] = child;
            }

            if (_stackCount == 0)
            {
                leaf = 0;
                return false;
            }

            _node = _stack[--_stackCount];
            _pendingChildren = Unsafe.Add(ref Unsafe.AsRef(in _nodes), _node).Intersect(_sweep, distance);
        }
    }
}
