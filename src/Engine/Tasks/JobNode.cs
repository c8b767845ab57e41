namespace Vantrel.Engine;

/// <summary>
/// A job on its way. Nodes are used again and again, so that scheduling costs no memory. Each belongs to the thread that
/// schedules with it; <see cref="Use"/> tells its present job from earlier ones.
/// </summary>
internal abstract class JobNode
{
    private int _count;
    private int _batch;

    protected JobNode()
    {
        // Workers have no scene. A job that starts others would wait for them and could block all workers.
        _ = SceneHost.Current;
        Owner = Environment.CurrentManagedThreadId;
    }

    public int Owner { get; }
    public int Use { get; private set; }
    public volatile bool IsDone = true;

    // What follows belongs to the queue and its lock.

    /// <summary>Jobs that may begin when this one is done.</summary>
    public readonly List<JobNode> Followers = new(8);

    /// <summary>How many jobs must be done before this one may begin.</summary>
    public int WaitsFor;
    public int NextBatch;
    public int Batches;
    public int BatchesLeft;

    /// <summary>Threads that hold this node. It must not take up another job before they let go.</summary>
    public int Holders;

    private Exception? _failure;
    private int _failedBatch;

    public void Prepare(int count, int batch)
    {
        _count = count;
        _batch = Math.Max(1, batch);
        Batches = BatchesLeft = (int)(((long)count + _batch - 1) / _batch);
        NextBatch = 0;
        WaitsFor = 0;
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
        if (_failure is not null && _failedBatch < batch)
            return;

        _failure = failure;
        _failedBatch = batch;
    }

    /// <summary>On the owner's thread, when all work is done: brings results home.</summary>
    public virtual Exception? End() => _failure;

    /// <summary>Makes the node free for the next job; handles to this one become stale.</summary>
    public void Release()
    {
        _failure = null;
        Use++;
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

internal sealed class TransformNode<T> : JobNode where T : struct, ITransformJob
{
    [ThreadStatic]
    private static Stack<TransformNode<T>>? _free;

    public T Job;
    public TransformBatch Targets = null!;

    public static TransformNode<T> Take() => (_free ??= new()).TryPop(out TransformNode<T>? node) ? node : new TransformNode<T>();

    public override Exception? End()
    {
        Targets.EndJob();
        return base.End();
    }

    protected override void Run(int start, int end)
    {
        Span<WorldPose> poses = Targets.Poses;
        for (int i = start; i < end; i++)
            Job.Execute(i, ref poses[i]);
    }

    protected override void Recycle()
    {
        Job = default;
        Targets = null!;
        _free!.Push(this);
    }
}

/// <summary>Has no work of its own; it is done when its parts are.</summary>
internal sealed class CombinedNode : JobNode
{
    [ThreadStatic]
    private static Stack<CombinedNode>? _free;

    public readonly List<JobHandle> Parts = new(8);

    public static CombinedNode Take() => (_free ??= new()).TryPop(out CombinedNode? node) ? node : new CombinedNode();

    public override Exception? End()
    {
        Exception? failure = null;
        foreach (JobHandle part in Parts)
        {
            try
            {
                Jobs.Complete(part);
            }
            catch (Exception e)
            {
                failure ??= e;
            }
        }

        return failure;
    }

    protected override void Run(int start, int end) { }

    protected override void Recycle()
    {
        Parts.Clear();
        _free!.Push(this);
    }
}
