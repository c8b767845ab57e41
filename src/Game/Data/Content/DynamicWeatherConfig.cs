namespace Vantrel.Core;

public enum TimeSettingMode { Preset = 0, Exact = 1, SystemTime = 2 }

public enum TimePreset { Dawn = 0, Morning = 1, Noon = 2, Afternoon = 3, Dusk = 4, Night = 5, Midnight = 6, BeforeDawn = 7 }

public enum WeatherSettingMode { Specific = 0, RandomFromPool = 1, FullRandom = 2 }

[LuaApi]
public enum WeatherAPI
{
    ClearSky = 0, Cloudy1 = 1, Cloudy2 = 2, Cloudy3 = 3, Cloudy4 = 4, Foggy = 5,
    LightRain = 6, HeavyRain = 7, LightSnow = 8, HeavySnow = 9, Storm = 10
}

[LuaApi]
public enum TimeProgressModeAPI { None = 0, Simulated = 1, OneDay = 2, SystemTime = 3 }

/// <summary>Settings for the time of day and the weather of a battle.</summary>
[LuaApi(CanCreate = true, IsCopied = true)]
public sealed class DynamicWeatherConfig
{
    public string presetName = "";
    public bool enabled;
    public TimeSettingMode timeMode;
    public TimePreset timePreset;
    public bool randomTimePreset;

    /// <summary>The times for a random choice, as numbers of <see cref="TimePreset"/>.</summary>
    public List<int> allowedTimePresets = [];
    public int exactHour = 12;
    public int exactMinute;

    /// <summary>Whether a preset or exact time goes on during the battle.</summary>
    public bool dynamicTime;
    public WeatherSettingMode weatherMode;
    public WeatherAPI specificWeather;

    /// <summary>The kinds of weather for a random choice, as numbers of <see cref="WeatherAPI"/>.</summary>
    public List<int> allowedWeathers = [];

    /// <summary>Whether the weather should change during the battle. Has no effect.</summary>
    public bool dynamicWeather;

    /// <summary>The time of day to begin with.</summary>
    public void ResolveTime(out int hour, out int minute)
    {
        (hour, minute) = timeMode switch
        {
            TimeSettingMode.Preset => ClockTime(randomTimePreset && allowedTimePresets.Count > 0 ? (TimePreset)Rand.Game.Pick(allowedTimePresets) : timePreset),
            TimeSettingMode.Exact => (exactHour, exactMinute),
            TimeSettingMode.SystemTime => HereAndNow(),
            _ => (12, 0)
        };
    }

    public WeatherAPI ResolveWeather() => weatherMode switch
    {
        WeatherSettingMode.Specific => specificWeather,
        WeatherSettingMode.RandomFromPool when allowedWeathers.Count > 0 => (WeatherAPI)Rand.Game.Pick(allowedWeathers),
        WeatherSettingMode.FullRandom => (WeatherAPI)Rand.Game.Range(0, WeatherApiText.Count),
        _ => WeatherAPI.ClearSky
    };

    public TimeProgressModeAPI ResolveTimeProgressMode() =>
        timeMode == TimeSettingMode.SystemTime ? TimeProgressModeAPI.SystemTime :
        dynamicTime ? TimeProgressModeAPI.Simulated :
        TimeProgressModeAPI.None;

    private static (int, int) ClockTime(TimePreset preset) => preset switch
    {
        TimePreset.Dawn => (5, 30),
        TimePreset.Morning => (9, 0),
        TimePreset.Afternoon => (15, 0),
        TimePreset.Dusk => (18, 30),
        TimePreset.Night => (20, 0),
        TimePreset.Midnight => (0, 0),
        TimePreset.BeforeDawn => (3, 0),
        _ => (12, 0)
    };

    private static (int, int) HereAndNow()
    {
        DateTime now = DateTime.UtcNow.ToLocalTime();
        return (now.Hour, now.Minute);
    }
}
