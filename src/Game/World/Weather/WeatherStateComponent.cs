/*
 * Each frame, Update ticks the clock, lets the blend write profile values into the shared _state,
 * copies in the lightning, and ends in RefreshDerived, which fills in sun, moon, camera and sky
 * colours. The setters change the clock or the blend and go through Announce, which runs the same
 * refresh with no time passed, then raises the version and sends the event. A deck forced by
 * SetCloudLayer is written over the blend's values. Readers hold _state by reference and can
 * compare the version counters to notice changes.
 */
namespace Vantrel.Core;

public record struct WeatherStateComponentConfig(WeatherCatalog Catalog, SkyLightingProfile Lighting);

/// <summary>
/// Owns the present weather. Advances clock, blend and lightning in each frame, and computes the derived values: positions of sun
/// and moon, the camera's position relative to the clouds, and the colours of the sky.
/// </summary>
public sealed class WeatherStateComponent : GameComponent<WeatherStateComponentConfig>, INotPooled, IUpdatable, IWeatherStateSource
{
    public const float GradientRefreshInterval = 0.25f;

    private const float MinForcedDeckThickness = 100;

    private static readonly LightningComponentConfig Strikes = new(FlashDecaySeconds: 0.35f, MinDistance: 1200, MaxDistance: 8000);

    /// <summary>
    /// Shared by the blend, which gets it by reference, and by the refresh methods here, so the
    /// order of writes within a frame matters.
    /// </summary>
    private WeatherState _state;
    private WeatherBlendComponent _blend = null!;
    private LightningComponent _lightning = null!;
    /// <summary>
    /// Null until SetCloudLayer is called; from then on it also applies to weathers set later.
    /// </summary>
    private (float Base, float Thickness)? _forcedDeck;
    private Camera? _lastCamera;
    private DateTime _solvedFor;
    private float _gradientTimer;

    /// <summary>
    /// Returns a reference, not a copy: a caller that keeps it sees the values of later frames.
    /// </summary>
    public ref readonly WeatherState State => ref _state;
    public int StateVersion { get; private set; }

    /// <summary>Changes whenever weather or time are set: see "Choice" in <see cref="WeatherClockSnapshot"/>.</summary>
    public int Revision { get; set; }
    /// <summary>
    /// Counts refreshes of the sky's colours and calls of SetCloudLayer, so it also rises when
    /// StateVersion does not.
    /// </summary>
    public int DerivedVersion { get; private set; }
    public PlanetFrame Planet { get; private set; }
    public bool IsBlending => _blend.IsTransitioning;
    public SkyClockComponent Clock { get; private set; } = null!;

    /// <summary>The weather that was last requested, even while it is still fading in.</summary>
    public WeatherAPI CurrentWeather => _blend.TargetWeather;

    /// <summary>The cloud variants of <see cref="CurrentWeather"/>.</summary>
    public (string? Clouds, string? Upper) CloudLooks => _blend.TargetLooks;
    public double CloudWindOffsetKm { get; set; }

    public override void OnActivate()
    {
        Clock = AddChild<SkyClockComponent, SkyClockComponentConfig>(new(TimeProgressModeAPI.None));
        _blend = AddChild<WeatherBlendComponent, WeatherBlendComponentConfig>(new(Config.Catalog));
        _lightning = AddChild<LightningComponent, LightningComponentConfig>(Strikes);
        // The children must exist by now, and the profile values must be in _state, because
        // Announce reads the clock, the blend and the deck's height.
        _blend.SetImmediate(WeatherAPI.ClearSky, ref _state);
        Announce(weatherChanged: true, timeChanged: true, activated: true);
    }

    public void Update(float dt)
    {
        Clock.Tick(dt);
        bool blending = _blend.Tick(dt, ref _state);
        // True in the frame in which Tick still reports a blend but the transition is over; the
        // forced deck then replaces the height and thickness that the blend left.
        if (blending && !_blend.IsTransitioning)
            WriteForcedDeck();

        // While paused the rate is 0, but the tick still receives the real dt.
        _lightning.Tick(dt, Clock.Paused ? 0 : _state.lightningRate);
        (_state.lightningFlash, _state.lightningDirection) = (_lightning.Flash, _lightning.Direction);
        (_state.lightningDistance, _state.lightningStrikeCount) = (_lightning.Distance, _lightning.StrikeCount);
        RefreshDerived(dt, force: false, blending);
    }

    /// <param name="transitionSeconds">Negative for the weather's own duration.</param>
    /// <param name="looks">The cloud variants; null lets the weather choose.</param>
    public void SetWeather(WeatherAPI weather, float transitionSeconds, (string? Clouds, string? Upper)? looks = null)
    {
        _blend.TransitionTo(weather, transitionSeconds, ref _state, looks);
        // Must follow TransitionTo, which gets _state by reference and may have written the
        // weather's own deck.
        WriteForcedDeck();
        Announce(weatherChanged: true);
    }

    public void SetDateTime(int year, int dayOfYear, int hour, int minute, int second)
    {
        Clock.SetDateTime(year, dayOfYear, hour, minute, second);
        Announce(timeChanged: true);
    }

    public void SetTimeOfDay(int hour, int minute)
    {
        Clock.SetTimeOfDay(hour, minute);
        Announce(timeChanged: true);
    }

    public void SetTimeProgressMode(TimeProgressModeAPI mode)
    {
        Clock.SetProgressMode(mode);
        Announce(timeChanged: true);
    }

