/*
 * Steers aircraft by setting their aim and checks what the autopilot makes of it: how it settles,
 * turns, keeps its height and reverses. Each test opens its own Airspace, takes a Flight from Fly,
 * writes Flight.Aim and advances the game with Run, RunUntil or single frames. Several assertions
 * sit inside the loops and the RunUntil conditions, so they judge the whole course of a manoeuvre
 * and not just its end.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Aircraft;

public sealed class AutopilotTests
{
    /// <summary>
    /// Pairs each roster aircraft with a slow and a fast frame rate, so that an autopilot whose
    /// damping depends on the frame length fails.
    /// </summary>
    public static TheoryData<string, int> Turns => [.. Roster.Aircraft.SelectMany(static id => ((string, int)[])[(id, 30), (id, 240)])];

    [Theory, MemberData(nameof(Turns))]
    public void With_the_aim_put_aside_an_aircraft_settles_on_it_and_does_not_hunt(string id, int framesPerSecond)
    {
        using var air = new Airspace();
        Flight flight = air.Fly(id);
        air.Game.Run(2);

        flight.Aim = Vector3.UnitX;
        // The loop counts frames but covers 20 s at either rate: 600 frames at 30 per second, 4800
        // at 240.
        for (int frame = 0; frame < 20 * framesPerSecond; frame++)
        {
            air.Game.Host.StepFrame(1f / framesPerSecond);

            // An aeroplane's nose stands above the aim by the angle of attack.
            Vector3 angles = Turn.Angles(flight.Body.Rotation);
            // From second 15 on, each frame must pass, so a swing that merely crosses the aim now
            // and then fails. A heading of 90 degrees is that of UnitX, and negative X means nose
            // up.
            if (frame >= 15 * framesPerSecond)
                Assert.True(MathF.Abs(angles.Y - 90) < 2 && angles.X is > -6 and < 2 && MathF.Abs(angles.Z) < 8, $"{angles} after {frame / framesPerSecond} s");
        }

        Assert.Empty(air.Game.Errors);
    }

    [Theory]
    [InlineData("bf109g", 0, 178, -8, 40)]
    [InlineData("il2", 0, 178, -8, 40)]
    [InlineData("ju88", 0, -178, -8, 90)]
    [InlineData("ju88", 0, 90, 0, 20)]
    [InlineData("ju88", -90, 90, 0, 20)]
    public void To_turn_towards_an_aim_beside_or_behind_costs_little_height(string id, float before, float aside, float slope, float most)
    {
        using var air = new Airspace();
        Flight flight = air.Fly(id, 300);
        flight.Aim = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, before, 0));
        air.Game.Run(4);
        float height = flight.Body.Position.Y;
        // A positive X angle lowers the aim, hence the minus: a slope of -8 becomes an X of 8 and
        // points below the horizon.
        flight.Aim = Vector3.Transform(Vector3.UnitZ, Turn.Euler(-slope, aside, 0));
        // The condition also checks the height whenever it is evaluated. It ends on the horizontal
        // angle alone, so an error in slope does not prolong the turn.
        air.Game.RunUntil(() =>
        {
            Assert.InRange(flight.Body.Position.Y, height - most, height + 80);
            return Turn.Between(VectorMath.Horizontal(flight.Nose), VectorMath.Horizontal(flight.Aim)) < 10;
        }, atMostSeconds: 25);
    }

    /// <summary>The aim stays behind the aircraft for most of a minute.</summary>
    [Theory]
    [InlineData("bf109g")]
    [InlineData("mig29")]
    public void An_aeroplane_that_holds_its_height_returns_to_it_after_long_turns(string id)
    {
        using var air = new Airspace();
        Flight flight = air.Fly(id);
        air.Game.Run(8);
        flight.Sim.ToggleHover();
        float height = flight.Body.Position.Y;
        for (int i = 0; i < 450; i++)
        {
            // The aim is set anew from the present nose, 170 degrees aside, so the turn cannot
            // finish. The 450 steps of 0.1 s make 45 s.
            flight.Aim = Vector3.Transform(FlightPathFollowerBase.FlatHeading(flight.Nose), Turn.Euler(0, 170, 0));
            air.Game.Run(0.1f);
            Assert.InRange(flight.Body.Position.Y, height - 100, height + 100);
        }

        air.Game.Run(40);
        Assert.Equal(height, flight.Body.Position.Y, 1f);
    }

    [Fact]
    public void An_aim_straight_behind_is_reached_by_pulling_and_without_a_stall()
    {
        using var air = new Airspace();
        Flight flight = air.Fly("bf109g");
        float stall = flight.Unit.flightTextData!.causalData.semiRealisticData.stallAngle * Turn.ToRadians;

        flight.Aim = new Vector3(0.02f, 0.05f, -1);
        air.Game.RunUntil(() =>
        {
            // The lower limit is half the upper one and negative, so pushing the nose down hard
            // fails as well as pulling into a stall.
            Assert.InRange(Airflow.Of(flight.Body).AngleOfAttack, -stall / 2, stall);
            return Turn.Between(flight.Nose, flight.Aim) < 5;
        }, atMostSeconds: 20);
    }

    [Fact]
    public void At_full_speed_the_aircraft_stands_still_on_the_screen()
    {
        using var air = new Airspace();
        Flight flight = air.Fly("mig29");
        air.Game.Run(25);

        // The position is taken in the eye's own space, where it stays constant only if camera and
        // aircraft move together.
        Vector3 before = flight.Eye.ToLocal(flight.Unit.GetPosition());
        Assert.InRange(before.Y, -8, -2);
        for (int frame = 0; frame < 30; frame++)
        {
            air.Game.Host.StepFrame(1f / 144);
            Assert.InRange(Vector3.Distance(before, flight.Eye.ToLocal(flight.Unit.GetPosition())), 0, 0.01f);
        }
    }
}
