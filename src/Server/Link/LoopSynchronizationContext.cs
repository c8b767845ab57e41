using System.Collections.Concurrent;

namespace Vantrel.Server;

/// <summary>
/// Synchronization context of a single-threaded event loop. Rules run on one thread and need no locks. They may still await a database or
/// another server, and continue on that thread in its next cycle.
/// </summary>
public sealed class LoopSynchronizationContext : SynchronizationContext
{
    private readonly ConcurrentQueue<(SendOrPostCallback Step, object? State)> _steps = new();

    private int _underWay;

    /// <summary>Number of requests that still wait, for example for the database.</summary>
    public int PendingOperations => Volatile.Read(ref _underWay);

    public override void OperationStarted() => Interlocked.Increment(ref _underWay);

    public override void OperationCompleted() => Interlocked.Decrement(ref _underWay);

    public override void Post(SendOrPostCallback d, object? state) => _steps.Enqueue((d, state));

    public override SynchronizationContext CreateCopy() => this;

    /// <summary>Makes this the context of the current thread, and runs everything that has been waiting for it.</summary>
    public void RunPending()
    {
        SetSynchronizationContext(this);
        while (_steps.TryDequeue(out (SendOrPostCallback Step, object? State) next))
            next.Step(next.State);
    }
}
