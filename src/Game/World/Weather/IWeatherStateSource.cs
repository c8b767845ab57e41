namespace Vantrel.Core;

/// <summary>Provides the present weather.</summary>
public interface IWeatherStateSource
{
    ref readonly WeatherState State { get; }

    /// <summary>Incremented when weather or time are set, and when the clock is paused or resumed.</summary>
    int StateVersion { get; }

    /// <summary>Incremented when the sky's colours have been recomputed, or the height of the clouds has been set.</summary>
    int DerivedVersion { get; }
    PlanetFrame Planet { get; }

    /// <summary>Whether one weather is turning into another.</summary>
    bool IsBlending { get; }
}

/// <summary>A snapshot of weather and clock, to restore them.</summary>
/// <param name="CloudVariant">The variant chosen for the clouds; null for none.</param>
/// <param name="UpperVariant">The variant chosen for the upper layer; null for none.</param>
/// <param name="CloudWindOffsetKm">How far the clouds have drifted.</param>
/// <param name="ElapsedSeconds">Drives the movement of the sea.</param>
/// <param name="Choice">A number that changes whenever weather or time are set. Restored with the snapshot; null for a new number.</param>
public readonly record struct WeatherClockSnapshot(
    WeatherAPI Weather, int Year, int DayOfYear, int Hour, int Minute, int Second, TimeProgressModeAPI ProgressMode, bool Paused,
    string? CloudVariant = null, string? UpperVariant = null, double CloudWindOffsetKm = 0, double ElapsedSeconds = 0, int? Choice = null);

/// <summary>
/// Raised when the weather has begun, when weather or time have been set, and when the clock has been paused or resumed. Without any flag,
/// the weather has ended.
/// </summary>
public sealed class WeatherStateChangedEvent : IVtrEvent
{
    public WeatherAPI weather;
    public bool weatherChanged, timeChanged, activated;

    internal static void Dispatch(WeatherAPI weather, bool weatherChanged = false, bool timeChanged = false, bool activated = false) =>
        VtrEventManager.DispatchEvent(new WeatherStateChangedEvent { weather = weather, weatherChanged = weatherChanged, timeChanged = timeChanged, activated = activated });
}
