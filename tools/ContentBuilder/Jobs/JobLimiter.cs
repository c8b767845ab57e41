namespace Vantrel.ContentBuilder;

/// <summary>
/// Admits as many jobs at once as the machine has cores and memory for. First come, first served: a large job waits for room, and none overtakes it.
/// </summary>
public sealed class JobLimiter
{
    /// <summary>Fraction of the machine's memory for all jobs. MSBuild's idle nodes and the system need the rest.</summary>
    private const double ShareOfMemory = 0.22;

    private static readonly long Memory = GC.GetGCMemoryInfo().TotalAvailableMemoryBytes;

    private readonly Queue<(ContentJob Job, TaskCompletionSource Turn)> _waiting = [];
    private readonly Lock _gate = new();
    private int _atWork, _megabytes;

    /// <summary>
    /// Call this often. Jobs discard one large image after another, and left alone the runtime lets them pile up to several times the memory in use.
    /// </summary>
    public static void CollectGarbageIfNeeded()
    {
        if (GC.GetTotalMemory(false) > Memory * ShareOfMemory)
            GC.Collect();
    }

    /// <summary>Completes when the job may start. Afterwards, the job has to <see cref="Release"/>.</summary>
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
        // A single job may always run, however little memory there is.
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
