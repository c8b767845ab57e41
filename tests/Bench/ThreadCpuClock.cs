using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Vantrel.Bench;

/// <summary>Time that a processor has worked for this thread: what else the machine has to do does not count. Elsewhere than on Linux, time on the wall.</summary>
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
