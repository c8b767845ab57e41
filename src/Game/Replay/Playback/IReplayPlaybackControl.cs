using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Playback controls for the viewer of a replay. Ticks are seconds since the start of the recording.</summary>
public interface IReplayPlaybackControl
{
    /// <summary>The vehicle that the viewer watches, or null.</summary>
    PropValue<BaseInitSystem?> FocusVehicle { get; }
    PropValue<EReplayCameraType> ReplayCameraType { get; }
    float GetTotalTick();
    float GetCurrentTick();

    /// <summary>0 while it is paused.</summary>
    float GetReplaySpeed();

    /// <param name="value">1 is the speed of the battle, 0 a pause.</param>
    /// <param name="isClamp">Whether to limit the value to the speeds at which a replay can run.</param>
    void ChangeReplaySpeed(float value, bool isClamp);
    void ToNextVehicle();
    void ToPreVehicle();

    /// <summary>Jumps to a second. Vehicles that have to be recreated appear a little later.</summary>
    void AsyncJumpToTick(int tick);

    /// <summary>The viewer's free camera; null until the replay has begun.</summary>
    FreeCamera? GetFreeCamera();
}

/// <summary>The state of the battle besides its vehicles, which a seek has to restore as well.</summary>
public interface IReplayModeStateSink
{
    /// <param name="keyframe">Null for the very beginning.</param>
    void OnSeekKeyframe(ReplayKeyframe? keyframe);
    void OnSeekStateEvent(ReplayEnvelope envelope);
}
