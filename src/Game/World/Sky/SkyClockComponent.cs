namespace Vantrel.Core;

public record struct SkyClockComponentConfig(TimeProgressModeAPI ProgressMode);

/// <summary>The date and time of the sky.</summary>
public sealed class SkyClockComponent : GameComponent<SkyClockComponentConfig>, INotPooled
{
    /// <summary>Real minutes that a day takes.</summary>
    public const float SimulatedCycleMinutes = 10, RealCycleMinutes = 1440;
    public const float SystemTimeReadInterval = 1;

    public static readonly DateTime DefaultDateTime = new(2022, 7, 19, 14, 0, 0, DateTimeKind.Unspecified);

    private float _systemTimeTimer;

    public static DateTime DeviceTime => DateTime.UtcNow.ToLocalTime();

    public TimeProgressModeAPI ProgressMode { get; private set; }
    public DateTime DateTime { get; private set; } = DefaultDateTime;

    /// <summary>Seconds of game time, not counting pauses. They also count while the date stands still.</summary>
    public double ElapsedSeconds { get; set; }
    public bool Paused { get; set; }
    public float DayFraction => (float)DateTime.TimeOfDay.TotalDays;

    public void SetProgressMode(TimeProgressModeAPI mode)
    {
        ProgressMode = mode;
        if (mode == TimeProgressModeAPI.SystemTime)
            ReadDevice();
    }

    /// <summary>Sets date and time. Each value is clamped to its limits.</summary>
    public void SetDateTime(int year, int dayOfYear, int hour, int minute, int second)
    {
        year = Math.Clamp(year, 1, 9998);
        DateTime = new DateTime(year, 1, 1, Math.Clamp(hour, 0, 23), Math.Clamp(minute, 0, 59), Math.Clamp(second, 0, 59), DateTimeKind.Unspecified)
            .AddDays(Math.Clamp(dayOfYear, 1, DateTime.IsLeapYear(year) ? 366 : 365) - 1);
    }

    /// <summary>Sets the time of day. A clock that follows the system's time stops doing so, since it would overwrite the new one.</summary>
    public void SetTimeOfDay(int hour, int minute)
    {
        if (ProgressMode == TimeProgressModeAPI.SystemTime)
            ProgressMode = TimeProgressModeAPI.OneDay;
        SetDateTime(DateTime.Year, DateTime.DayOfYear, hour, minute, 0);
    }

    public void Tick(float deltaSeconds)
    {
        if (deltaSeconds <= 0 || Paused)
            return;

        ElapsedSeconds += deltaSeconds;
        switch (ProgressMode)
        {
            case TimeProgressModeAPI.SystemTime when (_systemTimeTimer += deltaSeconds) >= SystemTimeReadInterval:
                ReadDevice();
                break;
            case TimeProgressModeAPI.OneDay:
                DateTime = DateTime.AddSeconds(deltaSeconds);
                break;
            case TimeProgressModeAPI.Simulated:
                DateTime = DateTime.AddSeconds(deltaSeconds * (RealCycleMinutes / SimulatedCycleMinutes));
                break;
        }
    }

    protected override void OnInit() => SetProgressMode(Config.ProgressMode);

    private void ReadDevice() => (DateTime, _systemTimeTimer) = (DeviceTime, 0);
}
