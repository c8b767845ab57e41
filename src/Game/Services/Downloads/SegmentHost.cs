namespace Vantrel.Core;

/// <summary>
/// One mirror of a transfer: its smoothed throughput, and its failures, three of which in a row disable it. Any thread, except for
/// <see cref="Active"/>, which the lock of the <see cref="SegmentHostSet"/> protects.
/// </summary>
public sealed class SegmentHost(string url)
{
    private const int ConsecutiveFailureLimit = 3;

    /// <summary>A mirror slower than this fraction of the fastest one usually gets no work.</summary>
    private const double OutclassedRateRatio = 0.2;
    private const double RateAlpha = 0.5, FailureRateDecay = 0.5;

    private static readonly string[] CacheHitStatuses = ["HIT", "STALE", "UPDATING", "REVALIDATED"];

    private int _consecutiveFailures;
    private long _rateBits;
    private volatile bool _warm;

    public string Url { get; } = url;

    /// <summary>Name of the mirror in the log.</summary>
    public string Name { get; } = new Uri(url).Host;

    /// <summary>Number of fetches that it serves now.</summary>
    public int Active { get; set; }

    /// <summary>Whether the mirror has failed too often. It gets no work then.</summary>
    public bool Disabled => Volatile.Read(ref _consecutiveFailures) >= ConsecutiveFailureLimit;

    /// <summary>Estimated bytes a second; 0 until measured.</summary>
    public double Rate => BitConverter.Int64BitsToDouble(Interlocked.Read(ref _rateBits));

    public void RegisterFailure()
    {
        Interlocked.Increment(ref _consecutiveFailures);
        SetRate(Rate * FailureRateDecay);
    }

    public void RegisterSuccess() => Interlocked.Exchange(ref _consecutiveFailures, 0);

    public void RecordThroughput(long bytes, double seconds)
    {
        if (seconds <= 0)
            return;

        double sample = bytes / seconds, rate = Rate;
        SetRate(rate <= 0 ? sample : rate + (sample - rate) * RateAlpha);
    }

    /// <summary>Notes whether the mirror has the file in its cache, or must fetch it from its origin first.</summary>
    public void UpdateWarmth(HttpResponseMessage response)
    {
        string? status = response.Headers.TryGetValues("cf-cache-status", out IEnumerable<string>? values) ? values.FirstOrDefault() : null;
        _warm = string.IsNullOrEmpty(status) || CacheHitStatuses.Contains(status, StringComparer.OrdinalIgnoreCase);
    }

    /// <summary>Number of fetches that the mirror may serve at once.</summary>
    public int Capacity(int maxParallel, double bestRate)
    {
        if (Disabled)
            return 0;

        // If the limit of the throttle decides the speed, all mirrors look slow, so none is left out for that reason.
        bool isOutclassed = Rate > 0 && bestRate > 0 && Rate < OutclassedRateRatio * bestRate && !DownloadThrottle.CapBinding;
        return isOutclassed ? 0 : _warm ? maxParallel : 1;
    }

    private void SetRate(double rate) => Interlocked.Exchange(ref _rateBits, BitConverter.DoubleToInt64Bits(rate));
}
