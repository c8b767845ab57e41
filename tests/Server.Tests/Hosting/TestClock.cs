using Microsoft.Extensions.Time.Testing;

namespace Vantrel.Tests;

/// <summary>Time passes as the test says. As on any machine, somebody may also correct the date, which lets none pass.</summary>
internal sealed class TestClock(DateTimeOffset start) : FakeTimeProvider(start)
{
    public TimeSpan Correction { get; set; }

    public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Correction;

    public override long GetTimestamp() => base.GetUtcNow().Ticks;
}
