/*
 * Places objects by rule on a made-up terrain and checks their slope, number, distance and noise
 * mask. The constructor builds the ground and then has the rules sample it, since placing works on
 * the sampled cells. Place puts a single asset into the rules and returns where its copies stand.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World;

/// <summary>Objects scattered over an oblong field that is level in the west and a slope of 45 degrees in the east.</summary>
public sealed class WorldAssetTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());
    private readonly WorldAssetDistributionData _rules = new() { worldSize = new Vector3(200, 150, 100), blockInterval = 10 };

    public WorldAssetTests()
    {
        SceneObject ground = Scene.Create("ground");
        ground.Layer = SceneLayers.TerrainLayer;
        // Three columns of heights, 100 apart, in two rows: level at 1 from x = 0 to 100, then
        // rising to 101 at x = 200.
        ground.Add<TerrainCollider>(collider => collider.Field = new HeightField(2, 1, 100, [1, 1, 101, 1, 1, 101]));
        _rules.SampleGround();
    }

    public void Dispose() => _host.Dispose();

    /// <summary>
    /// Cells are 10 wide and report their centre: column 17 gives x = 175, row 3 gives z = 35, and
    /// the slope there is 1 + 75 = 76 high.
    /// </summary>
    [Fact]
    public void Cells_are_found_by_column_and_row() => Assert.Equal(new Vector3(175, 76, 35), Vector3.Round(_rules.GetWorldTerrainInfo(17, 3).postion));

    [Theory, InlineData(true, 0, 30, 0, 100), InlineData(true, 40, 50, 100, 200), InlineData(false, 0, 90, 0, 0)]
    public void Things_keep_to_their_slopes_their_number_and_their_distance(bool isActive, float flattest, float steepest, float fromX, float toX)
    {
        Vector3[] places = Place(new WorldAsset { isRuleActive = isActive, maxCount = 8, worldAssetCondition = { minAngle = flattest, maxAngle = steepest, minDistance = 20 } });
        Assert.Equal(isActive ? 8 : 0, places.Length);
        Assert.All(places, place => Assert.InRange(place.X, fromX, toX));
        // Each place finds itself at distance 0, so a single hit means that no other is nearer
        // than 20.
        Assert.All(places, place => Assert.Single(places, other => Vector3.Distance(place, other) < 20));
    }

    [Fact]
    public void The_noise_lies_over_the_whole_field()
    {
        var northOnly = new Texture(new TextureInfo(1, 2, PixelFormat.R8), [[0, 255]]);
        Vector3[] places = Place(new WorldAsset { maxCount = 1000, worldAssetCondition = { hasNoiseTexture = true, noise = northOnly, minDistance = 0 } });
        Assert.Equal((70, 35), (places.Length, places.Min(place => place.Z)));
    }

    /// <summary>
    /// The fixed seed makes the places the same in each run.
    /// </summary>
    private Vector3[] Place(WorldAsset asset)
    {
        asset.prefabs = [Scene.Create("rock")];
        _rules.worldAssets = [asset];
        return [.. _rules.PlaceAssets(new Rand(1)).Transform.Children.Select(rock => rock.Position)];
    }
}
