namespace Vantrel.Core;

/// <summary>
/// The selection of an editor, in the order in which objects were selected. Each operation
/// returns whether it has changed anything, so that the owner reports only real changes.
/// </summary>
public sealed class WorkshopSelection<T> where T : class
{
    private readonly List<T> _items = [];

    public IReadOnlyList<T> Items => _items;
    public int Count => _items.Count;
    public bool IsMulti => _items.Count > 1;

    /// <summary>The object that was selected first. Panels show its values.</summary>
    public T? Primary => _items.FirstOrDefault();

    public bool Contains(T? item) => IndexOf(item) >= 0;

    public bool Set(T? item)
    {
        if (item is null)
            return Clear();
        if (_items.Count == 1 && _items[0] == item)
            return false;

        _items.Clear();
        _items.Add(item);
        return true;
    }

    public bool Set(IReadOnlyList<T>? items)
    {
        if (items is null or { Count: 0 })
            return Clear();
        if (SameAs(items))
            return false;

        // The caller may pass a view of this selection, so copy it.
        T[] wanted = [.. items];
        _items.Clear();
        foreach (T item in wanted)
            Add(item);
        return true;
    }

    public bool Add(T? item)
    {
        if (item is null || Contains(item))
            return false;

        _items.Add(item);
        return true;
    }

    public bool Remove(T? item)
    {
        int at = IndexOf(item);
        if (at >= 0)
            _items.RemoveAt(at);
        return at >= 0;
    }

    public bool Toggle(T? item) => Contains(item) ? Remove(item) : Add(item);

    public bool Clear()
    {
        bool held = _items.Count > 0;
        _items.Clear();
        return held;
    }

    public bool KeepPrimaryOnly()
    {
        if (!IsMulti)
            return false;

        _items.RemoveRange(1, _items.Count - 1);
        return true;
    }

    public bool Prune(Predicate<T> isDead) => _items.RemoveAll(isDead) > 0;

    public bool SameAs(IReadOnlyList<T> items) => _items.SequenceEqual(items, ReferenceEqualityComparer.Instance);

    private int IndexOf(T? item) => item is null ? -1 : _items.FindIndex(own => ReferenceEquals(own, item));
}
