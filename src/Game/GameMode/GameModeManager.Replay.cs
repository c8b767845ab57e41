using Vantrel.Core.Replay;

namespace Vantrel.Core;

// The replay that is played, if any.
public sealed partial class GameModeManager
{
    /// <summary>What the viewer can do with it; null in any other mode.</summary>
    public IReplayPlaybackControl? ReplayPlaybackControl { get; private set; }

    public void SetReplayPlaybackControl(IReplayPlaybackControl? control) => ReplayPlaybackControl = control;
}
