using Xunit;

namespace Vantrel.Tests.World.Water;

/// <summary>Apart from the other pictures, which are also drawn on a second driver: that one takes many minutes to tessellate in software.</summary>
public sealed class SeaTessellationTests : DrawnSea
{
    [Fact]
    public void A_tessellated_sea_has_the_same_heights_and_no_cracks() => AssertTrueHeightsAndNoCracks(tier: 2, isTessellated: true);
}
