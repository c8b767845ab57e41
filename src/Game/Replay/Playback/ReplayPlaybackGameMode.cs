using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Plays a replay as a battle without rules. The viewer is a free camera without a team.</summary>
public sealed partial class ReplayPlaybackGameMode : BaseGameMode, IReplayPlaybackControl, IReplayModeStateSink, ICaptureZoneMarkerMode
{
    /// <summary>The replay goes on for this long after its last record: many battles end with a kill.</summary>
    private const int AftermathMs = 3000;

    private readonly ReplayEventRouter _eventRouter = new();
    private readonly HashSet<uint> _unroutedTypes = [];
    private readonly ReplayPlaybackStream _stream = new();
    private readonly ReplayPlaybackCameraManager _cameraManager = new();
    private readonly ReplayPlaybackVehicleManager _vehicleManager;
    private readonly ReplayProjectilePlaybackManager _projectileManager;
    private readonly ReplayWorldPlayback _world;
    private readonly ReplayPlaybackTimeline _timeline;
    private readonly CancellationTokenSource _lifetime = new();

    // The player's own team and damage mode, which are restored for the next battle.
    private TeamManager.Team _teamBefore;
    private EDamageMode _damageModeBefore;
    private bool _hasFailed;

    /// <param name="replayFilePath">The full path.</param>
    public ReplayPlaybackGameMode(string replayFilePath)
    {
        ReplayFilePath = replayFilePath;
        _vehicleManager = new ReplayPlaybackVehicleManager(_stream, _cameraManager);
        _projectileManager = new ReplayProjectilePlaybackManager(_stream);
        _world = new ReplayWorldPlayback(_stream);
        _timeline = new ReplayPlaybackTimeline(_stream, _vehicleManager, this);
        RegisterRoutes();
    }

    public string ReplayFilePath { get; }
    public ReplayPlaybackVehicleManager Vehicles => _vehicleManager;

    public PropValue<BaseInitSystem?> FocusVehicle => _cameraManager.FocusVehicle;
    public PropValue<EReplayCameraType> ReplayCameraType => _cameraManager.ReplayCameraType;
    public float GetTotalTick() => _timeline.GetTotalTick();
    public float GetCurrentTick() => _timeline.GetCurrentTick();
    public float GetReplaySpeed() => _timeline.GetReplaySpeed();
    public void ChangeReplaySpeed(float value, bool isClamp) => _timeline.ChangeReplaySpeed(value, isClamp);
    public void ToNextVehicle() => _cameraManager.ToNextVehicle();
    public void ToPreVehicle() => _cameraManager.ToPreVehicle();
    public FreeCamera? GetFreeCamera() => _cameraManager.GetFreeCamera();

    public void AsyncJumpToTick(int tick)
    {
        // The screen may ask before the replay has begun, and after it has turned out to be damaged.
        if (GetFreeCamera() is not null && !_hasFailed)
            _timeline.AsyncJumpToTick(tick);
    }

    public override bool IsOfflineMode() => true;
    public override bool IsReplayPlaybackMode() => true;
    public override bool IsLockPlayerMouseInput() => false;
    public override bool HasBattleReward() => false;

    /// <summary>Whether the player's own weather is shown: only in older replays, as newer ones contain the weather of the battle.</summary>
    public override bool IsEnableDynamicWeather() => !_stream.KnowsWorld;

    /// <summary>Off, since the vehicles of a replay do not belong to players of the running game.</summary>
    public override bool CanShowTeam() => false;

    /// <summary>The clock above the battlefield shows the replay's time, also after a jump.</summary>
    public override float GetPassTime() => GetCurrentTick();

    public override void OnStartNode()
    {
        base.OnStartNode();
        (_teamBefore, _damageModeBefore) = (GameDataManager.PlayerTeam, GameDataManager.DamageMode);
        GameModeManager.Instance.SetReplayPlaybackControl(this);
        SceneHost.Current.Service<DisplayService>().Display.FullSpeedInBackground = true;   // also plays behind another window
        JobScheduleRunner.Instance.OnBeforeSchedule += StepPlayback;
        InitializeAsync().Forget("Loading a replay");
    }

    public override void OnFrameUpdated()
    {
        _cameraManager.OnFrameUpdated();
        _cameraManager.ApplyFinalOutput(_timeline.PlaybackMs);
    }

    public override void OnExitMode()
    {
        // A file that is still being read is closed by its reading task.
        _lifetime.Cancel();
        if (JobScheduleRunner.IsValid)
            JobScheduleRunner.Instance.OnBeforeSchedule -= StepPlayback;
        GameModeManager.Instance.SetReplayPlaybackControl(null);
        SceneHost.Current.Service<DisplayService>().Display.FullSpeedInBackground = false;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.REPLAY_PLAYBACK_OVERLAY);
        _cameraManager.OnExit();
        _timeline.OnExit();
        _vehicleManager.OnExit();
        _projectileManager.OnExit();
        if (_isLoaded)
            _stream.Clear();
        ClearZones();
        (GameDataManager.PlayerTeam, GameDataManager.DamageMode, GameDataManager.showEnemyTag) = (_teamBefore, _damageModeBefore, false);
        CommonDataManager.Instance.GetGameModeSetting().ApplyGameModeSetting();
        base.OnExitMode();
    }

    private void StepPlayback()
    {
        if (_hasFailed)
            return;

        try
        {
            if (_timeline.IsPlaying)
                Advance();
            _vehicleManager.Tick(_timeline.PlaybackMs);
            _projectileManager.Tick(_timeline.PlaybackMs);
            _world.Tick(_timeline.PlaybackMs);
        }
        catch (Exception e) when (e is BadDataException or IOException)
        {
            GameLog.Error(LogModule.GameMode, $"Replay {ReplayFilePath} is damaged at {_timeline.GetCurrentTick():0.0} s: {e.Message}");
            Fail(LocalizationManager.Get("ReplayLoadFailed"));
        }
    }

    private void Advance()
    {
        _timeline.Advance(GameTime.Delta * 1000.0);
        _stream.PumpEvents(_timeline.PlaybackMs, ProcessEvent);
        if (!_stream.IsExhausted(_timeline.PlaybackMs - AftermathMs))
            return;

        _timeline.Pause();
        GameDialog.ShowConfirm(LocalizationManager.Get("ReplayEnded"), _ =>
        {
            // The viewer may have jumped back before closing the message, so that the replay is running again.
            if (!_timeline.IsPlaying)
                LeaveReplay();
        }, hasCancel: false);
    }

    private void ProcessEvent(ReplayEnvelope envelope)
    {
        var type = (ReplayMsgType)envelope.MsgType;
        try
        {
            if (!_vehicleManager.TryHandlePlayback(type, envelope) && !_eventRouter.TryHandlePlayback(type, envelope) && _unroutedTypes.Add(envelope.MsgType))
                GameLog.Error(LogModule.GameMode, $"Replay message {type} has no playback route; it is recorded but never replayed");
        }
        catch (Exception e)
        {
            GameLog.ErrorWithCause(LogModule.GameMode, $"Failed to process replay event {envelope.MsgType}: {e.Message}", e);
        }
    }

    /// <summary>Tells the viewer, and takes them back to the garage.</summary>
    private void Fail(string message)
    {
        _hasFailed = true;
        GameDialog.Tell(message);
        LeaveReplay();
    }

    /// <summary>Ends the replay, unless the viewer has left it by other ways, and may be in another battle.</summary>
    private void LeaveReplay()
    {
        if (GameModeManager.Instance.GetGameMode() == this)
            GameModeManager.Instance.ExitGameMode();
    }
}
