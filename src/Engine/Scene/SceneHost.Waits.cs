namespace Vantrel.Engine;

public sealed partial class SceneHost
{
    private readonly List<Waiter> _waiting = [];
    private readonly List<Waiter> _waitingForStep = [];
    private readonly List<Waiter> _waitingForPicture = [];
    private readonly List<Action> _due = [];

    internal void Wait(WaitFor kind, float seconds, Func<bool>? condition, CancellationToken token, Action resume)
    {
        double until = kind switch
        {
            WaitFor.GameTime => Now + seconds,
            WaitFor.RealTime => RealNow + seconds,
            _ => 0
        };
        List<Waiter> list = kind switch
        {
            WaitFor.Step => _waitingForStep,
            WaitFor.Picture => _waitingForPicture,
            _ => _waiting
        };
        list.Add(new Waiter(kind, until, condition, token, resume));
    }

    private void ResumeWaits(bool isHeld)
    {
        int kept = 0;
        for (int i = 0; i < _waiting.Count; i++)
        {
            Waiter waiter = _waiting[i];
            if (IsDue(waiter, isHeld))
                _due.Add(waiter.Resume);
            else
                _waiting[kept++] = waiter;
        }

        _waiting.RemoveRange(kept, _waiting.Count - kept);
        ResumeDue();

        // Only what is there now: a task that posts itself again and again must not hold up the frame.
        for (int i = _posted.Count; i > 0 && _posted.TryDequeue(out (SendOrPostCallback Call, object? State) posted); i--)
            Guard("A continuation", () => posted.Call(posted.State));
    }

    private void ResumeSteps() => ResumeAll(_waitingForStep);

    private void ResumeDrawn() => ResumeAll(_waitingForPicture);

    private void ResumeAll(List<Waiter> waiting)
    {
        if (waiting.Count == 0)
            return;

        foreach (Waiter waiter in waiting)
            _due.Add(waiter.Resume);
        waiting.Clear();
        ResumeDue();
    }

    private bool IsDue(in Waiter waiter, bool isHeld)
    {
        if (waiter.Token.IsCancellationRequested)
            return true;

        // Sums of frame times miss the exact moment by rounding errors; without the margin a wait would take a frame longer.
        const double margin = 1e-6;
        switch (waiter.Kind)
        {
            case WaitFor.RealTime:
                return waiter.Until <= RealNow + margin;
            case WaitFor.GameTime:
                return !isHeld && waiter.Until <= Now + margin;
            case WaitFor.Condition:
                try
                {
                    return !isHeld && waiter.Condition!();
                }
                catch (Exception e)
                {
                    EngineLog.Error($"A condition somebody waits for failed: {e.Message}", e);
                    return false;
                }
            default:
                return !isHeld;
        }
    }

    private void ResumeDue()
    {
        foreach (Action resume in _due)
        {
            try
            {
                resume();
            }
            catch (Exception e)
            {
                EngineLog.Error($"A continuation failed: {e.Message}", e);
            }
        }

        _due.Clear();
    }

    private readonly record struct Waiter(WaitFor Kind, double Until, Func<bool>? Condition, CancellationToken Token, Action Resume);
}
