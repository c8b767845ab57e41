namespace Vantrel.Core;

/// <summary>Weather and time of day for a free camera. The sky's clock stands still while changes are neither applied nor reverted.</summary>
public sealed class FreeCameraWeather : IDisposable
{
    private WeatherClockSnapshot? _baseline;

    /// <summary>Whether the player has switched the weather on, and neither applied nor reverted that.</summary>
    private bool _isSwitchedOn;

    public static bool IsAvailable => WeatherSystem.IsReady;

    /// <summary>Whether this edition can show weather, even if it is off now.</summary>
    public static bool IsOffered => DynamicWeatherManager.Instance.IsSupported;
    public static bool CanEnable => DynamicWeatherManager.Instance.CanApply;

    /// <summary>Whether the player has changed weather or time, and neither applied nor reverted that.</summary>
    public bool IsEngaged { get; private set; }
    public bool CanApply => IsAvailable && (IsEngaged || _isSwitchedOn);
    public WeatherAPI Weather { get; private set; }
    public int Hour { get; private set; }
    public int Minute { get; private set; }
    public string DisplayName => WeatherApiText.Get(Weather);

    private static WeatherSystem Sky => WeatherSystem.Instance;

    public void Enable()
    {
        _isSwitchedOn = true;
        DynamicWeatherManager.Instance.Apply().Forget("Weather for a photo");
    }

    /// <summary>Reads the present weather and time, unless the player is changing them. False if there is no weather.</summary>
    public bool Bind()
    {
        if (!IsAvailable)
        {
            (_baseline, IsEngaged) = (null, false);
            return false;
        }

        // Changes are reverted to the weather just before the first one: its clock has run since the panel was opened.
        if (!IsEngaged && Sky.TryCapture(out WeatherClockSnapshot now))
            (_baseline, Weather, Hour, Minute) = (now, now.Weather, now.Hour, now.Minute);
        return true;
    }

    /// <param name="direction">1 for the next kind of weather, -1 for the one before.</param>
    public void Cycle(int direction)
    {
        if (BeginEdit())
            Sky.SetWeather(Weather = WeatherApiText.Cycle(Weather, direction), transitionSeconds: 0);
    }

    public void SetTimeOfDay(int hour, int minute)
    {
        if (BeginEdit())
            Sky.SetTimeOfDay(Hour = hour, Minute = minute);
    }

    /// <summary>Keeps the changes, and lets the clock go on as it did before them.</summary>
    public void Apply()
    {
        if (IsAvailable && IsEngaged)
            Sky.SetPaused(_baseline!.Value.Paused);
        _isSwitchedOn = false;
        EndEdit();
    }

    public void Reset()
    {
        if (_isSwitchedOn)
            DynamicWeatherManager.Instance.Withdraw();
        else if (IsAvailable && IsEngaged)
            Sky.Restore(_baseline!.Value);
        _isSwitchedOn = false;
        EndEdit();
    }

    public void Dispose() => Reset();

    private bool BeginEdit()
    {
        if (!Bind())
            return false;

        IsEngaged = true;
        Sky.SetPaused(true);
        return true;
    }

    private void EndEdit()
    {
        IsEngaged = false;
        Bind();
    }
}
