using Xunit;

namespace Vantrel.Tests.LongRuns;

public sealed class LongRunTests
{
    /// <summary>The short form of the bench "long-run". It is slow because nothing but loading ten battles shows what adds up.</summary>
    [Fact]
    public void Ten_battles_in_a_row_log_no_error_and_nothing_adds_up()
    {
        using var run = new LongRun(seed: 1);
        var visits = new List<Census>();
        for (int battle = 0; battle < 10; battle++)
        {
            run.Play(atMostSeconds: 15);
            visits.Add(run.Count());
        }

        Assert.Empty(run.Game.Errors);
        Assert.Empty(Census.WhatGrows(visits));
    }
}
