namespace Vantrel.Core;

/// <summary>Display names of the kinds of weather.</summary>
public static class WeatherApiText
{
    public static readonly IReadOnlyList<string> LkKeys = [.. Enum.GetNames<WeatherAPI>().Select(static name => $"DW_Weather_{name}")];

    public static int Count => LkKeys.Count;

    public static string Get(WeatherAPI weather) => Enum.IsDefined(weather) ? LocalizationManager.Get(LkKeys[(int)weather]) : weather.ToString();

    /// <summary>The next or previous kind, wrapping around.</summary>
    public static WeatherAPI Cycle(WeatherAPI weather, int direction) => (WeatherAPI)(((int)weather + direction + Count) % Count);
}
