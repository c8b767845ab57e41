using System.Runtime.InteropServices;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Lobby;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>
/// The records of a replay during playback. Vehicle poses, the bulk, are only in memory around the playback
/// time; everything else is loaded once.
/// </summary>
public sealed partial class ReplayPlaybackStream
{
    /// <summary>In metres; more than the crater of any built-in weapon.</summary>
    private const float MaxCraterSize = 100;

    /// <summary>Upper limits far beyond any real smoke grenade: in seconds, and in the records' unit.</summary>
    private const float MaxSmokeDuration = 600, MaxSmokeScale = 10;

    /// <summary>Upper limit for the drift of clouds in kilometres, and for the elapsed time of a sky in seconds.</summary>
    private const double MaxSkyValue = 1e9;

    /// <summary>In milliseconds after the first vehicle appeared. Weather that begins later was switched on during the battle.</summary>
    private const uint FirstMomentsMs = 10_000;

    /// <summary>First invalid year of a sky: from then on, the calendar might end during the replay.</summary>
    private const int LastYear = 9000;

    private readonly List<ReplayEnvelope> _events = [];

    /// <summary>The keyframes, each with the index of the first event after it.</summary>
    private readonly List<(uint TimeMs, ReplayKeyframe Keyframe, int NextEvent)> _keyframes = [];
    private readonly List<(uint TimeMs, ReplayCameraControlFrame Frame)> _cameraFrames = [];
    private readonly Dictionary<long, List<(uint TimeMs, ReplayProjectilePose Pose)>> _projectilePoses = [];
    private readonly Dictionary<long, ReplayPoseTimeline<ReplayProjectilePose>> _projectileTracks = [];
    private readonly List<ReplayEnvelope> _vehicleDesigns = [];
    private readonly List<(uint TimeMs, ReplayCrater)> _craters = [];
    private readonly List<(uint TimeMs, ReplayFall)> _falls = [];
    private readonly List<(uint TimeMs, ReplaySmoke)> _smokes = [];
    private readonly List<(uint TimeMs, ReplaySky Sky)> _skies = [];
    private ReplayFileReader? _reader;
    private uint? _firstSpawnMs;
    private int _cursor;

    /// <summary>The header of the file; null while no file is loaded.</summary>
    public ReplayHeader? Header { get; private set; }

    /// <summary>The map as it was, if players have built it. Older files do not have it.</summary>
    public DIYMapUserDefined? MapDesign { get; private set; }

    // Changes of the world in the battle, in chronological order.
    public IReadOnlyList<(uint TimeMs, ReplayCrater Crater)> Craters => _craters;
    public IReadOnlyList<(uint TimeMs, ReplayFall Fall)> Falls => _falls;
    public IReadOnlyList<(uint TimeMs, ReplaySmoke Smoke)> Smokes => _smokes;
    public IReadOnlyList<(uint TimeMs, ReplaySky Sky)> Skies => _skies;

    /// <summary>Whether the file records sky, smoke and falls. Older files do not; craters were added a little earlier.</summary>
    public bool KnowsWorld => _skies.Count > 0;

    /// <summary>Time of the last record.</summary>
    public uint TotalMs { get; private set; }

    /// <summary>Time at which the first vehicle appeared; 0 if there is none.</summary>
    public uint DefaultPlaybackStartMs => _firstSpawnMs ?? 0;

    /// <summary>
    /// Reads a file, on any thread; the stream must not be used until it returns. A file that cannot be played is logged, and the
    /// stream stays empty, as it does after a cancellation.
    /// </summary>
    public bool Load(string filePath, CancellationToken token = default)
    {
        Clear();
        try
        {
            _reader = new ReplayFileReader(new FileStream(filePath, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete));
            Header = _reader.Header;
            TotalMs = _reader.Index.Chunks is [.., var last] ? last.EndMs : 0;
            foreach (ReplayEnvelope envelope in _reader.ReadAll())
            {
                token.ThrowIfCancellationRequested();
                AddRecord(envelope);
            }

            BackdateFirstWeather();
            if (_cameraFrames.Count == 0)
                throw new BadDataException("Replay does not contain a camera timeline");
            EnsurePoseWindow(0);
            return true;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException or OperationCanceledException)
        {
            Clear();
            if (e is not OperationCanceledException)
                GameLog.Error(LogModule.GameMode, $"Failed to load replay {filePath}: {e.Message}");
            return false;
        }
    }

