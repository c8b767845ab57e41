/*
 * Flies aircraft with chosen control inputs, speeds and states and compares their motion with
 * expected signs, ranges and speeds. Each test has its own Airspace. Where the controls themselves
 * are under test, Launch receives a delegate that writes them into the simulation, and variables
 * captured by it let the test change the steering while the game runs. Put sets position, attitude
 * and speed directly, so that a measurement starts from a known state.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Aircraft;

/// <summary>How the game's own aircraft obey, fly and fall. Their top and stall speeds are those of their data files.</summary>
public sealed class FlightModelTests
{
    [Theory]
    [InlineData("bf109g")]
    [InlineData("ju88")]
    [InlineData("mi24")]
    public void Positive_inputs_lower_the_nose_turn_right_and_lower_the_right_wing(string id)
    {
        using var air = new Airspace();
        Vector3[] inputs = [Vector3.UnitX, -Vector3.UnitX, Vector3.UnitY, -Vector3.UnitY, Vector3.UnitZ, -Vector3.UnitZ];
        // Captured by the steering delegates below: while it is false, the six aircraft fly with
        // neutral controls, and setting it switches them to their inputs together.
        bool isSteered = false;
        Flight[] flights = [.. inputs.Select((input, i) => air.Launch(id, new Vector3(200 * i, 2000, 0),
            sim => (sim.pitch, sim.yaw, sim.roll) = isSteered ? (input.X, input.Y, input.Z) : (0, 0, 0)))];
        air.Game.Run(2);
        // Levels the aircraft after the first two seconds, keeping place and speed, so that the
        // angles measured later come from the inputs alone.
        Array.ForEach(flights, static flight => flight.Put(flight.Body.Position, Quaternion.Identity, flight.Speed));
        isSteered = true;
        air.Game.Run(0.6f);

        foreach ((Vector3 input, Flight flight) in inputs.Zip(flights))
        {
            // A positive roll input gives a negative Z angle, so Z is turned round. The dot
            // product then picks the steered axis with its sign: for the input -X, an X angle of
            // -5 gives 5 and passes, while +5 gives -5 and fails.
            Vector3 turned = Turn.Angles(flight.Body.Rotation) * new Vector3(1, 1, -1);
            Assert.True(Vector3.Dot(turned, input) > 1, $"{input} turned it by {turned}");
        }
    }

    [Theory]
    [InlineData("bf109g", 530)]
    [InlineData("il2", 390)]
    [InlineData("ju88", 400)]
    [InlineData("f4f", 1390)]
    [InlineData("mig29", 1480)]
    public void Aimed_at_the_horizon_an_aeroplane_holds_its_height_and_reaches_its_top_speed(string id, float topKmh)
    {
        using var air = new Airspace();
        Flight flight = air.Fly(id);

        // The camera is higher than the aircraft: for level flight, aim at a point at the aircraft's own height.
        flight.Aim = (flight.Player.MouseAimPos with { Y = flight.Body.Position.Y }) - flight.Eye.Position;
        for (int second = 0; second < 60; second++)
        {
            air.Game.Run(1);
            Assert.InRange(flight.Body.Position.Y, 1900, 2100);
        }

        // Ten per cent either way: for 530 km/h this accepts 477 to 583.
        Assert.InRange(flight.Sim.GetAirspeedKmh(), topKmh * 0.9f, topKmh * 1.1f);
        Assert.Empty(air.Game.Errors);
    }

    [Theory]
    [InlineData("bf109g", 160)]
    [InlineData("il2", 145)]
    [InlineData("f4f", 270)]
    [InlineData("mig29", 230)]
    public void Held_level_without_power_an_aeroplane_warns_and_then_sinks_near_its_stall_speed(string id, float stallKmh)
    {
        using var air = new Airspace();
        float pull = 0;
        Flight flight = air.Launch(id, Vector3.UnitY * 2000, sim =>
        {
            // Steer by hand, since the autopilot would prevent the stall.
            float climb = sim.planeRig.Velocity.Y;
            // Holds the height with a slow and a quick share. At a climb of -2, pull changes by
            // -0.004 per call, and the quick share adds -0.12, which raises the nose. The clamp
            // keeps pull from growing beyond full deflection while the aircraft cannot obey.
            pull = Math.Clamp(pull + climb * 0.002f, -1, 1);
            (sim.throttle, sim.pitch) = (0, Math.Clamp(pull + climb * 0.06f, -1, 1));
        });
        flight.Put(flight.Body.Position, Turn.Euler(-6, 0, 0), 0);
        // Starts at one and a half times the stall speed, in metres per second: 160 km/h gives
        // about 67. The velocity is level although the nose stands 6 degrees up, so the wings
        // carry from the start.
        flight.Body.Velocity = Vector3.UnitZ * (stallKmh / 3.6f * 1.5f);

        // The two waits follow each other, so the warning has to come before or with the stall.
        // The stall counts as reached by angle of attack or by sinking faster than 5.
        air.Game.RunUntil(() => flight.Sim.isNearStall.Get(), atMostSeconds: 90);
        float stallAngle = flight.Unit.flightTextData!.causalData.semiRealisticData.stallAngle * Turn.ToRadians;
        air.Game.RunUntil(() => Airflow.Of(flight.Body).AngleOfAttack > stallAngle || flight.Body.Velocity.Y < -5, atMostSeconds: 60);

        Assert.InRange(flight.Speed * 3.6f, stallKmh * 0.85f, stallKmh * 1.15f);
    }

    [Fact]
    public void A_locked_aircraft_waits_in_the_air_and_flies_on_when_it_is_released()
    {
        using var air = new Airspace();
        Flight flight = air.Launch("bf109g", Vector3.UnitY * 1000);
        GameModeManager.Instance.ToggleVehicleLockState(isLock: true, flight.Unit);
        // The trigger is pressed during the lock and not touched again. No bullet may exist while
        // locked, and the same press must fire after the release.
        flight.Parts.SetFirePressed(guns: true, bombs: false, rockets: false);
        Vector3 place = flight.Body.Position;
        air.Game.Run(3);
        Assert.InRange(Vector3.Distance(place, flight.Body.Position), 0, 0.01f);
        Assert.Empty(BulletManager.Instance.GetBulletComponents());

        GameModeManager.Instance.ToggleVehicleLockState(isLock: false, flight.Unit);
        air.Game.Run(1);

        // About 115 m in the first second shows that the aircraft resumes at flying speed and does
        // not accelerate from rest.
        Assert.InRange(flight.Body.Position.Z - place.Z, 105, 125);
        Assert.NotEmpty(BulletManager.Instance.GetBulletComponents());
    }

    [Theory]
    [InlineData("bf109g")]
    [InlineData("f4f")]
    [InlineData("mi24")]
    public void Shot_down_it_falls_in_flames_bursts_on_the_ground_and_is_gone(string id)
    {
        const string Trail = "BurningWreck";
        using var air = new Airspace();
        // The order matters: the runtime data come before the pools are initialized, and the
        // trail's pool has to be known before it can be warmed and counted.
        air.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        PoolManager.Initialize();
        air.Game.RunUntil(static () => PoolManager.HasObject(Trail), atMostSeconds: 10);
        PoolManager.Warm(Trail);
        Flight flight = air.Launch(id, new Vector3(0, 500, -900));
        flight.Sim.ToggleHover();
        air.Game.Run(1);

        // Resets place and speed, since the aircraft has flown for a second and the three types
        // differ in speed.
        flight.Put(new Vector3(0, 500, -900), Quaternion.Identity, speed: 100);
        flight.Pawn.OnDeadActionCalled(EDeadActionType.Normal);
        air.Game.Run(4);
        Assert.InRange(flight.Body.Velocity.Y, -200, -25);
        Assert.Equal(1, CountTrails());
        // The trail has to end at the ground: as soon as none is active, the wreck's height must
        // be near zero.
        air.Game.RunUntil(static () => CountTrails() == 0, atMostSeconds: 14);
        Assert.InRange(flight.Body.Position.Y, -3, 10);
        air.Game.Run(1.5f);

        Assert.True(flight.Unit.IsGone);
        Assert.Empty(air.Game.Errors);

        // Single throws unless exactly one pool has this key, so call it after the pool has
        // appeared in the catalogue.
        static int CountTrails() => PoolManager.Catalog!.Pools.Single(static pool => pool.Key == Trail).ActiveCount;
    }
}
