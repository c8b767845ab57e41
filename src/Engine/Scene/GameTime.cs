namespace Vantrel.Engine;

/// <summary>The time of the scene that runs on this thread, in seconds.</summary>
/// <remarks>
/// There are four clocks. Ask who is waiting:
/// <list type="bullet">
/// <item>Game time is for everything in the game: movement, rules, effects, and messages about them that disappear after a while. It is
/// <see cref="Now"/>, <see cref="Delta"/>, <see cref="Vantrel.Engine.Frame.Delay"/>, and the time that components get in their hooks and
/// ticks.</item>
/// <item>Real time is for everything that goes on during a pause: screens, notices, clicks, the network, the freeing of memory, and visuals
/// that the player may change meanwhile. It is <see cref="RealNow"/>, <see cref="RealDelta"/>,
/// <see cref="Vantrel.Engine.Frame.DelayReal"/> and ticks in real time. With a stepped clock, it advances only with frames, so that two runs are
/// equal.</item>
/// <item><see cref="Played"/> is for what players are credited with: time in a battle, time in the game.</item>
/// <item>The calendar, <see cref="DateTime.UtcNow"/>, is for dates that are shown or written down.</item>
/// </list>
/// A stopwatch is for measuring work, not for the rules of the game.
/// </remarks>
[LuaApi]
public static class GameTime
{
    /// <summary>Game time since the host began. It follows <see cref="Scale"/> and stands still in a pause.</summary>
    public static float Now => (float)SceneHost.Current.Now;

    /// <summary>
    /// <see cref="Now"/> in full precision. After some hours <see cref="Now"/> goes in steps of milliseconds: too coarse for the
    /// pauses of quick guns, and for motion that is computed from its start time.
    /// </summary>
    [NotForLua]
    public static double Exact => SceneHost.Current.Now;

    /// <summary>Game time of this frame; within a physics step, the length of the step.</summary>
    public static float Delta => (float)SceneHost.Current.Delta;

    /// <summary>Length of a physics step.</summary>
    public static float Step => SceneHost.PhysicsStep;

    /// <summary>How fast game time passes; 1 is as fast as real time, 0 stops it.</summary>
    [NotForLua]
    public static float Scale
    {
        get => (float)SceneHost.Current.TimeScale;
        set => SceneHost.Current.TimeScale = float.IsFinite(value) ? Math.Max(0, value) : 1;
    }

    /// <summary>Number of this frame; the first is 1.</summary>
    public static int Frame => SceneHost.Current.FrameNumber;

    public static float RealNow => (float)SceneHost.Current.RealNow;
    public static float RealDelta => (float)SceneHost.Current.RealDelta;

    /// <summary>Real time that was played: it stands still in a pause, but neither slow motion nor a fast replay changes it.</summary>
    public static double Played => SceneHost.Current.Played;
}
