namespace Vantrel.Core;

/// <summary>Token bucket that limits all callers together to a rate in bytes a second. Any thread.</summary>
public sealed class ByteRateLimiter(TimeProvider? time = null)
{
    public const long Unlimited = long.MaxValue;

    /// <summary>Burst size in seconds of traffic, and the longest sleep between two checks.</summary>
    public const double MaxWaitSec = 0.25;
    public const long MinBurstBytes = 262144;

    private readonly TimeProvider _time = time ?? TimeProvider.System;
    private readonly Lock _gate = new();
    private long _limit = Unlimited;
    private double _tokens;
    private long? _lastRefill;

    /// <summary>Bytes a second. Any value below 1 means no limit.</summary>
    public long Limit
    {
        get => Interlocked.Read(ref _limit);
        set => Interlocked.Exchange(ref _limit, value < 1 ? Unlimited : value);
    }

    public bool IsLimited => Limit != Unlimited;

    /// <summary>Completes when the bucket has this many bytes, or there is no limit.</summary>
    public async ValueTask AcquireAsync(int bytes, CancellationToken token)
    {
        while (Limit is var limit && limit != Unlimited)
        {
            double wait;
            lock (_gate)
            {
                Refill(limit, bytes);
                if (_tokens >= bytes)
                {
                    _tokens -= bytes;
                    return;
                }

                wait = (bytes - _tokens) / limit;
            }

            await Task.Delay(TimeSpan.FromMilliseconds(Math.Max(1, (int)(Math.Min(wait, MaxWaitSec) * 1000))), _time, token).ConfigureAwait(false);
        }
    }

    private void Refill(long limit, int bytes)
    {
        long now = _time.GetTimestamp();
        double burst = Math.Max(Math.Max(limit * MaxWaitSec, MinBurstBytes), bytes);
        _tokens = _lastRefill is { } last ? Math.Min(burst, _tokens + _time.GetElapsedTime(last, now).TotalSeconds * limit) : burst;
        _lastRefill = now;
    }
}
