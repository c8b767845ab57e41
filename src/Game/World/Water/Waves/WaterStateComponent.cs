/*
 * Keeps the sea in step with wind, time and camera, and packs the waves of the frame for drawing
 * and height queries. Update depends on its order: time, wave sets and origin are settled first,
 * then the buffer is filled, and the height at the camera is read from that buffer last.
 * ReloadTuning must have generated the current set before it is packed, and ApplyTier supplies the
 * layout and the number of waves per set.
 */
namespace Vantrel.Core;

/// <summary>State of the sea in this frame. 2D vectors are (x, z).</summary>
public struct WaterState
{
    public float seaLevel;
    public Vector2 windDirection;
    public float windSpeed;
    public float rain;
    /// <summary>
    /// Double, since the wave phase is reduced to one turn in double precision; a float would lose
    /// fractions of a second as time grows.
    /// </summary>
    public double elapsedSeconds;
    public Vector3 cameraPosition, cameraForward;

    /// <summary>Magnification relative to the default view; at least 1 once there is a camera.</summary>
    public float magnification;
    public float cameraSurfaceHeight;

    /// <summary>Height of the camera above the water; negative under water.</summary>
    public float cameraWaterHeight;
    public bool isCameraUnderwater;

    /// <summary>The centre of the rings, and origin of the wave phases.</summary>
    public Vector2 origin;
    public float significantWaveHeight;
    public float foamThreshold, foamStrength;
}

public interface IWaterStateSource
{
    ref readonly WaterState State { get; }
    WaterWaveBuffer Waves { get; }

    /// <summary>Number of <see cref="Waves"/> that are drawn.</summary>
    int VisibleWaveCount { get; }
    WaterClipmapLayout Layout { get; }
}

public readonly record struct WaterStateComponentConfig(WaterTuning Tuning, float SeaLevel);

/// <summary>
/// Updates the sea's state from wind, time and camera, and owns the waves. When the wind turns, a new
/// wave set fades in over the old one.
/// </summary>
public sealed class WaterStateComponent : GameComponent<WaterStateComponentConfig>, INotPooled, IWaterStateSource, IUpdatable
{
    /// <summary>
    /// The query evaluates once before it starts to count, so 2 means three evaluations of the
    /// waves.
    /// </summary>
    private const int HeightIterations = 2;

    /// <summary>Vertical field of view, in degrees, below which a view counts as magnified.</summary>
    private const float DefaultFieldOfViewDegrees = 32.7f;

    private WaterState _state;
    private WaterWaveSet _current = new(), _previous = new();
    private float _crossfade = 1;
    private int _generation;
    private int _visibleWaves = WaterWaveSet.WaveCount;
    private double _localClock;
    private (Vector2 Direction, float Speed)? _windOverride;
    private float _lastWindSpeed = -1;

    public override int UpdateOrder => 0;
    public ref readonly WaterState State => ref _state;
    public WaterWaveBuffer Waves { get; } = new();
    public int VisibleWaveCount { get; private set; }
    public WaterClipmapLayout Layout { get; private set; }
    public bool IsCrossfading => _crossfade < 1;
    public bool HasWindOverride => _windOverride is not null;

    private static IWeatherStateSource? Weather => WeatherSystem.IsReady ? WeatherSystem.Instance.StateSource : null;
    private WaterTuning Tuning => Config.Tuning;

    public override void OnActivate()
    {
        // Comes first, because Update packs the current set, which holds no waves until it is
        // generated.
        ReloadTuning();
        Update(0);
    }

    public void Update(float dt)
    {
        (_state.windDirection, _state.windSpeed) = ResolveWind();
        FollowTime(dt);
        FollowWind();
        if (CamManager.Instance.GetGameCamera() is { IsGone: false } camera)
        {
            (_state.cameraPosition, _state.cameraForward) = (camera.Transform.Position, camera.Transform.Forward);
            // Ratio of the tangents of the half angles. A field of view of 10 degrees gives 0.293
            // / 0.087, about 3.4; views wider than 32.7 degrees are held at 1.
            _state.magnification = MathF.Max(MathF.Tan(DefaultFieldOfViewDegrees / 2 * Turn.ToRadians) / MathF.Tan(camera.FieldOfView / 2 * Turn.ToRadians), 1);
        }

        Vector3 eye = _state.cameraPosition;
        // The origin jumps in steps of the grid. Pack adds it to the phase, so the waves stay in
        // place when it does.
        _state.origin = WaterClipmapLayout.SnapToGrid(new Vector2(eye.X, eye.Z), Tuning.baseSpacing);
        Waves.Fill(_current, _crossfade, _previous, 1 - _crossfade, _state.elapsedSeconds, _state.origin);
        // The buffer mixes both sets by wavelength, so a fade needs twice the count. Near its end
        // the limit applies: at a previous weight of 0.0005 the buffer holds 16 waves, though 2 *
        // 12 asks for 24.
        VisibleWaveCount = Math.Min(Waves.Count, IsCrossfading ? 2 * _visibleWaves : _visibleWaves);

        _state.cameraSurfaceHeight = _state.seaLevel + SampleHeight(eye.X - _state.origin.X, eye.Z - _state.origin.Y, 0, out _);
        _state.cameraWaterHeight = eye.Y - _state.cameraSurfaceHeight;
        _state.isCameraUnderwater = _state.cameraWaterHeight < 0;
    }

