#pragma warning disable RS0030 // Work.Run ends here, on the thread pool.
using System.Diagnostics;

namespace Vantrel.Engine;

public sealed partial class SceneHost
{
    private static readonly TimeSpan WorkTimeout = TimeSpan.FromSeconds(10), ShutdownTimeout = TimeSpan.FromSeconds(2), MinFrameTime = TimeSpan.FromMilliseconds(1);

    private readonly List<Job> _work = [];
    private readonly ManualResetEventSlim _workDone = new();
    private readonly CancellationTokenSource _ending = new();

    /// <summary>Cancelled when no frame will come any more, for work that waits for the outside world.</summary>
    internal CancellationToken Ending => _ending.Token;

    /// <summary>Whether background work still runs, or its result has not been handed over.</summary>
    public bool HasWork => _work.Count > 0;

    /// <summary>Runs work in the background and completes the task at the start of a frame.</summary>
    /// <param name="isIO">Input or output, which may take any time: no frame waits for it.</param>
    internal Task<T> Begin<T>(Func<Task<T>> work, string name, bool isIO = false)
    {
        CheckThread();
        if (HasEnded)
            return Task.FromCanceled<T>(new CancellationToken(canceled: true));

        var job = new Job<T>(name) { IsIO = isIO };
        _work.Add(job);
        _ = Task.Run(async () =>
        {
            try
            {
                job.Result = await work().ConfigureAwait(false);
            }
            catch (Exception e)
            {
                job.Failure = e;
            }

            job.IsDone = true;
            _workDone.Set();
        });
        return job.Promise.Task;
    }

    private void TakeWorkResults()
    {
        // The last frame was not rendered, so it has not waited for the display. Wait for the work instead.
        if (!IsFrameRendered)
        {
            _workDone.Wait(MinFrameTime);
            _workDone.Reset();
        }

        if (_work.Count == 0)
            return;

        if (IsStepped)
            AwaitWork(static job => !job.IsIO, WorkTimeout);

        // Finished work is handed over in the order in which it began. Continuations run within this loop, and may begin more work.
        int count = _work.Count;
        for (int i = 0; i < count; i++)
        {
            if (_work[i].IsDone && !_work[i].IsTaken)
            {
                _work[i].IsTaken = true;
                _work[i].HandOver();
            }
        }

        _work.RemoveAll(static job => job.IsTaken);
    }

    /// <summary>Waits for background work. With a stepped clock, each frame begins with this, so most work takes no game time.</summary>
    private void AwaitWork(Predicate<Job> counts, TimeSpan timeout)
    {
        long start = Stopwatch.GetTimestamp();
        while (true)
        {
            _workDone.Reset();
            Job? open = _work.Find(job => !job.IsDone && !job.IsLate && counts(job));
            if (open is null)
                return;

            if (Stopwatch.GetElapsedTime(start) > timeout)
            {
                EngineLog.Error($"Background work '{open.Name}' has not ended after {timeout.TotalSeconds:0} s and holds up the game. Does it wait for the scene's thread?");
                open.IsLate = true;
                return;
            }

            _workDone.Wait(100);
        }
    }

    /// <summary>
    /// Cancels all tasks when the host ends, so that their awaiters may clean up. Nobody can use the results any more.
    /// </summary>
    private void EndWork()
    {
        // Transfers save their progress meanwhile, and the next game in this process must not find its files still in use.
        _ending.Cancel();
        AwaitWork(static job => job.IsIO, ShutdownTimeout);
        if (IsStepped)
            AwaitWork(static _ => true, WorkTimeout);

        Job[] rest = [.. _work];
        _work.Clear();
        foreach (Job job in rest)
            job.GiveUp();
    }

    private abstract class Job(string name)
    {
        public volatile bool IsDone;

        public string Name { get; } = name;
        public bool IsIO { get; init; }
        public bool IsTaken { get; set; }

        /// <summary>Whether the host has waited for this job in vain. It will not do so again.</summary>
        public bool IsLate { get; set; }

        public abstract void HandOver();
        public abstract void GiveUp();
    }

    private sealed class Job<T>(string name) : Job(name)
    {
        public readonly TaskCompletionSource<T> Promise = new();
        public T Result = default!;
        public Exception? Failure;

        public override void HandOver()
        {
            if (Failure is OperationCanceledException cancelled)
                Promise.TrySetCanceled(cancelled.CancellationToken);
            else if (Failure is not null)
                Promise.TrySetException(Failure);
            else
                Promise.TrySetResult(Result);
        }

        public override void GiveUp() => Promise.TrySetCanceled();
    }
}
