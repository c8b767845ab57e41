/*
 * Draws the card's weather page from the state in _weatherFx and converts the time slider's hours
 * to hour and minute. Clicks, slider moves and weather events all end in BindWeather, which
 * redraws the rows. BindWeather and ShowPage call each other, so the order of steps matters where
 * they meet.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

// The page for weather and time of day.
public sealed partial class FreeCameraTuneControls
{
    private readonly FreeCameraWeather _weatherFx = new();

    /// <summary>Converts any number of hours to a time of day.</summary>
    public static (int Hour, int Minute) SplitHours(float hours)
    {
        // Floor also wraps negative hours: -1.5 becomes 22.5, so 22:30.
        hours -= MathF.Floor(hours / 24) * 24;
        int hour = (int)hours;
        // Rounding can reach 60 minutes, so 13.999 is held at 13:59.
        return (hour % 24, Math.Min(IntMath.Round((hours - hour) * 60), 59));
    }

    public static string TimeText(float hours)
    {
        (int hour, int minute) = SplitHours(hours);
        return $"{hour:00}:{minute:00}";
    }

    private void HookWeather()
    {
        OnClick("weather-prev-button", () => _weatherFx.Cycle(-1));
        OnClick("weather-next-button", () => _weatherFx.Cycle(1));
        OnClick("weather-apply-button", _weatherFx.Apply);
        OnClick("weather-enable-button", _weatherFx.Enable);
        // Click bubbles, so a button's own action has run before the section redraws the page.
        Find<Control>("weather-section").AddHandler(Button.ClickEvent, (_, _) => BindWeather());
    }

    private void OnWeatherChanged(WeatherStateChangedEvent change) => BindWeather();

    private void OnTimeChanged(float hours)
    {
        (int hour, int minute) = SplitHours(hours);
        _weatherFx.SetTimeOfDay(hour, minute);
        BindWeather();
    }

    private void BindWeather()
    {
        bool isReady = _weatherFx.Bind();
        Control tab = Find<Control>("weather-tab"), page = Find<Control>("weather-section");
        tab.IsVisible = isReady || FreeCameraWeather.IsOffered;
        Find<Control>("weather-rows").IsVisible = isReady;
        Find<Control>("weather-enable-row").IsVisible = !isReady;
        Find<Control>("weather-enable-button").IsEnabled = FreeCameraWeather.CanEnable;
        Find<Control>("weather-apply-button").IsEnabled = _weatherFx.CanApply;
        Find<TextBlock>("weather-value").Text = _weatherFx.DisplayName;
        // Once the weather is engaged, the slider keeps its position; until then it follows the
        // current time, with 6:30 as 6.5.
        if (!_weatherFx.IsEngaged)
            _time.Show(_weatherFx.Hour + _weatherFx.Minute / 60f);

        // Leave this page if its tab is gone.
        if (!tab.IsVisible && page.IsVisible)
        {
            // Hide the page first: ShowPage calls BindWeather again, which would enter this branch
            // without end while the page is visible.
            page.IsVisible = false;
            ShowPage(EPage.Camera);
        }
    }
}
