using Xunit;

namespace Vantrel.Tests.World.Water;

/// <summary>Apart from the other pictures of the sea, so that those can be drawn on zink: in software it takes many minutes to tessellate.</summary>
public sealed class SeaTessellationTests : DrawnSea
{
    [Fact]
    public void A_tessellated_sea_has_the_same_heights_and_no_cracks() => AssertTrueHeightsAndNoCracks(tier: 2, isTessellated: true);
}
