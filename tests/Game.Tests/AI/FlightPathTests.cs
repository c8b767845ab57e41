/*
 * Checks the geometry of flight paths without flying an aircraft. Random Dubins paths are compared
 * with lengths that Shortest works out independently. The followers for aeroplanes and helicopters
 * get a plan or a list of waypoints, and the tests then ask for the current target from chosen
 * positions. Such a question can move a follower on to its next waypoint, so the order of the
 * calls matters.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;
using static System.Math;

namespace Vantrel.Tests.AI;

public sealed class FlightPathTests
{
    private const float Radius = FlighterPathFollower.TurnRadius;

    [Fact]
    public void Paths_end_at_their_goal_and_are_as_long_as_the_closed_formulas_say()
    {
        // The fixed seed makes the 2000 cases the same in each run.
        var random = new Rand(5);
        var kinds = new HashSet<string>();
        for (int i = 0; i < 2000; i++)
        {
            (Vector2 start, Vector2 end) = (random.InCircle() * 4000, random.InCircle() * 4000);
            (float from, float to) = (random.Range(-MathF.PI, MathF.PI), random.Range(-MathF.PI, MathF.PI));

            DubinsPath path = DubinsPath.SolveDubins(start, from, end, to, Radius);

            double line = DubinsPath.ToHeading(end - start);
            // Shortest works with headings relative to the line and with distances in radii, so
            // the angles are turned and the distance is divided before the call, and the result is
            // multiplied back.
            Assert.Equal(Radius * Shortest(from - line, to - line, Vector2.Distance(start, end) / Radius), path.totalLength, tolerance: 3);
            Assert.InRange(Vector2.Distance(end, path.GetPointAt(path.totalLength)), 0, 10);
            kinds.Add($"{path.seg0}{path.seg1}{path.seg2}");
        }

        // The cases must bring up all six kinds of Dubins path; otherwise some of the formulas
        // would have gone untested.
        Assert.Equal(6, kinds.Count);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(37)]
    [InlineData(90)]
    [InlineData(-135)]
    public void An_aeroplane_that_heads_for_a_distant_goal_flies_straight_there(float heading)
    {
        using var field = new TestField();
        var follower = new FlighterPathFollower();
        Vector3 start = Vector3.UnitY * 900, way = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, heading, 0));

        follower.PlanPath(start + way * 5900 + Vector3.UnitY * 3000, start, way);

        Assert.Equal(24, follower.waypoints.Count);
        // The goal lies 3000 m higher, but the path climbs only 0.3 m per metre: 900 + 1770 = 2670
        // m instead of 3900 m.
        Assert.Equal(900 + 0.3f * 5900, follower.waypoints[^1].Y, tolerance: 1);
    }

    [Fact]
    public void A_helicopter_that_attacks_leaves_its_way()
    {
        using var field = new TestField();
        var follower = new HelicopterPathFollower();
        follower.PlanPath(new Vector3(0, 300, 900), Vector3.UnitY * 300, Vector3.UnitZ);
        follower.FlyDirect(new Vector3(0, 300, -900));
        // The planned way leads towards positive Z. A target with negative Z shows that the direct
        // goal has replaced it.
        Assert.InRange(follower.GetCurrentTarget(Vector3.UnitY * 300).Z, -900, -100);
    }

    [Fact]
    public void An_aeroplane_keeps_high_above_hills_and_climbs_when_it_is_near_the_ground()
    {
        using var field = new TestField();
        BotField.AddBlock(new Vector3(0, 150, 800), new Vector3(400, 300, 400));
        var follower = new FlighterPathFollower();

        follower.SetWaypoints([new(0, 100, 300), new(0, 100, 800)], Vector3.Zero, clampTerrain: true);

        // Waypoints are lifted to 800 m above what lies below them: 800 m over the flat ground,
        // and 1100 m over the block, whose top is at 300 m. Their own height of 100 m is
        // overridden.
        Assert.Equal([800, 1100], follower.waypoints.Select(static point => MathF.Round(point.Y)));
        // At 140 m the aeroplane is too low, so its target is straight above it, 500 m higher.
        Assert.Equal(new Vector3(0, 640, 0), follower.GetCurrentTarget(new Vector3(0, 140, 0)));
        // A waypoint is passed along the path, not by coming close: 500 m to the side, z = 299 is
        // still before the one at 300 and z = 301 is behind it.
        Assert.Equal(follower.waypoints[0], follower.GetCurrentTarget(new Vector3(500, 900, 299)));
        Assert.Equal(follower.waypoints[1], follower.GetCurrentTarget(new Vector3(500, 900, 301)));
    }

    [Fact]
    public void A_helicopter_leans_towards_its_next_waypoint_unless_it_is_low_or_a_hill_lies_ahead()
    {
        using var field = new TestField();
        var follower = new HelicopterPathFollower();

        follower.PlanPath(new Vector3(0, 0, 500), new Vector3(0, 0, -500), Vector3.UnitX);

        Assert.Equal(Enumerable.Repeat(80f, 7), follower.waypoints.Select(static point => MathF.Round(point.Y)));
        // At 70 m the helicopter stays level and aims at a point 200 m ahead, although the
        // waypoints are at 80 m.
        Assert.Equal(new Vector3(0, 70, -300), follower.GetCurrentTarget(new Vector3(0, 70, -500)));
        Vector3 high = new(0, 300, -380), way = follower.GetCurrentTarget(high) - high;
        Assert.Equal(1, follower.currentIndex);
        // From 300 m the target lies as far down as it lies ahead, a slope of 45 degrees.
        Assert.Equal(-way.Z, way.Y, tolerance: 0.1);

        // The block spans z from -130 to -30 and heights from 50 to 250 m. It is below the
        // helicopter but in the way of the descent, so the target must now stay at 300 m.
        BotField.AddBlock(high + new Vector3(0, -150, 300), new Vector3(100, 200, 100));
        Assert.Equal(high.Y, follower.GetCurrentTarget(high).Y);
    }

    /// <summary>
    /// Length of the shortest Dubins path in radii, for headings relative to the line from start to goal (Shkel and Lumelsky, 2001). An impossible
    /// kind of path gives no number.
    /// </summary>
    private static double Shortest(double a, double b, double d)
    {
        (double sa, double ca) = SinCos(a);
        (double sb, double cb) = SinCos(b);
        double cab = Cos(a - b), left = Atan2(cb - ca, d + sa - sb), right = Atan2(ca - cb, d - sa + sb);
        // Lengths of the straight part between two opposite turns. If the circles overlap the root
        // is of a negative number: a = b = Pi / 2 and d = 1 give -3 for the second one and so NaN.
        double lsr = Sqrt(d * d - 2 + 2 * cab + 2 * d * (sa + sb)), rsl = Sqrt(d * d - 2 + 2 * cab - 2 * d * (sa + sb));
        double lsrWay = Atan2(-ca - cb, d + sa + sb) - Atan2(-2, lsr), rslWay = Atan2(ca + cb, d - sa - sb) - Atan2(2, rsl);
        // Three turns without a straight part need a near goal. With a = b = 0 and d = 10 the
        // argument is -11.5, outside the range of Acos, and the result is NaN.
        double rlr = Tau - Acos((6 - d * d + 2 * cab + 2 * d * (sa - sb)) / 8), lrl = Tau - Acos((6 - d * d + 2 * cab + 2 * d * (sb - sa)) / 8);
        double rlrFirst = Round(a - right + rlr / 2), lrlFirst = Round(-a + left + lrl / 2);
        // In order: LSL, RSR, LSR, RSL, RLR and LRL. For a = b = 0 and d = 10 the first gives 0 +
        // 10 + 0 = 10, the straight line.
        double[] lengths =
        [
            Round(left - a) + Sqrt(2 + d * d - 2 * cab + 2 * d * (sa - sb)) + Round(b - left),
            Round(a - right) + Sqrt(2 + d * d - 2 * cab + 2 * d * (sb - sa)) + Round(right - b),
            Round(lsrWay - a) + lsr + Round(lsrWay - b),
            Round(a - rslWay) + rsl + Round(b - rslWay),
            rlrFirst + rlr + Round(a - b - rlrFirst + rlr),
            lrlFirst + lrl + Round(b - a - lrlFirst + lrl)
        ];
        // Min always finds a number, because the first two roots are distances between circle
        // centres and exist for any input.
        return lengths.Where(double.IsFinite).Min();

        // Brings an angle into one turn, from -0.001 up to just below Tau. The small margin keeps
        // a rounding error such as -0.0005 from becoming a full circle, while -0.01 does become
        // Tau - 0.01.
        static double Round(double angle) => angle - Tau * Floor((angle + 0.001) / Tau);
    }
}
