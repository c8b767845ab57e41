/*
 * Checks the wing model at three levels: the coefficients of an airfoil, the forces on single
 * panels, and a whole rig flown by a controller. The airfoil tests need no game, while the others
 * start a headless one, because their panels are scene objects under a rigid body. AddBody,
 * AddPanel and Mirror build these parts, and the panels of one test share a single airfoil object.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Aircraft;

public sealed class WingSectionTests
{
    [Theory]
    [InlineData(0, 0, 0.02f)]
    [InlineData(10, 4.433f * 10 * Turn.ToRadians, 0.125f)]
    [InlineData(-10, -4.433f * 10 * Turn.ToRadians, 0.125f)]
    [InlineData(90, 0, 1.216f)]
    [InlineData(-90, 0, 1.216f)]
    public void The_usual_airfoil_is_a_wing_at_small_angles_and_a_plate_at_large_ones(float degrees, float lift, float drag)
    {
        // X holds the lift and Y the drag. At 10 degrees the lift is 4.433 * 0.1745 = 0.774; at 90
        // degrees it is gone and only the drag of a plate is left.
        Vector3 coefficients = new AeroAirFoilData().CalculateCoefficients(degrees, flapAngle: 0);

        Assert.Equal(lift, coefficients.X, 0.001f);
        Assert.Equal(drag, coefficients.Y, 0.002f);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.4f)]
    [InlineData(-0.4f)]
    public void No_coefficient_jumps_on_the_way_into_the_stall(float flapAngle)
    {
        var airfoil = new AeroAirFoilData { flapFraction = 0.25f };
        // Goes from -90 to 90 degrees in 720 steps. A quarter is exact in binary, so the angle
        // does not drift, and no step may move the three coefficients together by more than 0.04.
        for (float degrees = -90; degrees < 90; degrees += 0.25f)
            Assert.InRange(Vector3.Distance(airfoil.CalculateCoefficients(degrees, flapAngle), airfoil.CalculateCoefficients(degrees + 0.25f, flapAngle)), 0, 0.04f);
    }

    [Fact]
    public void Each_panel_has_its_own_aspect_ratio_and_a_mirrored_one_lifts_like_its_twin()
    {
        using HeadlessGame game = HeadlessGame.Start(seed: 1, static () => { });
        var airfoil = new AeroAirFoilData();
        RigidBody body = AddBody();
        AeroWingComponent right = AddPanel(body, airfoil, new Vector3(4, 0, 0), span: 8, chord: 1), stubby = AddPanel(body, airfoil, Vector3.Zero, span: 2, chord: 2);
        AeroWingComponent left = Mirror(right);
        // Sinking at 4 while flying at 50 makes the air meet the wing from below, at about 4.6
        // degrees.
        body.Velocity = new Vector3(0, -4, 50);

        foreach (AeroWingComponent panel in (AeroWingComponent[])[right, left, stubby])
            panel.CalculateWingForce(body);

        // Span over chord gives 8 / 1 = 8 for the twins and 2 / 2 = 1 for the stubby panel. The
        // shared airfoil must keep its own 6, or one panel would change the others.
        Assert.Equal((8, 8, 1, 6), (right.AspectRatio, left.AspectRatio, stubby.AspectRatio, airfoil.aspectRatio));
        // 0.6125 times the squared speed of 2516, times the area of 8, times the angle of 0.08
        // radians, makes about 984, to be multiplied by the lift slope for an aspect ratio of 8.
        // The sum over the sections may differ by one percent.
        float expected = 0.6125f * (50 * 50 + 4 * 4) * 8 * airfoil.GetCorrectedLiftSlope(8) * MathF.Atan2(4, 50);
        Assert.Equal(expected, right.LiftForces.Sum(static lift => lift.Length()), expected / 100);
        Assert.Equal(right.LiftForces.Sum(static lift => lift.Y), left.LiftForces.Sum(static lift => lift.Y), 1f);
    }

    [Fact]
    public void A_rig_of_panels_flies_by_the_input_of_a_drive()
    {
        using HeadlessGame game = HeadlessGame.Start(seed: 1, static () => { });
        var airfoil = new AeroAirFoilData();
        RigidBody body = AddBody();
        AeroWingComponent wing = AddPanel(body, airfoil, new Vector3(2.5f, 0, -0.2f), span: 5, chord: 1.6f);
        AeroWingComponent tail = AddPanel(body, airfoil, new Vector3(0, 0, -5), span: 3.5f, chord: 1), left = Mirror(wing);
        // The curve is flat at 1, so airspeed does not change the thrust and the power depends on
        // the throttle and the switch.
        AeroEngineComponent engine = Scene.Create("Engine", body.Transform).Add<AeroEngineComponent>(made => made.percentageForceAppliedVSAirspeedKTS = AnimationCurve.Line(0, 1, 1, 1));
        body.Object.Add<AeroSimComponent>(rig =>
        {
            (rig.rigid, rig.engines, rig.com) = (body, [engine], body.Object.Add<AeroCenterOfGravityComponent>());
            rig.wingOuters = [wing.Object.Get<AeroWingControlComponent>()!, left.Object.Get<AeroWingControlComponent>()!];
            rig.wingHStabilizers = [tail.Object.Get<AeroWingControlComponent>()!];
            // The tail sits behind the centre, so it has to push down to raise the nose; its
            // control therefore works the other way round.
            rig.wingHStabilizers[0].isInvert = true;
        });
        AeroController drive = body.Object.Add<AeroController>();
        drive.Initialize();
        drive.vehicleInput = new VehicleInput { aircraftInput = { throttle = 100, pitch = 0.6f, roll = 0.2f } };
        // The rig starts in flight at 90, since its wings would carry nothing at rest.
        body.Velocity = Vector3.UnitZ * 90;

        game.Run(2);

        // A positive pitch input raises the nose, and a positive roll input lowers the right wing.
        Assert.InRange(body.Transform.Forward.Y, 0.05f, 1);
        Assert.InRange(body.Transform.Right.Y, -1, -0.1f);
        Assert.InRange(engine.GetEnginePower(body.Velocity), 3500, 4000);
        engine.isEngineOn = false;
        // The power fades after the engine is switched off, and three seconds must be enough for
        // it to reach exactly zero.
        game.Run(3);
        Assert.Equal(0, engine.GetEnginePower(body.Velocity));
        Assert.Empty(game.Errors);
    }

    private static RigidBody AddBody()
    {
        SceneObject frame = Scene.Create("Glider");
        frame.Add<BoxCollider>();
        return frame.Add<RigidBody>(static body => body.Mass = 1000);
    }

    private static AeroWingComponent AddPanel(RigidBody body, AeroAirFoilData airfoil, Vector3 at, float span, float chord)
    {
        SceneObject panel = Scene.Create("Panel", body.Transform);
        (panel.Transform.LocalPosition, panel.Transform.LocalScale) = (at, new Vector3(span, 1, chord));
        // One flag for each of the four sections set below, so the control surface spans the whole
        // panel; the two counts have to be changed together.
        panel.Add<AeroWingControlComponent>().SetData(new AeroWingControlData { affectedSections = [true, true, true, true] });
        return panel.Add<AeroWingComponent>(wing => wing.SetData(new AeroWingSurfaceData { airfoil = airfoil, sectionCount = 4 }));
    }

    /// <summary>
    /// The twin hangs under the same parent as its model. Its wing component is read as soon as the
    /// mirror has been added, so it must exist by the time Add returns.
    /// </summary>
    private static AeroWingComponent Mirror(AeroWingComponent panel) =>
        Scene.Create("Twin", panel.Transform.Parent).Add<MirrorAeroWingComponent>(mirror => mirror.targetWing = panel).Object.Get<AeroWingComponent>()!;
}