    public void Clear()
    {
        Header = null;
        MapDesign = null;
        TotalMs = 0;
        _firstSpawnMs = null;
        _cursor = 0;
        _reader?.Dispose();
        _reader = null;
        _events.Clear();
        _cameraFrames.Clear();
        _keyframes.Clear();
        _projectilePoses.Clear();
        _projectileTracks.Clear();
        _vehicleDesigns.Clear();
        _craters.Clear();
        _falls.Clear();
        _smokes.Clear();
        _skies.Clear();
        ClearPoses();
    }

    /// <summary>Hands on the next events up to a time, in the order of the file.</summary>
    public void PumpEvents(double playbackMs, Action<ReplayEnvelope> handler)
    {
        for (; _cursor < _events.Count && playbackMs >= _events[_cursor].TimeMs; _cursor++)
            handler(_events[_cursor]);
    }

    public bool IsExhausted(double playbackMs) => _cursor >= _events.Count && playbackMs >= TotalMs;

    /// <summary>Continues playback after the records of this time, or right after its keyframe if it has one: records may follow that.</summary>
    public void SeekCursorTo(uint fromMs)
    {
        int next = _keyframes.FindLastIndex(keyframe => keyframe.TimeMs == fromMs) is >= 0 and var made
            ? _keyframes[made].NextEvent
            : _events.FindIndex(envelope => envelope.TimeMs > fromMs);
        _cursor = next < 0 ? _events.Count : next;
    }

    public void ResetCursor() => _cursor = 0;

    /// <summary>The last keyframe up to a time, or null.</summary>
    public ReplayKeyframe? GetKeyframeAt(uint targetMs, out uint keyframeMs)
    {
        ReplayKeyframe? found = null;
        keyframeMs = 0;
        foreach ((uint timeMs, ReplayKeyframe keyframe, _) in _keyframes)
        {
            if (timeMs > targetMs)
                break;
            (keyframeMs, found) = (timeMs, keyframe);
        }

        return found;
    }

    public List<(uint TimeMs, ReplayCameraControlFrame Frame)> GetCameraTimeline() => _cameraFrames;

    /// <summary>
    /// The design of a vehicle by its number in the file; null if there is none. Throws
    /// <see cref="BadDataException"/> if it is damaged.
    /// </summary>
    public DIYUserDefined? GetVehicleDesign(int number) =>
        number > 0 && number <= _vehicleDesigns.Count ? ReplayFileFormat.DecodeBody<RoomUserDefined>(_vehicleDesigns[number - 1]).ToQuelt() : null;

    /// <summary>Whether the flight of this projectile was recorded.</summary>
    public bool HasProjectile(long bulletUid) => _projectilePoses.ContainsKey(bulletUid);

    /// <summary>Whether the recorded flight of this projectile was over before a time.</summary>
    public bool HasProjectileEnded(long bulletUid, double playbackMs) =>
        _projectilePoses.TryGetValue(bulletUid, out List<(uint TimeMs, ReplayProjectilePose)>? poses) && poses[^1].TimeMs < playbackMs;

    public bool TrySampleProjectile(long bulletUid, double playbackMs, out ReplayProjectilePose from, out ReplayProjectilePose to, out float progress)
    {
        if (!_projectileTracks.TryGetValue(bulletUid, out ReplayPoseTimeline<ReplayProjectilePose>? track))
        {
            track = new ReplayPoseTimeline<ReplayProjectilePose>();
            if (_projectilePoses.TryGetValue(bulletUid, out List<(uint, ReplayProjectilePose)>? poses))
            {
                track.Configure(poses);
                _projectileTracks.Add(bulletUid, track);
            }
        }

        return track.TrySample(playbackMs, out from, out to, out progress);
    }

