using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Goes through the leaves of a tree that a beam meets. Whoever walks may shorten the beam on the way:
/// <code>
/// var walk = new TreeWalk(tree, beam, stackalloc int[TreeWalk.Room(tree)]);
/// while (walk.Next(distance, out int leaf)) …
/// </code>
/// </summary>
internal ref struct TreeWalk
{
    private readonly ref readonly Beam _beam;
    private readonly ref readonly WideNode _nodes;
    private readonly Span<int> _open;
    private int _openCount;
    private int _node;
    private uint _met;

    /// <param name="open">Scratch memory of <see cref="Room"/> numbers.</param>
    public TreeWalk(WideTree tree, in Beam beam, Span<int> open)
    {
        _beam = ref beam;
        _nodes = ref MemoryMarshal.GetReference(tree.Nodes);
        _open = open;
        if (tree.Nodes.Length > 0)
            _openCount = 1;
        _open[0] = 0;
    }

    public static int Room(WideTree tree) => tree.Depth * (WideNode.Width - 1) + 1;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Next(float distance, out int leaf)
    {
        while (true)
        {
            while (_met != 0)
            {
                int place = BitOperations.TrailingZeroCount(_met);
                _met &= _met - 1;
                int child = Unsafe.Add(ref Unsafe.AsRef(in _nodes), _node).Child(place);
                if (child < 0)
                {
                    leaf = ~child;
                    return true;
                }

                _open[_openCount++] = child;
            }

            if (_openCount == 0)
            {
                leaf = 0;
                return false;
            }

            _node = _open[--_openCount];
            _met = Unsafe.Add(ref Unsafe.AsRef(in _nodes), _node).Meet(_beam, distance);
        }
    }
}
