using Xunit;

namespace Vantrel.Tests.LongRuns;

public sealed class WandererTests
{
    /// <summary>A short run; the bench "any-key" does this for longer, and on nearly all screens.</summary>
    [Fact]
    public void Whatever_is_pressed_there_is_no_error_and_a_way_back_to_the_garage()
    {
        using var wanderer = new MonkeyTester(seed: 1);
        foreach (string place in (string[])["garage", "settings", "modes", "paint", "skirmish"])
            wanderer.Visit(place, seconds: 4);
        Assert.Empty(wanderer.Faults);
    }
}
