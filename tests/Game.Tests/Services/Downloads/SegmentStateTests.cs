/*
 * Checks how SegmentState counts and hands out the pieces of a download, and how SegmentHostSet
 * chooses among mirrors, without a network. A piece is opened with BeginFetch, measured with
 * ReportProgress, then closed with EndFetch or MarkDone. The tests of the state run on a fake
 * clock that stands still until a test advances it.
 */
using Microsoft.Extensions.Time.Testing;
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Services;

public sealed class SegmentStateTests
{
    private const int MiB = 1 << 20;

    private readonly FakeTimeProvider _time = new();
    private readonly SegmentHost _slow = new("http://slow/"), _fast = new("http://fast/");

    [Fact]
    public void Two_fetches_of_one_piece_count_once()
    {
        SegmentState state = State(total: 2500, pieceSize: 1000);
        Assert.Equal([1000L, 1000, 500], Enumerable.Range(0, 3).Select(state.PieceLength));
        // Both fetches of piece 0 stay open at once. The piece counts with its furthest fetch, 500
        // and not 300 + 500; when that one ends unfinished, the count falls back to the 300 of the
        // other.
        SegmentFetch first = state.BeginFetch(0, _slow, default)!, second = state.BeginFetch(0, _fast, default)!;
        state.ReportProgress(0, first, 300, 0);
        Assert.Equal(500, state.ReportProgress(0, second, 500, 0));
        state.EndFetch(0, second);
        Assert.Equal(300, state.EstimateDownloaded);

        // Marking twice must not add the 1000 bytes twice. A finished piece also cancels the fetch
        // still running and accepts no new one.
        state.MarkDone(0);
        state.MarkDone(0);
        Assert.Equal(1000, state.EstimateDownloaded);
        Assert.True(first.Token.IsCancellationRequested);
        Assert.Null(state.BeginFetch(0, _fast, default));
    }

    // A slow mirror is sending a piece of 4 MiB; a fast one would need 2 s for the whole piece, and may take it over.
    [Theory]
    [InlineData(5, 1 * MiB, true)]       // 15 s to go
    [InlineData(5, 3.5 * MiB, false)]    // nearly there
    [InlineData(2, 0, false)]            // too young to judge
    [InlineData(4, 0, true)]             // nothing has arrived at all
    public void A_fast_mirror_takes_over_what_would_take_a_slow_one_much_longer(double age, double written, bool isStolen)
    {
        SegmentState state = State(total: 8 * MiB, pieceSize: 4 * MiB);
        SegmentFetch fetch = state.BeginFetch(1, _slow, default)!;
        _time.Advance(TimeSpan.FromSeconds(age));
        state.ReportProgress(1, fetch, (int)written, 0);
        // While its own speed is unknown, a mirror may not take anything over. The piece is then
        // -1, since 0 would be a valid index.
        Assert.Null(state.TryClaimSteal(_fast, default, out int piece));
        Assert.Equal(-1, piece);

        _fast.RecordThroughput(2 * MiB, 1);
        Assert.Equal(isStolen, state.TryClaimSteal(_fast, default, out piece) is not null);
        Assert.Equal(isStolen ? 1 : -1, piece);
        Assert.Null(state.TryClaimSteal(_fast, default, out _));   // two copies are enough
    }

    [Fact]
    public async Task Mirrors_are_used_by_what_they_can_do()
    {
        var hosts = new SegmentHostSet(["http://a/", "http://b/"], TimeProvider.System);
        Assert.Same(hosts[0], await hosts.PickAsync(null, 8, default));
        Assert.Same(hosts[1], await hosts.PickAsync(null, 8, default));   // the first mirror is busy, and its speed is not known yet

        hosts[0].RecordThroughput(10 * MiB, 1);
        hosts[1].RecordThroughput(MiB, 1);
        using var hit = new HttpResponseMessage();
        hosts[0].UpdateWarmth(hit);
        Assert.Equal((8, 0), (hosts[0].Capacity(8, 10 * MiB), hosts[1].Capacity(8, 10 * MiB)));
        Assert.Same(hosts[0], hosts.TryReserveFastest(8));
        // A cache miss cuts the fast mirror to one place, which the earlier picks still hold, and
        // the slow one has none.
        hit.Headers.Add("cf-cache-status", "MISS");
        hosts[0].UpdateWarmth(hit);
        Assert.Equal(1, hosts[0].Capacity(8, 10 * MiB));
        Assert.Null(hosts.TryReserveFastest(8));

        for (int i = 0; i < 3; i++)
            hosts[0].RegisterFailure();
        // Each failure halves the rate: 10, 5, 2.5, 1.25 MiB/s.
        Assert.Equal(10.0 * MiB / 8, hosts[0].Rate);
        hosts.Release(hosts[1]);
        // To avoid a mirror is a wish, not a ban: the other one is out after three failures.
        Assert.Same(hosts[1], await hosts.PickAsync(avoid: hosts[1], 8, default));
        for (int i = 0; i < 3; i++)
            hosts[1].RegisterFailure();
        Assert.Null(await hosts.PickAsync(null, 8, default));
    }

    private SegmentState State(long total, int pieceSize)
    {
        // Rounds up, so that a rest gets its own piece: (2500 + 999) / 1000 = 3.
        int count = (int)((total + pieceSize - 1) / pieceSize);
        return new SegmentState("unused", "unused", total, pieceSize, count, new uint[count], _time);
    }
}
