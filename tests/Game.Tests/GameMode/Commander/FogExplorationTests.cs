/*
 * Checks the tree that remembers explored land, against plain geometry and against its own
 * picture. Each test gets a fresh tree from the constructor, reveals circles in it and then asks
 * about points, texels or the node count. The cell size sets how far the tree may deviate from the
 * true circles.
 */
using System.Numerics;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.GameMode.Commander;

public sealed class FogExplorationTests
{
    private const float Cell = 16;

    private readonly RtsFogExplorationTree _tree = new();

    public FogExplorationTests() => _tree.Initialize(Vector2.Zero, 2048, Cell);

    [Fact]
    public void What_was_seen_is_explored_to_the_cell_however_far_off_and_its_picture_says_the_same()
    {
        var dice = new Rand(3);
        (Vector2 Center, float Radius)[] circles = [.. Enumerable.Range(0, 30).Select(i => (Anywhere(200 * i), dice.Range(20f, 600f)))];
        // Centres spread up to 5800 m from the origin, as the reach grows by 200 with each circle.
        foreach ((Vector2 center, float radius) in circles)
            _tree.Reveal(center, radius);

        for (int i = 0; i < 20_000; i++)
        {
            Vector2 point = Anywhere(6000);
            // Distance to the nearest rim, negative inside a circle.
            float outside = circles.Min(circle => Vector2.Distance(point, circle.Center) - circle.Radius);
            // Explored land may exceed a circle by a cell's diagonal, 16 * 1.42 = 22.7 m, but a
            // point inside a circle must never be missing.
            Assert.True(_tree.IsExplored(point) ? outside < Cell * 1.42f : outside > 0, $"{point} lies {outside} m outside.");
        }

        const int resolution = 256;
        byte[] picture = new byte[resolution * resolution];
        var window = new RectF(-520, -1304, 2048, 2048);
        _tree.Rasterize(picture, resolution, window);
        // A texel covers 2048 / 256 = 8 m and is compared at its centre: index 257 is column 1,
        // row 1, thus 12 m from the window's corner on both axes.
        Assert.Equal(picture.Select((_, i) => _tree.IsExplored(window.Min + new Vector2(i % resolution + 0.5f, i / resolution + 0.5f) * 8)), picture.Select(static texel => texel > 0));

        Vector2 Anywhere(float reach) => new(dice.Range(-reach, reach), dice.Range(-reach, reach));
    }

    [Fact]
    public void Land_that_is_wholly_explored_takes_no_room_and_seeing_it_again_changes_nothing()
    {
        _tree.Reveal(Vector2.Zero, 1000);
        (int version, int nodes) = (_tree.Version, _tree.NodeCount);
        // This circle reaches 141 + 500 = 641 m from the origin, well within the 1000 m already
        // seen.
        _tree.Reveal(new Vector2(100, 100), 500);
        Assert.Equal((version, nodes), (_tree.Version, _tree.NodeCount));
        Assert.InRange(nodes, 100, 2000);
    }
}
