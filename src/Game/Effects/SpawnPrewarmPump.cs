using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Makes spare instances of effects in the background, before they are needed.</summary>
public sealed class SpawnPrewarmPump
{
    private readonly Queue<SpawnPool> _queue = new();

    /// <summary>Maximum number of instances created in one batch.</summary>
    public static int BatchSize { get; set; } = 16;

    /// <summary>Number of idle instances to keep in reserve.</summary>
    public static int SpareInstanceTarget { get; set; } = 3;

    public bool IsRunning { get; private set; }

    public void Request(SpawnPool pool, int count)
    {
        if (count < 1)
            return;

        pool.PendingCreateCount += count;
        if (!pool.IsQueuedForPrewarm)
        {
            pool.IsQueuedForPrewarm = true;
            _queue.Enqueue(pool);
        }

        if (!IsRunning)
            RunAsync().Forget("Making effects ahead");
    }

    public void RequestTopUp(SpawnPool pool) => Request(pool, SpareInstanceTarget - pool.IdleCount - pool.PendingCreateCount);

    public void Reset()
    {
        while (_queue.TryDequeue(out SpawnPool? pool))
            Dismiss(pool);
    }

    private static void Dismiss(SpawnPool pool)
    {
        pool.IsQueuedForPrewarm = false;
        pool.PendingCreateCount = 0;
    }

    private async Task RunAsync()
    {
        IsRunning = true;
        try
        {
            while (_queue.Count > 0)
            {
                await Frame.Next();
                await FrameBudget.ThrottleAsync();
                if (!_queue.TryPeek(out SpawnPool? pool))
                    break;

                if (pool.PendingCreateCount < 1 || !pool.IsResolved)
                {
                    Dismiss(_queue.Dequeue());
                    continue;
                }

                // The pool stays first in the queue, since it may need more batches.
                int count = Math.Min(pool.PendingCreateCount, BatchSize);
                pool.PendingCreateCount -= count;
                await pool.CreateInstancesAsync(count);
            }
        }
        finally
        {
            IsRunning = false;
        }
    }
}
