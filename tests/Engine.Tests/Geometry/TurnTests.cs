using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Engine.Tests;

public sealed class TurnTests
{
    [Theory]
    [InlineData(0)]
    [InlineData(0.001f)]
    [InlineData(0.02f)]
    [InlineData(90)]
    [InlineData(179.99f)]
    public void The_angle_between_two_ways_is_told_however_small(float degrees) =>
        Assert.Equal(degrees, Turn.Between(Vector3.UnitZ * 3, Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, degrees, 0))), 0.0005f);
}
