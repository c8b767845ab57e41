/*
 * Checks the arithmetic behind steering and shifting: the limits and step handling of
 * PIDController, and the gear table of GearUtil.
 */
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class SteeringTests
{
    [Fact]
    public void A_controller_at_its_limit_stops_adding_up()
    {
        // The first step contributes 0.5 * 5 = 2.5, which the limit cuts to 1. The hundred steps
        // after it must add nothing, since a single opposite step of -2.5 then gives exactly 0.
        var pid = new PIDController { gain_I = 1, outputMin = -1, outputMax = 1 };
        Assert.Equal(1, pid.GetFactorFromPIDController(0.5f, 5));
        for (int i = 0; i < 100; i++)
            Assert.Equal(1, pid.GetFactorFromPIDController(0.5f, 5));
        Assert.Equal(0, pid.GetFactorFromPIDController(0.5f, -5));
    }

    /// <summary>
    /// Dividing by either step would give no finite number, so a usual step takes its place.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(float.NaN)]
    public void A_step_without_length_counts_as_a_usual_one(float step)
    {
        var pid = new PIDController();
        Assert.Equal(100, pid.GetFactorFromPIDController(step, 0, 0, 0.4f, 4), 1e-3f);
    }

    [Fact]
    public void Gears_are_spread_over_the_speed()
    {
        GearParameter.Gear[] gears = GearUtil.GetInitialGears(new GearParameter { totalGears = 5, gearShiftingThreshold = 0.8f }, 60);
        // The last target is 60 * 0.8 = 48, and the others are equal shares of it, cut to whole
        // numbers: 48 / 5 = 9.6 becomes 9.
        Assert.Equal([9, 19, 28, 38, 48], gears.Select(gear => gear.targetSpeedForNextGear));
        Assert.Equal([4.23f, 2.52f, 1.66f, 1.22f, 1], gears.Select(gear => gear.maxRatio));
        // Nine gears still produce nine entries, but their ratio is 0.
        Assert.Equal(new float[9], GearUtil.GetInitialGears(new GearParameter { totalGears = 9 }, 60).Select(gear => gear.maxRatio));
    }
}
