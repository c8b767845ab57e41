using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Vantrel.Bench;

/// <summary>CPU time of this thread, so that other load on the machine does not count. Wall-clock time on systems other than Linux.</summary>
internal static class ThreadCpuClock
{
    private const int OfThisThread = 3;

    public static double Milliseconds
    {
        get
        {
            if (!OperatingSystem.IsLinux())
                return Stopwatch.GetElapsedTime(0).TotalMilliseconds;

            clock_gettime(OfThisThread, out Moment moment);
            return moment.Seconds * 1e3 + moment.Nanoseconds / 1e6;
        }
    }

    [DllImport("libc")]
    private static extern int clock_gettime(int clock, out Moment moment);

    private struct Moment
    {
        public nint Seconds;
        public nint Nanoseconds;
    }
}
