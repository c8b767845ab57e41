using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Vantrel.Player;

/// <summary>On Linux, the CPU time of this thread, so that a busy machine does not spoil the results.</summary>
internal static class ThreadClock
{
    private const int OfThread = 3;

    public static long Now
    {
        get
        {
            if (!OperatingSystem.IsLinux() || clock_gettime(OfThread, out Moment now) != 0)
                return Stopwatch.GetTimestamp();
            return (long)((now.Seconds + now.Nanoseconds * 1e-9) * Stopwatch.Frequency);
        }
    }

    [DllImport("libc")]
    private static extern int clock_gettime(int clock, out Moment now);

    [StructLayout(LayoutKind.Sequential)]
    private struct Moment
    {
        public nint Seconds, Nanoseconds;
    }
}
