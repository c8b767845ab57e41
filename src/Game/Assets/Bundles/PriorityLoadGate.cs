namespace Vantrel.Core.AssetSystem;

/// <summary>Semaphore with two queues: limits parallel tasks, and lets urgent ones overtake the others. Scene's thread only.</summary>
internal sealed class PriorityLoadGate(int capacity)
{
    private readonly Queue<TaskCompletionSource> _high = new(), _normal = new();
    private int _active;

    /// <summary>Maximum number of parallel tasks, at least 1. Running tasks continue when it is reduced.</summary>
    public int Capacity
    {
        get;
        set
        {
            field = Math.Max(1, value);
            WakeWaiters();
        }
    } = Math.Max(1, capacity);

    /// <summary>Waits until the caller may start. After its task, the caller must call <see cref="Release"/> once.</summary>
    public async Task WaitAsync(bool highPriority, CancellationToken token = default)
    {
        token.ThrowIfCancellationRequested();
        if (_active < Capacity)
        {
            _active++;
            return;
        }

        var waiter = new TaskCompletionSource();
        (highPriority ? _high : _normal).Enqueue(waiter);
        using (token.Register(() => waiter.TrySetCanceled(token)))
            await waiter.Task;
    }

    public void Release()
    {
        _active--;
        WakeWaiters();
    }

    private void WakeWaiters()
    {
        while (_active < Capacity && (_high.TryDequeue(out TaskCompletionSource? waiter) || _normal.TryDequeue(out waiter)))
        {
            _active++;
            if (!waiter.TrySetResult())
                _active--;
        }
    }
}
