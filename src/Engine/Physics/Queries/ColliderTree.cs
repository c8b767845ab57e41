using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Dynamic BVH over colliders or over moving parts. Disabled colliders keep their leaf: a vehicle's plates are switched many times in a
/// battle, and a flag costs nothing.
/// </summary>
internal sealed class ColliderTree<T> where T : class, ITreeItem
{
    // Moving boxes spoils a tree slowly, adding them or taking them far away spoils it fast. Measured with 2,400 boxes that move at
    // every step: a build costs as much as the searches lose in 25 steps.
    private const int WearOfMove = 1;
    private const int WearOfJump = 100;
    private const int WearPerItem = 25;

    private readonly List<T?> _entries = [];
    private readonly Stack<int> _free = [];
    private Bounds[] _boxes = [];
    private int _wear;

    public Bvh Boxes { get; } = new();

    public int Count => _entries.Count - _free.Count;

    /// <summary>As long as the version and all layers stay the same, a search finds the same colliders in the same order.</summary>
    public int Version { get; private set; }

    public T this[int item] => _entries[item]!;

    /// <summary>All items; null where a number is free.</summary>
    public ReadOnlySpan<T?> Entries => CollectionsMarshal.AsSpan(_entries);

    public void Add(T thing, in Bounds box)
    {
        if (_free.TryPop(out int item))
        {
            _entries[item] = thing;
        }
        else
        {
            item = _entries.Count;
            _entries.Add(thing);
            if (_boxes.Length <= item)
                Array.Resize(ref _boxes, Math.Max(4, item * 2));
        }

        thing.TreeItem = item;
        _boxes[item] = box;
        Boxes.Add(item, box);
        _wear += WearOfJump;
        Version++;
    }

    public void Remove(T thing)
    {
        Version++;
        Boxes.Remove(thing.TreeItem);
        _entries[thing.TreeItem] = null;
        _free.Push(thing.TreeItem);
    }

    /// <summary>Call it when an item was switched on or off; its leaf stays.</summary>
    public void MarkChanged() => Version++;

    /// <summary>Gives an item new bounds.</summary>
    public void Move(T thing, in Bounds box)
    {
        ref Bounds known = ref _boxes[thing.TreeItem];
        Version++;
        if (known == box)
            return;

        _wear += known.Overlaps(box) ? WearOfMove : WearOfJump;
        known = box;
        Boxes.Move(thing.TreeItem, box);
    }

    /// <summary>Rebuilds the tree if changes have made it slow to search.</summary>
    public void RebuildIfWorn()
    {
        if (_wear <= WearPerItem * Math.Max(8, _entries.Count))
            return;

        _wear = 0;
        Version++;
        Compact();
        Boxes.BuildDynamic(_boxes, _entries.Count);
    }

    private void Compact()
    {
        if (_free.Count == 0)
            return;

        _free.Clear();
        int count = 0;
        for (int i = 0; i < _entries.Count; i++)
        {
            if (_entries[i] is not { } thing)
                continue;

            _entries[count] = thing;
            _boxes[count] = _boxes[i];
            thing.TreeItem = count++;
        }

        _entries.RemoveRange(count, _entries.Count - count);
    }
}

/// <summary>Item that stores its number in the tree that holds it.</summary>
internal interface ITreeItem
{
    int TreeItem { get; set; }
}
