/*
 * Drives tanks, a truck and boats through a simulated game and checks how they move, turn, brake
 * and hold, and how wheels, arms and tracks follow. Each test builds its own field and disposes it
 * at the end. Input reaches a vehicle as keys and sticks, or is written straight into its
 * vehicleInput; Run and RunUntil then advance the game, and only after that are pose, speed or
 * wheel state read. Since the results come out of a simulation, most checks are ranges. Vehicles
 * face +Z when spawned with the identity rotation, and a positive yaw is a turn to the right.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Vehicle;

public sealed class DriveTests
{
    [Theory]
    [InlineData(TransmissionFlowType.Single)]
    [InlineData(TransmissionFlowType.Dual)]
    public void A_tank_that_is_held_stands_however_it_is_steered(TransmissionFlowType transmission)
    {
        using var field = new TestField();
        VehicleInitSystem tank = field.Spawn("t34_85", isPlayer: true);
        tank.CurEngineParam.transmissionFlowType = transmission;
        field.Game.Run(1);
        // Control is taken away only after the tank has had a second to settle, so that start is a
        // pose at rest. Five seconds of steering may then shift it by no more than 5 cm.
        tank.Entity!.Get<TrackController>()!.vehicleInput!.canControl = false;
        Vector3 start = tank.GetPosition();

        field.Game.Hold(Key.A);
        field.Game.Run(5);
        Assert.InRange(Vector3.Distance(start, tank.GetPosition()), 0, 0.05f);
    }

    /// <summary>
    /// Both cases expect the same tip position: an arm modelled with a yaw of 90 degrees needs the
    /// transform wrapper to swing in the same plane as one modelled straight.
    /// </summary>
    [Theory]
    [InlineData(true, 90)]
    [InlineData(false, 0)]
    public void An_arm_follows_its_wheel_around_its_hinge(bool useWrapper, float modelledYaw)
    {
        using var field = new TestField();
        Transform hull = Scene.Create("hull").Transform, wheel = Scene.Create("wheel", hull).Transform, arm = Scene.Create("arm", hull).Transform;
        arm.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, modelledYaw * Turn.ToRadians);
        Transform tip = Scene.Create("tip", arm).Transform;
        // Placed after the arm has been turned, so the tip starts one metre ahead of the hinge
        // whatever the modelled yaw.
        tip.Position = Vector3.UnitZ;
        TrackIK ik = arm.Object.Add<TrackIK>(added => (added.target, added.standardUCS, added.useTransformWrapper, added.height) = (wheel, hull, useWrapper, 0.2f));

        // The height of 0.2 lifts the aim from Y -0.8 to -0.6. With Z 0.8 that is exactly one
        // metre from the hinge (0.36 + 0.64 = 1), the length of the arm. The 0.5 to the side must
        // be ignored, because the arm swings only up and down.
        wheel.Position = new Vector3(0.5f, -0.8f, 0.8f);
        field.Game.Run(0.1f);
        Assert.InRange(Vector3.Distance(tip.Position, new Vector3(0, -0.6f, 0.8f)), 0, 0.001f);

        // Once hidden, the arm must stop following: the wheel rises to Y 0, yet the tip has to
        // keep its -0.6.
        ik.isVisible.Set(false);
        wheel.Position = Vector3.UnitZ;
        field.Game.Run(0.1f);
        Assert.Equal(-0.6f, tip.Position.Y, 0.001f);
    }

    [Fact]
    public void Keys_drive_brake_turn_and_reverse()
    {
        using var field = new TestField();
        VehicleInitSystem tank = field.Spawn("t34_85", isPlayer: true);

        Vector3 start = tank.GetPosition();
        Hold(Key.W, seconds: 4);
        float way = tank.GetPosition().Z - start.Z;
        Assert.InRange(way, 12, 60);
        // No key is down during these three seconds, so the tank has to come to rest by itself.
        field.Game.Run(3);
        Assert.InRange(tank.GetRigidbody()!.Velocity.Length(), 0, 0.05f);

        // Turn on the spot, to the left.
        Vector3 place = tank.GetPosition();
        Hold(Key.A, seconds: 3);
        Assert.InRange(Turn.Angles(tank.GetRotation()).Y, -110, -30);
        Assert.InRange(Vector3.Distance(place, tank.GetPosition()), 0, 3);
        field.Game.Run(1);

        // The tank no longer faces +Z after its turn, so the way back is projected onto its
        // present heading. A negative result means that it went astern, here by 15 to 43 m.
        Vector3 heading = Vector3.Transform(Vector3.UnitZ, tank.GetRotation());
        place = tank.GetPosition();
        Hold(Key.S, seconds: 8);
        Assert.InRange(Vector3.Dot(tank.GetPosition() - place, heading), -43, -15);
        Assert.Empty(field.Game.Errors);

        // Lets the key go before returning, so that one phase does not steer into the next.
        void Hold(Key key, float seconds)
        {
            field.Game.Hold(key);
            field.Game.Run(seconds);
            field.Game.LetGo(key);
        }
    }

    /// <summary>
    /// D stays down throughout while S first brakes and then reverses. The yaw must grow as long as
    /// the vehicle still moves ahead and shrink once it goes astern, because then the stern is what
    /// swings to the right.
    /// </summary>
    [Theory]
    [InlineData("t34_85")]
    [InlineData("elco80")]
    public void Steered_to_the_right_the_bow_goes_there_also_while_it_brakes_and_astern_the_stern(string guid)
    {
        const float seaLevel = 12;
        using var field = new TestField();
        // The water has to be there before the boat, which is spawned one metre below the surface.
        if (Roster.Boats.Contains(guid))
            ShipTests.Flood(seaLevel);
        VehicleInitSystem vehicle = field.Spawn(guid, new Vector3(0, Roster.Boats.Contains(guid) ? seaLevel - 1 : 0, 0), isPlayer: true);
        field.Game.Hold(Key.W);
        field.Game.Run(8);
        field.Game.LetGo(Key.W);

        field.Game.Hold(Key.S);
        field.Game.Hold(Key.D);
        float ahead = Heading();
        // Stops while the vehicle still rolls ahead at just under 2 m/s, so the change of heading
        // up to here belongs to the braking phase alone.
        field.Game.RunUntil(() => Speed() < 2, atMostSeconds: 20);
        Assert.InRange(Heading() - ahead, 2, 170);

        field.Game.RunUntil(() => Speed() < -2, atMostSeconds: 20);
        // Gives the swing two seconds to turn round before the second heading is taken as the new
        // reference.
        field.Game.Run(2);
        float astern = Heading();
        field.Game.Run(2);
        Assert.InRange(Heading() - astern, -170, -2);
        Assert.Empty(field.Game.Errors);

        float Heading() => Turn.Angles(vehicle.GetRotation()).Y;
        // Signed speed along the bow: positive ahead, negative astern. The length of the velocity
        // could not tell the two apart.
        float Speed() => Vector3.Dot(vehicle.GetRigidbody()!.Velocity, Vector3.Transform(Vector3.UnitZ, vehicle.GetRotation()));
    }

    [Fact]
    public void Steering_alone_neither_moves_wheels_on_a_slope_nor_revs_their_engine()
    {
        using var field = new TestField();
        SceneObject ramp = Scene.Create("Ramp");
        ramp.Layer = SceneLayers.TerrainLayer;
        // The box is 2 m thick, so its tilted top lies at about Y 21 in the middle. The truck is
        // spawned at 21.5, drops the rest and gets four seconds to settle before its place is
        // noted.
        ramp.Transform.SetPose(new Vector3(0, 20, 0), Turn.Euler(10, 0, 0));
        ramp.Add<BoxCollider>(static box => box.Size = new Vector3(30, 2, 60));
        VehicleInitSystem truck = field.Spawn("bm21", new Vector3(0, 21.5f, 0), isPlayer: true);
        field.Game.Run(4);
        Vector3 place = truck.GetPosition();
        field.Game.Hold(Key.A);
        field.Game.Run(4);
        Assert.InRange(Vector3.Distance(place, truck.GetPosition()), 0, 0.1f);
        // Only the upper limit matters here: with steering but no throttle, the engine must stay
        // at or below 10 percent.
        Assert.InRange(truck.vehicleComponents.vehicleController!.vehicleOutput!.rpmPercentage, -100, 10);
    }

    [Fact]
    public void A_hull_that_turns_after_its_player_s_eye_stays_where_it_is()
    {
        using var field = new WeaponFixture();
        VehicleInitSystem tank = field.Player("su100");
        field.Game.Run(1);
        Vector3 place = tank.GetPosition();
        // The point lies far out on +X, at a yaw of 90 degrees. No drive key is pressed, so the
        // hull turns only to follow the view; it has to pass 75 degrees without wandering more
        // than 3 m.
        field.LookAt(tank, new Vector3(1000, 0, 0));
        field.Game.RunUntil(() => Turn.Angles(tank.GetRotation()).Y > 75, atMostSeconds: 10);
        Assert.InRange(Vector3.Distance(place, tank.GetPosition()), 0, 3);
    }

    [Fact]
    public void A_stick_that_is_pushed_aside_a_hair_too_low_turns_the_tank_on_the_spot()
    {
        using var field = new TestField();
        VehicleInitSystem tank = field.Spawn("t34_85", isPlayer: true);
        SceneHost.Current.Service<DisplayService>().Display.Cursor = CursorMode.Locked;
        field.Game.PlugInGamepad();
        field.Game.Tilt(GamepadAxis.LeftX, 0.98f);
        // The stick points about 6 degrees below the horizontal (0.1 against 0.98). That must not
        // count as reversing: the tank has to turn right and stay within 3 m of the origin.
        field.Game.Tilt(GamepadAxis.LeftY, -0.1f);
        field.Game.Run(3);
        Assert.InRange(Turn.Angles(tank.GetRotation()).Y, 30, 110);
        Assert.InRange(tank.GetPosition().Length(), 0, 3);
    }

    /// <summary>Uses real terrain: an extra collider of the player's tank may clear a flat field, and still drag on every hummock.</summary>
    [Fact]
    public void Every_tank_is_as_quick_for_the_player_as_for_a_bot()
    {
        using var field = new Battlefield();
        field.Enter(new PlainMode());
        Transform start = Scene.WithTag("TeamAStartPoint")[0].Transform;
        Assert.All(Roster.Tracked, info =>
        {
            float ofBot = Way(CreateVehicleUtility.CreateTankBot(info, start.Position, start.Rotation, TeamManager.Team.blue, isIdle: true));
            float ofPlayer = Way(CreateVehicleUtility.CreateTankPlayer(info, start.Position, start.Rotation));
            // The bot's 15 m guard against a comparison of two tanks that both barely move. If the
            // bot makes 40 m, the player's tank needs more than 36.
            Assert.True(ofBot > 15 && ofPlayer > 0.9f * ofBot, $"{info.Name}: {ofPlayer:0} m against the bot's {ofBot:0}");
        });
        Assert.Empty(field.Game.Errors);

        // Measures one run from the shared start point and then removes the tank. The second after
        // Destroy lets it vanish before the next one is created on the same spot.
        float Way(VehicleInitSystem tank)
        {
            field.Game.RunUntil(() => tank.IsLoaded, atMostSeconds: 10);
            field.Game.Run(2);
            // Throttle goes in both directly and by key, so that one function serves the bot and
            // the player's tank.
            tank.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
            field.Game.Hold(Key.W);
            field.Game.Run(6);
            field.Game.LetGo(Key.W);
            float way = Vector3.Distance(start.Position, tank.GetPosition());
            tank.Object.Destroy();
            field.Game.Run(1);
            return way;
        }
    }

    [Fact]
    public void Every_tank_climbs_thirty_degrees_at_a_walk_and_its_brakes_hold_it_there()
    {
        using var field = new TestField();
        SceneObject ramp = Scene.Create("Ramp");
        ramp.Layer = SceneLayers.TerrainLayer;
        // A negative pitch makes the ramp rise towards +Z, the way the tanks face.
        ramp.Transform.SetPose(new Vector3(0, 60, 0), Turn.Euler(-30, 0, 0));
        ramp.Add<BoxCollider>(static box => box.Size = new Vector3(300, 2, 160));
        // The tanks stand side by side, 7 m apart from X -90 on, so that they can climb at the
        // same time without touching: index 0 is at -90, index 1 at -83.
        VehicleInitSystem[] tanks = [.. Roster.Tracked.Select((info, i) =>
            CreateVehicleUtility.CreateTankBot(info, new Vector3(i * 7 - 90, 0.3f, 0), Quaternion.Identity, TeamManager.Team.blue, isIdle: true))];
        field.Game.RunUntil(() => tanks.All(static tank => tank.IsLoaded), atMostSeconds: 10);

        // Vehicles spawn level: on the ramp, their noses would stick in it.
        foreach (VehicleInitSystem tank in tanks)
            tank.InstanceMesh!.Transform.SetPose(ramp.Transform.ToWorld(new Vector3(tank.GetPosition().X, 1.1f, 0)), ramp.Transform.Rotation);

        Drive(throttle: 1, seconds: 8);
        // Speeds are in km/h. Even at 15, eight seconds cover only about 33 m of the 80 m between
        // the middle of the ramp and its upper end.
        Assert.All(tanks, static tank => Assert.InRange(tank.vehicleComponents.vehicleController!.vehicleOutput!.currentSpeed, 2, 15));
        Drive(throttle: 0, seconds: 3);
        // Noted only after three seconds without throttle, so that rolling to a halt does not
        // count as slipping.
        Vector3[] places = [.. tanks.Select(static tank => tank.GetPosition())];
        field.Game.Run(5);
        Assert.All(tanks, (tank, i) => Assert.InRange(Vector3.Distance(places[i], tank.GetPosition()), 0, 0.05f));

        // Sets the throttle of all tanks first and then advances the game once for all of them.
        void Drive(float throttle, float seconds)
        {
            foreach (VehicleInitSystem tank in tanks)
                tank.vehicleComponents.vehicleController!.vehicleInput!.accelG = throttle;
            field.Game.Run(seconds);
        }
    }

    [Fact]
    public void Tanks_stay_on_slopes_drown_in_deep_water_and_come_back_from_their_roofs()
    {
        using var field = new TestField();
        VehicleInitSystem wading = field.Spawn("t34_85"), sunk = field.Spawn("tiger_e", new Vector3(60, 0, 0));
        SceneObject ramp = Scene.Create("Ramp");
        ramp.Layer = SceneLayers.TerrainLayer;
        ramp.Transform.SetPose(new Vector3(-100, 40, 0), Turn.Euler(30, 0, 0));
        ramp.Add<BoxCollider>(box => box.Size = new Vector3(30, 2, 60));
        VehicleInitSystem parked = field.Spawn("panther_g", new Vector3(-100, 41.5f, 0));
        VehicleInitSystem overturned = field.Spawn("is3", new Vector3(-60, 0, 0));
        // Lifted 4 m and rolled over, the tank falls onto its roof during the next three seconds.
        overturned.GetRigidbody()!.Position += Vector3.UnitY * 4;
        overturned.GetRigidbody()!.Rotation = Turn.Euler(0, 0, 180);
        field.Game.Run(3);

        Vector3 place = parked.GetPosition();
        // At 0.4 m the water is shallow enough to wade through: after 11 seconds, longer than
        // drowning takes further down, both tanks on the flat must still be alive.
        OceanManager.Instance.AsyncInitialize(new Vector3(0, 0.4f, 0), Quaternion.Identity, reuseSceneObject: true);
        // Makes sure that the tank really lies on its roof; otherwise finding it upright later
        // would prove nothing.
        Assert.True(Up(overturned) < 0);
        field.Game.Run(11);
        Assert.InRange(Vector3.Distance(place, parked.GetPosition()), 0, 0.03f);
        Assert.InRange(Up(overturned), 0.9f, 1);
        Assert.True(wading.IsAlive && sunk.IsAlive);

        OceanManager.Instance.Clear();
        OceanManager.Instance.AsyncInitialize(new Vector3(0, 3, 0), Quaternion.Identity, reuseSceneObject: true);
        // Brackets the time it takes to drown in 3 m of water: alive after 9.5 seconds, lost after
        // 10.5. The parked tank, some 41 m up, is out of reach.
        field.Game.Run(9.5f);
        Assert.True(sunk.IsAlive);
        field.Game.Run(1);
        Assert.True(!sunk.IsAlive && parked.IsAlive);
        Assert.Empty(field.Game.Errors);

        // Height of the tank's up axis: 1 when upright, -1 on its roof. The 0.9 asked for above
        // allows a tilt of about 26 degrees.
        static float Up(VehicleInitSystem tank) => Vector3.Transform(Vector3.UnitY, tank.GetRotation()).Y;
    }

    /// <param name="guid">GUID of the tank.</param>
    /// <param name="way">Maximum drift in metres. A tank that brakes one track turns about that track.</param>
    [Theory]
    [InlineData("tiger_e", 1)]
    [InlineData("t34_85", 2.5f)]
    public void A_tank_turns_on_a_hill_without_rolling_down(string guid, float way)
    {
        using var field = new TestField();
        SceneObject hill = Scene.Create("Hill");
        hill.Layer = SceneLayers.TerrainLayer;
        // A positive pitch makes the hill fall towards +Z, so the tank starts with its nose
        // downhill.
        hill.Transform.SetPose(new Vector3(0, 40, 0), Turn.Euler(20, 0, 0));
        hill.Add<BoxCollider>(box => box.Size = new Vector3(60, 2, 90));
        VehicleInitSystem tank = field.Spawn(guid, new Vector3(0, 41.5f, 0));
        field.Game.Run(3);

        (Vector3 place, Vector3 nose) = (tank.GetPosition(), Nose());
        // Steering without throttle. By the time the nose has swung 80 degrees the tank stands
        // almost across the slope, and what it has drifted until then is compared with the limit.
        tank.vehicleComponents.vehicleController!.vehicleInput!.steerG = 1;
        field.Game.RunUntil(() => Turn.Between(nose, Nose()) > 80, atMostSeconds: 10);
        Assert.InRange(Vector3.Distance(place, tank.GetPosition()), 0, way);

        Vector3 Nose() => Vector3.Transform(Vector3.UnitZ, tank.GetRotation());
    }

    [Fact]
    public void A_track_does_not_go_on_hanging_when_the_player_leaves()
    {
        using var field = new TestField();
        // Created 3 m up, so that the wheels hang free and the track gets a sag weight above zero
        // before the player leaves.
        VehicleInitSystem tank = CreateVehicleUtility.CreateTankPlayer(TestField.Info("t34_85"), Vector3.UnitY * 3, Quaternion.Identity,
            unit => ((VehicleInitSystem)unit).isForceAdvanceTrack = true);
        field.Game.RunUntil(() => tank.IsLoaded, atMostSeconds: 10);
        RoadWheelRuntimeInfo wheel = tank.vehicleComponents.trackController!.leftWheelInfos[2];
        field.Game.RunUntil(() => wheel.sagWeight > 0, atMostSeconds: 1);

        tank.basePawn!.SpawnDefaultController();
        field.Game.Run(2);
        // The weight has to return to exactly zero under the default controller, not just become
        // small.
        Assert.Equal(0, wheel.sagWeight);
    }

    [Fact]
    public void Wheels_and_links_stay_with_the_hull_at_full_speed_over_rough_ground()
    {
        // The links are only placed when something renders them.
        using var drawn = new DrawnField();
        TestField field = drawn.Field;
        VehicleInitSystem tank = CreateVehicleUtility.CreateTankPlayer(TestField.Info("t34_85"), Vector3.UnitY * 0.3f, Quaternion.Identity,
            unit => ((VehicleInitSystem)unit).isForceAdvanceTrack = true);
        field.Game.RunUntil(() => tank.IsLoaded, atMostSeconds: 10);
        Assert.Equal(2, tank.vehicleComponents.tracksControllers.Count);
        field.Game.Hold(Key.W);
        field.Game.RunUntil(() => tank.vehicleComponents.vehicleController!.vehicleOutput!.currentSpeed > 50, atMostSeconds: 30);

        for (int i = 0; i < 6; i++)
        {
            SceneObject bump = Scene.Create("Bump");
            bump.Layer = SceneLayers.TerrainLayer;
            // Six sills lie ahead of the tank, from 3 m to 11.5 m. Being 0.16 m high and centred
            // on the ground, they stick out 8 cm.
            bump.Transform.Position = tank.GetPosition() with { Y = 0 } + new Vector3(0, 0, 3 + i * 1.7f);
            bump.Add<BoxCollider>(static box => box.Size = new Vector3(8, 0.16f, 0.8f));
        }

        Transform hull = tank.InstanceMesh!.Transform;
        RoadWheelRuntimeInfo wheel = tank.vehicleComponents.trackController!.leftWheelInfos[2];
        ChainRenderer track = Assert.Single(tank.vehicleComponents.tracksControllers[0].Renderers);
        // Measured in the hull's space, which takes the motion of the tank itself out of the
        // comparison.
        Vector3 place = hull.ToLocal(wheel.wheelTransform.Position);
        float sprung = 0, turned = 0, last = wheel.wheelRotationAngles.X;
        for (int frame = 0; frame < 30; frame++)
        {
            field.Game.Run(0.02f);
            Vector3 now = hull.ToLocal(wheel.wheelTransform.Position);
            // Replacing Y leaves only the shift along and across the hull, which may be 1 cm. The
            // vertical travel is the suspension at work and is collected separately.
            Assert.InRange(Vector3.Distance(place, now with { Y = place.Y }), 0, 0.01f);
            sprung = MathF.Max(sprung, MathF.Abs(now.Y - place.Y));
            // Adding 360 before the remainder carries the sum over the wrap: from 350 to 20
            // degrees gives 30. At 50 km/h a wheel turns about 38 degrees a frame, far from a full
            // turn, so no step is ambiguous.
            turned += (wheel.wheelRotationAngles.X - last + 360) % 360;
            last = wheel.wheelRotationAngles.X;

            // All links of the track lie around its wheels.
            Assert.True(track.Bounds.Size.Z > 5);
            Assert.All(track.Links, link => Assert.InRange(hull.ToLocal(track.Transform.ToWorld(link.Position)).Y, -0.05f, 1.2f));
        }

        // The lower limit shows that the sills were felt, the upper one that the wheel stayed with
        // its hull.
        Assert.InRange(sprung, 0.03f, 0.3f);

        // Degrees by which a wheel with a circumference of 2.6 m turns in 0.6 seconds at 50 km/h or more.
        Assert.InRange(turned, 900, 1500);
    }

    [Theory, InlineData(Axis.X, 0, 0, -1), InlineData(Axis.Y, 0, 1, 0), InlineData(Axis.Z, 1, 0, 0)]
    public void A_wheel_that_is_a_body_spins_about_its_own_axis(Axis axis, float x, float y, float z)
    {
        using var field = new TestField();
        SceneObject node = Scene.Create("Wheel");
        // The yaw of 90 degrees takes local X to world -Z and local Z to world +X, so a torque
        // wrongly applied about the world axes would fail those two cases. At a height of 100 the
        // wheel touches nothing.
        node.Transform.SetPose(new Vector3(0, 100, 0), Turn.Euler(0, 90, 0));
        node.Add<SphereCollider>();
        RigidBody body = node.Add<RigidBody>();
        PhysicControlWheel wheel = node.Add<PhysicControlWheel>(added => (added.rigidbody, added.torqueAxis) = (body, axis));
        field.Game.Run(0.1f);
        wheel.ApplyTorque(angularDrag: 0, torque: 5);
        field.Game.Run(0.1f);
        Assert.InRange(Turn.Between(new Vector3(x, y, z), body.AngularVelocity), 0, 1);
        // The direction of a spin close to zero would mean little, so there has to be a noticeable
        // one.
        Assert.True(body.AngularVelocity.Length() > 0.1f);
    }
}
