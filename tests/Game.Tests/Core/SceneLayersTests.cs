/*
 * Pins the layer numbers and the collision rules of SceneLayers, since content holds masks as
 * plain numbers and would select other layers if a constant moved.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class SceneLayersTests
{
    /// <summary>
    /// 66560 is bits 10 and 16, 66576 adds bit 4 to them, and 328704 is bits 10, 16 and 18.
    /// </summary>
    [Fact]
    public void Masks_are_the_numbers_that_content_holds() =>
        Assert.Equal((328704, 66560, 66576), (SceneLayers.ViewMasks, SceneLayers.NonWaterEnvironmentMasks, SceneLayers.EnvironmentMasks));

    [Theory]
    [InlineData(SceneLayers.VehicleRig, SceneLayers.VehicleRig, true)]
    [InlineData(SceneLayers.VehicleRig, SceneLayers.AirWallLayer, true)]
    [InlineData(SceneLayers.Wheel, SceneLayers.VehicleRig, false)]
    [InlineData(SceneLayers.Fracture, SceneLayers.VehicleRig, false)]
    [InlineData(SceneLayers.Fracture, SceneLayers.FractureBody, true)]
    [InlineData(SceneLayers.FractureBody, SceneLayers.TerrainLayer, false)]
    [InlineData(SceneLayers.HitBoxLayer, SceneLayers.DefaultLayer, false)]
    public void Layers_push_only_what_they_should(int a, int b, bool push)
    {
        var layers = new LayerMatrix();
        SceneLayers.SetCollisions(layers);
        // Both orders are read because a pair must give the same answer whichever layer is named
        // first.
        Assert.Equal((push, push), (layers[a, b], layers[b, a]));
    }
}
