using System.Collections.Concurrent;

namespace Vantrel.Server;

/// <summary>
/// Rules live on one thread and need no locks. They may still await a database or another server: what follows runs on that thread again,
/// at its next turn.
/// </summary>
public sealed class LoopSynchronizationContext : SynchronizationContext
{
    private readonly ConcurrentQueue<(SendOrPostCallback Step, object? State)> _steps = new();

    private int _underWay;

    /// <summary>Requests that have begun and still wait for something.</summary>
    public int PendingOperations => Volatile.Read(ref _underWay);

    public override void OperationStarted() => Interlocked.Increment(ref _underWay);

    public override void OperationCompleted() => Interlocked.Decrement(ref _underWay);

    public override void Post(SendOrPostCallback d, object? state) => _steps.Enqueue((d, state));

    public override SynchronizationContext CreateCopy() => this;

    /// <summary>Begins a turn on this thread, with all that has been waiting for it.</summary>
    public void RunPending()
    {
        SetSynchronizationContext(this);
        while (_steps.TryDequeue(out (SendOrPostCallback Step, object? State) next))
            next.Step(next.State);
    }
}
