/*
 * Runs whole battles without a window and checks the weather from its start to its end: clock,
 * light, sound, rain, settings, failed loads and clean-up. Most tests go through Begin, which
 * chooses a weather, enters the map, waits for the start and sets the clock to a June noon. They
 * then step frames and read State, scene objects, playing sounds and logged errors. Loads and
 * blends advance only as frames are stepped, so waiting is done with Run and RunUntil. Dispose
 * ends the battlefield after each test.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.World.Weather;

public sealed class WeatherBattleTests : IDisposable
{
    private const string Map = "proving-ground";

    private readonly Battlefield _field = new();

    private HeadlessGame Game => _field.Game;
    private static WeatherSystem Weather => WeatherSystem.Instance;
    /// <summary>
    /// Holds only while a weather runs, as StateSource may be null otherwise. Tests read it anew
    /// after each step to see the current values.
    /// </summary>
    private static WeatherState State => Weather.StateSource!.State;
    private static DynamicWeatherConfig Choice => DynamicWeatherManager.Instance.Config;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void A_chosen_storm_comes_with_the_battle_and_leaves_nothing_to_the_next()
    {
        // A first battle without weather records the far shadows and gain of the map's own sun,
        // which the weather's light must take over below.
        _field.Enter(new PlainMode(), Map);
        Light ownSun = Assert.Single(Suns());
        (FarShadows? far, float gain) = (ownSun.FarShadows, ownSun.Gain);
        _field.Leave();
        // Taken after leaving, as the level to which the depth readers must return.
        ESceneDepthReader readers = SceneDepth.Readers;

        (Choice.timePreset, Choice.specificWeather) = (TimePreset.Dusk, WeatherAPI.Storm);
        // The preset stores dusk and storm. The choice is then overwritten with noon and a clear
        // sky, so a storm at 18:30 can come only from ApplyPreset.
        DynamicWeatherManager.Instance.SaveAsPreset("Doom");
        (Choice.timePreset, Choice.specificWeather, Choice.enabled) = (TimePreset.Noon, WeatherAPI.ClearSky, true);
        DynamicWeatherManager.Instance.ApplyPreset(Assert.Single(DynamicWeatherManager.Instance.Presets));
        _field.Enter(new PlainMode(), Map);
        Game.RunUntil(() => WeatherSystem.IsReady, atMostSeconds: 10);
        Game.Run(3);

        Assert.Equal((WeatherAPI.Storm, new TimeSpan(18, 30, 0)), (Weather.CurrentWeather, Weather.CurrentDateTime.TimeOfDay));
        Assert.Equal(("CelestialLight", far, gain), (Assert.Single(Suns()).Name, Suns()[0].FarShadows, Suns()[0].Gain));
        ParticleSystem rain = Scene.Find("Rain")!.Get<ParticleSystem>()!;
        Assert.InRange(rain.Count, 2000, 3000);
        // The velocity's upper bounds along X and Z are projected on the wind, so the rain must
        // move with it at more than 5, whatever its direction.
        Assert.True(Vector2.Dot(new Vector2(rain.Motion.Velocity!.X.High, rain.Motion.Velocity.Z.High), State.windDirection) > 5, "the rain drifts with the wind");
        Assert.Equal("towering-cumulus", SkyGpuBridgeComponent.ActiveCloudVariantName);
        Assert.Contains(Sounds, static name => name.EndsWith("rain"));

        // Switched off before leaving, so that the battle entered below has no weather and shows
        // the map's own sun again.
        Choice.enabled = false;
        _field.Leave();
        Assert.Equal((false, readers, Vector4.Zero), (WeatherSystem.IsReady, SceneDepth.Readers, ShaderGlobals.Get(WeatherShaderIds.Wetness)));
        Assert.False(ShaderGlobals.HasKeyword(WeatherShaderIds.KeywordSurfaceWeather) || RealtimeReflection.Available);
        // The rain may fade out, so its sound gets up to 3 seconds to end.
        Game.RunUntil(() => !Sounds.Any(static name => name.EndsWith("rain")), atMostSeconds: 3);
        _field.Enter(new PlainMode(), Map);
        Assert.Equal("Sun", Assert.Single(Suns()).Name);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Thunder_follows_the_flash_at_the_speed_of_sound()
    {
        Begin(WeatherAPI.Storm);

        // Neither sun nor moon is up, and yet lightning lights the land.
        Weather.SetDateTime(2024, 159, 0, 0, 0);
        // Stops at the frame that counts the first strike, so the time read next is that of the
        // flash.
        Game.RunUntil(() => State.lightningStrikeCount == 1, atMostSeconds: 20);
        (float flash, float distance) = (GameTime.Now, State.lightningDistance);
        Weather.SetPaused(true);
        Game.Run(0.05f);
        // The light must be brighter than the sky's own light by more than 1, and must point
        // downwards, though sun and moon are both down.
        Assert.True(Suns()[0].Intensity > State.gradient.lightIntensity + 1 && Suns()[0].Transform.Forward.Y < -0.1f);

        Game.RunUntil(() => Sounds.Any(static name => name.EndsWith("thunder")), atMostSeconds: 30);
        // Sound is taken to travel 340 a second: a strike 3400 away is heard 10 seconds after its
        // flash, give or take 0.1.
        Assert.Equal(distance / 340, GameTime.Now - flash, 0.1f);
    }

    [Fact]
    public void A_day_in_ten_minutes_shows_no_jump_but_between_sun_and_moon()
    {
        Begin(WeatherAPI.Cloudy2);
        Weather.SetTimeProgressMode(TimeProgressModeAPI.Simulated);
        Light light = Suns()[0];
        Atmosphere air = light.Object.GetAbove<Atmosphere>()!;
        (Vector3 Way, Vector3 Light, Vector3 Soft, Vector3 Horizon) Seen() =>
            (light.Transform.Forward, light.Color.Linear.Rgb * light.Intensity, air.Ambient!.Value.At(Vector3.UnitY), air.Gradient!.Value.Sunward);

        Game.Run(0.2f);
        int turns = 0;
        // 3000 steps of two frames of 0.1 seconds make 600 seconds. Simulated time runs 144 times
        // as fast, so one whole day passes and the clock ends near noon on the next.
        for (int step = 0; step < 3000; step++)
        {
            var before = Seen();
            Game.Host.StepFrame(0.1f);
            Game.Host.StepFrame(0.1f);
            var now = Seen();
            // The clock moves 28.8 seconds in a step, in which the sun turns by about 0.12
            // degrees. A turn above 1 is therefore a change between sun and moon, and a day has
            // two.
            turns += Turn.Between(before.Way, now.Way) > 1 ? 1 : 0;
            // Steps with a turn are not exempt: direction may jump, but light, ambient and horizon
            // together may change by 0.03 at most, so the light must be faint when it changes
            // over.
            Assert.InRange(Vector3.Distance(before.Light, now.Light) + Vector3.Distance(before.Soft, now.Soft) + Vector3.Distance(before.Horizon, now.Horizon), 0, 0.03f);
        }

        Assert.Equal(2, turns);
        Assert.InRange(Weather.CurrentDateTime, new DateTime(2024, 6, 21, 11, 55, 0), new DateTime(2024, 6, 21, 12, 5, 0));
    }

    [Fact]
    public void A_forced_deck_outlasts_a_blend_and_the_mirror_image_is_taken_again_after_it()
    {
        Begin(WeatherAPI.ClearSky);
        ReflectionProbe probe = Scene.Find("OrvelSkyReflection")!.Get<ReflectionProbe>()!;
        // Values below the range are raised to a base of 0 and a thickness of 100, and these must
        // still stand when the storm's blend is over.
        Weather.SetCloudLayer(-50, -100);
        Weather.SetWeather(WeatherAPI.Storm, 12);
        Game.RunUntil(() => !Weather.StateSource!.IsBlending, atMostSeconds: 13);
        Assert.Equal((0, 100), (State.cloudBaseHeight, State.cloudThickness));

        // The probe moves to the camera for each picture.
        probe.Transform.Position = Vector3.UnitX * 9999;
        // Leaving 9999 shows that a picture was taken after the blend.
        Game.RunUntil(() => probe.Transform.Position.X < 9999, atMostSeconds: 5);
        Game.Run(10);
        // Put far away a second time, the probe must stay there for 10 seconds: under steady
        // weather no more pictures are taken.
        probe.Transform.Position = Vector3.UnitX * 9999;
        Game.Run(10);
        Assert.Equal(9999, probe.Transform.Position.X);
    }

    [Fact]
    public void A_snapshot_brings_weather_and_clock_back_and_indirect_light_waits_for_the_sky_to_end()
    {
        Begin(WeatherAPI.LightSnow);
        DrawnBattle.Choose(static settings => settings.globalIllumination = EToggleOption.opened);
        // The setting is on, yet the feature stays off as long as the weather is active;
        // Deactivate below lets it through.
        Assert.False(RpnPipelineUtils.IsRendererFeatureActive<IndirectLightFeature>());
        Assert.True(Weather.TryCapture(out WeatherClockSnapshot before));
        Weather.SetWeather(WeatherAPI.Foggy);
        Weather.SetTimeProgressMode(TimeProgressModeAPI.SystemTime);
        Weather.SetPaused(true);

        Weather.Restore(before);
        Assert.True(Weather.TryCapture(out WeatherClockSnapshot after));
        // Weather, time mode and pause were all changed, so equal snapshots mean that Restore
        // brought them back, and at once rather than by a blend.
        Assert.Equal((before, false), (after, Weather.StateSource!.IsBlending));

        Weather.Deactivate();
        Assert.True(RpnPipelineUtils.IsRendererFeatureActive<IndirectLightFeature>());
        // Without an active weather the call only logs an error and does not throw.
        Weather.SetTimeOfDay(1, 2);
        Assert.Contains("called while inactive", Assert.Single(Game.Errors));
    }

    [Fact]
    public void The_tier_follows_the_settings_in_battle_and_alone_decides_who_draws_the_fog()
    {
        Begin(WeatherAPI.Foggy);
        Atmosphere air = Suns()[0].Object.GetAbove<Atmosphere>()!;

        // The fog setting is set against the expected result here and below. If the fog followed
        // it instead of the tier, both checks would fail.
        DrawnBattle.Choose(static settings => (settings.skyQuality, settings.isFog) = (ELevelMoreMoreOption.low, EToggleDefaultOption.closed));
        Assert.Equal((EWeatherCloudRenderer.Layered, true, false), (Weather.Tier.cloudRenderer, air.HasFog, SceneDepth.Readers.HasFlag(ESceneDepthReader.Weather)));

        // On this tier the weather draws the fog itself: it reads the scene's depth, and the
        // atmosphere's own fog goes off so that the land is not fogged twice.
        DrawnBattle.Choose(static settings => (settings.skyQuality, settings.isFog) = (ELevelMoreMoreOption.ultra, EToggleDefaultOption.opened));
        Assert.Equal((EWeatherCloudRenderer.VolumetricDirect, false, true), (Weather.Tier.cloudRenderer, air.HasFog, SceneDepth.Readers.HasFlag(ESceneDepthReader.Weather)));
    }

    [Fact]
    public void A_camera_that_climbs_through_the_deck_leaves_the_rain_and_its_flags_do_not_flicker()
    {
        Begin(WeatherAPI.HeavyRain);
        SceneObject eye = Scene.Create("Climber");
        eye.Add<Camera>();
        eye.Add<GameCameraComponent>();
        Weather.SetCloudLayer(2000, 4000);

        // The camera rises through four heights and sinks through four. Each flag switches at a
        // lower height on the way down: isAbove is still false at 3500 when rising but true at
        // 2750 when sinking, and isNear is false at 1650 but still true at 1450. Small moves
        // around one height thus cannot flip a flag back and forth.
        foreach ((float height, bool isNear, bool isAbove, bool rains) in ((float, bool, bool, bool)[])
        [
            (1650, false, false, true), (1750, true, false, true), (3500, true, false, false), (3650, true, true, false),
            (2750, true, true, false), (2650, true, false, false), (1450, true, false, true), (1350, false, false, true)
        ])
        {
            eye.Transform.Position = Vector3.UnitY * height;
            // Long enough for the drops already falling to run out, as the count must reach 0
            // where it does not rain.
            Game.Run(2.5f);
            // The height stands on both sides so that a failure names the step it came from.
            Assert.Equal((height, isNear, isAbove, rains), (height, State.cameraInCloudLayer, State.cameraAboveCloudLayer, Scene.Find("Rain")!.Get<ParticleSystem>()!.Count > 0));
        }
    }

    [Fact]
    public void An_unknown_weather_is_a_clear_sky()
    {
        // No profile has this number; the first profile takes its place and one error names the
        // number.
        Choice.specificWeather = (WeatherAPI)99;
        _field.Enter(new PlainMode(), Map);
        Apply();
        Assert.Contains("no profile for 99", Assert.Single(Game.Errors));
        Assert.Equal(Weather.Catalog!.profiles[0]!.cloudCoverage, State.cloudCoverage);
    }

    [Fact]
    public void Without_the_catalogue_the_map_keeps_its_sun_and_the_next_try_may_succeed()
    {
        _field.Enter(new PlainMode(), Map);
        SimpleResourceManager resources = SimpleResourceManager.Instance;
        Task start = DynamicWeatherManager.Instance.Apply();
        // The swap comes after the start has begun but before any frame is stepped. The new
        // manager has an empty registry, so the catalogue cannot be found. The real one must be
        // back before the second Apply.
        SimpleResourceManager.Instance = new SimpleResourceManager(new BundleLoadScheduler(new PackageRegistry()));
        Game.RunUntil(() => start.IsCompleted, atMostSeconds: 10);
        SimpleResourceManager.Instance = resources;

        Assert.Contains("Weather catalog load failed: weathercatalog.asset (", Assert.Single(Game.Errors));
        // The map's sun may be replaced only once the catalogue is there, or a failed load would
        // leave the battle dark.
        Assert.Equal(("Sun", null), (Assert.Single(Suns()).Name, Scene.Find("CelestialLight")));
        Apply();
        Assert.Equal("CelestialLight", Assert.Single(Suns()).Name);
    }

    [Fact]
    public void A_look_that_cannot_be_had_gives_way_to_the_built_in_one_and_only_the_last_wish_is_bound()
    {
        Begin(WeatherAPI.ClearSky);
        // Counted while the profile's own look is loaded, to compare with the end, when the same
        // look is back.
        int handles = AssetSys.Metrics!.ActiveAssetHandles;
        Weather.OverrideCloudVariant("none");
        Game.Run(1);
        Assert.Contains("deck variant none is not in the catalog", Assert.Single(Game.Errors));
        Assert.Equal("Tarnhold", SkyGpuBridgeComponent.ActiveCloudVariantName);
        Assert.NotNull(ShaderGlobals.FindTexture(WeatherShaderIds.CloudBaseNoise));

        // Three wishes follow each other within three frames, sooner than a load need end. The
        // last, null, returns to the profile's look. An equal handle count at the end shows that
        // loads which were overtaken gave up their handles.
        foreach (string? look in (string?[])["stratus", "cirrus", null])
        {
            Weather.OverrideCloudVariant(look);
            Weather.ReapplyTier();
            Game.Host.StepFrame(0.02f);
        }

        Game.Run(1);
        Assert.Equal(("fair-cumulus", handles), (SkyGpuBridgeComponent.ActiveCloudVariantName, AssetSys.Metrics.ActiveAssetHandles));
    }

    [Fact]
    public async Task A_look_whose_noise_is_missing_says_which_and_gives_way()
    {
        Begin(WeatherAPI.ClearSky);
        // The look is loaded ahead and its base texture pointed at a missing bundle. This reaches
        // the weather because its own load yields the same object.
        Task<CloudVariant?> look = SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<CloudVariant>(CloudVariant.BundleNameOf("stratus"));
        Game.RunUntil(() => look.IsCompleted, atMostSeconds: 5);
        (await look)!.baseTexture.assetGUID = "lost";
        Weather.SetWeather(WeatherAPI.Cloudy4, 0);
        Game.Run(2);

        Assert.Collection(Game.Errors,
            static line => Assert.Contains("deck noise bundle lost.cloudnoise (base) failed to load", line),
            static line => Assert.Contains("deck variant stratus is missing noise bundles", line));
        Assert.Equal("Tarnhold", SkyGpuBridgeComponent.ActiveCloudVariantName);
    }

    [Fact]
    public void Leaving_at_any_moment_of_the_start_leaves_nothing_behind()
    {
        var handles = new List<int>();
        // Leaves after different numbers of frames, from none to 30, to catch the start at
        // different stages. The handle counts are compared with each other, so no round may keep
        // more than another.
        foreach (int frames in (int[])[30, 0, 1, 2, 4])
        {
            _field.Enter(new PlainMode(), Map);
            Task start = DynamicWeatherManager.Instance.Apply();
            for (int i = 0; i < frames; i++)
                Game.Host.StepFrame(0.02f);
            _field.Leave();
            // The start must end as a success even if the battle is left midway; a cancelled or
            // failed task does not pass.
            Assert.True(start.IsCompletedSuccessfully && !WeatherSystem.IsReady && Scene.Find("CelestialLight") is null, $"after {frames} frames");
            handles.Add(AssetSys.Metrics!.ActiveAssetHandles);
        }

        Assert.Single(handles.Distinct());
        Assert.Empty(Game.Errors);
    }

    private IEnumerable<string> Sounds => Game.Host.Service<AudioService>().PlayingEvents;

    private static List<Light> Suns() => Scene.Collect<Light>().FindAll(static light => light.Kind == LightKind.Directional);

    /// <summary>
    /// The start needs frames to go on, so the task is waited for by stepping the game; awaiting it
    /// here would stall. One more second lets the weather settle.
    /// </summary>
    private void Apply()
    {
        Task start = DynamicWeatherManager.Instance.Apply();
        Game.RunUntil(() => start.IsCompleted, atMostSeconds: 10);
        Game.Run(1);
    }

    /// <summary>
    /// The choice must be made before Apply reads it, and the clock set after, since setting the
    /// time while the weather is inactive logs an error.
    /// </summary>
    private void Begin(WeatherAPI weather)
    {
        Choice.specificWeather = weather;
        _field.Enter(new PlainMode(), Map);
        Apply();
        Weather.SetDateTime(2024, DrawnBattle.June, 12, 0, 0);
    }
}
