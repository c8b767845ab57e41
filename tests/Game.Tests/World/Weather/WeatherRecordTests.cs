/*
 * Checks the weather's calculations without a battle: blending, choice of looks, clock, quality
 * tiers, cloud presentation, lightning and the colour of air. Components are created directly,
 * given a config through Init where they take one, and then driven by Tick or Resolve with made-up
 * times and frames. The blend tests share one small catalogue and write into _state, which the
 * cloud test uses as its input.
 */
using System.Numerics;
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.World.Weather;

public sealed class WeatherRecordTests
{
    /// <summary>
    /// The index of a profile is its WeatherAPI number: ClearSky, Cloudy1, Cloudy2. The first two
    /// have opposite winds, and the third has no blend time and no wind direction, to reach those
    /// special cases.
    /// </summary>
    private static readonly WeatherCatalog Catalog = new()
    {
        profiles =
        [
            new WeatherProfile { cloudCoverage = 0, cloudVariant = "dry", windDirection = Vector2.UnitX },
            new WeatherProfile { cloudCoverage = 1, rain = 1, cloudVariant = "wet", windDirection = -Vector2.UnitX },
            new WeatherProfile { cloudCoverage = 0.2f, transitionSeconds = 0, windDirection = Vector2.Zero }
        ],
        cloudVariants = [new CloudVariantEntry { name = "wet", useLayerGeometry = true, layerBottomM = 600, layerThicknessM = 900 }]
    };

    /// <summary>
    /// xUnit makes a new instance for each test case, so the state begins at its defaults.
    /// </summary>
    private WeatherState _state;

    /// <summary>
    /// Over 20 seconds, rain that comes is still 0 at 7.9 and half there at 14. Rain that goes is
    /// half gone at 3.5 and over at 7, so it has stopped well before the clouds have changed. The
    /// look is still the old one at 7 and 7.9 and is the new one at 10 and 14.
    /// </summary>
    [Theory]
    [InlineData(0, 1, 7.9f, 0, "dry")]
    [InlineData(0, 1, 14, 0.5f, "wet")]
    [InlineData(0, 1, 20, 1, "wet")]
    [InlineData(1, 0, 3.5f, 0.5f, "wet")]
    [InlineData(1, 0, 7, 0, "wet")]
    [InlineData(1, 0, 10, 0, "dry")]
    public void Rain_starts_late_and_stops_early_and_the_look_changes_half_way(int from, int to, float seconds, float rain, string look)
    {
        WeatherBlendComponent blend = Blend((WeatherAPI)from);
        // A negative duration takes the blend time from the profile.
        blend.TransitionTo((WeatherAPI)to, -1, ref _state);
        blend.Tick(seconds, ref _state);

        Assert.Equal(rain, _state.rain, 0.001f);
        Assert.Equal((look, seconds < 20), (_state.cloudVariant, blend.IsTransitioning));
        // The winds point opposite ways, so a plain mix would shrink to zero half way, at 10
        // seconds. A length of 1 shows that the direction stays a unit vector.
        Assert.Equal(1, _state.windDirection.Length(), 0.001f);
    }

    [Fact]
    public void A_change_in_the_middle_of_a_blend_goes_on_from_what_is_seen()
    {
        WeatherBlendComponent blend = Blend(WeatherAPI.ClearSky);
        blend.TransitionTo(WeatherAPI.Cloudy1, 10, ref _state);
        blend.Tick(5, ref _state);
        blend.TransitionTo(WeatherAPI.ClearSky, 10, ref _state);
        // After 5 of 10 seconds the coverage is half of 1. Turning back must leave these values as
        // they are, not jump to either end.
        Assert.Equal((0.5f, 1300), (_state.cloudCoverage, _state.cloudBaseHeight));

        blend.TransitionTo(WeatherAPI.Cloudy2, -1, ref _state);
        // A blend time of 0 ends the change within the call, and a profile with a zero wind
        // direction yields UnitX.
        Assert.Equal((0.2f, Vector2.UnitX, null, false), (_state.cloudCoverage, _state.windDirection, _state.cloudVariant, blend.IsTransitioning));
    }

