namespace Vantrel.Server;

/// <summary>Clock for timeouts: the machine's date may be set back, and an hour's wait would become two.</summary>
internal static class MonotonicClock
{
    public static TimeSpan MonotonicNow(this TimeProvider time) => time.GetElapsedTime(0);
}
