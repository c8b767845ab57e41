namespace Vantrel.Engine;

/// <summary>First-fit allocator for ranges of a buffer. Neighbouring free ranges are merged.</summary>
internal sealed class RangeAllocator(int size)
{
    // The free ranges, sorted by start.
    private readonly List<(int Start, int Length)> _free = [(0, size)];

    /// <summary>Start of the range, or -1 if none is long enough.</summary>
    public int Allocate(int length)
    {
        for (int i = 0; i < _free.Count; i++)
        {
            (int start, int free) = _free[i];
            if (free < length)
                continue;

            if (free == length)
                _free.RemoveAt(i);
            else
                _free[i] = (start + length, free - length);
            return start;
        }

        return -1;
    }

    public void Return(int start, int length)
    {
        int at = _free.FindIndex(range => range.Start > start);
        if (at < 0)
            at = _free.Count;
        _free.Insert(at, (start, length));
        Join(at);
        Join(at - 1);
    }

    public void Extend(int more) => Return(size, AddSize(more));

    private int AddSize(int more)
    {
        size += more;
        return more;
    }

    private void Join(int at)
    {
        if (at < 0 || at + 1 >= _free.Count || _free[at].Start + _free[at].Length != _free[at + 1].Start)
            return;

        _free[at] = (_free[at].Start, _free[at].Length + _free[at + 1].Length);
        _free.RemoveAt(at + 1);
    }
}
