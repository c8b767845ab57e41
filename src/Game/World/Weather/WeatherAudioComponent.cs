/*
 * Drives the looping sounds and the thunder from the shared WeatherState, which it only reads.
 * OnActivate starts three loops one after another. Update counts down the pending claps in every
 * call and, once the rain loop is valid, sends four global sound parameters at intervals.
 * OnDeactivate ends the lifetime before it stops the loops, so that one still loading is stopped
 * by StartBedAsync when it arrives.
 */
namespace Vantrel.Core;

public record struct WeatherAudioComponentConfig(IWeatherStateSource Source, WeatherCatalog Catalog);

/// <summary>Sounds of rain, wind, day and night, and thunder delayed by the speed of sound.</summary>
public sealed class WeatherAudioComponent : GameComponent<WeatherAudioComponentConfig>, INotPooled, IUpdatable
{
    public const float ParameterInterval = 0.1f, ParameterEpsilon = 0.002f, SoundSpeed = 340;
    public const int MaxPendingThunder = 6;

    /// <summary>
    /// A value of 0 or more differs from it by at least 1, so the first Push goes out even for 0.
    /// </summary>
    private const float NotSent = -1;

    private readonly List<(float Countdown, Vector3 Position)> _pending = new(MaxPendingThunder);
    private readonly Lifetime _life = new();
    private LoadEventRet _rainLoop, _windLoop, _ambienceLoop;
    private int _lastStrikeCount;
    private float _parameterTimer;
    private float _lastRain = NotSent, _lastWind = NotSent, _lastSnow = NotSent, _lastDaylight = NotSent;

    public override int UpdateOrder => ComponentOrder.Visual;

    public override void OnActivate()
    {
        // Takes over the present count, so that strikes from before the activation bring no
        // thunder.
        _lastStrikeCount = Config.Source.State.lightningStrikeCount;
        StartBedsAsync(Config.Catalog, _life.Begin()).Forget("Starting the sounds of the weather");
    }

    public void Update(float dt)
    {
        ref readonly WeatherState state = ref Config.Source.State;
        RollThunder(state, dt);
        // Until the rain loop is valid, the timer stands still and no parameter is sent. The timer
        // adds real time, while the thunder counts down with dt.
        if (!_rainLoop.IsValid || (_parameterTimer += GameTime.RealDelta) < ParameterInterval)
            return;

        _parameterTimer = 0;
        Push("weather_rain", state.audioRain * state.precipitationFactor, ref _lastRain);
        Push("weather_wind", state.audioWind, ref _lastWind);
        // Winter on the map counts as full snow even when none falls; without a map, the weather's
        // own snow decides.
        Push("weather_snow", MapDataManager.Instance.currentMap?.GetMapSeason() == MapData.Season.Winter ? 1 : state.snow * state.precipitationFactor, ref _lastSnow);
        Push("sky_daylight", 1 - state.nightFactor, ref _lastDaylight);
    }

    public override void OnDeactivate()
    {
        _life.End();
        Stop(_rainLoop, atOnce: false);
        Stop(_windLoop, atOnce: false);
        Stop(_ambienceLoop, atOnce: false);
        _rainLoop = _windLoop = _ambienceLoop = LoadEventRet.Invalid;
        base.OnDeactivate();
    }

    private static void Push(string parameter, float value, ref float last)
    {
        // Compares with the last value sent, so slow drift adds up: two steps of 0.0015 make 0.003
        // and are sent.
        if (MathF.Abs(value - last) >= ParameterEpsilon)
            SndxManager.Instance.SetGlobalParameter(parameter, last = value);
    }

    private static void Stop(LoadEventRet bed, bool atOnce)
    {
        if (bed.IsValid && SndxManager.IsValid)
            SndxManager.Instance.StopReleaseEvent(bed.Instance, atOnce);
    }

    /// <summary>Starts a loop. If the weather has ended during the loading, stops it again and throws.</summary>
    private static async Task<LoadEventRet> StartBedAsync(SoundEventRef sound, CancellationToken token)
    {
        LoadEventRet bed = await SndxManager.Instance.AsyncPostEvent(sound, Vector3.Zero, token);
        // OnDeactivate could not stop this loop, since no field holds it yet.
        if (token.IsCancellationRequested)
            Stop(bed, atOnce: true);
        token.ThrowIfCancellationRequested();
        return bed;
    }

    private async Task StartBedsAsync(WeatherCatalog catalog, CancellationToken token)
    {
        _rainLoop = await StartBedAsync(catalog.rainLoopEvent, token);
        _windLoop = await StartBedAsync(catalog.windLoopEvent, token);
        _ambienceLoop = await StartBedAsync(catalog.ambienceLoopEvent, token);
    }

    private void RollThunder(in WeatherState state, float dt)
    {
        // However far the count has risen, one clap is queued. With six pending there is none, and
        // the strike is not made up for later, as the count is taken over below regardless.
        if (state.lightningStrikeCount != _lastStrikeCount && _pending.Count < MaxPendingThunder)
        {
            Vector3 listener = WeatherSystem.GameCamera?.Transform.Position ?? Vector3.Zero;
            // At 1700 m the delay is 1700 / 340 = 5 s. The position is fixed at the strike, even
            // if the camera moves on.
            _pending.Add((state.lightningDistance / SoundSpeed, listener + state.lightningDirection * state.lightningDistance));
        }

        _lastStrikeCount = state.lightningStrikeCount;
        // Runs backwards, so that RemoveAt shifts only entries already handled.
        for (int i = _pending.Count - 1; i >= 0; i--)
        {
            (float countdown, Vector3 position) = _pending[i];
            _pending[i] = (countdown - dt, position);
            if (countdown > dt)
                continue;

            _pending.RemoveAt(i);
            SndxManager.Instance.AsyncPlayOneShot(Config.Catalog.thunderEvent, position);
        }
    }
}
