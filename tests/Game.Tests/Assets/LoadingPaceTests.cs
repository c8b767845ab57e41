/*
 * Checks how loading is held back, by frame time through FrameBudget and by memory use through
 * MemoryPressureManager and AssetLoadConcurrencyPolicy. The budget tests step a SceneHost on a
 * clock moved by hand, so real time passes only where a test adds to it. The memory tests are
 * tables that feed in the level before and compare the level after.
 */
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Assets;

public sealed class LoadingPaceTests
{
    [Fact]
    public void Loading_takes_its_share_of_a_frame_and_never_stands_still()
    {
        var clock = new HandClock();
        using var host = new SceneHost(clock);
        Frame(0.016);
        FrameBudget.Enabled = false;
        Assert.True(FrameBudget.ThrottleAsync(TestContext.Current.CancellationToken).IsCompleted);
        FrameBudget.Enabled = true;

        // A task of 3 ms fits once into the budget, a quarter of 16 ms.
        clock.RealNow += 0.001;
        Assert.True(FrameBudget.ThrottleAsync(TestContext.Current.CancellationToken).IsCompleted);
        clock.RealNow += 0.003;
        // The 1 ms and 3 ms together use up the 4 ms, so this request stays open until a later
        // frame.
        Task next = FrameBudget.ThrottleAsync(TestContext.Current.CancellationToken);
        Assert.False(next.IsCompleted);
        Frame(0.012);
        Assert.True(next.IsCompleted);

        // Even when frames are too long already, one task may run every 50 ms.
        Frame(0.1);
        // The last grant came in the 12 ms frame, 120 ms before the first request here; the second
        // comes only 20 ms after the first.
        clock.RealNow += 0.02;
        Assert.True(FrameBudget.ThrottleAsync(TestContext.Current.CancellationToken).IsCompleted);
        clock.RealNow += 0.02;
        Assert.False(FrameBudget.ThrottleAsync(TestContext.Current.CancellationToken).IsCompleted);

        void Frame(double seconds)
        {
            clock.RealNow += seconds;
            host.StepFrame((float)seconds);
        }
    }

    [Fact]
    public void A_long_job_takes_turns_with_the_others_however_slow_the_frames_are()
    {
        var clock = new HandClock();
        using var host = new SceneHost(clock);
        string turns = "";
        foreach (char job in "abc")
            Work(job).Forget("A job");
        for (int frame = 0; frame < 9; frame++)
        {
            clock.RealNow += 0.1;
            host.StepFrame(0.1f);
        }

        // Searching for two full rounds leaves open which job begins.
        Assert.Contains("abcabc", turns);

        async Task Work(char name)
        {
            while (true)
            {
                await FrameBudget.ThrottleAsync();
                turns += name;
                clock.RealNow += 0.02;
            }
        }
    }

    /// <summary>
    /// High is entered by 1000 MB but left only below 936, so a small drop doesn't switch the level
    /// back.
    /// </summary>
    [Theory]
    [InlineData(1000, MemoryPressureLevel.Normal, MemoryPressureLevel.High)]
    [InlineData(936, MemoryPressureLevel.High, MemoryPressureLevel.High)]
    [InlineData(935, MemoryPressureLevel.High, MemoryPressureLevel.Elevated)]
    public void A_process_of_32_bits_has_limits_of_its_own(long megabytes, MemoryPressureLevel before, MemoryPressureLevel after) =>
        Assert.Equal(after, MemoryPressureManager.LevelAtBytes(megabytes << 20, before));

    /// <summary>
    /// The loads are 25 divided by 1, 2, 3 or 4 as the level rises, rounded down: 25, 12, 8, 6.
    /// </summary>
    [Theory]
    [InlineData(0.34f, MemoryPressureLevel.Normal, MemoryPressureLevel.Normal, 25)]
    [InlineData(0.5f, MemoryPressureLevel.Normal, MemoryPressureLevel.High, 8)]
    [InlineData(0.46f, MemoryPressureLevel.High, MemoryPressureLevel.High, 8)]
    [InlineData(0.44f, MemoryPressureLevel.High, MemoryPressureLevel.Elevated, 12)]
    [InlineData(0.2f, MemoryPressureLevel.Critical, MemoryPressureLevel.Normal, 25)]
    [InlineData(0.9f, MemoryPressureLevel.Elevated, MemoryPressureLevel.Critical, 6)]
    public void Short_memory_slows_loading_down_and_is_not_forgotten_at_once(float share, MemoryPressureLevel before, MemoryPressureLevel after, int loads)
    {
        Assert.Equal(after, MemoryPressureManager.LevelAt(share, before));
        Assert.Equal(loads, AssetLoadConcurrencyPolicy.Narrow(25, after));
    }

    private sealed class HandClock : IClock
    {
        public double RealNow { get; set; } = 1;
        public bool IsStepped => false;
        /// <summary>
        /// Stepping leaves RealNow alone, so tests add the frame's time themselves.
        /// </summary>
        public void Advance(double dt) { }
    }
}
