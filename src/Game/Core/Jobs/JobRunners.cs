namespace Vantrel.Core;

/// <summary>The first thing in a frame: jobs begin, and run while the rest of the game does its own.</summary>
[FrameOrder(-32000)]
public sealed class JobScheduleRunner : IManager<JobScheduleRunner>
{
    /// <summary>Replays put their units in place here.</summary>
    public event Action? OnBeforeSchedule;
    public event Action? OnSchedule;

    protected override void OnFrame(float dt)
    {
        OnBeforeSchedule?.Invoke();
        OnSchedule?.Invoke();
    }
}

/// <summary>The last thing in a frame before the cameras look: results of jobs arrive.</summary>
[FrameOrder(32000)]
public sealed class JobCompleteRunner : IManager<JobCompleteRunner>
{
    public event Action? OnComplete;

    protected override void OnFrame(float dt) => OnComplete?.Invoke();
}
