namespace Vantrel.Core;

/// <summary>One mirror of a transfer, and how well it has done so far. The set changes <see cref="Active"/>, any thread the rest.</summary>
public sealed class SegmentHost(string url)
{
    private const int ConsecutiveFailureLimit = 3;

    /// <summary>A mirror slower than this share of the fastest one gets nothing to do.</summary>
    private const double OutclassedRateRatio = 0.2;
    private const double RateAlpha = 0.5, FailureRateDecay = 0.5;

    private static readonly string[] CacheHitStatuses = ["HIT", "STALE", "UPDATING", "REVALIDATED"];

    private int _consecutiveFailures;
    private long _rateBits;
    private volatile bool _warm;

    public string Url { get; } = url;

    /// <summary>For the log.</summary>
    public string Name { get; } = new Uri(url).Host;

    /// <summary>Fetches that it serves now.</summary>
    public int Active { get; set; }

    /// <summary>For good: it gets no more chance to succeed.</summary>
    public bool Disabled => Volatile.Read(ref _consecutiveFailures) >= ConsecutiveFailureLimit;

    /// <summary>Bytes a second, smoothed. 0 until measured.</summary>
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

    /// <summary>Whether it has the file at hand, or has to get it from elsewhere first.</summary>
    public void UpdateWarmth(HttpResponseMessage response)
    {
        string? status = response.Headers.TryGetValues("cf-cache-status", out IEnumerable<string>? values) ? values.FirstOrDefault() : null;
        _warm = string.IsNullOrEmpty(status) || CacheHitStatuses.Contains(status, StringComparer.OrdinalIgnoreCase);
    }

    /// <summary>So many fetches may it serve at once.</summary>
    public int Capacity(int maxParallel, double bestRate)
    {
        if (Disabled)
            return 0;

        // Under a limit of our own all look slow.
        bool isOutclassed = Rate > 0 && bestRate > 0 && Rate < OutclassedRateRatio * bestRate && !DownloadThrottle.CapBinding;
        return isOutclassed ? 0 : _warm ? maxParallel : 1;
    }

    private void SetRate(double rate) => Interlocked.Exchange(ref _rateBits, BitConverter.DoubleToInt64Bits(rate));
}
