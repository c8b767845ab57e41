/*
 * Tries image effects and weather as a photo panel does and checks that disposing them restores
 * the earlier state. Both tests read a value, change it through the helper, dispose the helper and
 * read again, all in a battle that the constructor enters.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.Cameras;

/// <summary>Image settings and weather that a player only tries for a photo are reverted afterwards.</summary>
public sealed class PhotoTests : IDisposable
{
    private readonly Battlefield _field = new();

    public PhotoTests() => _field.Enter(new PlainMode());

    public void Dispose() => _field.Dispose();

    [Fact]
    public void The_look_lies_over_the_settings_until_the_panel_goes()
    {
        var look = new FreeCameraPostFx();
        look.Preload();
        // The tables load over several frames, so their names are read only after all six are
        // there.
        _field.Game.RunUntil(() => look.LutCount == 6, atMostSeconds: 5);
        Assert.Equal("Warm", look.GetLutDisplay(1));
        look.ReadBaseline(out _, out float usual, out _, out _);

        look.SetExposure(usual + 1);
        look.SetBloom(3);
        // ReadBaseline reports the values in force, including those just set.
        look.ReadBaseline(out float bloom, out float exposure, out _, out _);
        Assert.Equal(3, bloom, tolerance: 0.001f);
        Assert.True(look.IsEngaged && exposure == usual + 1);

        look.Dispose();
        look.ReadBaseline(out _, out exposure, out _, out _);
        Assert.True(!look.IsEngaged && exposure == usual);
    }

    [Fact]
    public void Weather_that_was_not_applied_is_taken_back()
    {
        int suns = Suns();
        var sky = new FreeCameraWeather();
        SwitchOn();
        Assert.True(sky.CanApply);
        sky.Dispose();
        Assert.Equal((false, suns), (FreeCameraWeather.IsAvailable, Suns()));

        // The same object has to work again after Dispose.
        SwitchOn();
        // The clock now follows the system time, which would overwrite the chosen hour. The run
        // after Apply lasts longer than one reading interval, so a clock still following it would
        // be noticed.
        WeatherSystem.Instance.SetTimeProgressMode(TimeProgressModeAPI.SystemTime);
        sky.Cycle(1);
        sky.SetTimeOfDay(5, 30);
        sky.Apply();
        WeatherAPI applied = sky.Weather;
        _field.Game.Run(SkyClockComponent.SystemTimeReadInterval + 0.2f);

        sky.Cycle(1);
        sky.SetTimeOfDay(22, 0);
        _field.Game.Run(0.2f);
        // Shows that the second choice did reach the sky; otherwise there would be nothing to take
        // back.
        Assert.NotEqual(applied, WeatherSystem.Instance.CurrentWeather);
        sky.Dispose();
        Assert.True(WeatherSystem.Instance.TryCapture(out WeatherClockSnapshot now));
        // Back to the applied weather at 5 o'clock with the clock running, not to the state before
        // Apply.
        Assert.Equal((applied, 5, false), (now.Weather, now.Hour, now.Paused));

        void SwitchOn()
        {
            sky.Enable();
            _field.Game.RunUntil(() => FreeCameraWeather.IsAvailable, atMostSeconds: 20);
        }

        static int Suns() => Scene.Collect<Light>().Count(static light => light.Kind == LightKind.Directional);
    }
}
