namespace Vantrel.Core;

/// <summary>Priority queue that returns the lowest item first. Equal items have no fixed order.</summary>
public sealed class PriorityQueue<T>(Comparison<T> comparison)
{
    private readonly PriorityQueue<T, T> _data = new(Comparer<T>.Create(comparison));

    public int Count => _data.Count;
    public bool IsEmpty => _data.Count == 0;

    public T Peek() => _data.Peek();
    public void Enqueue(T item) => _data.Enqueue(item, item);
    public T Dequeue() => _data.Dequeue();
}
