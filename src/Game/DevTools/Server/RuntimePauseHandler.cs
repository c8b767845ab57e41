namespace Vantrel.Core.DebugServer;

/// <summary>
/// Freezes the battle for programs that look at it, and lets it go on by single frames. The game's clock stands still; screens and
/// pictures go on, or nobody could ask for the end of the pause.
/// </summary>
public static class RuntimePauseHandler
{
    private static bool _paused;
    private static bool _stepPending;
    private static float _savedTimeScale = 1;

    public static bool IsPaused => _paused;

    private static float Speed => _savedTimeScale > 0 ? _savedTimeScale : 1;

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
        _savedTimeScale = GameTime.Scale;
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

    /// <summary>Each frame, before the server answers. Whatever the game has made of its clock meanwhile does not count.</summary>
    public static void Tick()
    {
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