    /// <summary>Sets the cloud deck's bottom and top, in place of the weather's own.</summary>
    public void SetCloudLayer(float bottomHeight, float topHeight)
    {
        // The thickness is at least 100 m: a bottom of 1500 and a top of 1550 are stored as 1500
        // and 100.
        _forcedDeck = (MathF.Max(bottomHeight, 0), MathF.Max(topHeight - bottomHeight, MinForcedDeckThickness));
        WriteForcedDeck();
        // No event is sent and Revision stays, since neither weather nor time was set.
        DerivedVersion++;
    }

    public void SetPaused(bool paused)
    {
        // Without this, a repeated call would send an event and give a new Revision though nothing
        // changed.
        if (Clock.Paused == paused)
            return;

        Clock.Paused = paused;
        Announce(timeChanged: true);
    }

    /// <summary>Lets this many seconds pass for the sky.</summary>
    public void PassTime(float seconds)
    {
        // Sends no event and leaves Revision alone; the forced refresh solves sun and moon even if
        // less than a second passes.
        Clock.Tick(seconds);
        RefreshDerived(seconds, force: true, blending: false);
    }

    public void SetCloudVariantSeed(int seed) => _blend.CloudVariantSeed = seed;

    /// <summary>
    /// Needed before activation, since the first Announce already measures the camera's altitude
    /// with it.
    /// </summary>
    protected override void OnInit() => Planet = new PlanetFrame(Config.Lighting.planetRadiusKm, Config.Lighting.atmosphereThicknessKm, Config.Lighting.seaLevelY);

    private void WriteForcedDeck()
    {
        if (_forcedDeck is { } deck)
            (_state.cloudBaseHeight, _state.cloudThickness) = deck;
    }

    private void Announce(bool weatherChanged = false, bool timeChanged = false, bool activated = false)
    {
        // Comes before the event, so that listeners read values that match the new weather and
        // time.
        RefreshDerived(0, force: true, blending: false);
        Revision = ++StateVersion;
        WeatherStateChangedEvent.Dispatch(CurrentWeather, weatherChanged, timeChanged, activated);
    }

    private void RefreshDerived(float dt, bool force, bool blending)
    {
        // Compares with the time last solved, not with the previous frame, so small steps add up
        // until they reach a second. The absolute difference also catches a clock set back.
        bool solves = force || (Clock.DateTime - _solvedFor).Duration() >= TimeSpan.FromSeconds(1);
        if (solves)
            Solve();

        (_state.elapsedSeconds, _state.dayFraction) = (Clock.ElapsedSeconds, Clock.DayFraction);
        // Summed as a double, because a large float offset would swallow the tiny step of one
        // frame.
        CloudWindOffsetKm += (Clock.Paused ? 0 : dt) * _state.windSpeed * Config.Lighting.cloudWindSpeedScale;
        _state.cloudWindOffsetKm = (float)CloudWindOffsetKm;
        FollowCamera();

        _gradientTimer += dt;
        // Colours are resolved in each frame of a blend, otherwise after a solve or 0.25 s: with a
        // dt of 0.02, in the 13th frame.
        if (!blending && !solves && _gradientTimer < GradientRefreshInterval)
            return;

        _gradientTimer = 0;
        WeatherGradient.Resolve(ref _state, Config.Lighting);
        DerivedVersion++;
    }

    private void Solve()
    {
        SkyLightingProfile lighting = Config.Lighting;
        _solvedFor = Clock.DateTime;
        (_state.sunDirection, _state.moonDirection, _state.solarElevation, _state.lunarElevation, _state.moonPhase, _state.starsRotation) =
            CelestialSolver.Solve(_solvedFor, lighting.latitude, lighting.longitude, lighting.utcOffsetHours);
        // Negative when full night lies lower than its start, which cancels the sign below: with a
        // start of -4 and full night at -14, an elevation of -9 gives -5 / -10 = 0.5. A span of
        // zero would divide by zero, so it yields 0.
        float dusk = lighting.nightFullElevation - lighting.nightStartElevation;
        _state.nightFactor = dusk == 0 ? 0 : Math.Clamp((_state.solarElevation - lighting.nightStartElevation) / dusk, 0, 1);
    }

    private void FollowCamera()
    {
        Camera? camera = WeatherSystem.GameCamera;
        if (camera != _lastCamera)
            _state.cameraEpoch++;
        _lastCamera = camera;

        // Without a camera, the altitude is that of sea level.
        float altitude = _state.cameraAltitudeKm = Planet.AltitudeKm(camera?.Transform.Position.Y ?? Planet.SeaLevelY);
        float bottom = _state.CloudBaseKm, thickness = _state.CloudThicknessKm;
        // Limits of the part of the deck between the two margins: with a base of 1.5 km, a
        // thickness of 2 km and margins of 0.1, they are 1.7 and 3.3 km.
        float lower = bottom + CloudRenderSettings.LayerEvalBottom * thickness, upper = bottom + (1 - CloudRenderSettings.LayerEvalTop) * thickness;
        const float Fade = CloudRenderSettings.LayerFadeKm;

        // Hysteresis: a camera at the limit would make the clouds flicker.
        _state.cameraInCloudLayer = altitude > bottom - (_state.cameraInCloudLayer ? CloudRenderSettings.DirectDemoteBelowKm : CloudRenderSettings.DirectPromoteBelowKm);
        // Also hysteresis: the flag sets at the upper limit and clears only at the lower one.
        _state.cameraAboveCloudLayer = _state.cameraAboveCloudLayer ? altitude > lower : altitude >= upper;
        _state.precipitationFactor = 1 - Past(bottom - 0.1f, bottom + Fade);
        // The product rises just below the lower limit and falls again just above the upper one.
        _state.cloudInsideFactor = Past(lower - Fade, lower) * (1 - Past(upper, upper + Fade));

        float Past(float from, float to) => WeatherState.SmoothStep01((altitude - from) / (to - from));
    }
}