    /// <summary>
    /// In a sequence, the primary look counts as the first entry: with "a" there are four, and 5
    /// mod 4 = 1 gives "x". A negative salt must not give a negative index; int.MinValue is tried
    /// because it has no positive counterpart in an int.
    /// </summary>
    [Theory]
    [InlineData("a", ECloudVariantPick.Primary, 5, "a")]
    [InlineData("", ECloudVariantPick.Primary, 5, "x")]
    [InlineData("a", ECloudVariantPick.Sequence, 5, "x")]
    [InlineData("", ECloudVariantPick.Sequence, -5, "z")]
    [InlineData("", ECloudVariantPick.Sequence, int.MinValue, "z")]
    public void A_look_is_picked_from_the_primary_one_and_the_pool(string primary, ECloudVariantPick pick, int salt, string expected) =>
        Assert.Equal(expected, WeatherProfile.Pick(primary, ["x", "y", "z"], pick, salt));

    /// <summary>
    /// Letters become small, spaces and hyphens become underscores, and those at either end are
    /// dropped.
    /// </summary>
    [Theory]
    [InlineData("Cumulus Humilis-02", "cloudvariant_cumulus_humilis_02.asset")]
    [InlineData("--A--", "cloudvariant_a.asset")]
    public void A_look_finds_its_bundle_by_its_name(string name, string bundle) => Assert.Equal(bundle, CloudVariant.BundleNameOf(name));

    /// <summary>
    /// Each part is limited on its own and nothing is carried over: 75 minutes become 59 and not an
    /// hour more, hour 25 becomes 23, and day 366 of 2023 becomes the 365th.
    /// </summary>
    [Theory]
    [InlineData(0, 0, -3, 75, 61, "0001-01-01 00:59:59")]
    [InlineData(2023, 366, 12, 0, 0, "2023-12-31 12:00:00")]
    [InlineData(2024, 366, 25, -5, 0, "2024-12-31 23:00:00")]
    public void The_clock_takes_any_date(int year, int day, int hour, int minute, int second, string expected)
    {
        var clock = new SkyClockComponent();
        clock.SetDateTime(year, day, hour, minute, second);
        // The "u" format ends in a Z, which is cut off here.
        Assert.Equal(expected, clock.DateTime.ToString("u")[..^1]);
    }

    /// <summary>
    /// OneDay runs at real speed. Simulated runs 144 times as fast, so 10 seconds move the clock by
    /// 1440. With None the clock stands but elapsed time still counts; a pause stops both.
    /// </summary>
    [Theory]
    [InlineData(TimeProgressModeAPI.None, false, 0, 10)]
    [InlineData(TimeProgressModeAPI.OneDay, false, 10, 10)]
    [InlineData(TimeProgressModeAPI.Simulated, false, 1440, 10)]
    [InlineData(TimeProgressModeAPI.Simulated, true, 0, 0)]
    public void Ten_seconds_move_the_clock_as_its_mode_says(TimeProgressModeAPI mode, bool isPaused, double moved, double elapsed)
    {
        var clock = new SkyClockComponent { Paused = isPaused };
        clock.Init(new SkyClockComponentConfig(mode));
        clock.Tick(10);
        // A negative step must change nothing, or the elapsed time would be 9.
        clock.Tick(-1);
        Assert.Equal((moved, elapsed), ((clock.DateTime - SkyClockComponent.DefaultDateTime).TotalSeconds, clock.ElapsedSeconds));
    }

    /// <summary>
    /// Levels outside the table, such as -1 and 7, still give a tier. OpenGL ES 3 takes marched
    /// clouds away on mobile only: the desktop row with it keeps its panorama of 48 steps.
    /// </summary>
    [Theory]
    [InlineData(-1, false, false, EWeatherCloudRenderer.Layered, 0, false)]
    [InlineData(1, false, true, EWeatherCloudRenderer.VolumetricPanorama, 48, true)]
    [InlineData(7, false, false, EWeatherCloudRenderer.VolumetricDirect, 128, true)]
    [InlineData(1, true, false, EWeatherCloudRenderer.Layered, 0, false)]
    [InlineData(4, true, false, EWeatherCloudRenderer.VolumetricPanorama, 64, true)]
    [InlineData(4, true, true, EWeatherCloudRenderer.Layered, 0, true)]
    public void A_level_has_its_tier(int level, bool isMobile, bool isOpenGLES3, EWeatherCloudRenderer renderer, int steps, bool readsDepth)
    {
        WeatherQualityTier tier = WeatherQualityTable.Get(level, isMobile, isOpenGLES3);
        Assert.Equal((renderer, steps, readsDepth), (tier.cloudRenderer, tier.cloudSteps, tier.ReadsSceneDepth));
    }