    public void ApplyTier(in WaterQualityTier tier)
    {
        Layout = new WaterClipmapLayout(Tuning.baseSpacing, tier.ringCount, tier.ringCells);
        _visibleWaves = tier.visibleWaves;
    }

    public void SetSeaLevel(float seaLevel) => _state.seaLevel = seaLevel;
    public void OverrideWind(Vector2 direction, float speed) => _windOverride = (WeatherState.Heading(direction, Vector2.UnitX), speed);
    public void ClearWindOverride() => _windOverride = null;

    /// <summary>Generates new waves at once.</summary>
    public void ReloadTuning()
    {
        (Vector2 direction, _lastWindSpeed) = ResolveWind();
        _current.Generate(Tuning.seed + _generation, direction, _lastWindSpeed, Tuning);
        _crossfade = 1;
    }

    /// <summary>Height above sea level, at a position relative to the origin. Short waves fade with the distance as in the picture.</summary>
    public float SampleHeight(float localX, float localZ, float minWavelength, out Vector3 normal)
    {
        var local = new Vector2(localX, localZ);
        Layout.Attenuation(local, out float spacing, out float fade);
        return WaterGerstner.SampleHeight(Waves.A, Waves.B, VisibleWaveCount, local, spacing, fade, minWavelength, HeightIterations, out normal);
    }

    protected override void OnInit() => _state.seaLevel = Config.SeaLevel;

    private (Vector2 Direction, float Speed) ResolveWind()
    {
        // An override wins over the weather, and the weather over the defaults of the tuning.
        if (_windOverride is { } forced)
            return forced;

        Vector2 usual = WeatherState.Heading(Tuning.defaultWindDirection, Vector2.UnitX);
        return Weather is { } weather ? (WeatherState.Heading(weather.State.windDirection, usual), weather.State.WindMetresPerSecond) : (usual, Tuning.defaultWindSpeed);
    }

    /// <summary>
    /// Without weather, a local clock adds up dt; it stands still while the weather supplies the
    /// time.
    /// </summary>
    private void FollowTime(float dt) =>
        (_state.elapsedSeconds, _state.rain) = Weather is { } weather ? (weather.State.elapsedSeconds, weather.State.rain) : (_localClock += dt, 0);

    private void FollowWind()
    {
        float speed = _state.windSpeed;
        // A turn during a fade waits until the fade is over. The angle is measured from the
        // direction the set was generated for, so slow turns add up.
        if (!IsCrossfading && Turn.Between(new Vector3(_state.windDirection, 0), new Vector3(_current.BaseWindDirection, 0)) > Tuning.crossfadeAngleDeg)
        {
            (_current, _previous) = (_previous, _current);
            _generation++;
            // Overwrites the set just swapped in. It also sets the fade to 1, so the 0 has to be
            // assigned afterwards.
            ReloadTuning();
            _crossfade = 0;
        }

        // Advances by GameTime.RealDelta and not by dt. A fade begun above takes its first step
        // here.
        if (IsCrossfading)
            _crossfade = float.MinNumber(_crossfade + GameTime.RealDelta / Tuning.crossfadeSeconds, 1);

        // A new speed needs no new set: directions, wavelengths and phases stay, and the
        // amplitudes alone are recomputed.
        if (speed != _lastWindSpeed)
        {
            _lastWindSpeed = speed;
            _current.UpdateAmplitudes(speed, Tuning);
            if (IsCrossfading)
                _previous.UpdateAmplitudes(speed, Tuning);
        }

        (_state.significantWaveHeight, _state.foamThreshold, _state.foamStrength) = (_current.SignificantWaveHeight, Tuning.foamJacobianThreshold, Tuning.FoamAt(speed));
    }
}
