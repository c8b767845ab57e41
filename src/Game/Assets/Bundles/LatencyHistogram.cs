namespace Vantrel.Core.AssetSystem;

/// <summary>Histogram of load times, on a logarithmic scale.</summary>
public sealed class LatencyHistogram
{
    /// <summary>Upper bounds of the buckets in milliseconds.</summary>
    private static readonly double[] Bounds = [0.5, 1, 2, 4, 8, 16, 32, 64, 128, 256, 512, 1024, 2048, 4096, double.PositiveInfinity];

    private readonly Lock _gate = new();
    private readonly long[] _counts = new long[Bounds.Length];

    public long TotalCount { get; private set; }
    public double SumMs { get; private set; }
    public double MaxMs { get; private set; }
    public double AverageMs => TotalCount == 0 ? 0 : SumMs / TotalCount;

    public void RecordMs(double ms)
    {
        double sample = ms > 0 ? ms : 0;
        lock (_gate)
        {
            _counts[Array.FindIndex(Bounds, bound => bound >= sample)]++;
            TotalCount++;
            SumMs += sample;
            MaxMs = Math.Max(MaxMs, sample);
        }
    }

    /// <summary>The upper bound of the bucket that holds this percentile; 0 without any loads.</summary>
    /// <param name="p">From 0 to 1.</param>
    public double Percentile(double p)
    {
        lock (_gate)
        {
            if (TotalCount == 0)
                return 0;

            long left = (long)Math.Ceiling(Math.Clamp(p, 0, 1) * TotalCount);
            int step = 0;
            while ((left -= _counts[step]) > 0)
                step++;
            return Bounds[step];
        }
    }

    public void Reset()
    {
        lock (_gate)
        {
            Array.Clear(_counts);
            (TotalCount, SumMs, MaxMs) = (0, 0, 0);
        }
    }
}