    private void AddRecord(ReplayEnvelope envelope)
    {
        switch ((ReplayMsgType)envelope.MsgType)
        {
            case var _ when ReplayFileFormat.IsVehiclePose(envelope):
                break;

            case ReplayMsgType.ReplayMsgTypeKeyframe:
                _keyframes.Add((envelope.TimeMs, ReplayFileFormat.DecodeBody<ReplayKeyframe>(envelope), _events.Count));
                break;

            case ReplayMsgType.ReplayMsgTypeCameraControl:
                var frame = ReplayFileFormat.DecodeBody<ReplayCameraControlFrame>(envelope);
                if (Plausible.IsPose(frame.WorldPosition, frame.WorldRotation))
                    _cameraFrames.Add((envelope.TimeMs, frame));
                break;

            case ReplayMsgType.ReplayMsgTypeProjectilePose:
                var pose = ReplayFileFormat.DecodeBody<ReplayProjectilePose>(envelope);
                if (Plausible.IsPose(pose.Position, pose.Rotation))
                    ListOf(_projectilePoses, pose.BulletUid).Add((envelope.TimeMs, pose));
                break;

            case ReplayMsgType.ReplayMsgTypeCrater:
                var crater = ReplayFileFormat.DecodeBody<ReplayCrater>(envelope);
                if (crater is { Size: > 0 and < MaxCraterSize } && Plausible.IsPosition(crater.Position))
                    _craters.Add((envelope.TimeMs, crater));
                break;

            case ReplayMsgType.ReplayMsgTypeFall:
                var fall = ReplayFileFormat.DecodeBody<ReplayFall>(envelope);
                if (Plausible.IsPosition(fall.Position) && Plausible.IsPosition(fall.Push))
                    _falls.Add((envelope.TimeMs, fall));
                break;

            case ReplayMsgType.ReplayMsgTypeSmoke:
                var smoke = ReplayFileFormat.DecodeBody<ReplaySmoke>(envelope);
                if (smoke is { Age: >= 0, Duration: > 0 and < MaxSmokeDuration, Scale: > 0 and < MaxSmokeScale } && Plausible.IsPosition(smoke.Position))
                    _smokes.Add((envelope.TimeMs, smoke));
                break;

            case ReplayMsgType.ReplayMsgTypeSky:
                AddSky(envelope.TimeMs, ReplayFileFormat.DecodeBody<ReplaySky>(envelope));
                break;

            case ReplayMsgType.ReplayMsgTypeMapDesign:
                MapDesign ??= ReplayFileFormat.DecodeBody<RoomMapUserDefined>(envelope).ToQuelt();
                break;

            case ReplayMsgType.ReplayMsgTypeVehicleDesign:
                _vehicleDesigns.Add(envelope);
                break;

            case ReplayMsgType.ReplayMsgTypeVehicleSpawned:
                _firstSpawnMs ??= envelope.TimeMs;
                goto default;

            default:
                _events.Add(envelope);
                break;
        }
    }

    /// <summary>Adds a sky. Replaces one of the same time: in a pause, the player may try several for a photo.</summary>
    private void AddSky(uint timeMs, ReplaySky sky)
    {
        if (_skies is [.., var last] && last.TimeMs == timeMs)
            _skies.RemoveAt(_skies.Count - 1);
        if (sky.Year < LastYear && Math.Abs(sky.CloudWindOffsetKm) < MaxSkyValue && Math.Abs(sky.ElapsedSeconds) < MaxSkyValue)
            _skies.Add((timeMs, sky));
    }

    /// <summary>Moves the weather of the first moments to the beginning of the replay: in a battle, it arrives a moment after the start.</summary>
    private void BackdateFirstWeather()
    {
        int first = _skies.FindIndex(static known => known.Sky.HasWeather);
        if (first < 0 || _skies[first].TimeMs > DefaultPlaybackStartMs + FirstMomentsMs)
            return;

        _skies[first] = (0, _skies[first].Sky);
        _skies.RemoveRange(0, first);
    }

    private static List<T> ListOf<TKey, T>(Dictionary<TKey, List<T>> lists, TKey key) where TKey : notnull =>
        CollectionsMarshal.GetValueRefOrAddDefault(lists, key, out _) ??= [];
}
