namespace Vantrel.Core;

/// <summary>What the crew does before the next shot may leave. Once done it stays so, even if the crew gets slower.</summary>
/// <param name="time">So much of it is done at the beginning, in seconds.</param>
internal struct ReloadTimer(float time)
{
    public bool IsDone { get; private set; }

    /// <summary>In seconds.</summary>
    public float Time { get; private set; } = time;

    /// <summary>Tells whether that was the end of it.</summary>
    public bool Advance(float seconds, float duration)
    {
        if (IsDone)
            return false;

        Time += seconds;
        return IsDone = Time >= duration;
    }

    public void Restart(float duration) => this = new ReloadTimer(BaseReloadPlugin.GetExcessTime(Time, duration));

    /// <param name="fraction">From 0 to 1.</param>
    /// <param name="duration">In seconds.</param>
    public void Set(float fraction, float duration) => (IsDone, Time) = (fraction >= 1, Math.Clamp(fraction, 0, 1) * duration);

    public readonly float Share(float duration) => IsDone ? 1 : Time / duration;
    public readonly float Left(float duration) => IsDone ? 0 : Math.Clamp(duration - Time, 0, duration);
}
