namespace Vantrel.Core;

public enum ETimeScaleType { Pause = 0, Game = 1 }

/// <summary>Decides how fast the game runs when several want it slower, faster or paused.</summary>
public sealed class TimeScaleManager : IManager<TimeScaleManager>
{
    private const float DefaultTimeScale = 1;
    private readonly Dictionary<object, (float Scale, ETimeScaleType Type)> _timeScaleOwners = [];

    /// <summary>Adds or replaces the owner's request. A pause beats everything; else the mean of all requests holds.</summary>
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

    /// <summary>Drops every request, at the end of a battle.</summary>
    public void ResetTimeScale()
    {
        _timeScaleOwners.Clear();
        GameTime.Scale = DefaultTimeScale;
    }

    public bool IsTimeScaleModified() => _timeScaleOwners.Count > 0;

    private void UpdateTimeScale()
    {
        if (_timeScaleOwners.Count == 0)
        {
            GameTime.Scale = DefaultTimeScale;
            GameLog.Info(LogModule.System, "Refresh time scale to default time scale");
            return;
        }

        bool isPaused = _timeScaleOwners.Values.Any(static r => r.Type == ETimeScaleType.Pause);
        GameTime.Scale = isPaused ? 0 : _timeScaleOwners.Values.Average(static r => r.Scale);
        GameLog.Info(LogModule.System, $"Refresh time scale to time scale {GameTime.Scale}");
    }
}
