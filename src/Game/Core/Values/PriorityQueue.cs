namespace Vantrel.Core;

/// <summary>Gives out the item first that compares lowest. Items of equal rank come in no fixed order.</summary>
public sealed class PriorityQueue<T>(Comparison<T> comparison)
{
    // A binary heap: the children of i are 2i+1 and 2i+2, and none compares below its parent.
    private readonly List<T> _data = [];

    public int Count => _data.Count;
    public bool IsEmpty => _data.Count == 0;

    public T Peek() => _data[0];

    public void Enqueue(T item)
    {
        _data.Add(item);
        for (int i = _data.Count - 1; i > 0;)
        {
            int parent = (i - 1) / 2;
            if (comparison(_data[i], _data[parent]) >= 0)
                break;

            (_data[i], _data[parent]) = (_data[parent], _data[i]);
            i = parent;
        }
    }

    public T Dequeue()
    {
        T first = _data[0];
        _data[0] = _data[^1];
        _data.RemoveAt(_data.Count - 1);

        for (int i = 0; 2 * i + 1 < _data.Count;)
        {
            int child = 2 * i + 1;
            if (child + 1 < _data.Count && comparison(_data[child + 1], _data[child]) < 0)
                child++;
            if (comparison(_data[i], _data[child]) <= 0)
                break;

            (_data[i], _data[child]) = (_data[child], _data[i]);
            i = child;
        }

        return first;
    }
}
