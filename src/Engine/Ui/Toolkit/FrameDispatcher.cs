using System.Diagnostics;
using Avalonia.Threading;

namespace Vantrel.Engine;

/// <summary>Runs the toolkit's jobs and timers on the main thread, and only once a frame.</summary>
internal sealed class FrameDispatcher : IDispatcherImpl
{
    /// <summary>Limit for jobs that queue new jobs; the rest waits for the next frame.</summary>
    private const int MaxJobRounds = 8;

    private readonly Thread _thread = Thread.CurrentThread;
    private readonly Stopwatch _clock = Stopwatch.StartNew();
    private volatile bool _hasJobs;
    private bool _hasTimers;

    public event Action? Signaled;
    public event Action? Timer;

    public bool CurrentThreadIsLoopThread => Thread.CurrentThread == _thread;
    public long Now => _clock.ElapsedMilliseconds;

    public void Signal() => _hasJobs = true;

    // The toolkit itself checks whether a timer is due, so it is simply called once a frame.
    public void UpdateTimer(long? dueTimeInMs) => _hasTimers = dueTimeInMs is not null;

    public void Run()
    {
        if (_hasTimers)
        {
            _hasTimers = false;
            Timer?.Invoke();
        }

        for (int turn = 0; _hasJobs && turn < MaxJobRounds; turn++)
        {
            _hasJobs = false;
            Signaled?.Invoke();
        }
    }
}
