using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Restores the changes of the world, each at its time, also after a jump.</summary>
public sealed class ReplayWorldPlayback
{
    /// <summary>In metres: distance above and below a crater in which its ground is searched.</summary>
    private const float Reach = 5;

    /// <summary>Maximum flight time of a smoke grenade.</summary>
    private const float GrenadeSeconds = 6;

    private readonly ReplayPlaybackStream _stream;
    private readonly EventTrack<ReplayCrater> _craters;
    private readonly EventTrack<ReplayFall> _falls;
    private readonly EventTrack<ReplaySmoke> _smokes;
    private readonly EventTrack<ReplaySky> _skies;
    private readonly ConcurrencyLimit _clouds = new(), _grenades = new();
    private readonly HashSet<TerrainManager> _dug = [];
    private readonly List<FallingTrees> _woods = [];

    /// <summary>Buildings by position. Null until the map is loaded.</summary>
    private ILookup<Vector3, Building>? _buildings;
    private double _playbackMs;

    /// <summary>Whether the replay has jumped since the last frame.</summary>
    private bool _hasSeeked;

    /// <summary>The number of the recorded sky last set, to notice when the viewer chooses another; null without weather.</summary>
    private int? _sky;

    /// <summary>Whether the recorded sky was due before the weather system was ready, and must be applied again.</summary>
    private bool _awaitsWeather;

    public ReplayWorldPlayback(ReplayPlaybackStream stream)
    {
        _stream = stream;
        _craters = new EventTrack<ReplayCrater>(stream.Craters, Dig);
        _falls = new EventTrack<ReplayFall>(stream.Falls, Fell);
        _smokes = new EventTrack<ReplaySmoke>(stream.Smokes, LaySmoke);
        _skies = new EventTrack<ReplaySky>(stream.Skies, ShowSky) { AppliesOnlyLatest = true };
    }

    private static int? SkyNow => WeatherSystem.Instance.TryCapture(out WeatherClockSnapshot now) ? now.Choice : null;

    /// <summary>Finds the buildings and trees of the loaded map.</summary>
    public void Start()
    {
        Scene.Collect(_woods);
        List<Building> buildings = Scene.Collect<Building>();
        _buildings = buildings.ToLookup(static building => building.Transform.Position);
        if (_stream.KnowsWorld)
        {
            // Only records bring down buildings and trees: a vehicle whose pose is a hand's breadth off must not.
            buildings.ForEach(static building => building.Enabled = false);
            _woods.ForEach(static trees => trees.Enabled = false);
        }
    }

    /// <summary>Removes debris and smoke, as a jump in either direction changes their age.</summary>
    public void OnSeek()
    {
        _hasSeeked = true;
        BuildingCollapseManager.Instance.HideDebris();
        SmokeAreaManager.Instance.ClearSmokes();
        _clouds.Clear();
        _grenades.Clear();
        _smokes.Rewind();
        if (SkyNow == _sky)
            _skies.Rewind();
    }

    /// <summary>
    /// Applies craters, falls, smoke and sky up to this time. Called once a frame, when the vehicles are in place: in older replays,
    /// vehicles knock over what they touch.
    /// </summary>
    public void Tick(double playbackMs)
    {
        if (_buildings is null)
            return;

        if (playbackMs < _playbackMs)
            Rebuild(_buildings);
        _playbackMs = playbackMs;

        _craters.ApplyUpTo(playbackMs);
        _falls.ApplyUpTo(playbackMs);
        _smokes.ApplyUpTo(playbackMs);
        if (_awaitsWeather && WeatherSystem.IsReady)
        {
            _awaitsWeather = false;
            _skies.Rewind();
        }

        if (_skies.ApplyUpTo(playbackMs))
            _sky = SkyNow;
        _hasSeeked = false;
    }

    public void ThrowSmoke(ReplaySmokeThrown grenade)
    {
        Vector3 direction = grenade.Direction.ToPoint();
        bool isValid = Plausible.IsPosition(grenade.Position) && Plausible.IsPosition(grenade.Velocity) && MathF.Abs(direction.LengthSquared() - 1) < 0.01f &&
            grenade is { Distance: > 0 and < 1000, Scale: > 0 and < 10 };
        if (!isValid || !_grenades.TryAdd(_playbackMs, GrenadeSeconds))
            return;

        SmokeAreaManager.Instance.ThrowSmoke(new ThrowSmokeParameter
        {
            Position = BattleExtension.ToQuelt(grenade.Position!),
            Direction = direction,
            InheritVelocity = BattleExtension.ToQuelt(grenade.Velocity!),
            Distance = grenade.Distance,
            Scale = grenade.Scale
        });
    }

