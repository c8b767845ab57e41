using System.Runtime.InteropServices;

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

    private readonly List<Entry> _entries = [];
    private readonly Stack<int> _free = [];
    private Bounds[] _boxes = [];
    private int _wear;

    public WideTree Boxes { get; } = new();

    public Collider this[int item] => _entries[item].Collider!;

    public void Add(Collider collider)
    {
        var entry = new Entry { Collider = collider, Transform = collider.Transform, Version = collider.Transform.Version };
        if (_free.TryPop(out int item))
        {
            _entries[item] = entry;
        }
        else
        {
            item = _entries.Count;
            _entries.Add(entry);
        }

        collider.TreeItem = item;
        Boxes.Add(item, collider.Pose.Bounds);
        _wear += WearOfJump;
    }

    public void Remove(Collider collider)
    {
        Boxes.Remove(collider.TreeItem);
        _entries[collider.TreeItem] = default;
        _free.Push(collider.TreeItem);
    }

    /// <summary>Takes over the new place or form of a collider.</summary>
    public void Update(Collider collider)
    {
        Bounds before = collider.Pose.Bounds;
        collider.Refresh();
        CollectionsMarshal.AsSpan(_entries)[collider.TreeItem].Version = collider.Transform.Version;
        Boxes.Move(collider.TreeItem, collider.Pose.Bounds);
        _wear += before.Touches(collider.Pose.Bounds) ? WearOfMove : WearOfJump;
    }

    /// <summary>Calls for every collider that is switched on and whose object has moved since its last update.</summary>
    public void FindMoved(List<Collider> into)
    {
        foreach (ref readonly Entry entry in CollectionsMarshal.AsSpan(_entries))
        {
            if (entry.Transform is { } transform && transform.Version != entry.Version && entry.Collider!.IsOn)
                into.Add(entry.Collider);
        }
    }

    /// <summary>Builds the tree anew if that pays.</summary>
    public void Refresh()
    {
        if (_wear <= WearPerItem * Math.Max(8, _entries.Count))
            return;

        _wear = 0;
        Compact();
        if (_boxes.Length < _entries.Count)
            _boxes = new Bounds[_entries.Count * 2];
        for (int i = 0; i < _entries.Count; i++)
            _boxes[i] = _entries[i].Collider!.Pose.Bounds;
        Boxes.BuildLiving(_boxes, _entries.Count);
    }

    private void Compact()
    {
        if (_free.Count == 0)
            return;

        _free.Clear();
        _entries.RemoveAll(static entry => entry.Collider is null);
        for (int i = 0; i < _entries.Count; i++)
            _entries[i].Collider!.TreeItem = i;
    }

    private struct Entry
    {
        public Collider? Collider;
        public Transform? Transform;
        public int Version;
    }
}
