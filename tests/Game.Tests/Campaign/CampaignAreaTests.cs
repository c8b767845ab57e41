/*
 * Scales the collider mesh of each campaign shape to the drawn size and probes it with a tiny
 * sphere, so that the visible extent and the trigger extent agree. The points lie close to the
 * borders, where box, sphere and cylinder differ.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Campaign;

public sealed class CampaignAreaTests
{
    /// <summary>The area is 60 m wide, 10 m high and 20 m deep.</summary>
    [Theory]
    [InlineData(CampaignAreaShape.Box, 29, 4, 9, true)]
    [InlineData(CampaignAreaShape.Box, 0, 0, 11, false)]
    [InlineData(CampaignAreaShape.Sphere, 28, 0, 0, true)]
    [InlineData(CampaignAreaShape.Sphere, 0, 0, 11, false)]
    [InlineData(CampaignAreaShape.Sphere, 28, 4, 0, false)]
    [InlineData(CampaignAreaShape.Cylinder, 28, 4, 0, true)]
    [InlineData(CampaignAreaShape.Cylinder, 0, 4, 9, true)]
    [InlineData(CampaignAreaShape.Cylinder, 0, 6, 0, false)]
    [InlineData(CampaignAreaShape.Cylinder, 26, 0, 8, false)]
    public void An_area_reaches_as_far_as_its_author_has_drawn_it(CampaignAreaShape shape, float x, float y, float z, bool expected)
    {
        using var host = new SceneHost(new StepClock());
        SceneObject area = Scene.Create("Area");
        // Half sizes are 30, 5 and 10. The point (28, 4, 0) gives 0.87 + 0.64 = 1.51 for the
        // sphere, which is outside, while the cylinder takes the height by itself and admits it.
        area.Transform.LocalScale = new Vector3(60, 10, 20);
        area.Add<MeshCollider>(volume => (volume.Mesh, volume.Convex) = (CampaignTriggerVolumeComponent.BuildShape(shape), true));
        Assert.Equal(expected ? 1 : 0, Physics.OverlapSphere(new Vector3(x, y, z), 0.1f, new Collider[1], ~0));
    }
}
