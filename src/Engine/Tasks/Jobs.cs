using System.Runtime.ExceptionServices;

namespace Vantrel.Engine;

/// <summary>Work over a range of items.</summary>
public interface IRangeJob
{
    void Execute(int start, int end);
}

/// <summary>Generational handle to a scheduled job, which must be completed once. The default value stands for work that is long done.</summary>
public readonly struct JobHandle
{
    private readonly JobNode? _node;
    private readonly int _generation;

    internal JobHandle(JobNode node)
    {
        _node = node;
        _generation = node.Generation;
    }

    /// <summary>True once nothing is left to do, even if nobody has completed the job yet.</summary>
    public bool IsDone => Node is not { IsDone: false };

    /// <summary>Null once the job was completed: its node may belong to another job by now.</summary>
    internal JobNode? Node => _node is not null && _node.Generation == _generation ? _node : null;
}

/// <summary>
/// Batches of items, spread over worker threads. A thread that runs a scene schedules and completes its own jobs;
/// the jobs themselves run on any thread. For work that outlasts a frame there is <see cref="Work"/>.
/// </summary>
public static partial class Jobs
{
    /// <summary>
    /// Cuts <paramref name="count"/> items into batches of <paramref name="batch"/> and starts on them, once
    /// <paramref name="after"/> is done.
    /// </summary>
    public static JobHandle Schedule<T>(in T job, int count, int batch, JobHandle after = default) where T : struct, IRangeJob
    {
        JobNode<T> node = JobNode<T>.Take();
        node.Job = job;
        node.Prepare(count, batch);
        return Start(node, after);
    }

    /// <summary>
    /// Waits until the job is done, and helps meanwhile. Every job must be completed once. If it failed, its exception is thrown here.
    /// </summary>
    public static void Complete(JobHandle handle)
    {
        if (handle.Node is not { } node)
            return;

        if (node.Owner != Environment.CurrentManagedThreadId)
            throw new InvalidOperationException("A job is completed by the thread that scheduled it.");

        HelpUntilDone(node);
        Exception? failure = node.Failure;
        node.Release();
        if (failure is not null)
            ExceptionDispatchInfo.Throw(failure);
    }
}
