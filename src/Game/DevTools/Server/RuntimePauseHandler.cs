namespace Vantrel.Core.DebugServer;

/// <summary>
/// Pauses the game for programs, and advances it frame by frame. The game's clock and the sound stop. The UI and rendering
/// continue.
/// </summary>
public static class RuntimePauseHandler
{
    private static bool _paused;
    private static bool _stepPending;

    public static bool IsPaused => _paused;

    /// <summary>The time scale without this pause. If the player has paused the game, too, single steps still advance it.</summary>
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

    /// <summary>Called in each frame before the server, to override other changes of the time scale. Online battles are never paused.</summary>
    public static void Tick()
    {
        if (!GameDataManager.Allows(CommandScope.Offline))
            Reset();
        if (!_paused)
            return;

        GameTime.Scale = _stepPending ? Speed : 0;
        _stepPending = false;
    }

    /// <summary>Ends the pause. Called when the server stops or an online battle begins.</summary>
    public static void Reset()
    {
        if (_paused)
            Resume();
    }
}
