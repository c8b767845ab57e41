namespace Vantrel.Engine;

/// <summary>
/// A scheduled job. Nodes are pooled, so that scheduling rarely allocates. Each belongs to the thread that schedules with it;
/// <see cref="Generation"/> tells its present job from earlier ones.
/// </summary>
internal abstract class JobNode
{
    private int _count;
    private int _batch;

    protected JobNode()
    {
        // Throws on workers, which have no scene. A job that starts others would wait for them and could block all workers.
        _ = SceneHost.Current;
        Owner = Environment.CurrentManagedThreadId;
    }

    public int Owner { get; }
    public int Generation { get; private set; }
    public volatile bool IsDone = true;

    // The fields below are shared with the workers.

    /// <summary>Jobs that may begin when this one is done.</summary>
    public readonly List<JobNode> Dependents = new(8);

    public int NextBatch;
    public int Batches;
    public int BatchesLeft;

    /// <summary>Threads that hold this node. It must not be reused before they release it.</summary>
    public int RefCount;

    public Exception? Failure { get; private set; }

    private int _failedBatch;

    public void Prepare(int count, int batch)
    {
        _count = count;
        _batch = Math.Max(1, batch);
        Batches = BatchesLeft = (int)(((long)count + _batch - 1) / _batch);
        NextBatch = 0;
        IsDone = false;
    }

    public void RunBatch(int index)
    {
        int start = index * _batch;
        Run(start, Math.Min(_count, start + _batch));
    }

    /// <summary>Of several failures the one in the lowest batch is kept, whichever thread was faster.</summary>
    public void Fail(int batch, Exception failure)
    {
        if (Failure is not null && _failedBatch < batch)
            return;

        Failure = failure;
        _failedBatch = batch;
    }

    /// <summary>Makes the node free for the next job; handles to this one become stale.</summary>
    public void Release()
    {
        Failure = null;
        Generation++;
        Recycle();
    }

    protected abstract void Run(int start, int end);
    protected abstract void Recycle();
}

internal sealed class JobNode<T> : JobNode where T : struct, IRangeJob
{
    [ThreadStatic]
    private static Stack<JobNode<T>>? _free;

    public T Job;

    public static JobNode<T> Take() => (_free ??= new()).TryPop(out JobNode<T>? node) ? node : new JobNode<T>();

    protected override void Run(int start, int end) => Job.Execute(start, end);

    protected override void Recycle()
    {
        Job = default;
        _free!.Push(this);
    }
}
