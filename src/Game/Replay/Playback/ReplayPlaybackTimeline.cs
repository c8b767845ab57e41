using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>
/// The clock of a replay. It follows the game's own: a faster replay is a faster game. Seeks start at an earlier keyframe or at the
/// beginning.
/// </summary>
public sealed class ReplayPlaybackTimeline(ReplayPlaybackStream stream, ReplayPlaybackVehicleManager vehicleManager, IReplayModeStateSink? modeSink)
{
    private const float MinPlaybackSpeed = 0.25f, MaxPlaybackSpeed = 8;

    private float _replaySpeed = 1;

    /// <summary>Milliseconds since the start of the recording.</summary>
    public double PlaybackMs { get; private set; }

    /// <summary>Whether the replay has begun and has not ended. Also true at speed 0.</summary>
    public bool IsPlaying { get; private set; }

    /// <summary>Starts playback at the moment when the first vehicle appears.</summary>
    public void Start() => SeekFromBeginning(stream.DefaultPlaybackStartMs);

    public float GetReplaySpeed() => _replaySpeed;
    public float GetTotalTick() => stream.TotalMs / 1000f;
    public float GetCurrentTick() => (float)(PlaybackMs / 1000);
    public void Advance(double deltaMs) => PlaybackMs += deltaMs;
    public void Pause() => IsPlaying = false;

    public void ChangeReplaySpeed(float value, bool isClamp)
    {
        _replaySpeed = isClamp ? Math.Clamp(value, MinPlaybackSpeed, MaxPlaybackSpeed) : value;
        TimeScaleManager.Instance.AddTimeScale(this, _replaySpeed, ETimeScaleType.Game);
    }

    public void AsyncJumpToTick(int tick) => SeekFromKeyframe((uint)Math.Clamp(tick, 0, (int)(stream.TotalMs / 1000)) * 1000);

    public void SeekFromKeyframe(uint targetMs)
    {
        // Keyframes lack the wrecks that disappear after some seconds. Those of aircraft last longest, so the seek starts that much
        // earlier.
        ReplayKeyframe? keyframe = stream.GetKeyframeAt((uint)Math.Max(0, targetMs - BattleFlightPawn.WreckSeconds * 1000L), out uint keyframeMs);
        ApplySeek(keyframe, keyframeMs, targetMs);
    }

    public void SeekFromBeginning(uint targetMs) => ApplySeek(null, 0, targetMs);

    public void OnExit()
    {
        IsPlaying = false;
        TimeScaleManager.Instance.RemoveTimeScale(this);
    }

    private void ApplySeek(ReplayKeyframe? keyframe, uint keyframeMs, uint targetMs)
    {
        vehicleManager.RebuildFromKeyframe(keyframe, keyframeMs, targetMs);
        modeSink?.OnSeekKeyframe(keyframe);

        if (keyframe is null)
            stream.ResetCursor();
        else
            stream.SeekCursorTo(keyframeMs);
        stream.PumpEvents(targetMs, OnSeekEvent);
        PlaybackMs = targetMs;
        IsPlaying = true;
    }

    /// <summary>Applies a record during a seek. A damaged one must not stop the seek halfway.</summary>
    private void OnSeekEvent(ReplayEnvelope envelope)
    {
        try
        {
            vehicleManager.ApplyStateEvent(envelope);
            modeSink?.OnSeekStateEvent(envelope);
        }
        catch (Exception e)
        {
            GameLog.ErrorWithCause(LogModule.GameMode, $"Failed to process replay event {envelope.MsgType}: {e.Message}", e);
        }
    }
}
