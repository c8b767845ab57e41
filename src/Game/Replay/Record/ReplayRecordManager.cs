using GServerSharedLibs.Message.Recycle;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>
/// Records the running battle into a file. The trackers of the units and the handlers here publish
/// records; a separate thread writes them.
/// </summary>
public sealed partial class ReplayRecordManager : IManager<ReplayRecordManager>
{
    /// <summary>Interval of keyframes, at which seeks start.</summary>
    private const float KeyframeIntervalSeconds = 10;

    /// <summary>How long the game waits for the completion of the file.</summary>
    private const int FinalizeTimeoutMs = 3000;

    private static Task? _warmUp;

    private readonly List<IReplayModeStateProvider> _modeStateProviders = [];
    private readonly List<IReplayVehicleTracker> _trackers = [];

    /// <summary>Listeners that exist for the duration of a recording.</summary>
    private readonly Listener _battle = new();
    private RecordSession? _session;
    private double _clockOriginSeconds;
    private float _keyframeTimer;
    private float _modeStateTimer;

    public bool IsRecording => _session is not null;

    /// <summary>Seconds between two recorded poses of a ground vehicle or ship.</summary>
    public float PoseIntervalSeconds { get; private set; }

    /// <summary>Milliseconds since the recording began, in game time: it stands still in a pause.</summary>
    public uint ClockMs => (uint)CurrentTimeMs;

    /// <summary>Number of records that wait to be written to the file.</summary>
    internal int PendingCount => _session?.PendingCount ?? 0;

    internal IReadOnlyList<IReplayVehicleTracker> Trackers => _trackers;

    private double CurrentTimeMs => IsRecording ? Math.Max(0, (SceneHost.Current.Now - _clockOriginSeconds) * 1000) : 0;

    /// <summary>Prepares all kinds of records in the background. Otherwise the first seconds of a recording would cost the game its pace.</summary>
    public static void WarmUp()
    {
        if (_warmUp is not null)
            return;

        _warmUp = Work.Run(static () => Wire.Warm(typeof(ReplayHeader)));
        _warmUp.Forget("Preparing the records of replays");
    }

    /// <summary>Starts a recording, unless one is running. If the file cannot be created, this is logged and nothing is recorded.</summary>
    /// <param name="header">The recording takes ownership.</param>
    public void StartRecord(ReplayHeader header, int poseIntervalMs, IReadOnlyList<IReplayModeStateProvider> modeStateProviders)
    {
        if (IsRecording || TryCreateFile(header.Title, out string path) is not { } file)
            return;

        _session = new RecordSession(file, path, header);
        _clockOriginSeconds = SceneHost.Current.Now;
        _keyframeTimer = _modeStateTimer = 0;
        PoseIntervalSeconds = poseIntervalMs / 1000f;
        ResetCapture();
        foreach (IReplayModeStateProvider provider in modeStateProviders)
        {
            provider.Reset();
            _modeStateProviders.Add(provider);
        }

        RecordMap();
        ListenToBattle();
        TrackExistingVehicles();
        SampleModeState();
    }

    /// <summary>Ends the recording, if there is one. Without any view of the player it is discarded, as it could not be played.</summary>
    public void EndRecord()
    {
        if (_session is not { } session)
            return;

        bool isKept = _lastCameraControl is not null;

        _battle.StopAllListening();
        for (int i = _trackers.Count - 1; i >= 0; i--)
            _trackers[i].Detach();
        _trackers.Clear();
        foreach (IReplayModeStateProvider provider in _modeStateProviders)
            provider.Reset();
        _modeStateProviders.Clear();
        ResetCapture();
        _session = null;

        bool isFinished = session.End(FinalizeTimeoutMs, isKept);
        if (!isFinished)
            GameLog.Error(LogModule.System, "Replay finalize still running, detached");
        if (session.Failure is { } failure)
        {
            TellFailure(session.Title, failure);
            isKept = false;
        }

        if (isFinished && !isKept)
            TryDeleteFailedRecording(session.FilePath);
        if (isFinished)
            TrimReplaysToRetentionLimit(session.FinishedPath);
    }

    /// <summary>Records an event. The recorder takes ownership of the record.</summary>
    public void Publish<T>(ReplayMsgType type, T record) where T : WireRecord =>
        _session?.Enqueue(new RecordSession.Entry(ClockMs, type, record, ReplayWriteInvoker<T>.Action, null));

    /// <summary>
    /// Records an event by a record from <see cref="RecycleMessageManager"/>, which gets it back whether it is written or not.
    /// </summary>
    public void PublishPooled<T>(ReplayMsgType type, T record) where T : WireRecord, IRecyclableMessage
    {
        var entry = new RecordSession.Entry(ClockMs, type, record, ReplayPooledWriteInvoker<T>.Action, ReplayPooledWriteInvoker<T>.Release);
        if (_session is null)
            entry.Release();
        else
            _session.Enqueue(entry);
    }

    public void RegisterTracker(IReplayVehicleTracker tracker) => _trackers.Add(tracker);
    public void UnregisterTracker(IReplayVehicleTracker tracker) => _trackers.Remove(tracker);

    protected override void OnCreated()
    {
        base.OnCreated();
        Object.Add<ReplayCameraHook>();
    }

    protected override void OnPhysicsStep(float step) => TickStep(step);

    /// <summary>Completes the file when the game is closed in the middle of a battle, so that the recording up to then can be watched.</summary>
    protected override void OnApplicationWillQuit()
    {
        EndRecord();
        base.OnApplicationWillQuit();
    }

    internal void TickStep(float step)
    {
        if (_session is null)
            return;

        if (_session.Failure is not null)
        {
            EndRecord();
            return;
        }

        _keyframeTimer += step;
        if (_keyframeTimer >= KeyframeIntervalSeconds)
        {
            _keyframeTimer -= KeyframeIntervalSeconds;
            WriteKeyframe();
        }

        _modeStateTimer += step;
        if (_modeStateTimer >= PoseIntervalSeconds)
        {
            _modeStateTimer -= PoseIntervalSeconds;
            SampleModeState();
        }

        SampleProjectileTick(step);
    }

    private void SampleModeState()
    {
        foreach (IReplayModeStateProvider provider in _modeStateProviders)
            provider.Sample(this);
    }
}
