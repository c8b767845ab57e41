namespace Vantrel.Core;

/// <summary>What the crew does before the next shot may leave. Once done it stays so, even if the crew gets slower.</summary>
/// <param name="time">So much of it is done at the beginning, in seconds.</param>
internal struct CrewWork(float time)
{
    public bool IsDone { get; private set; }

    /// <summary>In seconds.</summary>
    public float Time { get; private set; } = time;

    /// <summary>Tells whether that was the end of it.</summary>
    public bool GoOn(float seconds, float duration)
    {
        if (IsDone)
            return false;

        Time += seconds;
        return IsDone = Time >= duration;
    }

    public void BeginAgain(float duration) => this = new CrewWork(BaseReloadPlugin.Overrun(Time, duration));

    /// <param name="share">From 0 to 1.</param>
    /// <param name="duration">In seconds.</param>
    public void Set(float share, float duration) => (IsDone, Time) = (share >= 1, Math.Clamp(share, 0, 1) * duration);

    public readonly float Share(float duration) => IsDone ? 1 : Time / duration;
    public readonly float Left(float duration) => IsDone ? 0 : Math.Clamp(duration - Time, 0, duration);
}
