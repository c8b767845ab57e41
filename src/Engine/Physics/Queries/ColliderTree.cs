namespace Vantrel.Engine;

/// <summary>
/// Colliders, sorted for searches. Those that are switched off keep their place: a vehicle's plates wake and sleep many times in a
/// battle, and a flag costs nothing.
/// </summary>
internal sealed class ColliderTree
{
    // Moving boxes spoils a tree slowly, adding them or taking them far away spoils it fast. Measured with 2,400 armour plates that
    // move at every step: a build costs as much as the searches lose in 25 steps.
    private const int WearOfMove = 1;
    private const int WearOfJump = 100;
    private const int WearPerItem = 25;

    private readonly List<Collider?> _entries = [];
    private readonly Stack<int> _free = [];
    private Bounds[] _boxes = [];
    private int _wear;

    public WideTree Boxes { get; } = new();

    /// <summary>As long as it stays the same, a search finds the same colliders in the same order.</summary>
    public int Version { get; private set; }

    public Collider this[int item] => _entries[item]!;

    public void Add(Collider collider)
    {
        if (_free.TryPop(out int item))
        {
            _entries[item] = collider;
        }
        else
        {
            item = _entries.Count;
            _entries.Add(collider);
        }

        collider.TreeItem = item;
        Boxes.Add(item, collider.Pose.Bounds);
        _wear += WearOfJump;
        Version++;
    }

    public void Remove(Collider collider)
    {
        Version++;
        Boxes.Remove(collider.TreeItem);
        _entries[collider.TreeItem] = null;
        _free.Push(collider.TreeItem);
    }

    /// <summary>A collider was switched on or off; its place in the tree stays.</summary>
    public void Switched() => Version++;

    /// <summary>Takes over the new place or form of a collider.</summary>
    public void Update(Collider collider)
    {
        Bounds before = collider.Pose.Bounds;
        Version++;
        collider.Refresh();
        Boxes.Move(collider.TreeItem, collider.Pose.Bounds);

        // Whatever was drawn between two steps comes back to where it was.
        if (before != collider.Pose.Bounds)
            _wear += before.Touches(collider.Pose.Bounds) ? WearOfMove : WearOfJump;
    }

    /// <summary>Builds the tree anew if that pays.</summary>
    public void Refresh()
    {
        if (_wear <= WearPerItem * Math.Max(8, _entries.Count))
            return;

        _wear = 0;
        Version++;
        Compact();
        if (_boxes.Length < _entries.Count)
            _boxes = new Bounds[_entries.Count * 2];
        for (int i = 0; i < _entries.Count; i++)
            _boxes[i] = _entries[i]!.Pose.Bounds;
        Boxes.BuildLiving(_boxes, _entries.Count);
    }

    private void Compact()
    {
        if (_free.Count == 0)
            return;

        _free.Clear();
        _entries.RemoveAll(static entry => entry is null);
        for (int i = 0; i < _entries.Count; i++)
            _entries[i]!.TreeItem = i;
    }
}
