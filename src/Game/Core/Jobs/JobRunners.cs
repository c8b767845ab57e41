namespace Vantrel.Core;

/// <summary>Runs first in each frame: starts jobs, which then run in parallel with the rest of the frame.</summary>
[FrameOrder(-32000)]
public sealed class JobScheduleRunner : IManager<JobScheduleRunner>
{
    /// <summary>Raised before the jobs start, so that replays can place their units first.</summary>
    public event Action? OnBeforeSchedule;
    public event Action? OnSchedule;

    protected override void OnFrame(float dt)
    {
        OnBeforeSchedule?.Invoke();
        OnSchedule?.Invoke();
    }
}

/// <summary>Runs last in each frame, before rendering: collects the results of the jobs.</summary>
[FrameOrder(32000)]
public sealed class JobCompleteRunner : IManager<JobCompleteRunner>
{
    public event Action? OnComplete;

    protected override void OnFrame(float dt) => OnComplete?.Invoke();
}
