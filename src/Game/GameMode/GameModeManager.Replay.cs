using Vantrel.Core.Replay;

namespace Vantrel.Core;

// Control of the replay that is being played.
public sealed partial class GameModeManager
{
    /// <summary>Playback controls for the viewer; null in any other mode.</summary>
    public IReplayPlaybackControl? ReplayPlaybackControl { get; private set; }

    public void SetReplayPlaybackControl(IReplayPlaybackControl? control) => ReplayPlaybackControl = control;
}
