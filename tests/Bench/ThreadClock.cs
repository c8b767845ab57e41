using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Vantrel.Bench;

/// <summary>How long this thread has worked. On a busy machine the wall clock counts the work of others, too.</summary>
internal static class ThreadClock
{
    private const int OfThisThread = 3;

    /// <summary>In milliseconds. Elsewhere than on Linux it is the wall clock after all.</summary>
    public static double Now => OperatingSystem.IsLinux() && clock_gettime(OfThisThread, out Time time) == 0
        ? time.Seconds * 1e3 + time.Nanoseconds / 1e6 : Stopwatch.GetTimestamp() * 1e3 / Stopwatch.Frequency;

    [DllImport("libc")]
    private static extern int clock_gettime(int clock, out Time time);

    private struct Time
    {
        public long Seconds, Nanoseconds;
    }
}
