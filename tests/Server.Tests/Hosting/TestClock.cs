using Microsoft.Extensions.Time.Testing;

namespace Vantrel.Tests;

/// <summary>A clock for tests. Its date can be corrected, as on any machine, without any time passing.</summary>
internal sealed class TestClock(DateTimeOffset start) : FakeTimeProvider(start)
{
    public TimeSpan Correction { get; set; }

    public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Correction;

    public override long GetTimestamp() => base.GetUtcNow().Ticks;
}
