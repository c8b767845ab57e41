namespace Vantrel.Core;

public enum ETimeScaleType { Pause = 0, Game = 1 }

/// <summary>Combines requests to pause, slow down or speed up the game.</summary>
public sealed class TimeScaleManager : IManager<TimeScaleManager>
{
    private const float DefaultTimeScale = 1;
    private readonly Dictionary<object, (float Scale, ETimeScaleType Type)> _timeScaleOwners = [];

    /// <summary>The combined time scale: 0 if a request is a pause, 1 without requests, else their mean.</summary>
    public float Wanted => _timeScaleOwners.Count == 0 ? DefaultTimeScale
        : _timeScaleOwners.Values.Any(static r => r.Type == ETimeScaleType.Pause) ? 0
        : _timeScaleOwners.Values.Average(static r => r.Scale);

    /// <summary>Adds or replaces the owner's request.</summary>
    public void AddTimeScale(object? owner, float timeScale, ETimeScaleType timeScaleType)
    {
        if (owner is null)
        {
            GameLog.Error(LogModule.System, $"Failed to add time scale due to null object scale {timeScale} with type {timeScaleType}");
            return;
        }

        _timeScaleOwners[owner] = (timeScale, timeScaleType);
        UpdateTimeScale();
    }

    public void RemoveTimeScale(object? owner)
    {
        if (owner is null)
        {
            GameLog.Error(LogModule.System, "Failed to remove time scale due to null object scale");
            return;
        }

        _timeScaleOwners.Remove(owner);
        UpdateTimeScale();
    }

    public void PauseGame() => AddTimeScale(this, 0, ETimeScaleType.Pause);

    public void ResumeGame() => RemoveTimeScale(this);

    /// <summary>Removes all requests, so that the game runs at normal speed.</summary>
    public void ResetTimeScale()
    {
        _timeScaleOwners.Clear();
        GameTime.Scale = DefaultTimeScale;
    }

    public bool IsTimeScaleModified() => _timeScaleOwners.Count > 0;

    private void UpdateTimeScale()
    {
        GameTime.Scale = Wanted;
        GameLog.Info(LogModule.System, $"Refresh time scale to {(_timeScaleOwners.Count == 0 ? "default time scale" : $"time scale {GameTime.Scale}")}");
    }
}
