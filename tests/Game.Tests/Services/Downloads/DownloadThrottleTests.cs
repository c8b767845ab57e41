/*
 * Tests the connection slots of the download throttle and the manager that sets its limits from
 * frame times. Frames plays the part of the game loop: it reports transferred bytes and ticks the
 * manager with a made-up time. The manager then writes its decision into the static
 * DownloadThrottle, where the tests read it. That state outlives a test, so Dispose puts the
 * defaults back.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Services;

public sealed class DownloadThrottleTests : IDisposable
{
    private const long MiB = 1 << 20;

    private readonly HeadlessGame _game = HeadlessGame.Start(seed: 1, static () => Vantrel.Engine.Scene.Create("throttle").Add<DownloadThrottleManager>());
    /// <summary>
    /// Carried on from one Frames call to the next, so the manager sees a single clock that never
    /// runs backwards.
    /// </summary>
    private double _now = 100;

    private static DownloadThrottleManager Throttle => DownloadThrottleManager.Instance;

    public void Dispose()
    {
        DownloadThrottle.Transfer.Limit = DownloadThrottle.Verify.Limit = 0;
        DownloadThrottle.MaxConnections = DownloadThrottle.DefaultMaxConnections;
        DownloadThrottle.CapBinding = false;
        _game.Dispose();
    }

    [Fact]
    public void So_many_connections_and_no_more()
    {
        // Zero is raised to 1, so downloads can't be stopped altogether by this setting.
        DownloadThrottle.MaxConnections = 0;
        Assert.True(DownloadThrottle.AcquireConnectionAsync(default).IsCompletedSuccessfully);
        Task second = DownloadThrottle.AcquireConnectionAsync(default);
        using var cancel = new CancellationTokenSource();
        Task third = DownloadThrottle.AcquireConnectionAsync(cancel.Token);
        cancel.Cancel();
        // A cancelled waiter leaves the queue without taking a slot, so the slot released next
        // goes to the second one.
        Assert.True(SpinWait.SpinUntil(() => third.IsCanceled, 10_000));
        Assert.Equal((1, 1, false), (DownloadThrottle.MaxConnections, DownloadThrottle.ActiveConnections, second.IsCompleted));

        DownloadThrottle.ReleaseConnection();
        Assert.True(SpinWait.SpinUntil(() => second.IsCompletedSuccessfully, 10_000));
        DownloadThrottle.ReleaseConnection();
        Assert.Equal(0, DownloadThrottle.ActiveConnections);
    }

    [Fact]
    public void Downloads_give_way_to_slow_frames_and_get_their_speed_back()
    {
        // An open connection is held throughout the try block; Idle is expected only after its
        // release.
        Assert.True(DownloadThrottle.AcquireConnectionAsync(default).IsCompletedSuccessfully);
        try
        {
            // Two seconds of slow frames are not enough to limit a download. The third brings the
            // limit, at a half to about three quarters of the 4 MiB per second being transferred.
            Frames(seconds: 2, frameMs: 25, bytesPerSecond: 4 * MiB);
            Assert.Equal((DownloadThrottleManager.Tier.Menu, DownloadThrottleManager.Unlimited), (Throttle.CurrentTier, Throttle.AppliedBytesPerSecond));
            Frames(1, 25, 4 * MiB);
            Assert.InRange(Throttle.AppliedBytesPerSecond, 2 * MiB, 3.1 * MiB);
            Assert.Equal(6, DownloadThrottle.MaxConnections);

            // Something other than the download makes the frames slow, so the limit is lifted.
            Frames(9, 25, MiB);
            Assert.Equal(DownloadThrottleManager.Unlimited, Throttle.AppliedBytesPerSecond);
            Assert.Contains("exempt=2", Throttle.Describe());
            // The exemption doesn't last: within 31 more seconds of slow frames the limit is back.
            // Then 12 seconds of fast frames lift it.
            Frames(31, 25, 4 * MiB);
            Assert.NotEqual(DownloadThrottleManager.Unlimited, Throttle.AppliedBytesPerSecond);
            Frames(12, 10, 4 * MiB);
            Assert.Equal(DownloadThrottleManager.Unlimited, Throttle.AppliedBytesPerSecond);

            // The low frame rate of a game in the background must not limit the download.
            var display = (HeadlessDisplay)SceneHost.Current.Service<DisplayService>().Display;
            display.Focused = false;
            Frames(10, 100, 4 * MiB);
            Assert.Equal(DownloadThrottleManager.Unlimited, Throttle.AppliedBytesPerSecond);
            display.Focused = true;

            // Battle limits apply within a tenth of a second, even though frames are fast and
            // nothing is transferred.
            Frames(0.1, 10, 0, isInBattle: true);
            Assert.Equal((MiB, 1, 16 * MiB), (DownloadThrottle.Transfer.Limit, DownloadThrottle.MaxConnections, DownloadThrottle.Verify.Limit));
            Throttle.HandleGmCommand("dllimit 2.5");
            // Command names ignore case. A negative value is refused with the usage text and
            // leaves the 2.5 in force, which is 5 * MiB / 2 bytes.
            Throttle.HandleGmCommand("DlLimit -1");
            Assert.Equal("[DlLimit] usage: DlLimit [auto|<MB/s>]", _game.Errors[^1]);
            Frames(0.1, 10, 0, isInBattle: true);
            Assert.Equal(5 * MiB / 2, DownloadThrottle.Transfer.Limit);
            Throttle.HandleGmCommand("DlLimit auto");
        }
        finally
        {
            DownloadThrottle.ReleaseConnection();
        }

        Frames(3, 10, 0);
        Assert.Equal((DownloadThrottleManager.Tier.Idle, false), (Throttle.CurrentTier, DownloadThrottle.Transfer.IsLimited));
    }

    private void Frames(double seconds, double frameMs, long bytesPerSecond, bool isInBattle = false)
    {
        for (double end = _now + seconds; _now < end; _now += frameMs / 1000)
        {
            // The bytes are reported before the tick, so the tick can count them. At 4 MiB per
            // second a frame of 25 ms carries 104,857 bytes.
            DownloadThrottle.ReportTransferred((int)(bytesPerSecond * frameMs / 1000));
            Throttle.Tick(_now, frameMs / 1000, isInBattle);
        }
    }
}
