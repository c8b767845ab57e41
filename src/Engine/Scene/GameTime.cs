namespace Vantrel.Engine;

/// <summary>The time of the scene that runs on this thread, in seconds.</summary>
[LuaApi]
public static class GameTime
{
    /// <summary>Game time since the host began. It follows <see cref="Scale"/> and stands still in a pause.</summary>
    public static float Now => (float)SceneHost.Current.Now;

    /// <summary>Game time of this frame; within a physics step, the step.</summary>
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
