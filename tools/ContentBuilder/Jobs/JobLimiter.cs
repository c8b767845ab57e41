namespace Vantrel.ContentBuilder;

/// <summary>
/// Lets in as many jobs at once as the machine has cores, and as its memory has room for. They come in the order of asking:
/// a large one waits for room, and none overtakes it.
/// </summary>
public sealed class JobLimiter
{
    /// <summary>The compiler, which waits for more work, and the system need the rest.</summary>
    private const double ShareOfMemory = 0.22;

    private static readonly long Memory = GC.GetGCMemoryInfo().TotalAvailableMemoryBytes;

    private readonly Queue<(ContentJob Job, TaskCompletionSource Turn)> _waiting = [];
    private readonly Lock _gate = new();
    private int _atWork, _megabytes;

    /// <summary>
    /// To be called all the time. Jobs throw away one large picture after the other, and left alone the runtime lets them pile up
    /// to several times of what is in use.
    /// </summary>
    public static void CollectGarbageIfNeeded()
    {
        if (GC.GetTotalMemory(false) > Memory * ShareOfMemory)
            GC.Collect();
    }

    /// <summary>Ends when it is the job's turn. Afterwards it has to <see cref="Release"/>.</summary>
    public Task AcquireAsync(ContentJob job)
    {
        var turn = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        lock (_gate)
        {
            _waiting.Enqueue((job, turn));
            GrantWaiting();
        }

        return turn.Task;
    }

    public void Release(ContentJob job)
    {
        lock (_gate)
        {
            _atWork--;
            _megabytes -= job.Megabytes;
            GrantWaiting();
        }
    }

    private void GrantWaiting()
    {
        // One has room on any machine.
        while (_waiting.TryPeek(out (ContentJob Job, TaskCompletionSource Turn) next)
            && (_atWork == 0 || _atWork < Environment.ProcessorCount && _megabytes + next.Job.Megabytes <= Memory * ShareOfMemory / (1 << 20)))
        {
            _waiting.Dequeue();
            _atWork++;
            _megabytes += next.Job.Megabytes;
            next.Turn.SetResult();
        }
    }
}
