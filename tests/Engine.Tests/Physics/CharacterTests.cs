/*
 * Walks a CharacterController against stairs, slopes, a wall and a ceiling and checks where its
 * feet end up. The constructor builds a floor and a walker anew for each case, since xUnit makes
 * an instance per case, and Dispose clears the range afterwards. Tests place their obstacles first
 * and then call Walk, which spreads the way over 100 physics steps.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class CharacterTests : IDisposable
{
    private readonly PhysicsRange _range = new();
    private readonly CharacterController _walker;

    public CharacterTests()
    {
        _range.AddFloor();
        _walker = Scene.Create("walker").Add<CharacterController>(static body => (body.Radius, body.Height, body.Center) = (0.3f, 1.8f, Vector3.UnitY * 0.9f));
        _walker.Transform.Position = Vector3.UnitY * 0.1f;
    }

    private Vector3 Place => _walker.Transform.Position;

    public void Dispose() => _range.Dispose();

    [Theory]
    [InlineData(0.2f, true)]
    [InlineData(0.5f, false)]
    public void Stairs_are_climbed_if_their_steps_are_low(float rise, bool isClimbed)
    {
        // Block k has its front at z = 2 + 0.4k and its top at k times the rise. With a rise of
        // 0.2 the fifth top is 1 m up.
        for (int step = 1; step <= 5; step++)
            _range.AddFixed(new Vector3(0, rise * step / 2, 12 + step * 0.4f), new Vector3(4, rise * step, 20));
        Walk(Vector3.UnitZ * 8);
        Assert.Equal(isClimbed ? 5 * rise : 0, Place.Y, 0.05f);
        Assert.True(_walker.IsGrounded);
    }

    [Theory]
    [InlineData(35, true)]
    [InlineData(55, false)]
    public void A_slope_is_climbed_up_to_the_limit(float degrees, bool isClimbed)
    {
        _range.AddFixed(new Vector3(0, 0, 3), new Vector3(10, 0.2f, 40)).Transform.Rotation = Turn.Euler(-degrees, 0, 0);
        Walk(Vector3.UnitZ * 10);
        Assert.Equal(isClimbed, Place.Y > 0.5f);
    }

    [Fact]
    public void It_slides_along_a_wall_and_stops_below_a_ceiling()
    {
        _range.AddFixed(new Vector3(0, 2, 2.5f), new Vector3(40, 4, 1));
        _range.AddFixed(new Vector3(0, 3.5f, 0), new Vector3(40, 1, 40));
        Walk(new Vector3(6, 0, 6));
        Assert.Equal(6, Place.X, 0.1f);
        // The face of the wall is at z = 2, less the radius of 0.3.
        Assert.Equal(1.7f, Place.Z, 0.05f);

        // The walker still touches the wall, so the side flag is masked out. The ceiling begins at
        // 3 m; less the height of 1.8 that leaves 1.2 for the feet.
        Assert.Equal(CollisionFlags.Above, _walker.Move(Vector3.UnitY * 50) & ~CollisionFlags.Sides);
        Assert.Equal(1.2f, Place.Y, 0.05f);
        Assert.False(_walker.IsGrounded);
    }

    private void Walk(Vector3 way)
    {
        const int steps = 100;
        // The downward part brings the walker down from its start at 0.1 m and keeps it on the
        // ground.
        _range.Step(steps, () => _walker.Move(way / steps - Vector3.UnitY * 0.05f));
    }
}
