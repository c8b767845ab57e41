using System.Diagnostics;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Measures the time per frame for network messages and for synchronizing vehicles.</summary>
public static class NetworkProfiler
{
    private static long _ticks;
    private static int _firstFrame;

    /// <summary>
    /// The source of time stamps. It must count like <see cref="Stopwatch.GetTimestamp"/>. A clock that stands still while the thread waits
    /// for a processor is more precise.
    /// </summary>
    public static Func<long> Clock { get; set; } = Stopwatch.GetTimestamp;

    /// <summary>Milliseconds per frame since the last call.</summary>
    public static double ReadAndReset()
    {
        double mean = Stopwatch.GetElapsedTime(0, _ticks).TotalMilliseconds / Math.Max(GameTime.Frame - _firstFrame, 1);
        (_ticks, _firstFrame) = (0, GameTime.Frame);
        return mean;
    }

    public static ProfilerScope Begin() => new(Clock());

    public readonly struct ProfilerScope(long start) : IDisposable
    {
        public void Dispose() => _ticks += Clock() - start;
    }
}
