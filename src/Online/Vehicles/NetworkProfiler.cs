using System.Diagnostics;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>How much of each frame goes into messages and into following other players' vehicles.</summary>
public static class NetworkProfiler
{
    private static long _ticks;
    private static int _firstFrame;

    /// <summary>Counts like <see cref="Stopwatch.GetTimestamp"/>. One that stands still while the thread waits for a processor tells more.</summary>
    public static Func<long> Clock { get; set; } = Stopwatch.GetTimestamp;

    /// <summary>Milliseconds a frame since the last time.</summary>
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
