using Xunit;

namespace Vantrel.Tests.World.Water;

/// <summary>Separate from the other sea tests, so that those can run on zink: there, software tessellation takes many minutes.</summary>
public sealed class SeaTessellationTests : DrawnSea
{
    [Fact]
    public void A_tessellated_sea_has_the_same_heights_and_no_cracks() => AssertTrueHeightsAndNoCracks(tier: 2, isTessellated: true);
}