    /// <summary>Fills all craters and restores buildings and trees. <see cref="Tick"/> then applies the records again.</summary>
    private void Rebuild(ILookup<Vector3, Building> buildings)
    {
        foreach (TerrainManager ground in _dug)
            ground.FillCraters();
        foreach (Building building in buildings.SelectMany(static cell => cell))
            building.Restore();
        _woods.ForEach(static trees => trees.RestoreAll());
        _craters.Rewind();
        _falls.Rewind();
    }

    private void Dig(ReplayCrater crater, float age)
    {
        Vector3 position = BattleExtension.ToQuelt(crater.Position!);
        if (!Physics.Raycast(position + Vector3.UnitY * Reach, -Vector3.UnitY, out RayHit hit, 2 * Reach, 1 << SceneLayers.TerrainLayer) ||
            hit.Collider?.Object.Get<TerrainManager>() is not { } ground)
        {
            return;
        }

        ground.Dig(position, crater.Size);
        _dug.Add(ground);
    }

    private void Fell(ReplayFall fall, float age)
    {
        // Without a jump, show the fall from its beginning: at a high playback speed, its record may be some time old.
        age = _hasSeeked ? age : 0;
        (Vector3 position, Vector3 push) = (BattleExtension.ToQuelt(fall.Position!), BattleExtension.ToQuelt(fall.Push!));
        if (_buildings![position].FirstOrDefault(static building => !building.isDestroyed) is { } building)
            building.Fall(push, fall.Speed, age);
        else
            _woods.ForEach(trees => trees.Fell(position, push, fall.Speed, age));
    }

    private void LaySmoke(ReplaySmoke smoke, float age)
    {
        float left = smoke.Duration - smoke.Age - age;
        if (left <= 0 || !_clouds.TryAdd(_playbackMs, left))
            return;

        SmokeAreaManager.Instance.CreateSmoke(new CreateSmokeParameter
        {
            Position = BattleExtension.ToQuelt(smoke.Position!),
            Time = smoke.Age + age,
            Duration = smoke.Duration,
            Scale = smoke.Scale
        }).Forget("The smoke of a replay");
    }

    private void ShowSky(ReplaySky sky, float age)
    {
        _awaitsWeather = false;
        if (!sky.HasWeather)
        {
            DynamicWeatherManager.Instance.Withdraw();
            return;
        }

        if (!WeatherSystem.IsReady)
        {
            // Maps built by players bring their own weather, so it only has to be awaited.
            _awaitsWeather = true;
            if (!MapDataManager.Instance.IsDIYMap && DynamicWeatherManager.Instance.CanApply)
                DynamicWeatherManager.Instance.Apply().Forget("The weather of a replay");
            return;
        }

        TimeSpan time = TimeSpan.FromSeconds(sky.SecondOfDay);
        WeatherSystem.Instance.Restore(new WeatherClockSnapshot(
            (WeatherAPI)sky.Weather, sky.Year, sky.DayOfYear, time.Hours, time.Minutes, time.Seconds, (TimeProgressModeAPI)sky.ProgressMode, sky.IsPaused,
            sky.CloudVariant, sky.UpperVariant, sky.CloudWindOffsetKm, sky.ElapsedSeconds), age);
    }

    /// <summary>The events of one type, in chronological order.</summary>
    /// <param name="apply">Also receives the age of the event in seconds.</param>
    private sealed class EventTrack<T>(IReadOnlyList<(uint TimeMs, T Record)> records, Action<T, float> apply)
    {
        private int _next;

        /// <summary>
        /// Whether each event replaces the previous one, so that only the latest is applied. Scripts
        /// may set the hour in every frame.
        /// </summary>
        public bool AppliesOnlyLatest { get; init; }

        public void Rewind() => _next = 0;

        /// <returns>Whether any event was due.</returns>
        public bool ApplyUpTo(double playbackMs)
        {
            int first = _next;
            for (; IsDue(_next); _next++)
            {
                if (!AppliesOnlyLatest || !IsDue(_next + 1))
                    apply(records[_next].Record, (float)(playbackMs - records[_next].TimeMs) / 1000);
            }

            return _next > first;

            bool IsDue(int which) => which < records.Count && records[which].TimeMs <= playbackMs;
        }
    }

    /// <summary>Limits the number of simultaneous temporary objects: a damaged file could contain any number.</summary>
    private sealed class ConcurrencyLimit
    {
        private const int MaxItems = 256;

        private readonly List<double> _ends = [];

        public void Clear() => _ends.Clear();

        public bool TryAdd(double nowMs, float seconds)
        {
            _ends.RemoveAll(end => end <= nowMs);
            if (_ends.Count >= MaxItems)
                return false;

            _ends.Add(nowMs + seconds * 1000);
            return true;
        }
    }
}
