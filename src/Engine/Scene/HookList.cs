namespace Vantrel.Engine;

/// <summary>The components that are called in one phase of the frame, in their order. They may join and leave during a walk.</summary>
internal sealed class HookList
{
    private static readonly Comparison<SceneComponent> ByOrder = (a, b) =>
        a.Metadata.Order != b.Metadata.Order ? a.Metadata.Order.CompareTo(b.Metadata.Order) : a.Id.CompareTo(b.Id);

    private readonly List<SceneComponent> _added = [];
    private List<SceneComponent> _items = [];
    private List<SceneComponent> _merged = [];
    private bool _isDirty;

    public void Add(SceneComponent component) => _added.Add(component);

    /// <summary>
    /// Must be called when a component stops working. The component stays in the list until the next walk, which skips it.
    /// </summary>
    public void MarkDirty() => _isDirty = true;

    /// <summary>
    /// Returns the components to call, including those added since the last walk. The list stays unchanged until the next call.
    /// </summary>
    public List<SceneComponent> Walk()
    {
        if (_added.Count == 0 && !_isDirty)
            return _items;

        _added.Sort(ByOrder);
        int next = 0;
        foreach (SceneComponent item in _items)
        {
            for (; next < _added.Count && ByOrder(_added[next], item) < 0; next++)
                Take(_added[next]);
            Take(item);
        }

        for (; next < _added.Count; next++)
            Take(_added[next]);

        _added.Clear();
        _isDirty = false;
        (_items, _merged) = (_merged, _items);

        // Clear the list: a component that has left would keep its whole map in memory.
        _merged.Clear();
        return _items;
    }

    private void Take(SceneComponent component)
    {
        // A component that was disabled and enabled between two walks is in both lists.
        bool isDouble = _merged.Count > 0 && _merged[^1] == component;
        if (component.IsWorking && !isDouble)
            _merged.Add(component);
    }
}