    [Fact]
    public void Marched_clouds_fade_in_near_the_deck_and_are_there_at_once_after_a_gap()
    {
        var arbiter = new CloudPresenterArbiter();
        WeatherQualityTier tier = WeatherQualityTable.Pc[1];
        Assert.Equal(Vector4.UnitX, Resolve(frame: 0));

        _state.cameraInCloudLayer = true;
        // Z is the share of the marched clouds and grows by a thirtieth each frame: index 14 is
        // frame 15 with one half, index 29 is frame 30 with all.
        float[] shares = [.. Enumerable.Range(1, 30).Select(frame => Resolve(frame).Z)];
        Assert.Equal((0.5f, 1), (MathF.Round(shares[14], 3), shares[29]));

        _state.cameraInCloudLayer = false;
        // Frames 31 to 39 were not resolved. After such a gap the mode is at its goal at once
        // instead of fading from an old share.
        Assert.Equal(Vector4.UnitX, Resolve(frame: 40));
        Assert.Equal(Vector4.Zero, Resolve(frame: 41, hasCaches: false));

        Vector4 Resolve(int frame, bool hasCaches = true)
        {
            arbiter.Resolve(tier, overrideRenderer: -1, hasCaches, directAvailable: true, _state, frame);
            return arbiter.Mode;
        }
    }

    [Fact]
    public void Lightning_keeps_to_its_rate_even_if_that_began_near_zero()
    {
        var lightning = new LightningComponent();
        lightning.Init(new LightningComponentConfig(0.35f, 1200, 8000));
        // At this rate a strike is due about once in a million seconds. If that wait were kept
        // after the rate rises, the loop would see no strike.
        lightning.Tick(0.1f, rate: 1e-6f);
        float last = 0;
        for (float time = 0; time < 600; time += 0.1f)
        {
            lightning.Tick(0.1f, rate: 0.1f);
            // Only a tick with the flash at its full strength counts as a strike.
            if (lightning.Flash < 1)
                continue;

            Assert.InRange(time - last, 3.9f, 16.2f);
            Assert.InRange(lightning.Distance, 1200, 8000);
            last = time;
        }

        // A rate of 0.1 a second over 600 seconds makes about 60 strikes.
        Assert.InRange(lightning.StrikeCount, 50, 70);
    }

    [Fact]
    public void The_air_reddens_a_low_sun_and_is_blue_above()
    {
        PlanetFrame earth = PlanetFrame.Earth;
        // The argument is the slope of the ray: 1000 is almost straight up, 0.03 is less than 2
        // degrees above the horizon, and -1 runs into the ground, which lets nothing through.
        Vector3 Through(float up) => AtmosphereMath.Transmittance(earth, earth.SurfaceRadiusKm, Vector3.Normalize(new Vector3(1, up, 0)), mie: 1, steps: 40);

        // At sea level, Rayleigh's optical depth towards the zenith is about 0.1 for green light.
        Assert.InRange(-MathF.Log(Through(up: 1000).Y), 0.1f, 0.14f);
        Assert.True(Through(up: 0.03f) is var low && low.X > 10 * low.Z);
        Assert.Equal(Vector3.Zero, Through(up: -1));
        Vector3 sky = AtmosphereMath.BuildAmbientProbe(earth, earth.SurfaceRadiusKm, Vector3.UnitY, mie: 1, scale: 1).At(Vector3.UnitY);
        Assert.True(sky.Z > sky.Y && sky.Y > sky.X && sky.X > 0, $"{sky}");
    }

    /// <summary>
    /// Sets the first weather without a blend, so that each test starts from a finished state.
    /// </summary>
    private WeatherBlendComponent Blend(WeatherAPI first)
    {
        var blend = new WeatherBlendComponent();
        blend.Init(new WeatherBlendComponentConfig(Catalog));
        blend.SetImmediate(first, ref _state);
        return blend;
    }
}
