namespace Vantrel.Core;

public enum ListChangedAction { Add = 0, Remove = 1, Clear = 2 }

public sealed class ListChangedEventArgs<T>(ListChangedAction action, T item)
{
    public ListChangedAction Action { get; } = action;
    public T Item { get; } = item;
}

/// <summary>A list that reports what <see cref="Add"/>, <see cref="Remove"/> and <see cref="Clear"/> do. Its other operations are silent.</summary>
public class ObservedList<T> : List<T>, IEventSource<Action<ObservedList<T>, ListChangedEventArgs<T>>>
{
    public event Action<ObservedList<T>, ListChangedEventArgs<T>>? ListChanged;

    public void AddListener(Action<ObservedList<T>, ListChangedEventArgs<T>> listener) => ListChanged += listener;
    public void RemoveListener(Action<ObservedList<T>, ListChangedEventArgs<T>> listener) => ListChanged -= listener;

    public new void Add(T item)
    {
        base.Add(item);
        OnListChanged(ListChangedAction.Add, item);
    }

    /// <summary>Raises the event even if the item was not in the list.</summary>
    public new void Remove(T item)
    {
        base.Remove(item);
        OnListChanged(ListChangedAction.Remove, item);
    }

    public new void Clear()
    {
        base.Clear();
        OnListChanged(ListChangedAction.Clear, default!);
    }

    protected virtual void OnListChanged(ListChangedAction action, T item) =>
        ListChanged?.Invoke(this, new ListChangedEventArgs<T>(action, item));
}
