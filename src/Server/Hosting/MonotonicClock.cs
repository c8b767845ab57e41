namespace Vantrel.Server;

/// <summary>Clock for timeouts, independent of the machine's date: if that were set back by an hour, an hour's wait would become two.</summary>
internal static class MonotonicClock
{
    public static TimeSpan MonotonicNow(this TimeProvider time) => time.GetElapsedTime(0);
}
