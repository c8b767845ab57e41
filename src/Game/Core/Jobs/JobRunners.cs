namespace Vantrel.Core;

/// <summary>Starts the jobs before all other updates of a frame, so that they can run in parallel with them.</summary>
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

/// <summary>Runs last among the updates of a frame, but before its late updates: collects the results of the jobs.</summary>
[FrameOrder(32000)]
public sealed class JobCompleteRunner : IManager<JobCompleteRunner>
{
    public event Action? OnComplete;

    protected override void OnFrame(float dt) => OnComplete?.Invoke();
}
