using System.Runtime.ExceptionServices;

namespace Vantrel.Engine;

public sealed partial class SceneHost
{
    private readonly List<Waiter> _waiting = [];
    private readonly List<Waiter> _waitingForPicture = [];
    private readonly List<(Action Resume, ExceptionDispatchInfo? Failure)> _due = [];

    /// <summary>The exception thrown by the condition of the wait that is being resumed; its awaiter reads it at once.</summary>
    internal ExceptionDispatchInfo? WaitFailure { get; private set; }

    internal void Wait(WaitFor kind, float seconds, Func<bool>? condition, CancellationToken token, Action resume)
    {
        double until = kind switch
        {
            WaitFor.Frame => FrameNumber + 1,
            WaitFor.GameTime => Now + seconds,
            WaitFor.RealTime => RealNow + seconds,
            _ => 0
        };
        List<Waiter> list = kind == WaitFor.Picture ? _waitingForPicture : _waiting;
        list.Add(new Waiter(kind, until, condition, token, resume));
    }

    private void ResumeWaits()
    {
        int kept = 0;
        for (int i = 0; i < _waiting.Count; i++)
        {
            Waiter waiter = _waiting[i];
            if (IsDue(waiter, out ExceptionDispatchInfo? failure))
                _due.Add((waiter.Resume, failure));
            else
                _waiting[kept++] = waiter;
        }

        _waiting.RemoveRange(kept, _waiting.Count - kept);
        ResumeDue();
        RunPosted();
    }

    private void RunPosted()
    {
        // Run only the calls that are queued by now: a task that posts itself again and again must not hold up the frame.
        for (int i = _posted.Count; i > 0 && _posted.TryDequeue(out (SendOrPostCallback Call, object? State) posted); i--)
        {
            try
            {
                posted.Call(posted.State);
            }
            catch (Exception e)
            {
                EngineLog.Error($"A continuation failed: {e.Message}", e);
            }
        }
    }

    /// <summary>Runs chains of continuations: the end of one task posts the next one that waited for it.</summary>
    private void RunAllPosted()
    {
        const int longestChain = 1000;
        for (int i = 0; i < longestChain && !_posted.IsEmpty; i++)
            RunPosted();
    }

    private void ResumeAll(List<Waiter> waiting)
    {
        if (waiting.Count == 0)
            return;

        foreach (Waiter waiter in waiting)
            _due.Add((waiter.Resume, null));
        waiting.Clear();
        ResumeDue();
    }

    /// <summary>Ends every wait as cancelled, because the host ends and no frame will come.</summary>
    private void EndWaits()
    {
        ResumeAll(_waiting);
        ResumeAll(_waitingForPicture);
    }

    private bool IsDue(in Waiter waiter, out ExceptionDispatchInfo? failure)
    {
        failure = null;
        if (waiter.Token.IsCancellationRequested)
            return true;

        // Sums of frame times miss the exact moment by rounding errors; without the margin a wait would take a frame longer.
        const double margin = 1e-6;
        switch (waiter.Kind)
        {
            case WaitFor.RealTime:
                return waiter.Until <= RealNow + margin;
            case WaitFor.GameTime:
                return waiter.Until <= Now + margin;
            case WaitFor.Condition:
                try
                {
                    return waiter.Condition!();
                }
                catch (Exception e)
                {
                    failure = ExceptionDispatchInfo.Capture(e);
                    return true;
                }
            default:
                return waiter.Until <= FrameNumber;
        }
    }

    private void ResumeDue()
    {
        foreach ((Action resume, ExceptionDispatchInfo? failure) in _due)
        {
            WaitFailure = failure;
            try
            {
                resume();
            }
            catch (Exception e)
            {
                EngineLog.Error($"A continuation failed: {e.Message}", e);
            }
        }

        WaitFailure = null;
        _due.Clear();
    }

    private readonly record struct Waiter(WaitFor Kind, double Until, Func<bool>? Condition, CancellationToken Token, Action Resume);
}
