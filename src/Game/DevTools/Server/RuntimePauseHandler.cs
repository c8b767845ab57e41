namespace Vantrel.Core.DebugServer;

/// <summary>
/// Freezes the battle for programs that look at it, and lets it go on by single frames. The game's clock stands still; screens and
/// pictures go on, or nobody could ask for the end of the pause.
/// </summary>
public static class RuntimePauseHandler
{
    private static bool _paused;
    private static bool _stepPending;

    public static bool IsPaused => _paused;

    /// <summary>As it would be without the pause. Who steps through a game that the player has paused as well wants it to move all the same.</summary>
    private static float Speed => TimeScaleManager.IsValid && TimeScaleManager.Instance.Wanted is > 0 and var wanted ? wanted : 1;

    public static void HandlePause(DebugRequest request)
    {
        if (_paused)
        {
            DebugHttpHelper.SendText(request, "Already paused");
            return;
        }

        Pause();
        DebugHttpHelper.SendText(request, "Paused (global time scale is 0; per-frame updates, UI and rendering keep running)");
    }

    public static void HandleUnpause(DebugRequest request)
    {
        if (!_paused)
        {
            DebugHttpHelper.SendText(request, "Not paused");
            return;
        }

        Resume();
        DebugHttpHelper.SendText(request, $"Resumed ({GameTime.Scale:F2})");
    }

    public static void HandleStep(DebugRequest request)
    {
        if (!_paused)
            Pause();
        _stepPending = true;
        DebugHttpHelper.SendText(request, "Stepping one frame (simulation advances once, then freezes again)");
    }

    public static void Pause()
    {
        GameTime.Scale = 0;
        SceneHost.Current.Service<AudioService>().IsPaused = true;
        _paused = true;
    }

    public static void Resume()
    {
        GameTime.Scale = Speed;
        SceneHost.Current.Service<AudioService>().IsPaused = false;
        _paused = _stepPending = false;
    }

    /// <summary>Each frame, before the server answers. Whatever the game has made of its clock meanwhile does not count. A battle online waits for nobody.</summary>
    public static void Tick()
    {
        if (!GameDataManager.Allows(CommandScope.Offline))
            Reset();
        if (!_paused)
            return;

        GameTime.Scale = _stepPending ? Speed : 0;
        _stepPending = false;
    }

    /// <summary>Nobody is left who could end the pause.</summary>
    public static void Reset()
    {
        if (_paused)
            Resume();
    }
}
