namespace Vantrel.Core;

/// <summary>Timer of a reload or of the pause between two shots. Once done it stays so, even if the crew gets slower.</summary>
/// <param name="time">Seconds that have elapsed at the start.</param>
internal struct ReloadTimer(float time)
{
    public bool IsDone { get; private set; }

    /// <summary>Elapsed seconds.</summary>
    public float Time { get; private set; } = time;

    /// <summary>Advances the timer. Returns whether this step completes it.</summary>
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
