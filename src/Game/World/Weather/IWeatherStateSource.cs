namespace Vantrel.Core;

/// <summary>Where the weather of the moment is read.</summary>
public interface IWeatherStateSource
{
    ref readonly WeatherState State { get; }

    /// <summary>Rises when somebody sets another weather or time.</summary>
    int StateVersion { get; }

    /// <summary>Rises when the colours of the sky have been worked out anew.</summary>
    int DerivedVersion { get; }
    PlanetFrame Planet { get; }

    /// <summary>One weather is turning into another.</summary>
    bool IsBlending { get; }
}

/// <summary>Weather and clock, to come back to.</summary>
/// <param name="CloudVariant">The look that was chosen for the clouds; null for none.</param>
/// <param name="UpperVariant">The same for the upper layer.</param>
/// <param name="CloudWindOffsetKm">How far the clouds have drifted.</param>
/// <param name="ElapsedSeconds">By these the sea moves, and the clouds change their form.</param>
/// <param name="Choice">Another number whenever somebody sets weather or time; a sky that is put back has its old one. Null for a new one.</param>
public readonly record struct WeatherClockSnapshot(
    WeatherAPI Weather, int Year, int DayOfYear, int Hour, int Minute, int Second, TimeProgressModeAPI ProgressMode, bool Paused,
    string? CloudVariant = null, string? UpperVariant = null, double CloudWindOffsetKm = 0, double ElapsedSeconds = 0, int? Choice = null);

/// <summary>The weather has begun, or weather or time have been set. With no flag set, the weather has ended.</summary>
public sealed class WeatherStateChangedEvent : IVtrEvent
{
    public WeatherAPI weather;
    public bool weatherChanged, timeChanged, activated;

    internal static void Dispatch(WeatherAPI weather, bool weatherChanged = false, bool timeChanged = false, bool activated = false) =>
        VtrEventManager.DispatchEvent(new WeatherStateChangedEvent { weather = weather, weatherChanged = weatherChanged, timeChanged = timeChanged, activated = activated });
}
