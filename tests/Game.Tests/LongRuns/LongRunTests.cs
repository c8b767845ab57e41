using Xunit;

namespace Vantrel.Tests.LongRuns;

public sealed class LongRunTests
{
    /// <summary>The short form of the bench "long-run". It is slow, because only many battles reveal a leak.</summary>
    [Fact]
    public void Ten_battles_in_a_row_log_no_error_and_nothing_adds_up()
    {
        using var run = new LongRun(seed: 1);
        var visits = new List<ResourceCounts>();
        for (int battle = 0; battle < 10; battle++)
        {
            run.Play(atMostSeconds: 15);
            visits.Add(run.Count());
        }

        Assert.Empty(run.Errors);

        // The process's memory depends on earlier tests, and on the machine.
        Assert.DoesNotContain(ResourceCounts.WhatGrows(visits), static growth => !growth.StartsWith(ResourceCounts.Process));
    }

    [Theory]
    [InlineData(true, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14)]
    [InlineData(true, 5, 5, 5, 6, 6, 7, 7, 8, 8, 9)]
    [InlineData(false, 5, 5, 6, 6, 6, 6, 6, 9, 9, 9)]
    [InlineData(false, 60, 61, 70, 62, 75, 80, 61, 85, 63, 70)]
    public void A_leak_is_told_from_what_is_made_once_or_comes_and_goes(bool isLeak, params int[] course) => Assert.Equal(isLeak, ResourceCounts.Grows(course, noise: 0));
}
