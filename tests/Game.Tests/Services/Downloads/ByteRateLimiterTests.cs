/*
 * Measures the byte rate limiter on a clock that skips its waits, so that ten seconds of
 * throttling pass almost at once.
 */
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Services;

public sealed class ByteRateLimiterTests
{
    [Fact]
    public async Task The_limit_holds_within_a_tenth()
    {
        var time = new JumpingTime();
        var limiter = new ByteRateLimiter(time) { Limit = 1 << 20 };
        // The first bytes, below a second's worth, go through without a wait.
        Assert.True(limiter.AcquireAsync(300_000, default).IsCompletedSuccessfully);

        for (int i = 0; i < 80; i++)
            await limiter.AcquireAsync(128 << 10, default);
        // 80 times 128 KiB are 10 MiB, which take about 10 seconds at 1 MiB per second.
        Assert.InRange(time.GetElapsedTime(0).TotalSeconds, 9, 11);

        limiter.Limit = 0;
        Assert.False(limiter.IsLimited);
        Assert.True(limiter.AcquireAsync(int.MaxValue, default).IsCompletedSuccessfully);
    }

    /// <summary>A clock that jumps: each wait ends at once, and the time advances by its length.</summary>
    private sealed class JumpingTime : TimeProvider
    {
        private long _now;

        /// <summary>
        /// One unit of _now is a tick, so the due time can be added as it is.
        /// </summary>
        public override long TimestampFrequency => TimeSpan.TicksPerSecond;
        public override long GetTimestamp() => _now;

        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            _now += dueTime.Ticks;
            return base.CreateTimer(callback, state, TimeSpan.Zero, period);
        }
    }
}
